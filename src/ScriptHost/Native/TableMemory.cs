using System.Runtime.CompilerServices;

namespace Sarvil;

/// <summary>
/// Reads the numbers of a small table straight from Lua's memory. A vector argument takes ten calls otherwise, more time than
/// the rest of the call around it. The layout is that of the common 64-bit builds of the library. It is checked on a known table in
/// every new state; with any other layout <see cref="Numbers"/> answers null, and so it does for tables that are built in another way.
/// </summary>
internal static unsafe class TableMemory
{
    // Offsets of a table's metatable, array part and array size.
    private const int MetatableAt = 16;
    private const int ValuesAt = 24;
    private const int ValueCountAt = 56;

    /// <summary>The stride of the array part, in doubles: the number itself and its type.</summary>
    internal const int Step = 2;

    private static bool s_isKnown;

    internal static void CheckLayout(nint l)
    {
        s_isKnown = false;
        if (sizeof(nint) != 8) return;
        LuaNative.lua_createtable(l, 2, 0);
        for (int i = 1; i <= 2; i++)
        {
            LuaNative.lua_pushnumber(l, i + 0.25);
            LuaNative.lua_rawseti(l, -2, i);
        }
        LuaNative.lua_createtable(l, 0, 0);
        nint metatable = LuaNative.lua_topointer(l, -1);
        LuaNative.lua_setmetatable(l, -2);
        double* numbers = Find(LuaNative.lua_topointer(l, -1), metatable, 2);
        s_isKnown = numbers != null && numbers[0] == 1.25 && numbers[Step] == 2.25;
        LuaNative.lua_settop(l, -2);
    }

    /// <summary>The first numbers of a table with this metatable, <see cref="Step"/> apart; valid until a script runs again.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static double* Numbers(nint table, nint metatable, int count) => s_isKnown ? Find(table, metatable, count) : null;

    private static double* Find(nint table, nint metatable, int count)
    {
        if (*(nint*)(table + MetatableAt) != metatable || *(int*)(table + ValueCountAt) < count) return null;
        double* first = *(double**)(table + ValuesAt);
        for (int i = 0; i < count; i++)
            if (*(int*)(first + (i * Step) + 1) != (int)LuaTypes.LUA_TNUMBER) return null;
        return first;
    }
}
