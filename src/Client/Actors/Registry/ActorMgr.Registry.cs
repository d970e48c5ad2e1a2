using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

// Who is in the world, and how they leave it.
public sealed partial class ActorMgr
{
    private readonly ActorList<CustomActor> _actors = new();
    private readonly ActorList<DropObj> _drops = new();
    private readonly Dictionary<uint, NPC> _npcs = [];
    private readonly Dictionary<uint, GateObj> _gates = [];
    private readonly Dictionary<int, Dictionary<uint, CollectionObj>> _collectionsOfTask = [];

    /// <summary>Scripts hear of a removal and may ask for it again.</summary>
    private readonly HashSet<CustomActor> _leaving = [];

    private LocalPlayer? _localPlayer;
    private uint _localPlayerId;

    /// <summary>True ends the walk.</summary>
    public delegate bool ForEachActorDelegate(CustomActor actor);

    /// <summary>Whom a walk visits. The local player together with players and monsters is the same as everybody.</summary>
    [Flags]
    public enum CheckOption
    {
        eLocalPlayer = 1,
        ePlayerMon = 2,
        eAll = eLocalPlayer | ePlayerMon,
        ePlayerMonEcsort = 4,
        ePlayer = 8,
    }

    /// <summary>He is not among <see cref="Actors"/>.</summary>
    public static LocalPlayer? localPlayer { get => State._localPlayer; set => State._localPlayer = value; }

    /// <summary>The server names it before it describes him.</summary>
    public static uint localPlayerId { get => State._localPlayerId; set => State._localPlayerId = value; }

    /// <summary>Everybody but the local player, in the order in which they came.</summary>
    public static ActorList<CustomActor> Actors => State._actors;

    /// <summary>The local player isn't counted.</summary>
    public int Count => _actors.Count;

    public static CustomActor? GetActor(uint actorId)
    {
        ActorMgr manager = State;
        return actorId == manager._localPlayerId ? manager._localPlayer : manager._actors.Find(actorId);
    }

    public static T? GetActor<T>(uint actorId) where T : CustomActor => GetActor(actorId) as T;

    public static NPC? GetNpc(uint npcId) => State._npcs.GetValueOrDefault(npcId);

    /// <summary>By the id of their rows.</summary>
    public static Dictionary<uint, NPC> GetNpcList() => State._npcs;

    public static GateObj? GetGate(uint nGateId) => State._gates.GetValueOrDefault(nGateId);

    public static Dictionary<uint, CollectionObj>? GetCollectionDic(int taskId) => State._collectionsOfTask.GetValueOrDefault(taskId);

    /// <summary>The first monster of that row.</summary>
    public static Monster? GetMonster(uint monsterId)
    {
        foreach (CustomActor actor in Actors)
        {
            if (actor is Monster { actorType: ActorType.eMonster } monster && monster.configId == monsterId)
                return monster;
        }
        return null;
    }

    /// <summary>The other players, in a new list.</summary>
    public static List<Player> GetAllPlayer()
    {
        var players = new List<Player>();
        foreach (CustomActor actor in Actors)
        {
            if (actor is Player { actorType: ActorType.ePlayer } player && !player.IsDestroyed())
                players.Add(player);
        }
        return players;
    }

    public static void ForEachActor(ForEachActorDelegate func, CheckOption eCheckOption)
    {
        if ((eCheckOption & CheckOption.eLocalPlayer) != 0 && localPlayer is { } player && func(player))
            return;
        using ActorList<CustomActor>.Enumerator walk = Actors.GetEnumerator();
        while (walk.MoveNext())
        {
            // Most walks are searches by place.
            CpuCache.PrefetchTransform(walk.Peek(6)?.TF);
            if (Includes(eCheckOption, walk.Current.actorType) && func(walk.Current))
                return;
        }
    }

    public static void ForEachActorExceptLocal(ForEachActorDelegate func)
    {
        foreach (CustomActor actor in Actors)
        {
            if (func(actor))
                return;
        }
    }

    /// <summary>Removes an actor and his delayed record. True also when he stays a while and removes himself later, as drops do.</summary>
    public static bool RemoveActor(uint actorId, bool destoryGo)
    {
        ActorMgr manager = State;
        CustomActor? actor = manager._actors.Find(actorId);
        if (actor is not null && (manager._leaving.Contains(actor) || !actor.BeforeDestroy()))
            return true;

        if (actorId == SelectedTarget)
            manager.Select(null, isDie: false);
        if (actor is not null)
            manager.Dismiss(actorId, actor, destoryGo);
        DestroyDelayCreateActor(actorId);
        return actor is not null;
    }

