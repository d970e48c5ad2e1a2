using Engine;

namespace Corelay.Startup;

/// <summary>Gives the back key to the scripts once they are loaded.</summary>
public static class KeyMgr
{
    public const int BackKey = 27;

    public delegate void KeyDownHandle(int key);

    private static readonly Dictionary<int, KeyDownHandle> s_handlers = [];

    public static void UpdateKey()
    {
        if (Runtime.Current.Input.WasPressed(Key.Escape)
            && AppFacade.Instance.GetManager<LuaManager>(ManagerName.Lua) is { luaLoadComplete: true })
        {
            Util.PCallMethod("", "LaunchKeyHandler", BackKey);
        }
    }

    public static void AddKeyListener(int key, KeyDownHandle handler) => s_handlers[key] = s_handlers.GetValueOrDefault(key) + handler;

    public static void RemoveKeyListener(int key, KeyDownHandle handler)
    {
        if (!s_handlers.TryGetValue(key, out KeyDownHandle? known))
            return;
        if (known - handler is { } rest)
            s_handlers[key] = rest;
        else
            s_handlers.Remove(key);
    }
}
