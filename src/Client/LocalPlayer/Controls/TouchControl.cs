using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>Reports the fingers that touch the world and not the UI: one that drags, or two that pinch.</summary>
public partial class TouchControl : Control
{
    private const float PixelsPerZoomUnit = 100;

    // Each gets the finger's id and its place on the screen.
    public Action<int, float, float>? OnTouchFingerBegin;
    public Action<int, float, float>? OnTouchFingerMove;
    public Action<int, float, float>? OnTouchFingerEnd;

    /// <summary>Positive when the fingers move apart.</summary>
    public Action<float>? OnTouchZoom;

    public Action? OnTouchZoomCancel;

    private bool _isDragging;
    private bool _zoomEnable;
    private float _zoomDistance;

    public override void UpdateControl()
    {
        if (Enabled)
            UpdateMobileControl();
    }

    public void UpdateMobileControl()
    {
        int count = Util.GetTouchCount();
        if (count == 2 && MayPinch(Input.GetTouch(0)) && MayPinch(Input.GetTouch(1)))
        {
            Pinch(Input.GetTouch(0), Input.GetTouch(1));
            return;
        }
        if (count != 2)
            EndZoom();
        for (int i = 0; i < count; i++)
            Drag(Input.GetTouch(i));
    }

    /// <summary>The point of the world under a point of the screen; null for the sky and for actors.</summary>
    internal static Vector3? GroundUnder(float x, float y) =>
        Camera.Main is { } camera && Rays.Cast(camera.ScreenToRay(new Vector2(x, y)), out RayHit hit) && hit.Object.Tag != "Actor"
            ? hit.Point
            : null;

    /// <summary>
    /// A finger that is being lifted no longer pinches. The UI has already let go of it, so a thumb from the stick would seem to be on
    /// the world.
    /// </summary>
    private static bool MayPinch(Touch touch) => touch.Phase != TouchPhase.Ended && IsOnWorld(touch);

    /// <summary>A thumb that holds the stick isn't on the world, even after it has slid off the stick's panel.</summary>
    private static bool IsOnWorld(Touch touch) => !Runtime.Current.Events.HoldsUi(touch.FingerId) && IsOnWorld(touch.Position);

    private static bool IsOnWorld(Vector2 screen) => !LogicManager.IsScreenPositionOverUI(screen);

    private void Pinch(Touch first, Touch second)
    {
        float distance = Vector2.Distance(first.Position, second.Position), change = distance - _zoomDistance;
        bool begins = !_zoomEnable || second.Phase == TouchPhase.Began;

        // This ends the drag: a finger that stays would turn the view at once by all that it moved meanwhile.
        (_zoomEnable, _isDragging) = (true, false);
        if (!begins && MathF.Abs(change) < 1)
            return;
        _zoomDistance = distance;
        if (!begins)
            OnTouchZoom?.Invoke(change / PixelsPerZoomUnit);
    }

    private void EndZoom()
    {
        if (_zoomEnable)
            OnTouchZoomCancel?.Invoke();
        _zoomEnable = false;
    }

    private void Drag(Touch touch)
    {
        if ((_isDragging || touch.Phase == TouchPhase.Began) && IsOnWorld(touch))
        {
            _isDragging = true;
            Action<int, float, float>? report = touch.Phase switch
            {
                TouchPhase.Began => OnTouchFingerBegin,
                TouchPhase.Moved => OnTouchFingerMove,
                _ => OnTouchFingerEnd,
            };
            report?.Invoke(touch.FingerId, touch.Position.X, touch.Position.Y);
        }
        if (touch.Phase == TouchPhase.Ended)
            _isDragging = false;
    }
}