    /// <summary>Destroys everybody but the local player, and forgets who was announced. The pools keep what they have.</summary>
    public static void Clear()
    {
        ActorMgr manager = State;
        manager.Select(null, isDie: false);
        manager.DestroyActors();
        foreach (uint announced in manager._delayed.Keys.ToArray())
            DestroyDelayCreateActor(announced);

        // The scripts have heard of all that, and may have built an announced actor in answer.
        manager.DestroyActors();
    }

    private static bool Includes(CheckOption option, ActorType type) => option switch
    {
        CheckOption.eAll => true,
        _ when (option & CheckOption.ePlayerMon) != 0 => type is ActorType.ePlayer or ActorType.eMonster,
        _ when (option & CheckOption.ePlayerMonEcsort) != 0 => type is ActorType.ePlayer or ActorType.eMonster or ActorType.eEscort,
        _ => (option & CheckOption.ePlayer) != 0 && type == ActorType.ePlayer,
    };

    /// <summary>Of two NPCs or gates of one row, the first is the one that is found by it.</summary>
    private void AddActor(uint actorId, CustomActor actor)
    {
        _actors.Add(actorId, actor);
        actor.SelectTargetTurns = _selectTurns;
        switch (actor)
        {
            case NPC npc: _npcs.TryAdd(npc.configId, npc); break;
            case GateObj gate: _gates.TryAdd(gate.configId, gate); break;
            case DropObj drop: _drops.Add(actorId, drop); break;
            case CollectionObj thing: AddToTask(_collectionsOfTask, thing.GetShowTaskId(), actorId, thing); break;
        }
    }

    private void RemoveFromIndex(uint actorId, CustomActor actor)
    {
        switch (actor)
        {
            case NPC npc when GetNpc(npc.configId) == npc: _npcs.Remove(npc.configId); break;
            case GateObj gate when GetGate(gate.configId) == gate: _gates.Remove(gate.configId); break;
            case DropObj: _drops.Remove(actorId); break;
            case CollectionObj thing: RemoveFromTask(_collectionsOfTask, thing.GetShowTaskId(), actorId); break;
        }
    }

    private void DestroyActors()
    {
        foreach (CustomActor actor in _actors)
        {
            if (!_leaving.Add(actor))
                continue;
            // Before his end: a thing to gather then no longer knows its task.
            RemoveFromIndex(actor.globalId, actor);
            FireActorEvent(actor, DestroyedEvent);
            Guard(actor, static (leaving, _) => Destroy(leaving));
            _actors.Remove(actor.globalId);
            _leaving.Remove(actor);
        }
    }

    private void Dismiss(uint actorId, CustomActor actor, bool destroysSceneObject)
    {
        _leaving.Add(actor);
        try
        {
            _switches.ForcesVisibilityPass |= actor.actorType == ActorType.ePlayer && actor.IsVisible();
            RemoveFromIndex(actorId, actor);
            FireActorEvent(actor, DestroyedEvent);
            if (actor is DropObj drop && _dropPool is not null)
            {
                _dropPool.Retire(drop);
            }
            else if (actor is Monster monster && _monsterPool is not null && !monster.IsBoss())
            {
                _monsterPool.Retire(monster);
            }
            else
            {
                actor.OnRemoveFromManager();
                Destroy(actor, destroysSceneObject);
            }
        }
        finally
        {
            _actors.Remove(actorId);
            _leaving.Remove(actor);
        }
    }

    private static void Destroy(CustomActor actor, bool withSceneObject = true)
    {
        try
        {
            actor.OnDestroy();
        }
        finally
        {
            if (withSceneObject)
                actor.DestroyGameObject();
        }
    }

    private static void AddToTask<T>(Dictionary<int, Dictionary<uint, T>> tasks, int taskId, uint actorId, T item)
    {
        if (!tasks.TryGetValue(taskId, out Dictionary<uint, T>? items))
            tasks.Add(taskId, items = []);
        items[actorId] = item;
    }

    private static void RemoveFromTask<T>(Dictionary<int, Dictionary<uint, T>> tasks, int taskId, uint actorId)
    {
        if (tasks.TryGetValue(taskId, out Dictionary<uint, T>? items) && items.Remove(actorId) && items.Count == 0)
            tasks.Remove(taskId);
    }
}
