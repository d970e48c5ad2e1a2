using Sarvil;

// Orders, reminders and other tables for the platform.
public partial class Export2Lua
{
    // Pay(order): true when the order went to the platform, whose pay handlers tell the rest. False in an edition without one.
    private static int Pay(nint L)
    {
        bool isOrdered = SystemDefine.usingSdk && EndsWithTable(L);
        if (isOrdered)
            Sdk.Pay(ReadOrder(L));
        LuaDLL.lua_pushboolean(L, isOrdered);
        return 1;
    }

    // RegisterLocalPushNotification{notifyId, title, content, extraData, and timeInterval or year to second}: false without a table.
    private static int RegisterLocalPushNotification(nint L)
    {
        bool hasTable = EndsWithTable(L);
        if (hasTable)
            NotifyPushMono.AddLocalPushNotification(ReadReminder(L));
        LuaDLL.lua_pushboolean(L, hasTable);
        return 1;
    }

    // GetNotifyOpenAct(): the extras of the reminder that opened the game, as texts. Only once.
    private static int GetNotifyOpenAct(nint L)
    {
        if (NotifyPushMono.openActiveParam is not { } extras)
            return 0;
        NotifyPushMono.openActiveParam = null;
        LuaDLL.lua_createtable(L, 0, extras.Count);
        foreach ((string key, string? value) in extras)
        {
            LuaDLL.lua_pushstring(L, key);
            LuaDLL.lua_pushstring(L, value ?? "");
            LuaDLL.lua_rawset(L, -3);
        }
        return 1;
    }

    // QueueVoicePlayWithServerID(voiceId, serverId): plays a voice that was recorded on another server.
    private static int QueueVoicePlayWithServerID(nint L)
    {
        Speech.QueueVoicePlay(LuaDLL.lua_tostring(L, 1), LuaDLL.lua_tointeger(L, 2));
        return 0;
    }

    // GetOAID(): the device's advertising id, or nil while the platform hasn't told one.
    private static int GetOAID(nint L)
    {
        if (AndroidTool.sOAID is { Length: > 0 } id)
            LuaDLL.lua_pushstring(L, id);
        else
            LuaDLL.lua_pushnil(L);
        return 1;
    }

    // IOSPay(...), IOSPaySendURL(...), IOSSubmitRoleData(...): true, and nothing else.
    private static int OnlyOnIos(nint L)
    {
        LuaDLL.lua_pushboolean(L, true);
        return 1;
    }

    private static bool EndsWithTable(nint L) => LuaDLL.lua_gettop(L) > 0 && LuaDLL.lua_istable(L, -1);

    private static PayParams ReadOrder(nint L)
    {
        var order = new PayParams
        {
            buyNum = GetTableInt(L, "buyNum"),
            coinNum = GetTableInt(L, "coinNum"),
            price = GetTableInt(L, "price"),
            productId = GetTableString(L, "productId"),
            productName = GetTableString(L, "productName"),
            productDesc = GetTableString(L, "productDesc"),
            roleId = GetTableString(L, "roleId"),
            roleName = GetTableString(L, "roleName"),
            roleLevel = GetTableInt(L, "roleLevel"),
            serverId = GetTableString(L, "serverId"),
            serverName = GetTableString(L, "serverName"),
            vip = GetTableInt(L, "vip"),
            orderNo = GetTableString(L, "orderNo"),
            orderName = GetTableString(L, "orderName"),
            currencyType = GetTableString(L, "currencyType"),
            userId = GetTableString(L, "userId"),
            payStone = GetTableInt(L, "payStone"),
        };
        order.extData = $"{order.serverId}|{order.roleId}|{order.roleName}";
        return order;
    }

    private static LocalPushParams ReadReminder(nint L) => new()
    {
        builderId = GetTableInt(L, "builderId"),
        title = GetTableString(L, "title"),
        content = GetTableString(L, "content"),
        notifyId = GetTableInt(L, "notifyId"),
        timeInterval = GetTableInt(L, "timeInterval"),
        year = GetTableInt(L, "year"),
        month = GetTableInt(L, "month"),
        day = GetTableInt(L, "day"),
        hour = GetTableInt(L, "hour"),
        minute = GetTableInt(L, "minute"),
        second = GetTableInt(L, "second"),
        extras = ReadField(L, "extraData", static (L, _) => ReadExtras(L)),
    };

    /// <summary>Of the value on top of the stack. Pairs whose key is no text are passed over.</summary>
    private static Dictionary<string, string?> ReadExtras(nint L)
    {
        Dictionary<string, string?> extras = [];
        if (!LuaDLL.lua_istable(L, -1))
            return extras;
        for (LuaDLL.lua_pushnil(L); LuaDLL.lua_next(L, -2); LuaDLL.lua_pop(L, 1))
        {
            if (LuaDLL.lua_type(L, -2) == LuaTypes.LUA_TSTRING)
                extras[LuaDLL.lua_tostring(L, -2)] = TextOrNull(L, -1);
        }
        return extras;
    }
}
