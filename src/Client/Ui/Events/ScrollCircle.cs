using System.Numerics;
using Engine;

namespace Corelay.Ui;

/// <summary>A scroll view whose content stays inside a circle: the knob of a joystick.</summary>
public class ScrollCircle : ScrollView
{
    private float _radius;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        _radius = Transform.Rect.Width * 0.5f;
    }

    public override void OnDrag(PointerEventData data)
    {
        base.OnDrag(data);
        if (Content is { } content && content.AnchoredPosition.Length() > _radius)
            content.AnchoredPosition = Vector2.Normalize(content.AnchoredPosition) * _radius;
    }

    public Vector3 ContentDistance() => Content == null ? Vector3.Zero : Content.Position - Transform.Position;
}
