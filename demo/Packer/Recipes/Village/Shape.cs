using System.Numerics;
using System.Runtime.InteropServices;

namespace Corelay.Demo.Packer;

/// <summary>
/// Something built of painted surfaces. There are no pictures on it: each corner has a colour, and the evening's light is painted in
/// when the shape is done.
/// </summary>
internal sealed class Shape
{
    private readonly List<Corner> _corners = [];
    private readonly List<int> _triangles = [];

    /// <summary>By corner: it shines by itself.</summary>
    private readonly List<bool> _shining = [];

    /// <summary>Where the next surfaces go.</summary>
    public Matrix4x4 Place { get; set; } = Matrix4x4.Identity;

    public Vector3 Paint { get; set; } = Vector3.One;

    /// <summary>The next surfaces shine by themselves.</summary>
    public bool Shines { get; set; }

    /// <summary>How the next surfaces hang on bones: by a corner's place, and its u and v.</summary>
    public Func<Vector3, float, float, Hold>? Bones { get; set; }

    /// <summary>The part of the picture that lies on the next surfaces, by a corner's place, and its u and v.</summary>
    public Func<Vector3, float, float, Vector2>? Picture { get; set; }

    /// <summary>The share of the asked columns and rows that bent faces get: less for what stands far away.</summary>
    public float Detail { get; set; } = 1;

    /// <summary>Faces larger than this are divided, so that light can fade across them.</summary>
    public float Grain { get; set; } = 100;

    public void At(Vector3 position, float turn = 0, float size = 1) =>
        Place = Matrix4x4.CreateScale(size) * Matrix4x4.CreateRotationY(turn * MathF.PI / 180) * Matrix4x4.CreateTranslation(position);

    /// <summary>A flat face: bottom left, top left, top right, bottom right as seen from the front.</summary>
    public void Quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        int columns = Parts(Math.Max(Vector3.Distance(a, d), Vector3.Distance(b, c)));
        int rows = Parts(Math.Max(Vector3.Distance(a, b), Vector3.Distance(d, c)));
        Surface(columns, rows, (u, v) => Vector3.Lerp(Vector3.Lerp(a, d, u), Vector3.Lerp(b, c, u), v));

