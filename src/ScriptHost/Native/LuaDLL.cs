using System.Buffers;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;

namespace Sarvil;

/// <summary>
/// The host's only access to the Lua 5.1 VM, under the names of its C API. Whatever could raise a script error
/// runs protected and reaches the caller as a <see cref="LuaException"/>, so none of these jumps over managed code.
/// </summary>
public static unsafe partial class LuaDLL
{
    public const int LUA_MULTRET = -1;
    private const int SyntaxError = 3;
    private const byte CompiledChunkMark = 0x1B;
    private const int MaxCachedTextLength = 64;

    /// <summary>Texts that were read lately, by where Lua keeps their bytes.</summary>
    private static readonly string?[] s_recentTexts = new string?[1024];

    /// <summary>
    /// Whether compiled chunks may be loaded. Lua runs them unchecked and a damaged one can end the process,
    /// so only a deployment that trusts its packages switches this on.
    /// </summary>
    public static bool AllowCompiledChunks { get; set; }

    // States and threads

    public static nint luaL_newstate()
    {
        nint l = LuaNative.luaL_newstate();
        if (l == 0) throw new InsufficientMemoryException("No memory for a script state.");
        LuaNative.lua_atpanic(l, &Panic);
        for (int slot = 1; slot <= Reserved.Last; slot++)
        {
            LuaNative.lua_createtable(l, 0, 0);
            LuaNative.lua_rawseti(l, LuaIndexes.LUA_REGISTRYINDEX, slot);
        }
        LuaNative.lua_pushlightuserdata(l, l);
        LuaNative.lua_rawseti(l, LuaIndexes.LUA_REGISTRYINDEX, Reserved.MainState);
        return l;
    }

    /// <summary>Opens the standard libraries and the protected helpers that the safe operations below call.</summary>
    public static void luaL_openlibs(nint l)
    {
        LuaNative.luaL_openlibs(l);
        TableMemory.CheckLayout(l);
        byte[] access = ScriptText.Bytes("Access.lua");
        if (luaL_loadbuffer(l, access, access.Length, "@Access.lua") != 0) throw Raised(l);
        Run(l, 0, Reserved.AccessCount);
        for (int slot = Reserved.AccessCount; slot >= 1; slot--) LuaNative.lua_rawseti(l, LuaIndexes.LUA_REGISTRYINDEX, slot);
        ScriptError.Open(l);
    }

    public static void lua_close(nint l) => LuaNative.lua_close(l);
    public static nint lua_newthread(nint l) => LuaNative.lua_newthread(l);

    /// <summary>Steers the collector. Collections run protected: a finaliser that fails is logged.</summary>
    public static int lua_gc(nint l, LuaGCOptions what, int data)
    {
        if (what is not (LuaGCOptions.LUA_GCCOLLECT or LuaGCOptions.LUA_GCSTEP)) return LuaNative.lua_gc(l, (int)what, data);
        lua_getref(l, Reserved.Collect);
        if (what == LuaGCOptions.LUA_GCSTEP) lua_pushinteger(l, data);
        else lua_pushnil(l);
        if (lua_pcall(l, 1, 1, 0) != 0)
        {
            ReportFinaliser(l);
            return 0;
        }
        bool endedCycle = lua_toboolean(l, -1);
        lua_pop(l, 1);
        return endedCycle ? 1 : 0;
    }

    /// <summary>Pops and logs the error that ended a step of the collector. A full call stack is the running script's to report.</summary>
    internal static void ReportFinaliser(nint l)
    {
        string message = lua_type(l, -1) == LuaTypes.LUA_TSTRING ? lua_tostring(l, -1) : luaL_typename(l, -1);
        lua_pop(l, 1);
        bool isStackFull = message.EndsWith("stack overflow", StringComparison.Ordinal) || message == "error in error handling";
        if (!isStackFull) HostFunctions.Log($"error in a finaliser: {message}");
    }

    /// <summary>Pushes the running coroutine; true when it is the state's main thread.</summary>
    public static bool lua_pushthread(nint l) => LuaNative.lua_pushthread(l) != 0;

    public static int lua_status(nint l) => LuaNative.lua_status(l);
    public static void lua_xmove(nint from, nint to, int count) => LuaNative.lua_xmove(from, to, count);

    // The stack

