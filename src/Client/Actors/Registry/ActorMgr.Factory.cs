using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

// From the server's description to an actor. One that waits for a task is only noted, and built when the scripts say so.
public sealed partial class ActorMgr
{
    /// <summary>As the extra parameter: build the actor whatever task it waits for.</summary>
    private const uint AtOnce = 1;

    private readonly Dictionary<uint, DelayCreateActor> _delayed = [];
    private readonly Dictionary<int, Dictionary<uint, DelayCreateCollection>> _delayedCollectionsOfTask = [];
    private ActorPool<Monster>? _monsterPool;
    private ActorPool<DropObj>? _dropPool;

    /// <summary>The actors that are announced and not built, by global id.</summary>
    public static IReadOnlyDictionary<uint, DelayCreateActor> dictDelayCreateActor => State._delayed;

    /// <summary>Builds and registers an actor; <see cref="GetActor(uint)"/> tells whether there is one afterwards.</summary>
    public static void CreateActor(
        ActorType type, byte subType, uint globalId, ushort configId, byte configType, uint configBidId, uint nExParam)
    {
        ActorMgr manager = Instance;

        // 0 stands for nobody: as an owner, a target or the sponsor of a blow.
        if (globalId == 0 || GetActor(globalId) is not null)
            return;
        if (globalId == localPlayerId && type != ActorType.ePlayer)
        {
            Log.Error($"The server describes an actor of type {type} with the player's own id {globalId}.");
            return;
        }

        if (nExParam != AtOnce && NewDelayedRecord(type, (SceneObjType)subType, configId) is { } record)
        {
            (record.type, record.subType, record.globalId, record.configId) = (type, subType, globalId, configId);
            if (manager._delayed.TryAdd(globalId, record))
                record.OnCreate();
            return;
        }

        CustomActor? actor = type == ActorType.eSceneObj
            ? manager.NewSceneObj((SceneObjType)subType, configId, configBidId)
            : manager.NewActor(type, globalId, configId, nExParam);
        if (actor is null || !TryInit(actor, type, globalId, configId, configType))
            return;

        if (actor is LocalPlayer player)
            localPlayer = player;
        else
            manager.AddActor(globalId, actor);
        actor.OnAddToManager();
        FireActorEvent(actor, ModelChangedEvent);
    }

    /// <summary>False for an NPC that only a task brings into view.</summary>
    public static bool checkCreateNpc(ushort configId) => DataManager.npcDataProvider.GetNPCInfo(configId) is not { bVisibleTask: true };

    /// <summary>False for a thing to gather that only a task brings into view.</summary>
    public static bool checkCreateCollection(ushort collectId) =>
        DataManager.collectionDataProvider.GetConfigInfo(collectId) is null or { nShowTaskId: 0 };

    public static DelayCreateActor? GetDelayCreateActor(uint globalId) => State._delayed.GetValueOrDefault(globalId);

    public static DelayCreateActor? DestroyDelayCreateActor(uint globalId)
    {
        if (State._delayed.Remove(globalId, out DelayCreateActor? record))
            record.OnDestroy();
        return record;
    }

    /// <summary>Builds an announced actor. A record that is kept can build him again after he was removed.</summary>
    public static CustomActor? CreateDelayCreateActor(uint globalId, bool deleteDelayInfo) =>
        (deleteDelayInfo ? DestroyDelayCreateActor(globalId) : GetDelayCreateActor(globalId)) is { } record
            ? CreateDelayCreateActor(record)
            : null;

    /// <summary>Builds the actor, and tells him what the server has said about him meanwhile.</summary>
    public static CustomActor? CreateDelayCreateActor(DelayCreateActor delayCreateActor)
    {
        DelayCreateActor record = delayCreateActor;
        if (GetActor(record.globalId) is { } built)
            return built;

        // Building calls the scripts, which may ask for the same actor again.
        if (record.IsBeingBuilt)
            return null;
        record.IsBeingBuilt = true;
        try
        {
            CreateActor(record.type, record.subType, record.globalId, record.configId, 0, 0, AtOnce);
        }
        finally
        {
            record.IsBeingBuilt = false;
        }
        if (GetActor(record.globalId) is not { } actor)
            return null;

        if (record.actorMoveInfo is { } move)
            actor.SetMoveInfo(move);
        if (record.dirX != 0 || record.dirY != 0)
            actor.SetDirection(new Vector3(record.dirX, 0, record.dirY), true);
        if (record.initEnd)
        {
            actor.InitEnd();
            actor.FrameInitEnd();
        }
        return actor;
    }

