using System.Numerics;
using System.Text.Json;
using System.Text.Json.Nodes;
using Corelay.Formats;

namespace Corelay.Demo.Recipes;

/// <summary>
/// A walkable scene as its author writes it down: patches of ground, and props from the kit. Tiles, walk grid and map all follow from
/// it, so what looks free is free. "Scene/PLANS.md" describes the file.
/// </summary>
public sealed class ScenePlan
{
    public const string Extension = ".plan.json";

    internal const int TileSize = 30;

    private readonly Vector3 _ambient;
    private readonly Lazy<Site[]> _sites;
    private readonly Lazy<GroundDrawing> _ground;

    private ScenePlan(string name, JsonObject json)
    {
        Name = name;
        SceneIds = [.. List(json, "scenes").Select(id => (int)id)];
        Vector2 tiles = Point(json["tiles"]);
        (Width, Depth) = ((int)tiles.X * TileSize, (int)tiles.Y * TileSize);
        Terrain = new Terrain([.. List(json, "ground").Select(GroundPatch.Read)]);
        Entries = [.. List(json, "entries").Select(Point)];
        Areas = [.. List(json, "areas").Select(Outline.Read)];
        _ambient = json["ambient"] is { } tint ? new Vector3(Numbers(tint, 3)) : Vector3.One;
        _sites = new(() => [.. List(json, "props").SelectMany(entry => PropKit.Build(entry.AsObject(), Terrain))]);
        _ground = new(() => WalkableGround.Of(this));
    }

    public string Name { get; }

    /// <summary>The scenes that play on this level.</summary>
    public IReadOnlyList<int> SceneIds { get; }

    internal int Width { get; }

    internal int Depth { get; }

    internal Terrain Terrain { get; }

    /// <summary>Where players arrive. Ground that can't be reached from any of them is blocked.</summary>
    internal IReadOnlyList<Vector2> Entries { get; }

    /// <summary>The first is area 1.</summary>
    internal IReadOnlyList<Outline> Areas { get; }

    internal IReadOnlyList<Site> Sites => _sites.Value;

    public static ScenePlan Read(string file)
    {
        var readable = new JsonDocumentOptions { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };
        return new ScenePlan(Path.GetFileName(file)[..^Extension.Length],
            JsonNode.Parse(File.ReadAllText(file), null, readable)!.AsObject());
    }

    public GroundDrawing Ground() => _ground.Value;

    /// <summary>The evening's light with the lanterns that reach into a region.</summary>
    internal EveningLight LightIn(Region region)
    {
        Region reached = region.Grown(EveningLight.Range);
        return new EveningLight([.. Sites.SelectMany(site => site.Lights).Where(light => reached.Contains(light.Place.Ground()))])
        {
            Reach = 2.05f,
            Ambient = _ambient,
            Flame = new Vector3(1.48f, 0.9f, 0.3f),
        };
    }

    internal static IEnumerable<JsonNode> List(JsonNode json, string name) => (json[name]?.AsArray() ?? []).OfType<JsonNode>();

    internal static float[] Numbers(JsonNode? json, int count) => json is JsonArray numbers && numbers.Count == count
        ? [.. numbers.Select(number => (float)number!)]
        : throw new FormatException($"{json?.GetPath()}: {count} numbers belong here");

    internal static Vector2 Point(JsonNode? json) => new(Numbers(json, 2));
}

/// <summary>A rectangle of the ground: x and z.</summary>
internal readonly record struct Region(Vector2 Min, Vector2 Max)
{
    public Vector2 Size => Max - Min;

    public Vector2 Middle => (Min + Max) / 2;

    public bool Contains(Vector2 at) => at.X >= Min.X && at.X < Max.X && at.Y >= Min.Y && at.Y < Max.Y;

    public Region Grown(float by) => new(Min - new Vector2(by), Max + new Vector2(by));

    /// <summary>The cells of a grid through the world's origin that touch the region.</summary>
    public IEnumerable<(int Column, int Row)> Cells(Vector2 cell)
    {
        for (int row = (int)MathF.Floor(Min.Y / cell.Y); row < Max.Y / cell.Y; row++)
        {
            for (int column = (int)MathF.Floor(Min.X / cell.X); column < Max.X / cell.X; column++)
                yield return (column, row);
        }
    }
}

internal static class GroundPoints
{
    public static Vector2 Ground(this Vector3 position) => new(position.X, position.Z);

    public static Vector3 AtHeight(this Vector2 at, float height) => new(at.X, height, at.Y);
}
