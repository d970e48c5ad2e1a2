using System.Globalization;
using System.Reflection;

namespace Sarvil;

/// <summary>
/// How host functions answer scripts: a success flag, then the results, or false and a message. The wrapper around every registered
/// function drops the flag, or raises the message as a script error.
/// </summary>
public partial class SarvilObject
{
    /// <summary>The bridge's version.</summary>
    public const int VersionNumber = 0x1500;

    protected const string DelgateTable = SarvilState.DelgateTable;

    private static readonly CultureInfo s_invariant = CultureInfo.InvariantCulture;
    private static readonly Dictionary<MethodBase, string> methodDict = [];

    public static int ok(nint l)
    {
        LuaDLL.lua_pushboolean(l, true);
        return 1;
    }

    /// <summary>Puts the flag below the results that are on the stack already.</summary>
    public static int ok(nint l, int resultCount)
    {
        LuaDLL.lua_pushboolean(l, true);
        LuaDLL.lua_insert(l, -resultCount - 1);
        return resultCount + 1;
    }

    /// <summary>Succeeds with one result of any type.</summary>
    protected static int Answer(nint l, object? result)
    {
        pushVar(l, result);
        return ok(l, 1);
    }

    public static int error(nint l, Exception e) => error(l, e.ToString());

    public static int error(nint l, string message)
    {
        LuaDLL.lua_pushboolean(l, false);
        LuaDLL.lua_pushstring(l, message);
        return 2;
    }

    public static int error(nint l, string format, params object?[] args) => error(l, string.Format(s_invariant, format, args));

    public static void assert(bool condition, string message)
    {
        if (!condition) throw new LuaException(message);
    }

    /// <summary>"Type.Method", for messages.</summary>
    public static string GetMethodName(MethodBase method)
    {
        if (!methodDict.TryGetValue(method, out string? name)) methodDict.Add(method, name = $"{method.DeclaringType?.Name}.{method.Name}");
        return name;
    }

    /// <summary>Pushes the state's message handler and answers its position; 0 off the main thread.</summary>
    public static int pushTry(nint l)
    {
        SarvilState state = SarvilState.Of(l);
        if (state.isMainThread()) return state.pushTry(l);
        Logger.LogError("Can't call lua function in bg thread");
        return 0;
    }
}