        int Parts(float length) => Math.Clamp((int)MathF.Ceiling(length / Grain), 1, 24);
    }

    /// <summary>A bent face: u runs to the right and v up, as seen from the front, each from 0 to 1.</summary>
    public void Surface(int columns, int rows, Func<float, float, Vector3> at, Func<float, float, Vector3>? paint = null)
    {
        const float Step = 0.01f;
        if (Detail < 1)
            (columns, rows) = (Fewer(columns), Fewer(rows));
        int first = _corners.Count;
        for (int row = 0; row <= rows; row++)
        {
            for (int column = 0; column <= columns; column++)
            {
                float u = (float)column / columns, v = (float)row / rows;
                Vector3 right = at(Math.Min(1, u + Step), v) - at(Math.Max(0, u - Step), v);
                Vector3 up = at(u, Math.Min(1, v + Step)) - at(u, Math.Max(0, v - Step));
                Vector3 normal = Vector3.Cross(up, right);
                // At the tip of a cone or a ball one side has no length; just beside it there is one.
                if (normal.LengthSquared() < 1e-12f)
                {
                    float beside = Math.Clamp(v, 0.03f, 0.97f);
                    right = at(Math.Min(1, u + Step), beside) - at(Math.Max(0, u - Step), beside);
                    normal = Vector3.Cross(up, right);
                }
                Add(at(u, v), normal, paint?.Invoke(u, v) ?? Paint, u, v);
            }
        }
        for (int row = 0; row < rows; row++)
        {
            for (int column = 0; column < columns; column++)
            {
                int a = first + (row * (columns + 1)) + column, b = a + columns + 1;
                Triangle(a, b, b + 1);
                Triangle(a, b + 1, a + 1);
            }
        }
    }

    private int Fewer(int parts) => Math.Min(parts, Math.Max(4, (int)MathF.Round(parts * Detail)));

    /// <summary>By its middle.</summary>
    public void Box(Vector3 middle, Vector3 size)
    {
        foreach ((Vector3 outward, Vector3 up) in ((Vector3, Vector3)[])
        [
            (Vector3.UnitZ, Vector3.UnitY), (-Vector3.UnitZ, Vector3.UnitY), (Vector3.UnitX, Vector3.UnitY),
            (-Vector3.UnitX, Vector3.UnitY), (Vector3.UnitY, Vector3.UnitZ), (-Vector3.UnitY, Vector3.UnitZ),
        ])
        {
            Vector3 half = size / 2, right = Vector3.Cross(outward, up) * half, top = up * half, center = middle + (outward * half);
            Quad(center - right - top, center - right + top, center + right + top, center + right - top);
        }
    }

    /// <summary>A post, a pole, a branch: round, from one end to the other.</summary>
    public void Rod(Vector3 from, Vector3 to, float radiusFrom, float radiusTo, int sides = 6, bool closed = true)
    {
        Vector3 way = Vector3.Normalize(to - from);
        Vector3 x = Vector3.Normalize(Vector3.Cross(MathF.Abs(way.Y) > 0.9f ? Vector3.UnitZ : Vector3.UnitY, way)), z = Vector3.Cross(x, way);
        Surface(sides, 1, (u, v) => Vector3.Lerp(from, to, v) + (Around(u) * float.Lerp(radiusFrom, radiusTo, v)));
        if (closed)
            Surface(sides, 1, (u, v) => to + (Around(u) * radiusTo * (1 - v)));

        Vector3 Around(float u)
        {
            (float sin, float cos) = MathF.SinCos(u * MathF.Tau);
            return (x * cos) + (z * sin);
        }
    }

    /// <summary>Turned on a wheel: pairs of radius and height, from below to above.</summary>
    public void Turned(Vector3 foot, int sides, params (float Radius, float Height)[] profile) =>
        Surface(sides, profile.Length - 1, (u, v) =>
        {
            float at = v * (profile.Length - 1);
            int part = Math.Min((int)at, profile.Length - 2);
            (float radius, float height) = (float.Lerp(profile[part].Radius, profile[part + 1].Radius, at - part), float.Lerp(profile[part].Height, profile[part + 1].Height, at - part));
            (float sin, float cos) = MathF.SinCos(u * MathF.Tau);
            return foot + new Vector3(cos * radius, height, sin * radius);
        });

    public void Ball(Vector3 middle, Vector3 radius, int sides = 10, int rings = 6) =>
        Surface(sides, rings, (u, v) =>
        {
            (float sin, float cos) = MathF.SinCos(u * MathF.Tau);
            (float up, float wide) = MathF.SinCos((v - 0.5f) * MathF.PI);
            return middle + (new Vector3(cos * wide, up, sin * wide) * radius);
        });

    /// <summary>The file, with the light of the place where it stands.</summary>
    public byte[] ToGlb(string name, EveningLight? light, Stage? stage = null)
    {
        var model = new ModelWriter(name);
        Fill(model, light, stage);
        return model.ToGlb();
    }

    public void Fill(ModelWriter model, EveningLight? light = null, Stage? stage = null)
    {
        int[] numbers = new int[_corners.Count];
        for (int i = 0; i < _triangles.Count; i += 3)
        {
            Span<int> triangle = CollectionsMarshal.AsSpan(_triangles).Slice(i, 3);
            if (stage is not null && !stage.Shows(_corners[triangle[0]].Position, _corners[triangle[1]].Position, _corners[triangle[2]].Position))
                continue;
            foreach (int corner in triangle)
            {
                if (numbers[corner] == 0)
                    numbers[corner] = model.Add(light is null || _shining[corner] ? _corners[corner] : _corners[corner] with { Color = light.On(_corners[corner]) }) + 1;
            }
            model.Triangle(numbers[triangle[0]] - 1, numbers[triangle[1]] - 1, numbers[triangle[2]] - 1);
        }
    }

    private void Add(Vector3 position, Vector3 normal, Vector3 color, float u, float v)
    {
        Vector3 turned = Vector3.TransformNormal(normal, Place), placed = Vector3.Transform(position, Place);
        turned = turned.LengthSquared() > 1e-14f ? Vector3.Normalize(turned) : Vector3.UnitY;
        _corners.Add(new Corner(placed, turned, Picture?.Invoke(placed, u, v) ?? new Vector2(u, v), Bones?.Invoke(placed, u, v) ?? default, Bones is null ? new Vector4(color, 1) : null));
        _shining.Add(Shines);
    }

    /// <summary>Leaves out those without area, at the tips of cones and balls.</summary>
    private void Triangle(int a, int b, int c)
    {
        if (_corners[a].Position != _corners[b].Position && _corners[b].Position != _corners[c].Position && _corners[a].Position != _corners[c].Position)
            _triangles.AddRange([a, b, c]);
    }
}

/// <summary>A place that is only seen from some points: what they can't see is left out, like the back of a stage.</summary>
internal sealed class Stage(params Vector3[] eyes)
{
    public bool Shows(Vector3 a, Vector3 b, Vector3 c)
    {
        Vector3 outward = Vector3.Cross(b - a, c - a);
        return Array.Exists(eyes, eye => Vector3.Dot(outward, eye - a) > 0);
    }
}
