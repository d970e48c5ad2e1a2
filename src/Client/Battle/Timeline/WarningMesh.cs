/*
 * Builds flat meshes for rectangles, full circles and circle sectors, each a white textured fill
 * with a grey rim laid outside the requested size. Each factory method makes a fresh instance that
 * gathers vertices and indices in lists, and ToMesh turns them into a mesh with a single submesh.
 * Triangles must be added before their vertices, because indices count from the number of vertices
 * already present. The finished mesh fits GeneratedMesh.Show, which then ties its lifetime to the
 * object shown.
 */
using System.Numerics;
using Engine;

namespace Corelay.Battle;

/// <summary>The flat shapes of warning areas: a white fill inside a grey rim. Angles count in degrees from +x towards +z.</summary>
internal sealed class WarningMesh
{
    private const float Rim = FightHandle.RangeBorderWidth;
    private static readonly Color s_grey = new(0.5f, 0.5f, 0.5f);

    /// <summary>
    /// Entry i here, in the uvs and in the colors describes one vertex, so the three lists grow
    /// together, through Add.
    /// </summary>
    private readonly List<Vector3> _positions = [];
    private readonly List<Vector2> _uvs = [];
    private readonly List<Color32> _colors = [];
    private readonly List<int> _indices = [];
    private readonly Vector2 _origin;

    private WarningMesh(Vector2 origin) => _origin = origin;

    /// <summary>Reaches forward from the origin.</summary>
    public static Mesh Rectangle(Vector2 origin, float halfWidth, float halfLength)
    {
        var shape = new WarningMesh(origin);
        // Vertices 0 to 3 are the fill, 4 to 7 the rim's outer corners and 8 to 11 its inner ones.
        // The inner corners repeat the fill's positions because colour belongs to the vertex:
        // shared ones would blend white into grey.
        shape.AddTriangles(0, 2, 1, 0, 3, 2, 4, 9, 5, 4, 8, 9, 5, 10, 6, 5, 9, 10, 6, 11, 7, 6, 10, 11, 7, 8, 4, 7, 11, 8);
        shape.AddQuadVertices(halfWidth, 0, 2 * halfLength, Color.White);
        shape.AddQuadVertices(halfWidth + Rim, -Rim, (2 * halfLength) + Rim, s_grey);
        shape.AddQuadVertices(halfWidth, 0, 2 * halfLength, s_grey);
        return shape.ToMesh();
    }

    public static Mesh Disc(Vector2 origin, float radius)
    {
        var shape = new WarningMesh(origin);
        shape.AddArc(Math.Max(radius, 0), 0, 360);
        return shape.ToMesh();
    }

    /// <summary>Opens evenly about +z.</summary>
    public static Mesh Fan(Vector2 origin, float radius, float opening)
    {
        (radius, opening) = (Math.Max(radius, 0), Math.Clamp(opening, 0, 360));
        // An opening of 60 runs from 60 to 120 degrees. At 0 the arc gets no segments, and only
        // the two side strips below remain.
        float start = 90 - (opening / 2), end = 90 + (opening / 2);
        var shape = new WarningMesh(origin);
        shape.AddArc(radius, start, (int)MathF.Ceiling(opening));

        Vector2 first = OnCircle(start, radius + Rim), last = OnCircle(end, radius + Rim), tip = new(0, -Rim);
        // Steps outward by Rim along the chord from a point one degree inside the fan, which is
        // nearly square to the straight side.
        Vector2 beforeFirst = first + (Rim * Vector2.Normalize(first - OnCircle(start + 1, radius + Rim)));
        Vector2 afterLast = last + (Rim * Vector2.Normalize(last - OnCircle(end - 1, radius + Rim)));
        shape.AddRim(tip, afterLast, last, Vector2.Zero);
        shape.AddRim(beforeFirst, tip, Vector2.Zero, first);
        return shape.ToMesh();
    }

    private static Vector2 OnCircle(float degrees, float radius)
    {
        (float sin, float cos) = MathF.SinCos(degrees * Maths.RadiansPerDegree);
        return new Vector2(cos, sin) * radius;
    }

    /// <summary>Lays the circle's edge on that of the texture. The quarter in which a segment starts holds for both of its ends.</summary>
    private static Vector2 EdgeUv(float segmentStart, float degrees)
    {
        // The tangent goes from -1 to 1 within 45 degrees of the middle, so this goes from 0 to 1:
        // around 90, an angle of 45 gives 0, 90 gives 0.5 and 135 gives 1.
        float Along(float middle) => 0.5f + (0.5f * MathF.Tan((degrees - middle) * Maths.RadiansPerDegree));
        return segmentStart switch
        {
            (>= 0 and < 45) or (>= 315 and < 360) => new Vector2(Along(0), 0),
            >= 45 and < 135 => new Vector2(1, Along(90)),
            >= 135 and < 225 => new Vector2(Along(180), 1),
            _ => new Vector2(0, Along(270)),
        };
    }

    /// <summary>A segment for each degree.</summary>
    private void AddArc(float radius, float start, int segments)
    {
        for (int i = 0; i < segments; i++)
        {
            float angle = start + i;
            AddTriangles(0, 2, 1);
            Add(Vector2.Zero, new Vector2(0.5f), Color.White);
            Add(OnCircle(angle, radius), EdgeUv(angle, angle), Color.White);
            Add(OnCircle(angle + 1, radius), EdgeUv(angle, angle + 1), Color.White);
        }
        for (int i = 0; i < segments; i++)
        {
            float angle = start + i;
            AddRim(OnCircle(angle, radius), OnCircle(angle + 1, radius), OnCircle(angle + 1, radius + Rim), OnCircle(angle, radius + Rim));
        }
    }

    private void AddRim(params ReadOnlySpan<Vector2> quad)
    {
        // Corners must follow each other round the quad, since both triangles share the diagonal
        // from 0 to 2. Reversing them would turn the face over.
        AddTriangles(0, 1, 2, 0, 2, 3);
        foreach (Vector2 corner in quad)
            Add(corner, Vector2.Zero, s_grey);
    }

    private void AddQuadVertices(float halfWidth, float near, float far, Color color)
    {
        Add(new Vector2(-halfWidth, near), new Vector2(0, 1), color);
        Add(new Vector2(halfWidth, near), new Vector2(1, 1), color);
        Add(new Vector2(halfWidth, far), new Vector2(1, 0), color);
        Add(new Vector2(-halfWidth, far), new Vector2(0, 0), color);
    }

    /// <summary>The indices count from the vertex that is added next.</summary>
    private void AddTriangles(params ReadOnlySpan<int> indices)
    {
        // In an arc's second segment three vertices exist already, so 0, 2, 1 becomes 3, 5, 4.
        foreach (int index in indices)
            _indices.Add(_positions.Count + index);
    }

    private void Add(Vector2 point, Vector2 uv, Color color)
    {
        _positions.Add(new Vector3(_origin.X + point.X, 0, _origin.Y + point.Y));
        _uvs.Add(uv);
        _colors.Add(color);
    }

    private Mesh ToMesh() =>
        new() { Positions = [.. _positions], TextureCoordinates = [.. _uvs], Colors = [.. _colors], SubMeshes = [[.. _indices]] };
}
