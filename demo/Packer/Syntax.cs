using System.Text;
using System.Text.Json;
using Corelay.Formats;
using Sarvil;

namespace Corelay.Demo.Packer;

/// <summary>Reads tables, scripts and JSON once as the client will read them, so that nobody meets a mistake in the game.</summary>
internal static class Syntax
{
    public static byte[] ReadChecked(string file)
    {
        byte[] bytes = File.ReadAllBytes(file);
        byte[] text = bytes.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? bytes[Encoding.UTF8.Preamble.Length..] : bytes;
        string? problem = Path.GetExtension(file) switch
        {
            ".csv" => OfTable(bytes),
            ".lua" => OfScript(text),
            ".json" => OfJson(text),
            _ => null,
        };
        return problem is null ? bytes : throw new ContentException($"{file}:{problem}");
    }

    /// <summary>"line: what", for a message that begins with the file.</summary>
    public static string Describe(JsonException mistake) => $"{mistake.LineNumber + 1}: {mistake.Message.Split(" LineNumber")[0]}";

    private static string? OfTable(byte[] bytes)
    {
        var table = new CSVDocument();
        return table.LoadFromBytes(bytes) ? null : $" {table.Problem}";
    }

    private static string? OfJson(byte[] text)
    {
        try
        {
            JsonDocument.Parse(text, new JsonDocumentOptions { MaxDepth = 1000 }).Dispose();
            return null;
        }
        catch (JsonException mistake)
        {
            return Describe(mistake);
        }
    }

    private static string? OfScript(byte[] text)
    {
        nint state;
        try
        {
            state = LuaDLL.luaL_newstate();
        }
        catch (DllNotFoundException)
        {
            // Packing needs no Lua. The client does, and tells how to get it.
            return null;
        }
        // A chunk without a name has messages like ":3: '=' expected".
        string? problem = LuaDLL.luaL_loadbuffer(state, text, text.Length, "=") == 0 ? null : LuaDLL.lua_tostring(state, -1).TrimStart(':');
        LuaDLL.lua_close(state);
        return problem;
    }
}
