using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A line through points, turned towards whoever looks at it.</summary>
public sealed class LineRenderer : Renderer
{
    private readonly List<Vector3> points = [];

    /// <summary>In the world, or in the object's own space.</summary>
    public Vector3[] Points
    {
        get => [.. points];
        set => SetPoints(value);
    }

    public int PointCount => points.Count;

    public bool LocalSpace { get; set; }

    public float StartWidth { get; set; } = 0.1f;

    public float EndWidth { get; set; } = 0.1f;

    public Color StartColor { get; set; } = Color.White;

    public Color EndColor { get; set; } = Color.White;

    /// <summary>Lays the picture on again and again in its own proportions; else once over the whole line.</summary>
    public bool RepeatsPicture { get; set; }

    public override Bounds Bounds
    {
        get
        {
            Bounds around = Bounds.Of(CollectionsMarshal.AsSpan(points));
            around.Size += new Vector3(Math.Max(StartWidth, EndWidth));
            return LocalSpace ? around.Transformed(Transform.LocalToWorld) : around;
        }
    }

    public void SetPoints(IReadOnlyList<Vector3> value)
    {
        points.Clear();
        for (int i = 0; i < value.Count; i++)
            points.Add(value[i]);
    }

    public void SetPoint(int index, Vector3 value)
    {
        while (points.Count <= index)
            points.Add(value);
        points[index] = value;
    }

    internal override void Collect(DrawList list)
    {
        if (points.Count < 2)
            return;
        Ribbon ribbon = new(list, this, points.Count, RepeatsPicture);
        Matrix4x4 place = LocalSpace ? Transform.LocalToWorld : Matrix4x4.Identity;
        for (int i = 0; i < points.Count; i++)
        {
            float along = i / (points.Count - 1f);
            Vector3 point = LocalSpace ? Vector3.Transform(points[i], place) : points[i];
            ribbon.Add(point, float.Lerp(StartWidth, EndWidth, along), Color.Lerp(StartColor, EndColor, along), along);
        }

        ribbon.Finish();
    }
}

/// <summary>What a moving object leaves behind for a while.</summary>
public sealed class TrailRenderer : Renderer
{
    private readonly List<(Vector3 Place, float Age)> points = [];

    /// <summary>Seconds until a piece of the trail is gone.</summary>
    public float LifeTime { get; set; } = 0.5f;

    /// <summary>Width and colour at the object and at the far end.</summary>
    public float StartWidth { get; set; } = 0.3f;

    public float EndWidth { get; set; }

    public Color StartColor { get; set; } = Color.White;

    public Color EndColor { get; set; } = new(1, 1, 1, 0);

    /// <summary>Distance after which the trail gets another point.</summary>
    public float MinStep { get; set; } = 0.1f;

    public override Bounds Bounds
    {
        get
        {
            Vector3 low = Transform.Position, high = low;
            foreach ((Vector3 place, _) in points)
                (low, high) = (Vector3.Min(low, place), Vector3.Max(high, place));
            return new Bounds((low + high) / 2, high - low + new Vector3(Math.Max(StartWidth, EndWidth)));
        }
    }

    /// <summary>Forgets where the object was, for jumps and reuse.</summary>
    public void Clear() => points.Clear();

    protected internal override void OnDisabled() => Clear();

    internal override void Step(float seconds)
    {
        for (int i = 0; i < points.Count; i++)
            points[i] = (points[i].Place, points[i].Age + seconds);
        int gone = 0;
        while (gone < points.Count && points[gone].Age >= LifeTime)
            gone++;
        points.RemoveRange(0, gone);
        Vector3 now = Transform.Position;
        if (points.Count == 0 || Vector3.DistanceSquared(points[^1].Place, now) >= MinStep * MinStep)
            points.Add((now, 0));
    }

    internal override void Collect(DrawList list)
    {
        if (points.Count == 0)
            return;
        Ribbon ribbon = new(list, this, points.Count + 1, false);
        ribbon.Add(Transform.Position, StartWidth, StartColor, 0);
        for (int i = points.Count - 1; i >= 0; i--)
        {
            float along = Math.Clamp(points[i].Age / Math.Max(LifeTime, 1e-4f), 0, 1);
            ribbon.Add(points[i].Place, float.Lerp(StartWidth, EndWidth, along), Color.Lerp(StartColor, EndColor, along), along);
        }

        ribbon.Finish();
    }
}

/// <summary>Builds the band of a line or trail for one camera, two corners at each point.</summary>
internal ref struct Ribbon(DrawList list, Renderer renderer, int points, bool repeats)
{
    private readonly Span<UiVertex> corners = list.Frame.Vertices.Take(points * 2);
    private readonly int _firstVertex = list.Frame.Vertices.Count - (points * 2);
    private int count;
    private float length;
    private Vector3 last;

    public void Add(Vector3 point, float width, Color color, float along)
    {
        if (count > 0)
            length += Vector3.Distance(last, point);
        last = point;
        float u = repeats && width > 0 ? length / width : along;
        corners[count * 2] = new UiVertex { Position = point, TextureCoordinate = new Vector2(u, 0), Color = color };
        corners[(count * 2) + 1] = new UiVertex { Position = new Vector3(width), TextureCoordinate = new Vector2(u, 1), Color = color };
        count++;
    }

    /// <summary>Spreads the points to their width, at right angles to the line and to the view.</summary>
    public readonly void Finish()
    {
        Vector3 previous = corners[0].Position, center = corners[count / 2 * 2].Position;
        Vector3 side = Vector3.UnitX;
        for (int i = 0; i < count; i++)
        {
            Vector3 point = corners[i * 2].Position;
            Vector3 next = i + 1 < count ? corners[(i + 1) * 2].Position : point;
            Vector3 across = Vector3.Cross(next - previous, list.TowardsEye(point));
            if (across.LengthSquared() > 1e-12f)
                side = Vector3.Normalize(across);
            Vector3 half = side * (corners[(i * 2) + 1].Position.X / 2);
            corners[i * 2].Position = point - half;
            corners[(i * 2) + 1].Position = point + half;
            previous = point;
        }

        int firstCorner = list.Frame.Corners.Count;
        Span<int> triangles = list.Frame.Corners.Take((count - 1) * 6);
        for (int i = 0; i < count - 1; i++)
        {
            int a = _firstVertex + (i * 2);
            (triangles[i * 6], triangles[(i * 6) + 1], triangles[(i * 6) + 2]) = (a, a + 1, a + 3);
            (triangles[(i * 6) + 3], triangles[(i * 6) + 4], triangles[(i * 6) + 5]) = (a, a + 3, a + 2);
        }

        list.AddCorners(renderer, renderer.SharedMaterial, center, firstCorner, triangles.Length);
    }
}