    public static void AddTaskDelayCollection(int taskId, uint actorId, DelayCreateCollection record) =>
        AddToTask(State._delayedCollectionsOfTask, taskId, actorId, record);

    public static void RemoveTaskDelayCollection(int taskId, uint actorId) =>
        RemoveFromTask(State._delayedCollectionsOfTask, taskId, actorId);

    public static Dictionary<uint, DelayCreateCollection>? GetDelayCollectionDic(int taskId) =>
        State._delayedCollectionsOfTask.GetValueOrDefault(taskId);

    private static DelayCreateActor? NewDelayedRecord(ActorType type, SceneObjType subType, ushort configId) => (type, subType) switch
    {
        (ActorType.eFunNpc, _) when !checkCreateNpc(configId) => new DelayCreateNPC(),
        (ActorType.eSceneObj, SceneObjType.eCollect) when !checkCreateCollection(configId) => new DelayCreateCollection(),
        _ => null,
    };

    private CustomActor? NewActor(ActorType type, uint globalId, ushort configId, uint extra) => type switch
    {
        ActorType.ePlayer => globalId == _localPlayerId ? new LocalPlayer() : new Player(),
        ActorType.eFunNpc => new NPC(),
        ActorType.eMonster => NewMonster(configId),
        ActorType.ePet => new Pet(),
        ActorType.eTotom => new Totem(),
        ActorType.eTaskNpc => new TaskNpc(),
        ActorType.eWujiang => new Wujiang(),
        ActorType.eArenaRobot => new ArenaRobot(),
        ActorType.eEscort => new EcsortObject(),
        ActorType.eActorWeddingObj => NewProcession(job: (ushort)extra),
        ActorType.eActorOffLinePlayer => new OffLinePlayer(),
        ActorType.eAdvanceBF => new AdvanceBF(),
        _ => null,
    };

    private CustomActor? NewSceneObj(SceneObjType type, ushort configId, uint configBigId) => type switch
    {
        SceneObjType.eGate => new GateObj(),
        SceneObjType.eDrop => NewDrop(configId, configBigId),
        SceneObjType.eCollect => new CollectionObj(),
        SceneObjType.eBonFire => new BonFire(),
        SceneObjType.eFamilyRoast => new FamilyRoast(),
        SceneObjType.eFish => new FishObj(),
        SceneObjType.eShowModel => new SceneShowObj(),
        _ => null,
    };

    private Monster NewMonster(ushort configId)
    {
        Monster monster = _monsterPool?.Take(configId) ?? new Monster();
        monster.SetVisible(true);
        return monster;
    }

    private DropObj NewDrop(ushort configId, uint configBigId)
    {
        DropObj drop = _dropPool?.Take(configId) ?? new DropObj();

        // Only one out of the pool is hidden.
        if (!drop.IsVisible())
            drop.ResetCacheData();
        drop.SetVisible(true);
        drop.ConfigBigId = configBigId;
        return drop;
    }

    private static PlayerWeddingObj NewProcession(ushort job)
    {
        var procession = new PlayerWeddingObj();
        procession.PreInit(job);
        return procession;
    }

    /// <summary>Nothing stays of an actor that says no, or fails.</summary>
    private static bool TryInit(CustomActor actor, ActorType type, uint globalId, ushort configId, byte configType)
    {
        bool isReady = false;
        try
        {
            return isReady = actor.Init(type, globalId, configId, configType);
        }
        finally
        {
            if (!isReady)
                Guard(actor, static (unfinished, _) => Destroy(unfinished));
        }
    }
}
