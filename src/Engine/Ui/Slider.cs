using System.Numerics;

namespace Engine;

/// <summary>A bar from left to right: shows a value, and sets it where the player may touch it.</summary>
public sealed class Slider : Control, IPointerDownHandler, IDragHandler
{
    private float _min;
    private float _max = 1;
    private float _value;
    private Transform? _fill;
    private Transform? _handle;

    public Slider() => Changed = new UiEvent<float> { Owner = this };

    public float Min
    {
        get => _min;
        set
        {
            _min = value;
            Show();
        }
    }

    public float Max
    {
        get => _max;
        set
        {
            _max = value;
            Show();
        }
    }

    /// <summary>Kept between the ends.</summary>
    public float Value
    {
        get => Math.Max(_min, Math.Min(_value, _max));
        set
        {
            float before = Value;
            _value = float.IsNaN(value) ? _min : value;
            if (Value == before)
                return;
            Show();
            Changed.Invoke(Value);
        }
    }

    /// <summary>Its right anchor follows the value; a filled image shows that share of itself instead.</summary>
    public Transform? Fill
    {
        get => _fill;
        set
        {
            _fill = value;
            Show();
        }
    }

    public Transform? Handle
    {
        get => _handle;
        set
        {
            _handle = value;
            Show();
        }
    }

    public UiEvent<float> Changed { get; }

    private float Share => _max > _min ? (Value - _min) / (_max - _min) : 0;

    public void OnPointerDown(PointerEventData data) => FollowFinger(data);

    public void OnDrag(PointerEventData data) => FollowFinger(data);

    protected override void ForgetListeners() => Changed.RemoveAllListeners();

    private void FollowFinger(PointerEventData data)
    {
        Transform area = (_handle.IsAlive() ? _handle.Parent : _fill.IsAlive() ? _fill.Parent : null) ?? Transform;
        if (!IsInteractable || area.Rect.Width <= 0
            || !area.ScreenToLocal(data.Position, SceneObject.GetComponentInParent<Canvas>()?.Root.WorldCamera, out Vector2 local))
            return;
        Value = _min + ((_max - _min) * Math.Clamp((local.X - area.Rect.X) / area.Rect.Width, 0, 1));
    }

    protected internal override void OnCreated() => Show();

    private void Show()
    {
        // A copy in the making gets its values before its fill does, and would take a filled image for a plain one.
        if (SceneObject.Level is null)
            return;
        if (_fill.IsAlive())
        {
            if (_fill.GetComponent<Image>() is { Kind: ImageKind.Filled } image)
                image.FillAmount = Share;
            else
                (_fill.AnchorMin, _fill.AnchorMax) = (_fill.AnchorMin with { X = 0 }, _fill.AnchorMax with { X = Share });
        }

        if (_handle.IsAlive())
            (_handle.AnchorMin, _handle.AnchorMax) = (_handle.AnchorMin with { X = Share }, _handle.AnchorMax with { X = Share });
    }
}