    public static int lua_gettop(nint l) => LuaNative.lua_gettop(l);
    public static void lua_settop(nint l, int index) => LuaNative.lua_settop(l, index);
    public static void lua_pop(nint l, int count) => LuaNative.lua_settop(l, -count - 1);
    public static void lua_pushvalue(nint l, int index) => LuaNative.lua_pushvalue(l, index);
    public static void lua_remove(nint l, int index) => LuaNative.lua_remove(l, index);
    public static void lua_insert(nint l, int index) => LuaNative.lua_insert(l, index);

    /// <summary>Makes room for more values; a host function starts with room for 20. False when the stack can't grow that far.</summary>
    public static bool lua_checkstack(nint l, int extra) => LuaNative.lua_checkstack(l, extra) != 0;

    public static int lua_absindex(nint l, int index) => index > 0 ? index : LuaNative.lua_gettop(l) + index + 1;
    public static int lua_upvalueindex(int i) => LuaIndexes.LUA_GLOBALSINDEX - i;

    // Reading values

    public static LuaTypes lua_type(nint l, int index) => (LuaTypes)LuaNative.lua_type(l, index);

    public static string lua_typename(nint l, LuaTypes type) => type switch
    {
        LuaTypes.LUA_TNONE => "no value",
        LuaTypes.LUA_TNIL => "nil",
        LuaTypes.LUA_TBOOLEAN => "boolean",
        LuaTypes.LUA_TNUMBER => "number",
        LuaTypes.LUA_TSTRING => "string",
        LuaTypes.LUA_TTABLE => "table",
        LuaTypes.LUA_TFUNCTION => "function",
        LuaTypes.LUA_TTHREAD => "thread",
        _ => "userdata",
    };

    public static string luaL_typename(nint l, int index) => lua_typename(l, lua_type(l, index));

    public static bool lua_isnil(nint l, int index) => lua_type(l, index) == LuaTypes.LUA_TNIL;
    public static bool lua_isboolean(nint l, int index) => lua_type(l, index) == LuaTypes.LUA_TBOOLEAN;
    public static bool lua_istable(nint l, int index) => lua_type(l, index) == LuaTypes.LUA_TTABLE;
    public static bool lua_isfunction(nint l, int index) => lua_type(l, index) == LuaTypes.LUA_TFUNCTION;
    public static bool lua_isnumber(nint l, int index) => LuaNative.lua_isnumber(l, index) != 0;
    public static bool lua_isstring(nint l, int index) => LuaNative.lua_isstring(l, index) != 0;
    public static bool lua_isuserdata(nint l, int index) => LuaNative.lua_isuserdata(l, index) != 0;

    public static bool lua_toboolean(nint l, int index) => LuaNative.lua_toboolean(l, index) != 0;
    public static double lua_tonumber(nint l, int index) => LuaNative.lua_tonumber(l, index);

    /// <summary>The number as 32 bits: higher bits are dropped, not clamped.</summary>
    public static int lua_tointeger(nint l, int index) => unchecked((int)LuaNative.lua_tointeger(l, index));

    public static nint lua_touserdata(nint l, int index) => LuaNative.lua_touserdata(l, index);
    public static int lua_rawlen(nint l, int index) => (int)LuaNative.lua_objlen(l, index);

    /// <summary>The text up to its first zero byte; empty when the value is neither a string nor a number.</summary>
    public static string lua_tostring(nint l, int index) => TextAt(l, index) ?? "";

    /// <summary>The same, but null when the value is neither a string nor a number.</summary>
    internal static string? TextAt(nint l, int index)
    {
        if (!TryGetBytes(l, index, out ReadOnlySpan<byte> bytes)) return null;
        // Scripts pass the same short names again and again.
        ref string? recent =
            ref s_recentTexts[(int)((nuint)Unsafe.AsPointer(ref MemoryMarshal.GetReference(bytes)) >> 4) & (s_recentTexts.Length - 1)];
        if (recent != null && Ascii.Equals(bytes, recent)) return recent;
        string text = Decode(bytes);
        if (text.Length <= MaxCachedTextLength) recent = text;
        return text;
    }

    private static string Decode(ReadOnlySpan<byte> bytes)
    {
        int zero = bytes.IndexOf((byte)0);
        return Encoding.UTF8.GetString(zero < 0 ? bytes : bytes[..zero]);
    }

    /// <summary>All bytes of a string or number, zero bytes included; null for other values.</summary>
    public static byte[]? lua_tobytes(nint l, int index) =>
        TryGetBytes(l, index, out ReadOnlySpan<byte> bytes) ? bytes.ToArray() : null;

