// Calls between scripts and the gate.
public partial class Export2Lua
{
    /// <summary>Declares a call that scripts send.</summary>
    public static void AddPackProtocol(int id, string name, string? signature) =>
        LuaRpc.CltLogicLuaRpc?.AddPackProtocol(id, Named(name), signature ?? "");

    /// <summary>Declares a call that scripts receive.</summary>
    public static void AddUnPackProtocol(int id, string name, string? signature) =>
        LuaRpc.CltLogicLuaRpc?.AddUnPackProtocol(id, Named(name), signature ?? "");

    /// <summary>Names the global table of the functions that send.</summary>
    public static void SetPackName(string name)
    {
        if (LuaRpc.CltLogicLuaRpc is { } calls)
            calls.PackTableName = Named(name);
    }

    /// <summary>Names the global table of the functions that receive.</summary>
    public static void SetUnPackName(string name)
    {
        if (LuaRpc.CltLogicLuaRpc is { } calls)
            calls.UnPackTableName = Named(name);
    }

    /// <summary>A checksum of the calls that scripts send, for the gate to compare.</summary>
    public static uint GetPackKey() => LuaRpc.CltLogicLuaRpc?.GetPackKey() ?? 0;

    /// <summary>The same for the calls that they receive.</summary>
    public static uint GetUnpackKey() => LuaRpc.CltLogicLuaRpc?.GetUnpackKey() ?? 0;

    /// <summary>Received packets wait until <see cref="StartDispatch"/>.</summary>
    public static void StopDispatch() => NetworkManager.Dispatch(false);

    /// <summary>Packets are handled again, those that have waited first.</summary>
    public static void StartDispatch() => NetworkManager.Dispatch(true);

    /// <summary>After the link is lost: forgets which actors the server had hidden.</summary>
    public static void OnDisconnect() => ActorMgr.Instance.OnDisconnect();

    /// <summary>Nil comes in as null. A call that was declared without a name would spoil the checksums for good.</summary>
    private static string Named(string? name) => name ?? throw new ArgumentNullException(nameof(name));
}
