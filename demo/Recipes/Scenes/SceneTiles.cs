using System.Numerics;
using System.Text;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Corelay.Demo.Recipes;

/// <summary>
/// The archives of a planned scene. "Group_x_y" is a tile: ground, props, decks, leaves and glow, a draw call each. "Effect_x_y" holds its
/// particles. "Backdrop" is the water and what lies around the tiles; the level copies it.
/// </summary>
public sealed class SceneTiles
{
    /// <summary>The archive with the materials and effects that all tiles share.</summary>
    public const string Kit = "Scene/Kit";

    private const int WaterLayer = 4, UiLayer = 5, SceneryLayer = 8;
    private const float WaterWidth = 100, TileTexelsPerUnit = 44, BackdropTexelsPerUnit = 14;

    /// <summary>The texture reaches this far beyond its tile, so that filtering finds the neighbour's colours there.</summary>
    private const float Gutter = 0.5f;

    /// <summary>The engine's floor queue: after props and figures, so that the ground under them isn't painted at all.</summary>
    private const int GroundQueue = 2470;

    /// <summary>Where the follow camera looks until the player turns it.</summary>
    private static readonly Vector3 s_usualView = new(0, -0.57f, 0.82f);

    private readonly ScenePlan _plan;
    private readonly List<(string, byte[])> _files = [];
    private readonly JsonArray _nodes = [];

    private SceneTiles(ScenePlan plan) => _plan = plan;

    public static IEnumerable<(string Name, Func<IEnumerable<(string, byte[])>> Files)> Of(ScenePlan plan)
    {
        var size = new Vector2(ScenePlan.TileSize);
        foreach ((int x, int y) in new Region(default, new Vector2(plan.Width, plan.Depth)).Cells(size))
        {
            var tile = new Region(new Vector2(x, y) * size, new Vector2(x + 1, y + 1) * size);
            yield return Archive($"Group_{x}_{y}", tiles => tiles.AddTile(tile));
            yield return Archive($"Effect_{x}_{y}", tiles => tiles.AddEffects(tile));
        }
        yield return Archive("Backdrop", tiles => tiles.AddBackdrop());

        (string, Func<IEnumerable<(string, byte[])>>) Archive(string name, Action<SceneTiles> fill) => (name, () =>
        {
            var tiles = new SceneTiles(plan);
            fill(tiles);
            tiles.AddJson($"{name}.json", new JsonObject { ["layer"] = SceneryLayer, ["children"] = tiles._nodes });
            return tiles._files;
        }
        );
    }

    private void AddTile(Region tile)
    {
        AddScenery("", tile, TileTexelsPerUnit);
        foreach ((Footing footing, Geometry geometry) in WalkableGround.Colliders(_plan.Terrain, tile))
            AddNode($"{footing}", geometry, Underfoot($"{footing}", footing));
        AddNode("Decks", Lit(tile, site => site.Deck, SceneryTextures.PatternUv),
            [Renderer("Decks", $"{Kit}:Props"), .. Underfoot("Decks", Footing.Wood)]);

        // The channels of the puddles' control map: mud at the rim, water inside.
        var footings = new JsonArray((int)Footing.Earth, (int)Footing.Water, (int)Footing.Earth, (int)Footing.Earth);
        AddNode("Puddles", Lit(tile, site => site.Puddles), Renderer("Puddles", $"{Kit}:Puddle"), Collider("Puddles"),
            new() { ["type"] = "TerrainMaterialDesc", ["MaterialIDs"] = footings });
    }

    private void AddEffects(Region tile)
    {
        foreach ((string template, Vector3 at) in SitesIn(tile).SelectMany(site => site.Effects))
            _nodes.Add(new JsonObject
            {
                ["copy"] = $"{Kit}:{template}", ["layer"] = SceneryLayer, ["position"] = new JsonArray(at.X, at.Y, at.Z)
            });
    }

    private void AddBackdrop()
    {
        // A ring of squares like the tiles, so that a camera can leave most of them out.
        Vector2 end = new(_plan.Width, _plan.Depth), size = new(ScenePlan.TileSize);
        var tiles = new Region(default, end);
        foreach ((int x, int y) in tiles.Grown(ScenePlan.TileSize).Cells(size))
        {
            var square = new Region(new Vector2(x, y) * size, new Vector2(x + 1, y + 1) * size);
            if (!tiles.Contains(square.Middle))
                AddScenery($"Around_{x + 1}_{y + 1}_", square, BackdropTexelsPerUnit);
        }

        Region sea = tiles.Grown(WaterWidth);
        var water = new Shape();
        foreach (Region open in _plan.Terrain.WithoutLand(sea, tiles))
            water.Surface(1, 1, (u, v) => (open.Min + (open.Size * new Vector2(u, v))).AtHeight(0));
        AddNode("Water", water.Bake(), Renderer("Water", $"{Kit}:{_plan.Name}Water"));

        // A mirror leaves out its own layer, and the water is on that of the scenery. So it sits on a node that only shares the material.
        JsonObject material = new() { ["type"] = "MeshRenderer", ["SharedMaterial"] = $"{Kit}:{_plan.Name}Water", ["Enabled"] = false };
        JsonObject mirror = new() { ["type"] = "WaterMirror", ["HighQualityOnly"] = true, ["UnseenLayers"] = new JsonArray(UiLayer) };
        _nodes.Add(new JsonObject { ["name"] = "Mirror", ["layer"] = WaterLayer, ["components"] = new JsonArray(material, mirror) });
    }