    /// <summary>
    /// The bytes of a string, where Lua keeps them: valid while the string is on the stack. A number is read from a copy,
    /// because Lua would turn the value on the stack into a string and a table walk in progress would lose its key.
    /// </summary>
    public static bool TryGetBytes(nint l, int index, out ReadOnlySpan<byte> bytes)
    {
        nuint length;
        switch (lua_type(l, index))
        {
            case LuaTypes.LUA_TSTRING:
                byte* text = LuaNative.StringAt(l, index, &length);
                bytes = new ReadOnlySpan<byte>(text, (int)length);
                return true;
            case LuaTypes.LUA_TNUMBER:
                LuaNative.lua_pushvalue(l, index);
                text = LuaNative.lua_tolstring(l, -1, &length);
                bytes = new ReadOnlySpan<byte>(text, (int)length).ToArray();
                lua_pop(l, 1);
                return true;
            default:
                bytes = default;
                return false;
        }
    }

    // Argument checks: a failure is a host exception, which the wrapper around the host function turns into a script error.

    public static void luaL_checktype(nint l, int index, LuaTypes expected)
    {
        LuaTypes actual = lua_type(l, index);
        if (actual != expected) throw new LuaException($"arg {index} expect {lua_typename(l, expected)}, got {lua_typename(l, actual)}");
    }

    public static int luaL_checkinteger(nint l, int index)
    {
        luaL_checktype(l, index, LuaTypes.LUA_TNUMBER);
        return lua_tointeger(l, index);
    }

    public static double luaL_checknumber(nint l, int index)
    {
        luaL_checktype(l, index, LuaTypes.LUA_TNUMBER);
        return LuaNative.lua_tonumber(l, index);
    }

    // Pushing values

    public static void lua_pushnil(nint l) => LuaNative.lua_pushnil(l);
    public static void lua_pushboolean(nint l, bool value) => LuaNative.lua_pushboolean(l, value ? 1 : 0);
    public static void lua_pushnumber(nint l, double value) => LuaNative.lua_pushnumber(l, value);
    public static void lua_pushinteger(nint l, int value) => LuaNative.lua_pushinteger(l, value);
    public static void lua_pushlightuserdata(nint l, nint pointer) => LuaNative.lua_pushlightuserdata(l, pointer);

    /// <summary>Pushes a text as UTF-8; null pushes nil.</summary>
    public static void lua_pushstring(nint l, string? text)
    {
        if (text == null) LuaNative.lua_pushnil(l);
        else lua_pushstring(l, text.AsSpan());
    }

    [SkipLocalsInit]
    public static void lua_pushstring(nint l, ReadOnlySpan<char> text)
    {
        const int onStack = 768;
        int maxBytes = text.Length * 3;
        byte[]? rented = maxBytes > onStack ? ArrayPool<byte>.Shared.Rent(maxBytes) : null;
        Span<byte> buffer = rented ?? stackalloc byte[onStack];
        lua_pushlstring(l, buffer[..Encoding.UTF8.GetBytes(text, buffer)]);
        if (rented != null) ArrayPool<byte>.Shared.Return(rented);
    }

    public static void lua_pushlstring(nint l, byte[] bytes, int length) => lua_pushlstring(l, bytes.AsSpan(0, length));

    public static void lua_pushlstring(nint l, ReadOnlySpan<byte> bytes)
    {
        byte nothing;
        fixed (byte* first = bytes) LuaNative.lua_pushlstring(l, first == null ? &nothing : first, (nuint)bytes.Length);
    }

    /// <summary>Pushes a host function. When it throws, the script that called it gets a script error with the exception's text.</summary>
    public static void lua_pushcfunction(nint l, LuaCSFunction function) => lua_pushcclosure(l, function, 0);

    /// <summary>
    /// The same with up to three upvalues taken from the stack; the function reads them at <see cref="lua_upvalueindex"/>.
    /// </summary>
    public static void lua_pushcclosure(nint l, LuaCSFunction function, int upvalueCount) => HostFunctions.Push(l, function, upvalueCount);

    // Tables. Without a metatable the raw operation does the same and is several times faster.

    public static void lua_createtable(nint l, int arraySize, int fieldCount) => LuaNative.lua_createtable(l, arraySize, fieldCount);
    public static void lua_newtable(nint l) => LuaNative.lua_createtable(l, 0, 0);

    public static void lua_rawget(nint l, int index)
    {
        ExpectTable(l, index);
        LuaNative.lua_rawget(l, index);
    }

    public static void lua_rawset(nint l, int index)
    {
        ExpectTable(l, index);
        ExpectKey(l, -2);
        LuaNative.lua_rawset(l, index);
    }

