namespace Corelay.DLL;

/// <summary>The entries of a remote script debugger. None is attached here.</summary>
public static class LuaDebugger
{
    public static void Create() { }

    public static void Destroy() { }

    public static void Init(nint luaState) { }

    /// <summary>Sees a script error first; answers how many results it pushed.</summary>
    public static int ErrorHandler(nint luaState) => 0;
}
