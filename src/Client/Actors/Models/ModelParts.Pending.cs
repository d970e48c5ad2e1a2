/*
 * Holds what describes an actor's extra part: the type and the no-find flag are fixed by the
 * constructor, the rest are fields that callers set.
 */
using System.Numerics;

namespace Corelay.Actors;

/// <summary>
/// Numbering starts at 1, so a default value of 0 matches neither kind.
/// </summary>
public enum ActorExtendPartType { eJianQi = 1, eHiddenWeapon = 2 }

public class ActorExtendPart(CommonModelType type, bool noFind)
{
    public CommonModelType Type => type;
    public bool bNoFind => noFind;
    public Player? oPlayer;
    public string sParentBone = "";
    public bool bShowMount;
    public Vector3 initPos;
    public void SetModelId(ushort id) { }
    public void SetModelVisible(bool visible) { }
    public void UpdateActorExtTransform(bool showMount) { }
    public void OnDestroy() { }
}

public class ActorPart
{
    public void Init(Player player, string path, string bone, string clips, string clip, float time, float cross, bool loop, Action? done) { }
    public void ResetParent() { }
    public void OnDestroy() { }
}
