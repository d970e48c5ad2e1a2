/*
 * Gives the local player's controller, target display and mouse callback their types; MainCamera
 * is always null, IsTargetHeadVisible always answers false, and TargetHead's other methods drop
 * their arguments and change nothing.
 */
using Corelay.Formats;
using Engine;

namespace Corelay.LocalPlay;

public class ActorController : Component
{
    public TargetHead? targetHead;
    public bool bShowTargetHead;
    public AttachCamera? MainCamera => null;
}

public class TargetHead
{
    public bool IsTargetHeadVisible() => false;
    public void ClearTargetInfoEx(bool isDie) { }
    public void SetTargetInfo(uint id, ActorType type, string name, int level, string path, string icon, int job, bool isCommon, uint actorId) { }
    public void SetTargetHp(long current, long max) { }
    public void SetTargetHuDun(long current, long max) { }
}

public class MouseComponent : Component
{
    public Action? OnMouseDownHandle;
}
