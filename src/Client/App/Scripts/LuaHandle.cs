/*
 * Connects script functions to UI events through listener components on the object itself. This
 * class keeps no record of them, so scripts remove listeners by object and event kind, not by
 * function.
 */
using Engine;
using Sarvil;

/// <summary>Lets scripts listen to the events of UI objects.</summary>
[CustomLuaClass]
public class LuaHandle
{
    public void AddEventListener(SceneObject? go, UiEventKind type, LuaFunction? func)
    {
        // A dead object or missing function is skipped silently; only an unsupported event kind is
        // logged.
        if (!go.IsAlive() || func == null)
            return;
        if (EventTriggerListener.Get(go, type) is { } listener)
            listener.AddEventListener(data => func.call(data));
        else
            Log.Error($"{go.Path}: scripts can't listen to the event {type}");
    }

    /// <summary>Drops all listeners to that kind of event.</summary>
    public void RemoveEventListener(SceneObject? go, UiEventKind type)
    {
        if (go.IsAlive())
            EventTriggerListener.Get(go, type, getOnly: true)?.RemoveEventListener();
    }

    public void RemoveAllEventsByObject(SceneObject? go)
    {
        if (!go.IsAlive())
            return;
        // Destroys the components themselves, whatever their event kind.
        foreach (EventTriggerListener listener in go.GetComponents<EventTriggerListener>())
            EngineObject.Destroy(listener);
    }
}
