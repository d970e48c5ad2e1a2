using Sarvil;

/// <summary>The event bus between the host's parts and the scripts. The names are in <see cref="EventName"/>.</summary>
[CustomLuaClass]
public class EventManager : Manager
{
    private readonly Dictionary<string, EventHandler> _handlers = [];

    public void AddEventListener(string name, EventHandler handler) =>
        _handlers[name] = _handlers.TryGetValue(name, out EventHandler? known) ? known + handler : handler;

    /// <summary>Takes away the occurrence that was added last.</summary>
    public void RemoveEventListener(string? name, EventHandler? handler)
    {
        if (name is null || !_handlers.TryGetValue(name, out EventHandler? known))
            return;
        if (known - handler is { } rest)
            _handlers[name] = rest;
        else
            _handlers.Remove(name);
    }

    /// <summary>Calls the handlers in the order in which they were added. An error ends the dispatch and reaches the caller.</summary>
    public void FireEvent(string name, object? sender, EventArgs? args)
    {
        if (_handlers.TryGetValue(name, out EventHandler? handler))
            handler(sender, args);
    }
}
