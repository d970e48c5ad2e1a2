using Engine;

namespace Corelay.Startup;

/// <summary>Gives the back key to the scripts once they are loaded.</summary>
public static class KeyMgr
{
    public const int BackKey = 27;

    public delegate void KeyDownHandle(int key);

    public static void UpdateKey()
    {
        if (Runtime.Current.Input.WasPressed(Key.Escape)
            && AppFacade.Instance.GetManager<LuaManager>(ManagerName.Lua) is { luaLoadComplete: true })
        {
            Util.PCallMethod("", "LaunchKeyHandler", BackKey);
        }
    }

    /// <summary>Only remembers the handler: no key calls it. The back key goes to the scripts' "LaunchKeyHandler" alone.</summary>
    public static void AddKeyListener(int key, KeyDownHandle handler) =>
        State.Handlers[key] = State.Handlers.GetValueOrDefault(key) + handler;

    public static void RemoveKeyListener(int key, KeyDownHandle handler)
    {
        if (!State.Handlers.TryGetValue(key, out KeyDownHandle? known))
            return;
        if (known - handler is { } rest)
            State.Handlers[key] = rest;
        else
            State.Handlers.Remove(key);
    }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public readonly Dictionary<int, KeyDownHandle> Handlers = [];
    }
}