    public static void lua_rawgeti(nint l, int index, int key)
    {
        ExpectTable(l, index);
        LuaNative.lua_rawgeti(l, index, key);
    }

    public static void lua_rawseti(nint l, int index, int key)
    {
        ExpectTable(l, index);
        LuaNative.lua_rawseti(l, index, key);
    }

    /// <summary>Replaces the key on the stack top by the value under it, with metamethods.</summary>
    public static void lua_gettable(nint l, int index)
    {
        if (IsPlainTable(l, index))
        {
            LuaNative.lua_rawget(l, index);
            return;
        }
        PushHelper(l, index, Reserved.Read, argumentsOnTop: 1);
        Run(l, 2, 1);
    }

    /// <summary>Stores the value on the stack top under the key below it, with metamethods, and pops both.</summary>
    public static void lua_settable(nint l, int index)
    {
        if (IsPlainTable(l, index))
        {
            ExpectKey(l, -2);
            LuaNative.lua_rawset(l, index);
            return;
        }
        PushHelper(l, index, Reserved.Write, argumentsOnTop: 2);
        Run(l, 3, 0);
    }

    public static void lua_getfield(nint l, int index, string key)
    {
        index = Absolute(l, index);
        lua_pushstring(l, key);
        lua_gettable(l, index);
    }

    public static void lua_setfield(nint l, int index, string key)
    {
        index = Absolute(l, index);
        lua_pushstring(l, key);
        LuaNative.lua_insert(l, -2);
        lua_settable(l, index);
    }

    public static void lua_getglobal(nint l, string name) => lua_getfield(l, LuaIndexes.LUA_GLOBALSINDEX, name);
    public static void lua_setglobal(nint l, string name) => lua_setfield(l, LuaIndexes.LUA_GLOBALSINDEX, name);
    public static void lua_pushglobaltable(nint l) => LuaNative.lua_pushvalue(l, LuaIndexes.LUA_GLOBALSINDEX);

    /// <summary>
    /// One step of a table walk: takes the key on the stack top and pushes the next key and its value, or nothing at the end.
    /// </summary>
    public static bool lua_next(nint l, int index)
    {
        ExpectTable(l, index);
        PushHelper(l, index, Reserved.Next, argumentsOnTop: 1);
        Run(l, 2, 2);
        if (!lua_isnil(l, -2)) return true;
        lua_pop(l, 2);
        return false;
    }

    public static bool lua_getmetatable(nint l, int index) => LuaNative.lua_getmetatable(l, index) != 0;
    public static void lua_setmetatable(nint l, int index) => LuaNative.lua_setmetatable(l, index);

    /// <summary>Pushes the metatable registered under a name, or nil.</summary>
    public static void luaL_getmetatable(nint l, string name)
    {
        lua_pushstring(l, name);
        LuaNative.lua_rawget(l, LuaIndexes.LUA_REGISTRYINDEX);
    }

    // Comparing

    public static bool lua_rawequal(nint l, int first, int second) => LuaNative.lua_rawequal(l, first, second) != 0;

    /// <summary>Equality as scripts see it, with metamethods.</summary>
    public static bool lua_equal(nint l, int first, int second)
    {
        if (lua_rawequal(l, first, second)) return true;
        LuaTypes type = lua_type(l, first);
        if (type != lua_type(l, second) || type is not (LuaTypes.LUA_TTABLE or LuaTypes.LUA_TUSERDATA)) return false;
        (first, second) = (Absolute(l, first), Absolute(l, second));
        lua_getref(l, Reserved.Equal);
        LuaNative.lua_pushvalue(l, first);
        LuaNative.lua_pushvalue(l, second);
        Run(l, 2, 1);
        bool equal = lua_toboolean(l, -1);
        lua_pop(l, 1);
        return equal;
    }

    // Running code

    /// <summary>Loads a chunk: 0 and the function, or an error code and the message.</summary>
    public static int luaL_loadbuffer(nint l, byte[] chunk, int size, string name)
    {
        if (size > 0 && chunk[0] == CompiledChunkMark && !AllowCompiledChunks)
        {
            lua_pushstring(l, $"{name.TrimStart('@')}: compiled scripts are not allowed");
            return SyntaxError;
        }
        byte[] chunkName = Encoding.UTF8.GetBytes(name + '\0');
        fixed (byte* first = chunk, firstOfName = chunkName)
        {
            byte nothing;
            return LuaNative.luaL_loadbuffer(l, first == null ? &nothing : first, (nuint)size, firstOfName);
        }
    }

