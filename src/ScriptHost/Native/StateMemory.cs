using System.Runtime.CompilerServices;
using Engine;

namespace Sarvil;

/// <summary>
/// The two fields of a Lua state that the bridge must set and the C API doesn't offer: whether hooks may run, and the memory use at
/// which the collector takes its next step. The offsets are those of the common 64-bit builds and are checked on every new state.
/// With any other build nothing is touched, and <see cref="LuaDLL.HasRoom"/> and the prelude's protected finalisers are all there is.
/// </summary>
internal static unsafe class StateMemory
{
    private const int SharedStateAt = 32;
    private const int HookMaskAt = 100;
    private const int AllowsHooksAt = 101;
    private const int HookCountAt = 104;

    /// <summary>In the shared state. The bytes in use follow it.</summary>
    private const int ThresholdAt = 112;

    /// <summary>Whether the offsets fit the library that was loaded.</summary>
    internal static bool IsKnown { get; private set; }

    internal static void CheckLayout(nint l, nint anyHook)
    {
        IsKnown = HasKnownLayout(l, anyHook);
        if (IsKnown) return;
        Runtime.Current.Log.WriteOnce(LogKind.Warning,
            "This build of the Lua library isn't the usual one, so some script errors may end the game. Lua 5.1.5 for 64 bits is safe.");
    }

    private static bool HasKnownLayout(nint l, nint anyHook)
    {
        const int mask = 10, count = 0x1234_5678;
        if (sizeof(nint) != 8) return false;
        LuaNative.lua_sethook(l, anyHook, mask, count);
        bool fits = *(byte*)(l + HookMaskAt) == mask && *(byte*)(l + AllowsHooksAt) == 1 && *(int*)(l + HookCountAt) == count;
        LuaNative.lua_sethook(l, 0, 0, 0);
        if (!fits) return false;
        LuaNative.lua_gc(l, (int)LuaGCOptions.LUA_GCRESTART, 0);
        int kilobytes = LuaNative.lua_gc(l, (int)LuaGCOptions.LUA_GCCOUNT, 0);
        nuint* threshold = Threshold(l);
        return threshold[0] == threshold[1] && threshold[1] >> 10 == (nuint)kilobytes;
    }

    /// <summary>Lua calls no hook while a hook or a finaliser runs. The protected call that catches the next error restores that.</summary>
    internal static void AllowHooks(nint l)
    {
        if (IsKnown) *(byte*)(l + AllowsHooksAt) = 1;
    }

    /// <summary>
    /// Keeps the collector out of the next allocation; pass the result to <see cref="ResumeCollector"/>. The collector calls
    /// finalisers, and one that fails or finds the call stack full would raise its error through the host's frames. So a step that is
    /// due is taken here, in a protected call.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static nuint PauseCollector(nint l)
    {
        if (!IsKnown) return 0;
        nuint* threshold = Threshold(l);
        if (threshold[1] >= threshold[0]) StepCollector(l);
        nuint due = *threshold;
        *threshold = nuint.MaxValue;
        return due;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static void ResumeCollector(nint l, nuint due)
    {
        if (IsKnown) *Threshold(l) = due;
    }

    private static nuint* Threshold(nint l) => (nuint*)(*(nint*)(l + SharedStateAt) + ThresholdAt);

    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void StepCollector(nint l)
    {
        LuaDLL.lua_getref(l, Reserved.Allocate);
        if (!LuaDLL.lua_isfunction(l, -1))
        {
            // The state is still being made.
            LuaDLL.lua_pop(l, 1);
            return;
        }
        LuaNative.lua_pushnil(l);
        if (LuaNative.lua_pcall(l, 1, 0, 0) != 0) LuaDLL.ReportFinaliser(l);
    }
}
