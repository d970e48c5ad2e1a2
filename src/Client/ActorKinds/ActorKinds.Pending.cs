/*
 * Declares actor kinds and lookups whose answers are mostly fixed: queries return false, 0 or
 * null, and the other empty methods change nothing. Most kinds inherit a common body height from
 * PendingKind, while a few derive from Player instead. ChangePlayer is the one with a flow of its
 * own: it is given an owner and passes each loaded model on to him.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.ActorKinds;

public class PendingKind : CustomActor
{
    /// <summary>
    /// No kind derived from this class here overrides the height, so a change reaches them all.
    /// </summary>
    public override float GetOriBodyHeight() => 2.2f;
}

public class Monster : PendingKind
{
    public bool IsBoss() => false;
    public bool IsOfficialArrestMonster() => false;
    public bool MonsterCantSelecteState() => false;
}

public class DropObj : PendingKind
{
    public static float dropDistance;
    public uint ConfigBigId;
    public byte configType;
    public int Quality;
    public bool HasPicked(ulong serverTime) => false;
    public void ResetPickedState() { }
    public void ChangePickUpState(bool canPickUp) { }
    public void ChangeDropDistance(float distance) { }
}

public class CollectionObj : PendingKind
{
    public bool bIsDispose;
    public int GetShowTaskId() => 0;
}

public class EcsortObject : PendingKind
{
    public bool IsBeRobbery() => false;
}

public class NPC : PendingKind;
public class Pet : PendingKind;
public class Totem : PendingKind;
public class TaskNpc : PendingKind;
public class Wujiang : PendingKind;
public class AdvanceBF : PendingKind;
public class GateObj : PendingKind;
public class BonFire : PendingKind;
public class FamilyRoast : PendingKind;
public class FishObj : PendingKind;
public class SceneShowObj : PendingKind;
/// <summary>
/// As a Player, this kind and OffLinePlayer below don't get PendingKind's height.
/// </summary>
public class ArenaRobot : Player;
public class OffLinePlayer : ArenaRobot;

public class PlayerWeddingObj : Player
{
    public CustomActor? oFollow;
    public void PreInit(ushort job) { }
}

public class ChangePlayer : Player
{
    /// <summary>
    /// Null until SetChangeOwner is called; a model that loads earlier is reported to nobody.
    /// </summary>
    private Player? _owner;

    public void SetChangeOwner(Player owner) => _owner = owner;

    public void destroyChange() => OnDestroy();

    public override void onModelLoaded(SceneObject new_model, int modelId)
    {
        // The base handles the model first, so the owner hears of it only after that has finished.
        base.onModelLoaded(new_model, modelId);
        _owner?.onChangePlayerLoaded(new_model, modelId);
    }
}

public class DelayCreateActor
{
    public ActorType type;
    public byte subType;
    public uint globalId;
    public ushort configId;
    public ActorMoveInfo? actorMoveInfo;
    public bool initEnd;
    public float dirX, dirY;
    public virtual void OnCreate() { }
    public virtual void OnDestroy() { }
}

public class DelayCreateNPC : DelayCreateActor;
public class DelayCreateCollection : DelayCreateActor;

/// <summary>
/// The lookups find nobody whatever they are asked, so callers must cope with null.
/// </summary>
public static class ActorItor
{
    public static void UpdatePlayerVisibility() { }
    public static CustomActor? GetNextTarget(Vector3 position, bool useNearest, int targetType) => null;
    public static Player? GetPlayerByName(string name) => null;
    public static CustomActor? GetSkillTargetByName(string name, int targetType) => null;
}
