using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Sarvil;

/// <summary>
/// Every host function that was pushed to scripts at run time, by number. The list keeps the functions alive, and the script's
/// closure carries the number as its last upvalue, so that the function's own upvalues keep the positions 1, 2 and 3. What a function
/// throws becomes a script error.
/// </summary>
internal static unsafe class HostFunctions
{
    private const int MaxUpvalues = 3;

    private static readonly Dictionary<LuaCSFunction, Entry> s_entries = new(new ByMethod());
    private static LuaCSFunction[] s_functions = new LuaCSFunction[256];

    /// <summary>Pushes a function whose results go to the script as they are.</summary>
    internal static void Push(nint l, LuaCSFunction function, int upvalueCount)
    {
        Entry known = EntryOf(function);
        LuaNative.lua_pushinteger(l, known.Number);
        delegate* unmanaged[Cdecl]<nint, int> entry = upvalueCount switch
        {
            0 => known.IsMessageHandler ? &Handle : &Call0,
            1 => &Call1,
            2 => &Call2,
            MaxUpvalues => &Call3,
            _ => throw new ArgumentOutOfRangeException(nameof(upvalueCount), upvalueCount,
                $"A host function has at most {MaxUpvalues} upvalues."),
        };
        LuaNative.lua_pushcclosure(l, entry, upvalueCount + 1);
    }

    /// <summary>
    /// Pushes a function that answers a success flag first. Scripts get the results after it, or the message as an error.
    /// </summary>
    internal static void PushChecked(nint l, LuaCSFunction function)
    {
        LuaNative.lua_pushinteger(l, EntryOf(function).Number);
        LuaNative.lua_pushcclosure(l, &CallChecked, 1);
    }

    /// <summary>Lets go of all functions, and of the objects that they captured. Only when no state is left to call one.</summary>
    internal static void Clear()
    {
        s_entries.Clear();
        Array.Clear(s_functions);
    }

    private static Entry EntryOf(LuaCSFunction function)
    {
        if (s_entries.TryGetValue(function, out Entry entry)) return entry;
        entry = new Entry(s_entries.Count, function.Method.IsDefined(typeof(MessageHandlerAttribute)));
        if (entry.Number == s_functions.Length) Array.Resize(ref s_functions, s_functions.Length * 2);
        s_functions[entry.Number] = function;
        s_entries.Add(function, entry);
        return entry;
    }

    private static LuaCSFunction FunctionAt(nint l, int upvalue) =>
        s_functions[LuaNative.lua_tointeger(l, LuaDLL.lua_upvalueindex(upvalue))];

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])] private static int Call0(nint l) => Call(l, 1);
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])] private static int Call1(nint l) => Call(l, 2);
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])] private static int Call2(nint l) => Call(l, 3);
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])] private static int Call3(nint l) => Call(l, 4);

    private static int Call(nint l, int numberUpvalue)
    {
        if (!LuaDLL.HasRoom(l)) return ScriptError.RaiseTooDeep(l);
        try { return FunctionAt(l, numberUpvalue)(l); }
        catch (Exception failure) { return ScriptError.Raise(l, failure); }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int CallChecked(nint l)
    {
        if (!LuaDLL.HasRoom(l)) return ScriptError.RaiseTooDeep(l);
        try
        {
            int count = FunctionAt(l, 1)(l);
            if (count > 0 && LuaDLL.lua_toboolean(l, -count)) return count - 1;
            return ScriptError.Raise(l, count > 1 ? LuaDLL.lua_tostring(l, 1 - count) : "assertion failed!");
        }
        catch (Exception failure)
        {
            return ScriptError.Raise(l, failure);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Handle(nint l)
    {
        try
        {
            return FunctionAt(l, 1)(l);
        }
        catch (Exception failure)
        {
            Log(TextOf(failure));
            return 0;
        }
    }

    /// <summary>For failures where nobody is left to catch anything.</summary>
    internal static void Log(string failure)
    {
        try { Logger.LogError(failure); }
        catch (Exception) { /* The log itself is broken. */ }
    }

    internal static string TextOf(Exception failure)
    {
        try { return failure.ToString(); }
        catch (Exception) { return failure.GetType().Name; }
    }

    private readonly record struct Entry(int Number, bool IsMessageHandler);

    /// <summary>By itself, every delegate of a static method has the same hash code.</summary>
    private sealed class ByMethod : IEqualityComparer<LuaCSFunction>
    {
        public bool Equals(LuaCSFunction? x, LuaCSFunction? y) => x == y;

        public int GetHashCode(LuaCSFunction function) =>
            HashCode.Combine(function.Method, RuntimeHelpers.GetHashCode(function.Target));
    }
}
