/*
 * Declares the imports through which the host drives Lua, and finds the native file behind them.
 * FindLibrary registers Resolve when the module loads, and the runtime asks Resolve for a handle
 * when an import is first bound. LuaLibrary.Require forces that moment early by creating and
 * closing a state. Imports that may run script code, finalisers or the allocator keep the normal
 * transition out of managed code, while short stack operations suppress it.
 */
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Sarvil;

/// <summary>
/// The entries of the Lua 5.1 library that this system calls. Left out on purpose is every entry that can raise a script error
/// towards its caller: Lua raises by jumping over the frames in between, and a jump over managed frames ends the process.
/// <see cref="LuaDLL"/> builds those operations safely from the ones below.
/// </summary>
internal static unsafe partial class LuaNative
{
    /// <summary>
    /// A key that Resolve compares with, rather than a file to load. The imports in the other half
    /// of this class use it too, so they reach the same library.
    /// </summary>
    private const string Library = "lua5.1";

    /// <summary>
    /// Tried from first to last, so the order decides which of several installed copies wins. The
    /// first name is also the one that the LuaJIT message tells the user to use, so it should stay
    /// a plain file name.
    /// </summary>
    private static readonly string[] s_fileNames =
        OperatingSystem.IsWindows() ? ["lua51.dll", "lua5.1.dll", "lua51-5.1.dll"]
        : OperatingSystem.IsMacOS() ? ["liblua5.1.dylib", "liblua.5.1.dylib", "/opt/homebrew/lib/liblua5.1.dylib",
            "/usr/local/lib/liblua5.1.dylib"]
        : ["liblua5.1.so.0", "liblua5.1.so", "liblua.so.5.1", "liblua-5.1.so", "liblua5.1.so.5.1"];

#pragma warning disable CA2255 // The library's file name differs between systems, so the resolver has to be there before the first call.
    /// <summary>
    /// A module initializer runs before other code of the module, so no import can be bound ahead
    /// of it. An assembly accepts only one resolver: a second registration throws
    /// InvalidOperationException.
    /// </summary>
    [ModuleInitializer]
    internal static void FindLibrary() => NativeLibrary.SetDllImportResolver(typeof(LuaNative).Assembly, Resolve);
#pragma warning restore CA2255

    /// <summary>
    /// Returning 0 hands the request back to the runtime's own search, which happens for other
    /// library names only. For Lua it either returns a handle or throws.
    /// </summary>
    private static nint Resolve(string name, Assembly assembly, DllImportSearchPath? searchPath)
    {
        if (name != Library) return 0;
        string? refused = null;
        foreach (string file in s_fileNames)
        {
            // A missing or unloadable file just moves the search on. If lua51.dll is LuaJIT and
            // lua5.1.dll is plain Lua, the first is freed and the second returned, without any
            // error.
            if (!NativeLibrary.TryLoad(file, assembly, searchPath, out nint handle)) continue;
            // LuaJIT exports this function and plain Lua does not, which tells them apart even
            // under the same file name.
            if (!NativeLibrary.TryGetExport(handle, "luaJIT_setmode", out _)) return handle;
            NativeLibrary.Free(handle);
            // Keeps the first refused name, so the message can say that a library was found but
            // was the wrong kind.
            refused ??= file;
        }
        // Reached only when no candidate was accepted. The list in the message drops folders and
        // then repeats: the four macOS entries shrink to two names.
        throw new DllNotFoundException(refused is null
            ? "The Lua library is missing. The game needs Lua 5.1.5 as a 64-bit shared library, not LuaJIT. Install it (Debian, Ubuntu: " +
                "apt install liblua5.1-0; Fedora: dnf install compat-lua-libs) or put the file into " +
                $"{AppContext.BaseDirectory} under one of these names: {string.Join(", ", s_fileNames.Select(Path.GetFileName).Distinct())}."
            : $"{refused} is LuaJIT, but the game needs Lua 5.1.5 as a 64-bit shared library: put that into {AppContext.BaseDirectory} " +
                $"as {s_fileNames[0]}.");
    }

    // SuppressGCTransition saves a third of a short call. It is only right for entries that never allocate script memory: an allocation
    // may start the script collector, which calls host finalisers.

