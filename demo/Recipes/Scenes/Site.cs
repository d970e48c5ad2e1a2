using System.Numerics;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

/// <summary>
/// One prop where it stands. Its builder works in the prop's own space, with the ground at height 0 and the front towards -z, and tells
/// what else the scene has to know: what it lights, shades, blocks and lets one walk on.
/// </summary>
internal sealed class Site
{
    private readonly Matrix4x4 _toWorld, _toLocal;
    private readonly JsonObject _parameters;
    private readonly List<Func<Vector2, bool>> _obstacles = [];
    private readonly float _scale;
    private Func<Vector2, float?>? _floor;

    public Site(Vector3 position, float yaw, float scale, JsonObject parameters)
    {
        (Position, _scale, _parameters) = (position, scale, parameters);
        _toWorld = Shape.Placement(position, yaw, scale);
        Matrix4x4.Invert(_toWorld, out _toLocal);
        Random = new Random((int)(Noise.Hash((int)(position.X * 16), (int)(position.Z * 16)) * int.MaxValue));
        (Solid, Deck, Leaves, Puddles) = (NewShape(), NewShape(), NewShape(), NewShape());

        Shape NewShape() => new() { Origin = _toWorld, Transform = _toWorld };
    }

    public Vector3 Position { get; }

    public Random Random { get; }

    public Shape Solid { get; }

    /// <summary>Planks that one walks on.</summary>
    public Shape Deck { get; }

    /// <summary>Willow twigs: cut out of a texture, and swaying.</summary>
    public Shape Leaves { get; }

    /// <summary>The blended ground, which shines in the rain.</summary>
    public Shape Puddles { get; }

    public List<(Vector3 Place, float Strength)> Lights { get; } = [];

    public List<(Vector2 Middle, Vector2 Radius, float Darkness)> Shadows { get; } = [];

    /// <summary>Templates of the kit's archive.</summary>
    public List<(string Template, Vector3 Position)> Effects { get; } = [];

    /// <summary>The surface of the water, in the prop's own space.</summary>
    public float WaterLevel => -Position.Y / _scale;

    public float Number(string name, float otherwise) => (float?)_parameters[name] ?? otherwise;

    public string Text(string name) => (string?)_parameters[name] ?? "";

    public void Light(Vector3 at, float strength) => Lights.Add((Vector3.Transform(at, _toWorld), strength));

    public void Effect(string template, Vector3 at) => Effects.Add((template, Vector3.Transform(at, _toWorld)));

    public void Shade(float radius, float darkness = 0.5f) => Shade(new Vector2(radius), darkness);

    public void Shade(Vector2 radius, float darkness = 0.5f)
    {
        Vector3 turned = Vector3.Abs(_toWorld.X.AsVector3() * radius.X) + Vector3.Abs(_toWorld.Z.AsVector3() * radius.Y);
        Shadows.Add((Position.Ground(), radius.X == radius.Y ? radius * _scale : turned.Ground(), darkness));
    }

    /// <summary>A thin post still takes the cell that it stands in.</summary>
    public void Block(float radius, Vector2 middle = default)
    {
        Vector2 world = Vector3.Transform(middle.AtHeight(0), _toWorld).Ground();
        _obstacles.Add(at => Vector2.Distance(at, world) < Math.Max(0.6f, (radius * _scale) + 0.15f));
    }

    public void Block(Vector2 size, Vector2 middle = default) =>
        _obstacles.Add(at => Inside(Local(at) - middle, Vector2.Max(size + new Vector2(0.3f), new Vector2(1.05f))));

    /// <summary>A wooden deck, with its height by z.</summary>
    public void Floor(Vector2 size, Func<float, float> height) =>
        _floor = at => Inside(Local(at), size) ? Position.Y + height(Local(at).Y) : null;

    public bool Blocks(Vector2 at) => _obstacles.Exists(covers => covers(at));

    public float? FloorAt(Vector2 at) => _floor?.Invoke(at);

    private Vector2 Local(Vector2 at) => Vector3.Transform(at.AtHeight(0), _toLocal).Ground();

    private static bool Inside(Vector2 at, Vector2 size) => MathF.Abs(at.X) < size.X / 2 && MathF.Abs(at.Y) < size.Y / 2;
}
