using System.Numerics;
using Engine;
using Sarvil;

/// <summary>Darkens everything but a soft circle, to point the player at one control. It opens again after a second.</summary>
[CustomLuaClass]
public class ImageFocus : Component
{
    /// <summary>A circle that leaves the whole screen open.</summary>
    private const float OpenDiameter = 2000;
    private const float BlurRadius = 150;
    private const float SmoothTime = 0.15f;
    private const double SecondsClosed = 1;

    private Material? _material;
    private float _aim = OpenDiameter;
    private float _shown = OpenDiameter;
    private float _velocity;
    private double? _focusedAt;

    public Image? target { get; set; }

    protected override void OnCreated()
    {
        target = GetComponent<Image>();
        _material = Managers.Shader.GetMaterialUIFocusMask();
        if (target != null)
            target.Material = _material;
        _material?.SetVector("_Center", Vector4.Zero);
        _material?.SetFloat("_Silder", OpenDiameter);
    }

    /// <summary>Closes the circle onto a point of the screen. Within a second after the last time, nothing happens.</summary>
    public void FocusMask(Vector2 centerPos, float diameter)
    {
        double now = Runtime.Current.Clock.Time;
        if (now - _focusedAt <= SecondsClosed)
            return;
        _focusedAt = now;
        Transform.ScreenToLocal(centerPos, LogicManager.UiCamera, out Vector2 center);
        _material?.SetVector("_Center", new Vector4(center, 0, 0));
        _material?.SetFloat("_BlurRadius", BlurRadius);
        _aim = diameter;
    }

    public void DisFocusMask() => _aim = OpenDiameter;

    protected override void OnFrame()
    {
        float next = Maths.SmoothDamp(_shown, _aim, ref _velocity, SmoothTime, Runtime.Current.Clock.DeltaTime);
        if (MathF.Abs(next - _shown) > 1e-3f)
        {
            _shown = next;
            _material?.SetFloat("_Silder", next);
        }
        if (Runtime.Current.Clock.Time - _focusedAt >= SecondsClosed)
        {
            _aim = OpenDiameter;
            _focusedAt = null;
        }
    }
}
