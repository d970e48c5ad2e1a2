using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A line through points, turned towards whoever looks at it.</summary>
public sealed class LineRenderer : Renderer
{
    private readonly List<Vector3> _points = [];

    /// <summary>In the world, or in the object's own space.</summary>
    public Vector3[] Points
    {
        get => [.. _points];
        set => SetPoints(value);
    }

    public int PointCount => _points.Count;

    public bool LocalSpace { get; set; }

    public float StartWidth { get; set; } = 0.1f;

    public float EndWidth { get; set; } = 0.1f;

    public Color StartColor { get; set; } = Color.White;

    public Color EndColor { get; set; } = Color.White;

    /// <summary>Lays the picture on again and again in its own proportions; else once over the whole line.</summary>
    public bool RepeatsTexture { get; set; }

    public override Bounds Bounds
    {
        get
        {
            Bounds around = Bounds.Of(CollectionsMarshal.AsSpan(_points));
            around.Size += new Vector3(Math.Max(StartWidth, EndWidth));
            return LocalSpace ? around.Transformed(Transform.LocalToWorld) : around;
        }
    }

    public void SetPoints(IReadOnlyList<Vector3> value)
    {
        _points.Clear();
        for (int i = 0; i < value.Count; i++)
            _points.Add(value[i]);
    }

    public void SetPoint(int index, Vector3 value)
    {
        while (_points.Count <= index)
            _points.Add(value);
        _points[index] = value;
    }

    internal override void Collect(DrawList list)
    {
        if (_points.Count < 2)
            return;
        Ribbon ribbon = new(list, this, _points.Count, RepeatsTexture);
        Matrix4x4 place = LocalSpace ? Transform.LocalToWorld : Matrix4x4.Identity;
        for (int i = 0; i < _points.Count; i++)
        {
            float along = i / (_points.Count - 1f);
            Vector3 point = LocalSpace ? Vector3.Transform(_points[i], place) : _points[i];
            ribbon.Add(point, float.Lerp(StartWidth, EndWidth, along), Color.Lerp(StartColor, EndColor, along), along);
        }

        ribbon.Finish();
    }
}

/// <summary>What a moving object leaves behind for a while.</summary>
public sealed class TrailRenderer : Renderer
{
    private readonly List<(Vector3 Place, float Age)> _points = [];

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
            foreach ((Vector3 place, _) in _points)
                (low, high) = (Vector3.Min(low, place), Vector3.Max(high, place));
            return new Bounds((low + high) / 2, high - low + new Vector3(Math.Max(StartWidth, EndWidth)));
        }
    }

    /// <summary>Forgets where the object was, for jumps and reuse.</summary>
    public void Clear() => _points.Clear();

    protected internal override void OnDisabled() => Clear();

    internal override void Step(float seconds)
    {
        for (int i = 0; i < _points.Count; i++)
            _points[i] = (_points[i].Place, _points[i].Age + seconds);
        int gone = 0;
        while (gone < _points.Count && _points[gone].Age >= LifeTime)
            gone++;
        _points.RemoveRange(0, gone);
        Vector3 now = Transform.Position;
        if (_points.Count == 0 || Vector3.DistanceSquared(_points[^1].Place, now) >= MinStep * MinStep)
            _points.Add((now, 0));
    }

    internal override void Collect(DrawList list)
    {
        if (_points.Count == 0)
            return;
        Ribbon ribbon = new(list, this, _points.Count + 1, false);
        ribbon.Add(Transform.Position, StartWidth, StartColor, 0);
        for (int i = _points.Count - 1; i >= 0; i--)
        {
            float along = Math.Clamp(_points[i].Age / Math.Max(LifeTime, 1e-4f), 0, 1);
            ribbon.Add(_points[i].Place, float.Lerp(StartWidth, EndWidth, along), Color.Lerp(StartColor, EndColor, along), along);
        }

        ribbon.Finish();
    }
}

/// <summary>Builds the band of a line or trail for one camera, two corners at each point.</summary>
internal ref struct Ribbon(DrawList list, Renderer renderer, int points, bool repeats)
{
    private readonly Span<UiVertex> _corners = list.Frame.Vertices.Take(points * 2);
    private readonly int _firstVertex = list.Frame.Vertices.Count - (points * 2);
    private int _count;
    private float _length;
    private Vector3 _last;

    public void Add(Vector3 point, float width, Color color, float along)
    {
        if (_count > 0)
            _length += Vector3.Distance(_last, point);
        _last = point;
        float u = repeats && width > 0 ? _length / width : along;
        _corners[_count * 2] = new UiVertex { Position = point, TextureCoordinate = new Vector2(u, 0), Color = color };
        _corners[(_count * 2) + 1] = new UiVertex { Position = new Vector3(width), TextureCoordinate = new Vector2(u, 1), Color = color };
        _count++;
    }

    /// <summary>Spreads the points to their width, at right angles to the line and to the view.</summary>
    public readonly void Finish()
    {
        Vector3 previous = _corners[0].Position, center = _corners[_count / 2 * 2].Position;
        Vector3 side = Vector3.UnitX;
        for (int i = 0; i < _count; i++)
        {
            Vector3 point = _corners[i * 2].Position;
            Vector3 next = i + 1 < _count ? _corners[(i + 1) * 2].Position : point;
            Vector3 across = Vector3.Cross(next - previous, list.TowardsEye(point));
            if (across.LengthSquared() > 1e-12f)
                side = Vector3.Normalize(across);
            Vector3 half = side * (_corners[(i * 2) + 1].Position.X / 2);
            _corners[i * 2].Position = point - half;
            _corners[(i * 2) + 1].Position = point + half;
            previous = point;
        }

        int firstCorner = list.Frame.Corners.Count;
        Span<int> triangles = list.Frame.Corners.Take((_count - 1) * 6);
        for (int i = 0; i < _count - 1; i++)
        {
            int a = _firstVertex + (i * 2);
            (triangles[i * 6], triangles[(i * 6) + 1], triangles[(i * 6) + 2]) = (a, a + 1, a + 3);
            (triangles[(i * 6) + 3], triangles[(i * 6) + 4], triangles[(i * 6) + 5]) = (a, a + 3, a + 2);
        }

        list.AddCorners(renderer, renderer.SharedMaterial, center, firstCorner, triangles.Length);
    }
}
