using System.Text;
using Engine;

namespace Sarvil;

/// <summary>Names and bytes to running scripts.</summary>
public partial class SarvilState
{
    private const string DefaultChunkName = "temp buffer";

    /// <summary>Reads a script file; without one the engine's built-in texts serve.</summary>
    public static LoaderDelegate? loaderDelegate;

    /// <summary>Gives a file's bytes, or null. May fill the file's absolute name.</summary>
    public delegate byte[]? LoaderDelegate(string fn, ref string absoluteFn);

    // For the host

    public static byte[]? loadFile(string fn, ref string absoluteFn)
    {
        try
        {
            return loaderDelegate != null ? loaderDelegate(fn, ref absoluteFn) : BuiltInScript(fn);
        }
        catch (Exception failure)
        {
            throw new LuaException(failure.Message);
        }
    }

    private static byte[]? BuiltInScript(string fn) =>
        Runtime.Current.Assets.BuiltIn<TextAsset>(fn.Replace('.', '/'))?.Bytes;

    /// <summary>The bytes without the mark that some editors put before UTF-8 text.</summary>
    public static byte[] CleanUTF8Bom(byte[] bytes) =>
        bytes.Length > 3 && bytes.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? bytes[3..] : bytes;

    public object? doString(string chunk, string chunkname = DefaultChunkName) =>
        doBuffer(Encoding.UTF8.GetBytes(chunk), chunkname, out object? result) ? result : null;

    /// <summary>Runs a file. Null when it is missing or fails, which is logged; a syntax error is an exception.</summary>
    public object? doFile(string fn)
    {
        string absolute = "";
        byte[]? bytes = loadFile(fn, ref absolute);
        if (bytes == null)
        {
            Logger.LogError($"Can't find {fn}");
            return null;
        }
        return doBuffer(bytes, "@" + fn, out object? result) ? result : null;
    }

    /// <summary>Runs a chunk. False when it failed, which the message handler has reported; a syntax error is an exception.</summary>
    public bool doBuffer(byte[] bytes, string chunkname, out object? ret)
    {
        bytes = CleanUTF8Bom(bytes);
        ret = null;
        nint l = L;
        int top = LuaDLL.lua_gettop(l);
        try
        {
            int handler = SarvilObject.pushTry(l);
            if (LuaDLL.luaL_loadbuffer(l, bytes, bytes.Length, chunkname) != 0) throw new LuaException(LuaDLL.lua_tostring(l, -1));
            if (lua_pcall(l, 0, LuaDLL.LUA_MULTRET, handler) != 0) return false;
            LuaDLL.lua_remove(l, handler);
            ret = topObjects(handler - 1);
            return true;
        }
        finally
        {
            LuaDLL.lua_settop(l, top);
            CloseIfAsked();
        }
    }

    // For scripts

    /// <summary>The loader behind "require": the chunk, or nil so that the next loader is asked.</summary>
    internal static int loader(nint l)
    {
        string name = LuaDLL.lua_tostring(l, 1);
        string absolute = "";
        byte[]? bytes = loadFile(name, ref absolute);
        LuaDLL.lua_pushboolean(l, true);
        if (bytes == null)
        {
            LuaDLL.lua_pushnil(l);
            return 2;
        }
        if (LuaDLL.luaL_loadbuffer(l, bytes, bytes.Length, "@" + name) == 0) return 2;
        return SarvilObject.error(l, LuaDLL.lua_tostring(l, -1));
    }

    internal static int loadfile(nint l)
    {
        loader(l);
        return LuaDLL.lua_isnil(l, -1) ? SarvilObject.error(l, $"Can't find {LuaDLL.lua_tostring(l, 1)}") : 2;
    }

    /// <summary>Copies the members of a type table into the globals, up to the first name that exists already.</summary>
    internal static int import(nint l)
    {
        LuaDLL.luaL_checktype(l, 1, LuaTypes.LUA_TSTRING);
        string path = LuaDLL.lua_tostring(l, 1);
        LuaDLL.lua_pushglobaltable(l);
        foreach (string key in path.Split('.'))
        {
            LuaDLL.lua_getfield(l, -1, key);
            LuaDLL.lua_remove(l, -2);
            if (!LuaDLL.lua_istable(l, -1)) return SarvilObject.error(l, $"expect {path} is type table");
        }
        int table = LuaDLL.lua_gettop(l);
        LuaDLL.lua_pushnil(l);
        while (LuaDLL.lua_next(l, table))
        {
            LuaDLL.lua_pushvalue(l, -2);
            LuaDLL.lua_gettable(l, LuaIndexes.LUA_GLOBALSINDEX);
            if (!LuaDLL.lua_isnil(l, -1)) return SarvilObject.error(l,
                $"{LuaDLL.lua_tostring(l, -3)} had existed, import can't overload it.");
            LuaDLL.lua_pop(l, 1);
            LuaDLL.lua_pushvalue(l, -2);
            LuaDLL.lua_insert(l, -2);
            LuaDLL.lua_settable(l, LuaIndexes.LUA_GLOBALSINDEX);
        }
        return SarvilObject.ok(l);
    }
}
