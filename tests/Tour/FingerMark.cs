/*
 * Draws a ring at the point of touch and lets it fade after release. Touch places it at full
 * strength, Release lowers the strength just below one, and Follow, called once per frame, turns
 * the strength into colour.
 */
using System.Numerics;
using Engine;

namespace Corelay.Tour;

/// <summary>A golden ring where the tour's finger touches the screen.</summary>
internal sealed class FingerMark
{
    private const float Diameter = 44;

    private RoundedBox? _ring;
    private float _strength;

    public void Touch(Vector2 place)
    {
        // Made on first use, and again whenever the old ring is no longer alive.
        RoundedBox ring = _ring.IsAlive() ? _ring : _ring = Make();
        Camera camera = SceneObject.Find("UICamera")!.GetComponent<Camera>()!;
        if (ring.Transform.Parent!.ScreenToLocal(place, camera, out Vector2 local))
            ring.Transform.LocalPosition = new Vector3(local, 0);
        _strength = 1;
        Follow();
    }

    /// <summary>
    /// Anything below 1 starts the fade in Follow. At 0.04 a frame, 0.99 reaches zero in 25 frames.
    /// </summary>
    public void Release() => _strength = 0.99f;

    /// <summary>Once per frame: a ring that was let go fades.</summary>
    public void Follow()
    {
        if (!_ring.IsAlive())
            return;
        if (_strength < 1)
            _strength = Math.Max(0, _strength - 0.04f);
        _ring.Color = Gold(0.25f * _strength);
        _ring.LineColor = Gold(_strength);
    }

    private static Color Gold(float alpha) => Color.FromRgb(0xF2A541) with { A = alpha };

    private static RoundedBox Make()
    {
        var node = new SceneObject("Finger") { Layer = SceneObject.Find("TopCanvas")!.Layer };
        node.Transform.SetParent(SceneObject.Find("TopCanvas")!.Transform, keepWorldPlacement: false);
        node.Transform.MakeRect();
        node.Transform.SizeDelta = new Vector2(Diameter, Diameter);
        // It takes no hits, or the ring would catch the very clicks that it marks.
        RoundedBox ring = node.AddComponent<RoundedBox>();
        (ring.Radius, ring.LineWidth, ring.TakesHits) = (Diameter / 2, 3, false);
        return ring;
    }
}
