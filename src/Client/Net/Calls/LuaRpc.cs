using Corelay.Formats;
using Engine;
using Sarvil;

namespace Corelay.Net;

/// <summary>One kind of call that scripts send or receive.</summary>
public sealed class LuaRpcProtocol(string name, string signature)
{
    private const int NotLookedUp = -1;

    public string Name { get; } = name;

    public string ParamInfo => Signature.Text;

    /// <summary>The script's handler, found at the first call and kept.</summary>
    public int FuncID { get; set; } = NotLookedUp;

    public bool HasHandler => FuncID != NotLookedUp;

    internal CallSignature Signature { get; } = new(signature);
}

/// <summary>
/// Turns script calls into packets and packets into script calls. The scripts declare what they send and what they
/// receive, each with a signature; client and gate compare the two lists by a checksum.
/// </summary>
public sealed class LuaRpc(nint state)
{
    private const int Delivered = 0;
    private const int UnknownProtocol = -1;
    private const int NoHandlerTable = -2;
    private const int NoHandler = -3;
    private const int HandlerGone = -4;
    private const int HandlerFailed = -6;

    private readonly List<LuaRpcProtocol> m_vecPackProtocols = [];

    // Numbers count from 1; entry 0 stays empty.
    private readonly List<LuaRpcProtocol> m_vecUnPackProtocols = [];

    private readonly ScriptCallValues _received = new(state);

    // One for each depth: encoding an argument may run a script that sends a call of its own.
    private readonly Stack<(ByteBuffer Buffer, ScriptCallValues Arguments)> _idleWriters = new();

    private string m_strPackTableName = "";
    private string m_strUnPackTableName = "";

    /// <summary>The codec of the scripts that run; null before they start.</summary>
    public static LuaRpc? CltLogicLuaRpc { get => Runtime.Current.Find<LuaRpc>(); set => Runtime.Current.Set(value); }

    /// <summary>The global script table that gets a function for each call to send.</summary>
    public string PackTableName
    {
        set => m_strPackTableName = NameTable(m_strPackTableName, value);
    }

    /// <summary>The global script table in which the handlers of received calls are found.</summary>
    public string UnPackTableName
    {
        set => m_strUnPackTableName = NameTable(m_strUnPackTableName, value);
    }

    public uint GetPackKey() => Key(m_vecPackProtocols);

    public uint GetUnpackKey() => Key(m_vecUnPackProtocols);

    /// <summary>Declares a call that scripts send: it appears as a function in the send table.</summary>
    public void AddPackProtocol(int id, string name, string signature)
    {
        int top = LuaDLL.lua_gettop(state);
        if (!PushGlobalTable(m_strPackTableName))
        {
            LuaDLL.lua_settop(state, top);
            Assert($"No table for the calls that scripts send: {name}");
            return;
        }

        var protocol = new LuaRpcProtocol(name, signature);
        m_vecPackProtocols.Add(protocol);
        LuaDLL.lua_pushstring(state, name);
        LuaDLL.lua_pushcfunction(state, l => Send(l, (ushort)id, protocol));
        LuaDLL.lua_rawset(state, -3);
        LuaDLL.lua_settop(state, top);
    }

    /// <summary>Declares a call that scripts receive. Its number is its place in the list, whatever the id says.</summary>
    public void AddUnPackProtocol(int id, string name, string signature)
    {
        if (m_strUnPackTableName.Length == 0)
        {
            Assert($"No table for the calls that scripts receive: {id} {name}");
            return;
        }

        if (m_vecUnPackProtocols.Count == 0)
            m_vecUnPackProtocols.Add(new LuaRpcProtocol("", ""));
        m_vecUnPackProtocols.Add(new LuaRpcProtocol(name, signature));
    }

    /// <summary>Delivers one received call: 0, or a negative number that tells why not.</summary>
    public sbyte UnPackProtocol(uint connId, ByteBuffer buffer)
    {
        int top = LuaDLL.lua_gettop(state);
        try
        {
            int number = buffer.ReadUShort();
            if (number == 0 || number >= m_vecUnPackProtocols.Count)
                return UnknownProtocol;
            return (sbyte)Deliver(m_vecUnPackProtocols[number], buffer);
        }
        finally
        {
            LuaDLL.lua_settop(state, top);
        }
    }

