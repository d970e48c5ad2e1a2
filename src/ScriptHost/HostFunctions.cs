using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Sarvil;

/// <summary>
/// Every host function that was pushed to scripts at run time, by number. The list keeps the functions alive, and the script's
/// closure carries the number as its last upvalue, so that the function's own upvalues keep the positions 1, 2 and 3.
/// </summary>
internal static unsafe class HostFunctions
{
    private const int MostUpvalues = 3;

    private static readonly Dictionary<LuaCSFunction, int> Numbers = new(new ByMethod());
    private static LuaCSFunction[] _functions = new LuaCSFunction[256];
    private static bool[] _bare = new bool[256];

    /// <summary>Stands first in the results of a host function that failed; no script can make this value.</summary>
    internal static readonly nint Failed = (nint)(delegate* unmanaged[Cdecl]<nint, int>)&Call0;

    internal static int NumberOf(LuaCSFunction function)
    {
        if (Numbers.TryGetValue(function, out int number)) return number;
        number = Numbers.Count + 1;
        if (number == _functions.Length)
        {
            Array.Resize(ref _functions, number * 2);
            Array.Resize(ref _bare, number * 2);
        }
        _functions[number] = function;
        _bare[number] = function.Method.IsDefined(typeof(MessageHandlerAttribute));
        Numbers.Add(function, number);
        return number;
    }

    internal static bool IsBare(int number) => _bare[number];

    /// <summary>Pushes the native closure alone. Only a wrapper that understands <see cref="Failed"/>, or the machine, may call it.</summary>
    internal static void PushNative(nint l, int number, int upvalueCount)
    {
        LuaNative.lua_pushinteger(l, number);
        delegate* unmanaged[Cdecl]<nint, int> entry = upvalueCount switch
        {
            0 => &Call0,
            1 => &Call1,
            2 => &Call2,
            MostUpvalues => &Call3,
            _ => throw new ArgumentOutOfRangeException(nameof(upvalueCount), upvalueCount, $"A host function has at most {MostUpvalues} upvalues."),
        };
        LuaNative.lua_pushcclosure(l, entry, upvalueCount + 1);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])] private static int Call0(nint l) => Call(l, 1);
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])] private static int Call1(nint l) => Call(l, 2);
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])] private static int Call2(nint l) => Call(l, 3);
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])] private static int Call3(nint l) => Call(l, 4);

    private static int Call(nint l, int numberUpvalue)
    {
        int number = 0;
        try
        {
            number = (int)LuaNative.lua_tointeger(l, LuaDLL.lua_upvalueindex(numberUpvalue));
            return _bare[number] || LuaDLL.HasRoom(l) ? _functions[number](l) : LuaDLL.NoRoom(l);
        }
        catch (Exception failure)
        {
            return _bare[number] ? Log(failure) : Fail(l, failure);
        }
    }

    /// <summary>Ends a host call with the marker and the failure's text. Never throws, and never needs more room than there is.</summary>
    internal static int Fail(nint l, Exception failure)
    {
        LuaNative.lua_settop(l, 0);
        LuaNative.lua_pushlightuserdata(l, Failed);
        LuaDLL.lua_pushstring(l, TextOf(failure));
        return 2;
    }

    private static int Log(Exception failure)
    {
        try { Logger.LogError(TextOf(failure)); }
        catch (Exception) { /* The log itself is broken, and a script error is already on its way. */ }
        return 0;
    }

    internal static string TextOf(Exception failure)
    {
        try { return failure.ToString(); }
        catch (Exception) { return failure.GetType().Name; }
    }

    /// <summary>By itself, every delegate of a static method has the same hash code.</summary>
    private sealed class ByMethod : IEqualityComparer<LuaCSFunction>
    {
        public bool Equals(LuaCSFunction? x, LuaCSFunction? y) => x == y;

        public int GetHashCode(LuaCSFunction function) =>
            HashCode.Combine(function.Method, RuntimeHelpers.GetHashCode(function.Target));
    }
}
