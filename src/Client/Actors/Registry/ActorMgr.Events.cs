namespace Corelay.Actors;

// News about one actor, for those who know only his id. They may listen before he has come.
public sealed partial class ActorMgr
{
    /// <summary>He has come, or wears another body.</summary>
    public const uint ModelChangedEvent = 1;

    /// <summary>He is about to leave.</summary>
    public const uint DestroyedEvent = 2;

    private readonly Dictionary<(uint GlobalId, uint Type), OnActorEvent> _listeners = [];

    public delegate void OnActorEvent(CustomActor actor);

    public static void AddActorEvent(uint globalId, uint eventType, OnActorEvent actorEvent) =>
        State._listeners[(globalId, eventType)] = State._listeners.GetValueOrDefault((globalId, eventType)) + actorEvent;

    public static void RemoveActorEvent(uint globalId, uint eventType, OnActorEvent actorEvent)
    {
        if (State._listeners.Remove((globalId, eventType), out OnActorEvent? all) && all - actorEvent is { } others)
            State._listeners.Add((globalId, eventType), others);
    }

    public static void FireActorEvent(CustomActor actor, uint eventType) =>
        State._listeners.GetValueOrDefault((actor.globalId, eventType))?.Invoke(actor);
}
