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

    /// <summary>Tiles the texture in its own proportions; else it is stretched over the whole line.</summary>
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
        const int MaxPoints = 10_000;
        ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual(index, MaxPoints);
        while (_points.Count <= index)
            _points.Add(value);
        _points[index] = value;
    }

    internal override void Collect(DrawList list)
    {
        if (_points.Count < 2)
            return;
        Ribbon ribbon = new(list, this, RepeatsTexture);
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
    private readonly List<TrailPoint> _points = [];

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
            _points[i] = _points[i] with { Age = _points[i].Age + seconds };
        int gone = 0;
        while (gone < _points.Count && _points[gone].Age >= LifeTime)
            gone++;
        _points.RemoveRange(0, gone);
        Vector3 now = Transform.Position;
        if (_points.Count == 0 || Vector3.DistanceSquared(_points[^1].Place, now) >= MinStep * MinStep)
            _points.Add(new TrailPoint(now, 0));
    }

    internal override void Collect(DrawList list)
    {
        if (_points.Count == 0)
            return;
        Ribbon ribbon = new(list, this, repeats: false);
        ribbon.Add(Transform.Position, StartWidth, StartColor, 0);
        for (int i = _points.Count - 1; i >= 0; i--)
        {
            float along = Math.Clamp(_points[i].Age / Math.Max(LifeTime, 1e-4f), 0, 1);
            ribbon.Add(_points[i].Place, float.Lerp(StartWidth, EndWidth, along), Color.Lerp(StartColor, EndColor, along), along);
        }

        ribbon.Finish();
    }

    // Not a tuple: a list of the framework's own types can't be compiled ahead of time.
    private readonly record struct TrailPoint(Vector3 Place, float Age);
}

/// <summary>Builds the strip of a line or trail for one camera: a quad for each segment, at right angles to the view.</summary>
internal ref struct Ribbon(DrawList list, Renderer renderer, bool repeats)
{
    /// <summary>
    /// Segments that turn by less than a right angle are mitred. At sharper joints they overlap, and each keeps its width.
    /// </summary>
    private const float MinMitreCosine = -0.01f;

    private readonly int _firstIndex = list.Frame.Indices.Count;
    private UiVertex _last;
    private float _lastWidth;
    private Vector3 _lastSide;
    private Vector3 _sum;
    private int _count;
    private float _length;

    public void Add(Vector3 point, float width, Color color, float along)
    {
        if (_count > 0)
            _length += Vector3.Distance(_last.Position, point);
        float u = repeats && width > 0 ? _length / width : along;
        var next = new UiVertex { Position = point, TextureCoordinate = new Vector2(u, 0), Color = color };
        Vector3 across = Vector3.Cross(point - _last.Position, list.TowardsEye(point));
        if (_count > 0 && across.LengthSquared() > 1e-12f)
            AddSegment(next, width, Vector3.Normalize(across));
        (_last, _lastWidth, _sum) = (next, width, _sum + point);
        _count++;
    }

    public readonly void Finish() =>
        list.AddStreamed(renderer, renderer.SharedMaterial, _sum / _count, _firstIndex, list.Frame.Indices.Count - _firstIndex);

    private void AddSegment(in UiVertex end, float width, Vector3 side)
    {
        ref GrowingArray<UiVertex> vertices = ref list.Frame.Vertices;
        float cosine = Vector3.Dot(_lastSide, side);
        if (_lastSide != Vector3.Zero && cosine > MinMitreCosine)
            Spread(vertices.All[^2..], _last, (_lastSide + side) * (_lastWidth / 2 / (1 + cosine)));
        else
            Spread(vertices.Take(2), _last, side * (_lastWidth / 2));
        Spread(vertices.Take(2), end, side * (width / 2));
        _lastSide = side;

        int a = vertices.Count - 4;
        ReadOnlySpan<int> quad = [a, a + 1, a + 3, a, a + 3, a + 2];
        quad.CopyTo(list.Frame.Indices.Take(quad.Length));
    }

    private static void Spread(Span<UiVertex> pair, in UiVertex middle, Vector3 half)
    {
        pair[0] = middle with { Position = middle.Position - half };
        pair[1] = middle with { Position = middle.Position + half, TextureCoordinate = middle.TextureCoordinate with { Y = 1 } };
    }
}
