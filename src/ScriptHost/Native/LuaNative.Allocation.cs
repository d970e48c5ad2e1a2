/*
 * Wraps six Lua entries that allocate script memory, so that no collection runs inside them. Each
 * wrapper takes a value from StateMemory.PauseCollector, calls the real entry through a local
 * import of the same name, and hands that value back to ResumeCollector on the same state. Calling
 * a local Native directly would skip the pause, and an early return between the two calls would
 * leave the collector paused.
 */
using System.Runtime.InteropServices;

namespace Sarvil;

/// <summary>
/// The entries that would let the collector take a step. See <see cref="StateMemory.PauseCollector"/> for why it must not.
/// </summary>
internal static unsafe partial class LuaNative
{
    internal static nint lua_newthread(nint l)
    {
        nuint due = StateMemory.PauseCollector(l);
        nint thread = Native(l);
        StateMemory.ResumeCollector(l, due);
        return thread;

        [DllImport(Library, EntryPoint = nameof(lua_newthread))]
        static extern nint Native(nint l);
    }

    /// <summary>
    /// A number at the index is turned into a string in place, which is why this can allocate.
    /// Doing that to a key during a table traversal confuses the traversal. The result is null for
    /// a value that is neither string nor number, and the pointer holds only while Lua still
    /// references the string.
    /// </summary>
    internal static byte* lua_tolstring(nint l, int index, nuint* length)
    {
        nuint due = StateMemory.PauseCollector(l);
        byte* text = Native(l, index, length);
        StateMemory.ResumeCollector(l, due);
        return text;

        [DllImport(Library, EntryPoint = nameof(lua_tolstring))]
        static extern byte* Native(nint l, int index, nuint* length);
    }

    internal static void lua_pushlstring(nint l, byte* text, nuint length)
    {
        nuint due = StateMemory.PauseCollector(l);
        Native(l, text, length);
        StateMemory.ResumeCollector(l, due);

        [DllImport(Library, EntryPoint = nameof(lua_pushlstring))]
        static extern void Native(nint l, byte* text, nuint length);
    }

    internal static void lua_pushcclosure(nint l, delegate* unmanaged[Cdecl]<nint, int> function, int upvalueCount)
    {
        nuint due = StateMemory.PauseCollector(l);
        Native(l, function, upvalueCount);
        StateMemory.ResumeCollector(l, due);

        [DllImport(Library, EntryPoint = nameof(lua_pushcclosure))]
        static extern void Native(nint l, delegate* unmanaged[Cdecl]<nint, int> function, int upvalueCount);
    }

    internal static void lua_createtable(nint l, int arraySize, int fieldCount)
    {
        nuint due = StateMemory.PauseCollector(l);
        Native(l, arraySize, fieldCount);
        StateMemory.ResumeCollector(l, due);

        [DllImport(Library, EntryPoint = nameof(lua_createtable))]
        static extern void Native(nint l, int arraySize, int fieldCount);
    }

    /// <summary>
    /// The block belongs to Lua and goes away once scripts and host drop the userdata.
    /// </summary>
    internal static nint lua_newuserdata(nint l, nuint size)
    {
        nuint due = StateMemory.PauseCollector(l);
        nint memory = Native(l, size);
        StateMemory.ResumeCollector(l, due);
        return memory;

        [DllImport(Library, EntryPoint = nameof(lua_newuserdata))]
        static extern nint Native(nint l, nuint size);
    }
}
