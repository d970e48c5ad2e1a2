using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>An actor of which a client needs only kind and row: an NPC, a totem, the drover.</summary>
public sealed class Figure(GameWorld world, int sceneId, Vector2 position, ActorType type, int configId) : Actor(world, sceneId, position)
{
    // With the level 1, a client would show an NPC before its task allows it.
    private const int Level = 2;

    public ActorType Type { get; } = type;

    public int ConfigId { get; } = configId;

    private protected override void Describe(Hero to) =>
        to.Send(Descriptor(Type, ConfigId, Level, CampDefine.None, Type == ActorType.eTaskNpc ? Viewer : null));
}

/// <summary>A gate, a fire, something to gather.</summary>
public sealed class Thing(GameWorld world, int sceneId, Vector2 position, SceneObjType type, int configId) : Actor(world, sceneId, position)
{
    public SceneObjType Type { get; } = type;

    public int ConfigId { get; } = configId;

    private protected override void Describe(Hero to) => to.Send(new S2C.SceneObjDesc(Id, (uint)ConfigId, Type, 0));
}

/// <summary>An item on the ground, for one hero.</summary>
public sealed class Drop(GameWorld world, int sceneId, Vector2 position, ItemRow item) : Actor(world, sceneId, position)
{
    public ItemRow Item { get; } = item;

    private protected override void Describe(Hero to)
    {
        to.Send(new S2C.SceneObjDesc(Id, (uint)Item.Id, SceneObjType.eDrop, (byte)Item.DropType));
        to.Send(new S2C.DropDesc(Id, TeamId: 0, ProtectTime: 0, to.CharacterId, TeamCharId: 0, FlagCreate: 1, TeamPersonal: 0));
    }
}

/// <summary>Counts down until a boss returns.</summary>
public sealed class Tombstone(GameWorld world, int sceneId, Vector2 position, int monsterId, double until) : Actor(world, sceneId, position)
{
    private protected override void Describe(Hero to) =>
        to.Send(new S2C.SceneShowObjDesc(Id, (uint)monsterId, SceneObjType.eShowModel, 0, 0, (int)(until - World.Now)));
}

public sealed class Cart(GameWorld world, int sceneId, Vector2 position, int monsterId) : Actor(world, sceneId, position)
{
    private const byte Robbed = 1;

    public bool IsRobbed { get; private set; }

    internal void SetRobbed(bool robbed)
    {
        if (robbed != IsRobbed)
            Show(new S2C.UpdateEscortDesc(Id, robbed ? 1u : 0, Robbed));
        IsRobbed = robbed;
    }

    private protected override void Describe(Hero to)
    {
        to.Send(Descriptor(ActorType.eEscort, monsterId, 1, CampDefine.Player, Viewer));
        if (IsRobbed)
            to.Send(new S2C.UpdateEscortDesc(Id, 1, Robbed));
    }
}

/// <summary>The bride in her sedan chair. The scripts dress her and name the bearers.</summary>
public sealed class Procession(GameWorld world, int sceneId, Vector2 position, int configId) : Actor(world, sceneId, position)
{
    private const byte Dress = 4, ClipByName = 9;

    internal void Play(string clip, float seconds) =>
        Show(new S2CBattle.PlayAction(Id, clip, Speed: 1000, Loop: false, WireUnits.ToThousandths(seconds), 0, ClipByName, "", ""));

    // In place of a level, a procession's descriptor names the class of the bride.
    private protected override void Describe(Hero to)
    {
        to.Send(Descriptor(ActorType.eActorWeddingObj, configId, Person.Job, CampDefine.None));
        to.Send(new S2C.MonName(Id, "The Bride"));
        to.Send(new S2C.UpdateMonsterDesc(Id, 1, Dress));
    }
}
