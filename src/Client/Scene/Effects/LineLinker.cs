/*
 * Copies both nodes' positions each frame into one reused array and passes it to the line renderer
 * looked up at creation.
 */
using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>Keeps its object's line stretched between two nodes.</summary>
public sealed class LineLinker : Component
{
    public Transform? from;
    public Transform? to;

    private readonly Vector3[] _ends = new Vector3[2];
    private LineRenderer? _line;

    protected override void OnCreated() => _line = GetComponent<LineRenderer>();

    protected override void OnFrame()
    {
        // With either node unset or destroyed, the line is left as last set.
        if (!from.IsAlive() || !to.IsAlive())
            return;
        (_ends[0], _ends[1]) = (from.Position, to.Position);
        _line?.SetPoints(_ends);
    }
}