    private int Deliver(LuaRpcProtocol protocol, ByteBuffer buffer)
    {
        LuaDLL.lua_checkstack(state, protocol.ParamInfo.Length + 8);
        if (!protocol.HasHandler && FindHandler(protocol) is var missing and not Delivered)
            return missing;

        LuaDLL.lua_pushcfunction(state, LuaDLL.LuaErrorHandler);
        int handler = LuaDLL.lua_gettop(state);
        LuaDLL.lua_getref(state, protocol.FuncID);
        if (!LuaDLL.lua_isfunction(state, -1))
            return HandlerGone;

        LuaDLL.lua_pushnumber(state, GameConnection.Instance.GetConnId());
        int wrong = CallCodec.Read(buffer, protocol.Signature, _received);
        if (wrong != CallCodec.Done)
            throw new InvalidDataException($"Rpc deserialize error, param index: {wrong} ({protocol.Name})");

        if (LuaDLL.lua_pcall(state, LuaDLL.lua_gettop(state) - handler - 1, 0, handler) == 0)
            return Delivered;
        Log.Error($"Call RPC {m_strUnPackTableName}.{protocol.Name} error. param {protocol.ParamInfo}\n");
        return HandlerFailed;
    }

    private int FindHandler(LuaRpcProtocol protocol)
    {
        if (!PushGlobalTable(m_strUnPackTableName))
            return NoHandlerTable;
        LuaDLL.lua_pushstring(state, protocol.Name);
        LuaDLL.lua_rawget(state, -2);
        if (!LuaDLL.lua_isfunction(state, -1))
            return NoHandler;
        protocol.FuncID = LuaDLL.luaL_ref(state, LuaIndexes.LUA_REGISTRYINDEX);
        return Delivered;
    }

    // A script calls it with the connection's id and the arguments.
    private int Send(nint l, ushort id, LuaRpcProtocol protocol)
    {
        int top = LuaDLL.lua_gettop(l);
        if ((uint)(long)LuaDLL.lua_tonumber(l, 1) != GameConnection.Instance.GetConnId())
            return 0;

        (ByteBuffer buffer, ScriptCallValues arguments) =
            _idleWriters.Count > 0 ? _idleWriters.Pop() : (new ByteBuffer(), new ScriptCallValues(l, firstArgument: 2));
        try
        {
            arguments.Reset(l);
            buffer.Reset(null);
            buffer.WriteUShort(id);
            int wrong = CallCodec.Write(buffer, protocol.Signature, arguments);
            if (wrong != CallCodec.Done)
                throw new RpcException($"Rpc serialize error, param index: {wrong}");
            GameConnection.Instance.SendMessage(buffer, Clt2GateProtocol.eLuaPacket);
            return 0;
        }
        finally
        {
            LuaDLL.lua_settop(l, top);
            _idleWriters.Push((buffer, arguments));
        }
    }

    private string NameTable(string before, string name)
    {
        if (before.Length > 0)
            Assert($"The table {before} is named anew: {name}");
        int top = LuaDLL.lua_gettop(state);
        if (!PushGlobalTable(name))
        {
            LuaDLL.lua_newtable(state);
            LuaDLL.lua_setglobal(state, name);
        }

        LuaDLL.lua_settop(state, top);
        return name;
    }

    private bool PushGlobalTable(string name)
    {
        if (name.Length == 0)
            return false;
        LuaDLL.lua_getglobal(state, name);
        return LuaDLL.lua_istable(state, -1);
    }

    private static uint Key(List<LuaRpcProtocol> protocols)
    {
        uint key = 0;
        foreach (LuaRpcProtocol protocol in protocols)
            key = CRC32.hash(CRC32.hash(key, protocol.Name), protocol.ParamInfo);
        return key;
    }

    private static void Assert(string text) => Runtime.Current.Log.Write(LogKind.Assertion, text);

    /// <summary>Reaches the calling script with its message alone.</summary>
    private sealed class RpcException(string message) : Exception(message)
    {
        public override string ToString() => Message;
    }
}