    // States and threads
    [DllImport(Library)] internal static extern nint luaL_newstate();
    [DllImport(Library)] internal static extern void luaL_openlibs(nint l);
    /// <summary>
    /// Runs the finalisers of the remaining userdata, which can call back into host code, so the
    /// state must not be used afterwards.
    /// </summary>
    [DllImport(Library)] internal static extern void lua_close(nint l);
    [DllImport(Library)] internal static extern nint lua_atpanic(nint l, delegate* unmanaged[Cdecl]<nint, int> panic);
    /// <summary>
    /// Takes the codes of LuaGCOptions. Memory in use comes in two parts: 2500 bytes read as 2 from
    /// LUA_GCCOUNT and 452 from LUA_GCCOUNTB.
    /// </summary>
    [DllImport(Library)] internal static extern int lua_gc(nint l, int what, int data);
    [DllImport(Library)] internal static extern int lua_pushthread(nint l);
    [DllImport(Library)] internal static extern int lua_status(nint l);
    /// <summary>
    /// Returns 0 when the coroutine finished and 1 when it yielded; other codes are errors, with
    /// the message on its stack.
    /// </summary>
    [DllImport(Library)] internal static extern int lua_resume(nint l, int argumentCount);
    /// <summary>
    /// Both threads must belong to the same Lua state, since the values themselves are moved and
    /// not copied across.
    /// </summary>
    [DllImport(Library)] internal static extern void lua_xmove(nint from, nint to, int count);

    // The stack
    [DllImport(Library), SuppressGCTransition] internal static extern int lua_gettop(nint l);
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_settop(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_pushvalue(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_remove(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_insert(nint l, int index);
    /// <summary>
    /// Can reallocate the stack, unlike its neighbours. It returns 0 when the stack can't grow that
    /// far.
    /// </summary>
    [DllImport(Library)] internal static extern int lua_checkstack(nint l, int extra);

    // Reading values
    [DllImport(Library), SuppressGCTransition] internal static extern int lua_type(nint l, int index);
    /// <summary>
    /// Also answers 1 for a string that reads as a number, such as "10"; lua_type tells the two
    /// apart.
    /// </summary>
    [DllImport(Library), SuppressGCTransition] internal static extern int lua_isnumber(nint l, int index);
    [DllImport(Library)] internal static extern int lua_isstring(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern int lua_isuserdata(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern int lua_toboolean(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern double lua_tonumber(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern nint lua_tointeger(nint l, int index);

    /// <summary>lua_tolstring for a value that is a string already, so that nothing is converted.</summary>
    [DllImport(Library, EntryPoint = nameof(lua_tolstring)), SuppressGCTransition]
    internal static extern byte* StringAt(nint l, int index, nuint* length);

    [DllImport(Library), SuppressGCTransition] internal static extern nint lua_touserdata(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern nint lua_topointer(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern nuint lua_objlen(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern int lua_rawequal(nint l, int first, int second);
    [DllImport(Library), SuppressGCTransition] internal static extern nint lua_tocfunction(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern nint lua_getupvalue(nint l, int index, int upvalue);

    // Pushing values
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_pushnil(nint l);
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_pushboolean(nint l, int value);
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_pushnumber(nint l, double value);
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_pushinteger(nint l, nint value);
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_pushlightuserdata(nint l, nint pointer);

    // Tables, without metamethods
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_rawget(nint l, int index);
    /// <summary>
    /// Pops key and value. A new key can make the table grow, so this is not a call without
    /// allocation, as lua_rawget is.
    /// </summary>
    [DllImport(Library)] internal static extern void lua_rawset(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern void lua_rawgeti(nint l, int index, int key);
    [DllImport(Library)] internal static extern void lua_rawseti(nint l, int index, int key);
    /// <summary>
    /// Returns 0 and pushes nothing when there is no metatable, so pop only after a nonzero result.
    /// </summary>
    [DllImport(Library), SuppressGCTransition] internal static extern int lua_getmetatable(nint l, int index);
    [DllImport(Library), SuppressGCTransition] internal static extern int lua_setmetatable(nint l, int index);

    // Hooks
    [DllImport(Library)] internal static extern int lua_sethook(nint l, nint hook, int events, int count);
    [DllImport(Library)] internal static extern nint lua_gethook(nint l);
    [DllImport(Library)] internal static extern int lua_gethookmask(nint l);
    [DllImport(Library)] internal static extern int lua_gethookcount(nint l);

    // Code and references
    [DllImport(Library)] internal static extern int luaL_loadbuffer(nint l, byte* chunk, nuint size, byte* name);
    /// <summary>
    /// Returns 0 on success; otherwise one error value replaces the function and its arguments. A
    /// handler of 0 means none, any other number is its stack index.
    /// </summary>
    [DllImport(Library)] internal static extern int lua_pcall(nint l, int argumentCount, int resultCount, int handler);
    /// <summary>
    /// Pops the value and returns its key in the table. A nil gets the shared reference -1 and
    /// takes no slot.
    /// </summary>
    [DllImport(Library)] internal static extern int luaL_ref(nint l, int table);
    /// <summary>
    /// Frees the key for later luaL_ref calls, so a reference kept after this may name another
    /// value. Negative references are ignored.
    /// </summary>
    [DllImport(Library)] internal static extern void luaL_unref(nint l, int table, int reference);
}
