using System.Numerics;

namespace Corelay.Demo.Recipes;

/// <summary>The colour of a surface's point by its u and v.</summary>
internal delegate Vector3 Painter(float u, float v);

/// <summary>One surface of a shape. The texture coordinates of its vertices are its own u and v.</summary>
internal sealed record Patch(Vertex[] Vertices, int[] Indices, Painter? Painter, int Texels, bool Emissive, Pattern Pattern);

/// <summary>The fine detail of scenery: squares of one grey texture, which the vertex colours tint.</summary>
internal enum Pattern
{
    Plain,
    RoofTiles,
    Leaves,
    Lattice,
    Masonry,
    Stripes,
    Boards,
    Weave,
}

/// <summary>
/// Something built of painted surfaces. Scenery keeps the paint as vertex colours, with the light baked in; for figures it becomes a
/// <see cref="TextureAtlas"/>. The properties hold for the surfaces that are added next.
/// </summary>
internal sealed class Shape
{
    private readonly List<Patch> _patches = [];

    public IReadOnlyList<Patch> Patches => _patches;

    public Matrix4x4 Transform { get; set; } = Matrix4x4.Identity;

    /// <summary>Where the whole prop stands; <see cref="At"/> counts from here.</summary>
    public Matrix4x4 Origin { get; set; } = Matrix4x4.Identity;

    public Vector3 Color { get; set; } = Vector3.One;

    public Pattern Pattern { get; set; }

    /// <summary>The opacity of a vertex by its u and v; none is opaque.</summary>
    public Func<float, float, float>? Alpha { get; set; }

    /// <summary>No light falls on it: it has its own.</summary>
    public bool Emissive { get; set; }

    /// <summary>A vertex's bones by its position and its v.</summary>
    public Func<Vector3, float, Skin>? Skinning { get; set; }

    /// <summary>The side of a painted surface's square in an atlas.</summary>
    public int Texels { get; set; } = 32;

    /// <summary>The share of the asked columns and rows that curved surfaces get: less for what is far away or comes in crowds.</summary>
    public float Detail { get; set; } = 1;

    /// <summary>Flat faces with longer edges are divided, so that baked light can fade across them.</summary>
    public float MaxEdge { get; set; } = 100;

    public static Matrix4x4 Placement(Vector3 position, float yaw = 0, float scale = 1) =>
        Matrix4x4.CreateScale(scale) * Matrix4x4.CreateRotationY(float.DegreesToRadians(yaw)) * Matrix4x4.CreateTranslation(position);

    public void At(Vector3 position, float yaw = 0, float scale = 1) => Transform = Placement(position, yaw, scale) * Origin;

    /// <summary>Sets colour and pattern, for a call in the same line.</summary>
    public Shape In(Vector3 color, Pattern pattern = Pattern.Plain)
    {
        (Color, Pattern) = (color, pattern);
        return this;
    }

    /// <summary>What is added next moves with this bone alone.</summary>
    public Shape On(int bone)
    {
        Skinning = (_, _) => new Skin(bone);
        return this;
    }

