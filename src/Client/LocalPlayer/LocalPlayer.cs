namespace Corelay.LocalPlay;

/// <summary>The player's own actor. He has no controls yet.</summary>
public partial class LocalPlayer : Player, IDisposable
{
    public static float MaxAutoFighDist = 10;

    public int targetType;
    public uint nextFishAct;
    public ActorController? actorController;

    public override void CheckInitVisibility() { }
    public void SetPickUpTypes(string types) { }
    public uint GetLockTargetId() => 0;
    public void SetSkillTarget(uint targetId, int skillId, bool lockTarget) { }
    public void CheckTargetSelectNotify(CustomActor target) { }
    public bool CanPickUp(DropObj drop) => true;
    public ulong GetServerTimeValue() => 0;

    public void Dispose()
    {
        OnDestroy();
        DestroyGameObject();
    }
}
