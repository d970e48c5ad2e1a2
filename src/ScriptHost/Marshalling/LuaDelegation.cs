namespace Sarvil;

/// <summary>The adapters that make host delegates of script functions, one for each delegate type that exposed members take.</summary>
public static class LuaDelegation
{
    private static readonly Dictionary<Type, Func<LuaFunction, Delegate>> s_adapters = [];

    public static void Add<T>(Func<LuaFunction, T> adapter) where T : Delegate => s_adapters[typeof(T)] = adapter;

    /// <summary>A delegate that calls the function; null when no exposed member takes this type.</summary>
    internal static Delegate? Make(LuaFunction function, Type type) => s_adapters.GetValueOrDefault(type)?.Invoke(function);
}