    /// <summary>A flat face: bottom left, top left, top right, bottom right as seen from the front.</summary>
    public void Quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Painter? paint = null)
    {
        int columns = Parts(Math.Max(Vector3.Distance(a, d), Vector3.Distance(b, c)));
        int rows = Parts(Math.Max(Vector3.Distance(a, b), Vector3.Distance(d, c)));
        Surface(columns, rows, (u, v) => Vector3.Lerp(Vector3.Lerp(a, d, u), Vector3.Lerp(b, c, u), v), paint);

        int Parts(float length) => Math.Clamp((int)MathF.Ceiling(length / MaxEdge), 1, 24);
    }

    /// <summary>A curved face: u runs to the right and v up, as seen from the front, each from 0 to 1.</summary>
    public void Surface(int columns, int rows, Func<float, float, Vector3> at, Painter? paint = null)
    {
        (columns, rows) = (Detailed(columns), Detailed(rows));
        var vertices = new Vertex[(columns + 1) * (rows + 1)];
        for (int i = 0; i < vertices.Length; i++)
        {
            float u = (float)(i % (columns + 1)) / columns, v = (float)(i / (columns + 1)) / rows;
            Vector3 position = Vector3.Transform(at(u, v), Transform), normal = Vector3.TransformNormal(NormalOf(at, u, v), Transform);
            var color = new Vector4(paint?.Invoke(u, v) ?? Color, Alpha?.Invoke(u, v) ?? 1);
            normal = normal.LengthSquared() > 1e-24f ? Vector3.Normalize(normal) : Vector3.UnitY;
            vertices[i] = new Vertex(position, normal, new Vector2(u, v), color, Skinning?.Invoke(position, v) ?? default);
        }

        List<int> indices = [];
        for (int cell = 0; cell < columns * rows; cell++)
        {
            int a = cell + (cell / columns), b = a + columns + 1;
            AddTriangle(a, b, b + 1);
            AddTriangle(a, b + 1, a + 1);
        }
        _patches.Add(new Patch(vertices, [.. indices], paint, Texels, Emissive, Pattern));

        // Those at the tips of cones and balls have no area.
        void AddTriangle(int a, int b, int c)
        {
            Vector3 first = vertices[a].Position;
            if (Vector3.Cross(vertices[b].Position - first, vertices[c].Position - first).LengthSquared() > 1e-13f)
                indices.AddRange([a, b, c]);
        }
    }

    /// <summary>Cloth, a leaf, a feather: a surface with a front and a back.</summary>
    public void Sheet(int columns, int rows, Func<float, float, Vector3> at, Painter? paint = null)
    {
        Surface(columns, rows, at, paint);
        Surface(columns, rows, (u, v) => at(1 - u, v), paint is null ? null : (u, v) => paint(1 - u, v));
    }

    /// <summary>By its middle. Nobody sees a box from below, so it has no bottom.</summary>
    public void Box(Vector3 middle, Vector3 size, Painter? paint = null)
    {
        foreach (Vector3 outward in (Vector3[])[Vector3.UnitZ, -Vector3.UnitZ, Vector3.UnitX, -Vector3.UnitX, Vector3.UnitY])
        {
            Vector3 up = outward == Vector3.UnitY ? Vector3.UnitZ : Vector3.UnitY, half = size / 2;
            Vector3 right = Vector3.Cross(outward, up) * half, top = up * half, center = middle + (outward * half);
            Quad(center - right - top, center - right + top, center + right + top, center + right - top, paint);
        }
    }

    /// <summary>A post, a pole, a branch: round, from one end to the other.</summary>
    public void Rod(Vector3 from, Vector3 to, float radiusFrom, float radiusTo, int sides = 6, bool closed = true)
    {
        (Vector3 x, Vector3 z) = Across(to - from, to - from);
        Surface(sides, 1, (u, v) => Vector3.Lerp(from, to, v) + (Around(u, x, z) * float.Lerp(radiusFrom, radiusTo, v)));
        if (closed)
            Surface(sides, 1, (u, v) => to + (Around(u, x, z) * radiusTo * (1 - v)));
    }

    /// <summary>A limb, a horn, a rope: rings around the points of a line.</summary>
    public void Tube(int sides, (Vector3 Middle, float Radius)[] rings, Painter? paint = null) => Surface(sides, rings.Length - 1, (u, v) =>
    {
        Vector4 ring = Ring(v), way = Ring(v + 0.1f) - Ring(v - 0.1f);
        (Vector3 x, Vector3 z) = Across(way.AsVector3(), rings[^1].Middle - rings[0].Middle);
        return ring.AsVector3() + (Around(u, x, z) * ring.W);

        Vector4 Ring(float share) => Along(share, rings.Length, i => new Vector4(rings[i].Middle, rings[i].Radius));
    }, paint);

    /// <summary>A solid of revolution: pairs of radius and height, from below to above.</summary>
    public void Lathe(Vector3 foot, int sides, params (float Radius, float Height)[] profile) => Lathe(foot, sides, null, profile);

    public void Lathe(Vector3 foot, int sides, Painter? paint, params (float Radius, float Height)[] profile) =>
        Surface(sides, profile.Length - 1, (u, v) =>
        {
            Vector4 ring = Along(v, profile.Length, i => new Vector4(profile[i].Radius, profile[i].Height, 0, 0));
            return foot + (Noise.Circle(u) * ring.X) + (Vector3.UnitY * ring.Y);
        }, paint);

    public void Ball(Vector3 middle, Vector3 radius, int sides = 10, int rings = 6, Painter? paint = null) =>
        Surface(sides, rings, (u, v) => middle + (OnSphere(u, v) * radius), paint);

    /// <summary>Flat and facing up; v runs from the rim to the middle.</summary>
    public void Disc(Vector3 middle, Vector2 radius, int sides = 10, int rings = 1, Painter? paint = null) =>
        Surface(sides, rings, (u, v) => middle + (Noise.Circle(u) * new Vector3(radius.X, 0, radius.Y) * (1 - v)), paint);

    /// <summary>The point of the unit sphere that a ball has at u and v.</summary>
    public static Vector3 OnSphere(float u, float v)
    {
        (float up, float wide) = MathF.SinCos((v - 0.5f) * MathF.PI);
        return (Noise.Circle(u) * wide) + (Vector3.UnitY * up);
    }

    /// <summary>Blends between values that lie evenly from 0 to 1.</summary>
    public static Vector4 Along(float share, int count, Func<int, Vector4> value)
    {
        float at = Math.Clamp(share, 0, 1) * (count - 1);
        int part = Math.Min((int)at, count - 2);
        return Vector4.Lerp(value(part), value(part + 1), at - part);
    }

    /// <summary>The file, with the light of the place where it stands.</summary>
    public byte[] ToGlb(string name, EveningLight? light = null, Stage? stage = null) =>
        new ModelWriter().AddMesh(name, Bake(light, stage)).ToGlb();

    public Geometry Bake(EveningLight? light = null, Stage? stage = null) =>
        Merge(_patches, (patch, vertex) => light is null || patch.Emissive ? vertex : vertex with { Color = light.On(vertex) }, stage);

    public static Geometry Merge(IEnumerable<Patch> patches, Func<Patch, Vertex, Vertex> finish, Stage? stage = null)
    {
        List<Vertex> vertices = [];
        List<int> indices = [];
        foreach (Patch patch in patches)
        {
            int first = vertices.Count;
            int[] shown = [.. patch.Indices.Chunk(3).Where(t => stage?.Shows([.. t.Select(i => patch.Vertices[i].Position)]) ?? true)
                .SelectMany(t => t)];
            if (shown.Length == 0)
                continue;
            vertices.AddRange(patch.Vertices.Select(vertex => finish(patch, vertex)));
            indices.AddRange(shown.Select(index => first + index));
        }
        return new Geometry(vertices, indices);
    }

    private int Detailed(int parts) => parts <= 4 ? parts : Math.Max(4, (int)MathF.Round(parts * Detail));

    private static Vector3 NormalOf(Func<float, float, Vector3> at, float u, float v)
    {
        const float Step = 0.01f;
        // At the tip of a cone or a ball one side has no length; just beside it there is one.
        float beside = Math.Clamp(v, 0.02f, 0.98f);
        Vector3 right = at(Math.Min(1, u + Step), beside) - at(Math.Max(0, u - Step), beside);
        return Vector3.Cross(at(u, Math.Min(1, v + Step)) - at(u, Math.Max(0, v - Step)), right);
    }

    /// <summary>Two axes across a way. They are chosen by the whole line's direction, so that its rings don't twist.</summary>
    private static (Vector3 X, Vector3 Z) Across(Vector3 way, Vector3 whole)
    {
        way = Vector3.Normalize(way);
        Vector3 x = Vector3.Normalize(Vector3.Cross(MathF.Abs(Vector3.Normalize(whole).Y) > 0.7f ? Vector3.UnitZ : Vector3.UnitY, way));
        return (x, Vector3.Cross(x, way));
    }

    private static Vector3 Around(float u, Vector3 x, Vector3 z) => (x * MathF.Cos(u * MathF.Tau)) + (z * MathF.Sin(u * MathF.Tau));
}

/// <summary>A place that is only seen from some points: what they can't see is left out, like the back of a stage.</summary>
internal sealed class Stage(params Vector3[] eyes)
{
    public bool Shows(Vector3[] triangle)
    {
        Vector3 outward = Vector3.Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]);
        return Array.Exists(eyes, eye => Vector3.Dot(outward, eye - triangle[0]) > 0);
    }
}
