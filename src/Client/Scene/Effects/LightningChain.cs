using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>A jagged line between two nodes, a new one in every frame.</summary>
public sealed class LightningChain : Component
{
    private const float FinestDetail = 0.125f;

    public Transform? start;
    public Transform? target;
    public float yOffset;

    /// <summary>How far the middle may stray. It halves with each subdivision, until it falls below <see cref="detail"/>.</summary>
    public float displacement = 4;

    public float detail = 1;
    public Material? material;

    private readonly List<Vector3> _points = [];
    private LineRenderer _line = null!;

    /// <summary>Appends the points from one end to just before the other.</summary>
    public void CollectLinPos(Vector3 from, Vector3 to, float stray)
    {
        RandomSource random = Runtime.Current.Random;
        while (stray >= FinestDetail && stray >= detail)
        {
            var aside = new Vector3(random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f));
            Vector3 middle = ((from + to) / 2) + (aside * stray);
            stray /= 2;
            CollectLinPos(from, middle, stray);
            from = middle;
        }
        _points.Add(from);
    }

    protected override void OnFirstFrame()
    {
        _line = GetComponent<LineRenderer>() ?? SceneObject.AddComponent<LineRenderer>();
        if (material != null)
            _line.SharedMaterial = material;
    }

    protected override void OnFrame()
    {
        if (Runtime.Current.Clock.TimeScale == 0)
            return;
        _points.Clear();
        CollectLinPos(EndAt(start), EndAt(target), displacement);
        _points.Add(EndAt(target));
        _line.SetPoints(_points);
    }

    protected override void OnEnabled() => _line?.Enabled = true;

    protected override void OnDisabled() => _line?.Enabled = false;

    private Vector3 EndAt(Transform? node) => node.IsAlive() ? node.Position + (Vector3.UnitY * yOffset) : Vector3.Zero;
}