    private void AddScenery(string prefix, Region region, float texelsPerUnit)
    {
        Region painted = region.Grown(Gutter);
        Geometry ground = _plan.Terrain.Mesh(region, at => (at - painted.Min) / painted.Size);
        if (ground.Indices.Count > 0)
        {
            using SKBitmap texture = GroundPainter.Paint(_plan, painted, texelsPerUnit);
            _files.Add(($"{prefix}GroundTexture.jpg", Textures.ToJpeg(texture)));
            AddJson($"{prefix}GroundPaint.material.json", new JsonObject
            {
                ["shader"] = "Kaldrun/Diffuse",
                ["keywords"] = new JsonArray("WET_ON"),
                ["_MainTex"] = $"{prefix}GroundTexture",
                ["_Color"] = SceneryTextures.Unshaded(),
                ["queue"] = GroundQueue,
            });
            AddNode($"{prefix}Ground", ground,
                [Renderer($"{prefix}Ground", $"{prefix}GroundPaint"), .. Underfoot($"{prefix}Ground", Footing.Earth)]);
        }
        AddNode($"{prefix}Props", Lit(region, site => site.Solid, SceneryTextures.PatternUv), Renderer($"{prefix}Props", $"{Kit}:Props"));
        AddNode($"{prefix}Leaves", Lit(region, site => site.Leaves), Renderer($"{prefix}Leaves", $"{Kit}:Willow"));
        AddNode($"{prefix}Glow", Glow(region), Renderer($"{prefix}Glow", $"{Kit}:Halos"));
    }

    /// <summary>Near surfaces come first, so that few pixels are painted twice.</summary>
    private Geometry Lit(Region region, Func<Site, Shape> part, Func<Pattern, Vector2, Vector2>? uv = null)
    {
        EveningLight light = _plan.LightIn(region);
        IEnumerable<Patch> patches = SitesIn(region).SelectMany(site => part(site).Patches)
            .OrderBy(patch => patch.Vertices.Average(vertex => Vector3.Dot(vertex.Position, s_usualView)));
        return Shape.Merge(patches, (patch, vertex) => vertex with
        {
            Color = patch.Emissive ? vertex.Color : light.On(vertex),
            Uv = uv?.Invoke(patch.Pattern, vertex.Uv) ?? vertex.Uv,
        });
    }

    /// <summary>A halo around each lantern, and its golden streak on water nearby, as the kit's "Billboard.glsl" wants them.</summary>
    private Geometry Glow(Region region)
    {
        List<Vertex> vertices = [];
        List<int> indices = [];
        foreach ((Vector3 at, float strength) in SitesIn(region).SelectMany(site => site.Lights))
        {
            bool isByWater = Enumerable.Range(0, 4)
                .Any(side => _plan.Terrain.HeightAt((at + (Noise.Circle(side / 4f) * at.Y)).Ground()) < 0);
            for (int half = 0; half < (isByWater ? 2 : 1); half++)
            {
                var values = new Vector4(half, 0, 0, 0.3f + (0.27f * strength));
                indices.AddRange(((int[])[0, 1, 2, 0, 2, 3]).Select(index => vertices.Count + index));
                foreach (Vector2 uv in (Vector2[])[new(0, 0), new(0, 1), new(1, 1), new(1, 0)])
                    vertices.Add(new Vertex(at, Vector3.UnitY, uv, values));
            }
        }
        return new Geometry(vertices, indices);
    }

    private IEnumerable<Site> SitesIn(Region region) => _plan.Sites.Where(site => region.Contains(site.Position.Ground()));

    private void AddNode(string name, Geometry geometry, params JsonObject[] components)
    {
        if (geometry.Indices.Count == 0)
            return;
        _files.Add(($"{name}.glb", new ModelWriter().AddMesh(name, geometry).ToGlb()));
        _nodes.Add(new JsonObject { ["name"] = name, ["layer"] = SceneryLayer, ["components"] = new JsonArray(components) });
    }

    private void AddJson(string file, JsonObject json) => _files.Add((file, Encoding.UTF8.GetBytes(json.ToJsonString())));

    /// <summary>With a collider, what is drawn also receives the projected shadows.</summary>
    private static JsonObject[] Underfoot(string mesh, Footing footing) =>
        [Collider(mesh), new() { ["type"] = "ObjectMaterialDesc", ["MaterialID"] = (int)footing }];

    private static JsonObject Collider(string mesh) => new() { ["type"] = "MeshCollider", ["Mesh"] = mesh };

    private static JsonObject Renderer(string mesh, string material) =>
        new() { ["type"] = "MeshRenderer", ["Mesh"] = mesh, ["SharedMaterial"] = material };
}
