using System.Text.Json;
using Engine;
using Sarvil;

// Web requests for scripts, and the JSON in which services answer.
public partial class Export2Lua
{
    private const int LoggedJsonLength = 200;

    // Get(address, callback): the callback gets the reply's text, or no argument after a failure.
    private static int Get(nint L)
    {
        SarvilObject.checkType(L, 2, out LuaFunction? callback);
        Main.main?.Get(LuaDLL.lua_tostring(L, 1), callback);
        return 0;
    }

    // Post(address, fields, callback): the same with a form. Values that are neither text nor number go as 0.
    private static int Post(nint L)
    {
        if (!LuaDLL.lua_istable(L, 2))
            return 0;
        List<KeyValuePair<string, string>> form = [];
        for (LuaDLL.lua_pushnil(L); LuaDLL.lua_next(L, 2); LuaDLL.lua_pop(L, 1))
        {
            // Reading a number key as text would turn it into one, and the walk would lose its place.
            if (LuaDLL.lua_type(L, -2) == LuaTypes.LUA_TSTRING)
                form.Add(new(LuaDLL.lua_tostring(L, -2), LuaDLL.lua_isstring(L, -1) ? LuaDLL.lua_tostring(L, -1) : "0"));
        }
        SarvilObject.checkType(L, 3, out LuaFunction? callback);
        Main.main?.Post(LuaDLL.lua_tostring(L, 1), form, callback);
        return 0;
    }

    // JsonToLua(text): the text members of an object, one level deep.
    private static int JsonToLua(nint L)
    {
        string text = LuaDLL.lua_tostring(L, 1);
        if (text.Length == 0)
            return 0;
        using JsonDocument? json = ParseJson(text);
        if (json?.RootElement is not { ValueKind: JsonValueKind.Object } root)
        {
            Log.Error($"JsonToLua: is not json data={text[..Math.Min(text.Length, LoggedJsonLength)]}");
            return 0;
        }
        PushJsonObject(L, root, textsOnly: true);
        return 1;
    }

    // JsonToLuaRec(text): its texts, integers, booleans and objects, at every level. Fractions, lists and null are left out.
    private static int JsonToLuaRec(nint L)
    {
        string text = LuaDLL.lua_tostring(L, 1);
        if (text.Length == 0)
            return 0;
        using JsonDocument? json = ParseJson(text);
        if (json is null)
            Log.Error($"JsonToLuaRec: {text.Length} characters that are no JSON, or nested too deeply");
        if (json?.RootElement is { ValueKind: JsonValueKind.Object } root)
            PushJsonObject(L, root, textsOnly: false);
        else
            LuaDLL.lua_newtable(L);
        return 1;
    }

    /// <summary>Null for a text that is malformed or more than 64 levels deep.</summary>
    private static JsonDocument? ParseJson(string text)
    {
        try
        {
            return JsonDocument.Parse(PlatformJson.WithoutHalfCharacters(text.TrimStart('\uFEFF')));
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private static void PushJsonObject(nint L, JsonElement json, bool textsOnly)
    {
        if (!LuaDLL.lua_checkstack(L, 3))
            throw new InvalidOperationException("The script stack is full");
        LuaDLL.lua_newtable(L);
        foreach (JsonProperty member in json.EnumerateObject())
        {
            JsonElement value = member.Value;
            LuaDLL.lua_pushstring(L, member.Name);
            if (value.ValueKind == JsonValueKind.String)
                LuaDLL.lua_pushstring(L, value.GetString());
            else if (textsOnly)
                LuaDLL.lua_pushnil(L);
            else if (value.ValueKind == JsonValueKind.Object)
                PushJsonObject(L, value, textsOnly);
            else if (value.ValueKind is JsonValueKind.True or JsonValueKind.False)
                LuaDLL.lua_pushboolean(L, value.GetBoolean());
            else if (value.ValueKind == JsonValueKind.Number && value.TryGetInt64(out long integer))
                LuaDLL.lua_pushnumber(L, integer);
            else
                LuaDLL.lua_pushnil(L);
            LuaDLL.lua_rawset(L, -3);
        }
    }
}