    public static int luaL_loadstring(nint l, string text)
    {
        byte[] chunk = Encoding.UTF8.GetBytes(text);
        return luaL_loadbuffer(l, chunk, chunk.Length, text);
    }

    public static int lua_dostring(nint l, string text)
    {
        int status = luaL_loadstring(l, text);
        return status != 0 ? status : lua_pcall(l, 0, LUA_MULTRET, 0);
    }

    /// <summary>
    /// A protected call for callers that have no use for an error code: a script error becomes a <see cref="LuaException"/>.
    /// </summary>
    public static void lua_call(nint l, int argumentCount, int resultCount) => Run(l, argumentCount, resultCount);

    /// <summary>
    /// The message handler for the host's own protected calls: logs the error and its traceback. Push it below the function's arguments.
    /// </summary>
    [MessageHandler]
    public static int LuaErrorHandler(nint l)
    {
        if (!HasRoom(l)) return ShortReport(l);
        string error = SarvilState.ErrorText(l);
        Logger.LogError($"LuaError : {error}");
        Logger.LogError(SarvilState.Traceback(l, error, 2));
        return Corelay.DLL.LuaDebugger.ErrorHandler(l);
    }

    /// <summary>All that a message handler can do when scripts are nested too deep for a traceback.</summary>
    internal static int ShortReport(nint l)
    {
        Logger.LogError($"LuaError : {(lua_type(l, 1) == LuaTypes.LUA_TSTRING ? lua_tostring(l, 1) : luaL_typename(l, 1))}");
        return 0;
    }

    /// <summary>
    /// Lua calls this just before it ends the process. Every call that can raise runs protected, so only an exhausted memory gets here.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Panic(nint l)
    {
        try { Logger.LogError($"unprotected error in call to Lua API ({lua_tostring(l, -1)})"); }
        catch (Exception) { /* The log itself is broken. */ }
        return 0;
    }

    // References

    public static int luaL_ref(nint l, int table) => LuaNative.luaL_ref(l, table);
    public static void luaL_unref(nint l, int table, int reference) => LuaNative.luaL_unref(l, table, reference);
    public static void lua_getref(nint l, int reference) => LuaNative.lua_rawgeti(l, LuaIndexes.LUA_REGISTRYINDEX, reference);
    public static void lua_unref(nint l, int reference) => LuaNative.luaL_unref(l, LuaIndexes.LUA_REGISTRYINDEX, reference);

    // Steps of the operations above

    private static void Run(nint l, int argumentCount, int resultCount)
    {
        if (lua_pcall(l, argumentCount, resultCount, 0) != 0) throw Raised(l);
    }

    private static LuaException Raised(nint l)
    {
        string message = lua_tostring(l, -1);
        lua_pop(l, 1);
        return new LuaException($"unprotected error in call to Lua API ({message})");
    }

    private static bool IsPlainTable(nint l, int index)
    {
        LuaTypes type = lua_type(l, index);
        bool hasMetatable = LuaNative.lua_getmetatable(l, index) != 0;
        if (hasMetatable) lua_pop(l, 1);
        else if (type != LuaTypes.LUA_TTABLE)
            throw new LuaException($"unprotected error in call to Lua API (attempt to index a {lua_typename(l, type)} value)");
        return !hasMetatable;
    }

    /// <summary>Puts a protected helper and the value at the index below the arguments that are on the stack top already.</summary>
    private static void PushHelper(nint l, int index, int helper, int argumentsOnTop)
    {
        LuaNative.lua_pushvalue(l, index);
        LuaNative.lua_insert(l, -argumentsOnTop - 1);
        lua_getref(l, helper);
        LuaNative.lua_insert(l, -argumentsOnTop - 2);
    }

    private static int Absolute(nint l, int index) => index is > 0 or <= LuaIndexes.LUA_REGISTRYINDEX ? index : lua_absindex(l, index);

    private static void ExpectTable(nint l, int index)
    {
        LuaTypes type = lua_type(l, index);
        if (type != LuaTypes.LUA_TTABLE) throw new LuaException($"expect table at {index}, got {lua_typename(l, type)}");
    }

    private static void ExpectKey(nint l, int index)
    {
        LuaTypes type = lua_type(l, index);
        if (type == LuaTypes.LUA_TNIL) throw new LuaException("table index is nil");
        if (type == LuaTypes.LUA_TNUMBER && double.IsNaN(LuaNative.lua_tonumber(l, index))) throw new LuaException("table index is NaN");
    }
}
