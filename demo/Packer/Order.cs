using System.Text.Json;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Packer;

/// <summary>
/// An order for a file that a recipe makes: { "recipe": "tone", "file": "bell.ogg", ... }. What else stands there is the
/// recipe's own.
/// </summary>
internal sealed record Order(string Recipe, string File, JsonObject Parameters, string Source)
{
    public const string ListName = "make.json";

    /// <summary>In a "make.json": the archive beside the list that the file goes into, with those of other orders that name it.</summary>
    public string? Archive => (string?)Parameters["archive"];

    /// <summary>Changes with the order and with its recipe's code.</summary>
    public string Version => RecipeBook.VersionOf(Recipe) + Parameters.ToJsonString();

    public static IEnumerable<Order> ReadList(string path) => Read(Json.Read(path).AsArray(), path);

    public static IEnumerable<Order> Read(JsonArray orders, string source)
    {
        foreach (JsonObject order in orders.OfType<JsonObject>())
        {
            if ((string?)order["recipe"] is not { } recipe || (string?)order["file"] is not { } file)
                throw new ContentException($"{source}: an order needs \"recipe\" and \"file\"");
            if (!RecipeBook.All.ContainsKey(recipe))
                throw new ContentException($"{source}: there is no recipe \"{recipe}\", only {string.Join(", ", RecipeBook.All.Keys)}");
            yield return new Order(recipe, file, order, source);
        }
    }

    public byte[] Make()
    {
        try
        {
            return RecipeBook.All[Recipe](Parameters);
        }
        catch (Exception e) when (e is InvalidOperationException or FormatException or JsonException or ArgumentException)
        {
            throw new ContentException($"{Source}: {File}: {e.Message}");
        }
    }
}

internal static class Json
{
    private static readonly JsonDocumentOptions s_readable = new()
    {
        CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true
    };

    public static JsonNode Read(string path)
    {
        try
        {
            return JsonNode.Parse(File.ReadAllText(path), null, s_readable) ?? throw new ContentException($"{path} is empty");
        }
        catch (JsonException e)
        {
            throw new ContentException($"{path}:{Syntax.Describe(e)}");
        }
    }
}
