using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

// For editions whose mouse doesn't act as a finger. The frame runs neither of the two steps.
public partial class TouchControl
{
    private const float ZoomPerNotch = 8;

    // Each gets the pointer's place on the screen.
    public Action<float, float>? OnTouchDown;
    public Action<float, float>? OnTouchMove;
    public Action<float, float>? OnTouchUp;
    public Action<float, float>? OnClick;
    public Action<float, float>? OnTouchRightDown;
    public Action<float, float>? OnTouchRightMove;
    public Action<float, float>? OnTouchRightUp;
    public Action<float, float>? OnRightClick;

    public Action? OnTouchStop;

    private readonly MousePress _left = new();
    private readonly MousePress _right = new();

    public void UpdatePCControl()
    {
        if (Input.Wheel == 0)
        {
            EndZoom();
        }
        else if (!_zoomEnable)
        {
            _zoomEnable = true;
            OnTouchZoom?.Invoke(Input.Wheel * ZoomPerNotch);
        }

        Vector2 at = Input.MousePosition;
        if (_left.Follow(Util.GetMouseButton(0), Util.GetMouseButtonUp(0), OnTouchDown, OnTouchMove, OnClick))
        {
            OnTouchStop?.Invoke();
            OnTouchUp?.Invoke(at.X, at.Y);
        }
        if (_right.Follow(Util.GetMouseButton(1), Util.GetMouseButtonUp(1), OnTouchRightDown, OnTouchRightMove, OnRightClick))
            OnTouchRightUp?.Invoke(at.X, at.Y);
    }

    /// <summary>The game hall takes the pointer's picture away; every press puts it back.</summary>
    public void UpdateDovraControl()
    {
        if (Input.MousePressed)
            Export2Lua.SetCursor("icons/vip/cursor.png", 0, 0, 0, true);
    }

    /// <summary>One button, from its press to its release.</summary>
    private sealed class MousePress
    {
        private const float MaxClickSeconds = 0.2f;
        private const float MaxClickPixels = 10;

        private bool _isDown;
        private Vector2 _start;
        private float _seconds;

        /// <summary>True in the frame in which the press ends.</summary>
        public bool Follow(
            bool isHeld, bool isReleased, Action<float, float>? down, Action<float, float>? move, Action<float, float>? click)
        {
            Vector2 at = Input.MousePosition;
            if (isHeld && IsOnWorld(at))
            {
                if (!_isDown)
                {
                    (_isDown, _start) = (true, at);
                    down?.Invoke(at.X, at.Y);
                }
                _seconds += Runtime.Current.Clock.DeltaTime;
                move?.Invoke(at.X, at.Y);
            }
            if (!isReleased || !(_isDown || IsOnWorld(at)))
                return false;
            if (_seconds < MaxClickSeconds && Vector2.Distance(at, _start) <= MaxClickPixels)
                click?.Invoke(at.X, at.Y);
            (_isDown, _seconds) = (false, 0);
            return true;
        }
    }
}
