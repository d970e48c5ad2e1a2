/*
 * Turns the movement of one finger, or of the mouse, into a direction and a stop for the player.
 * SetJoyBallBorder has to come first, since each step draws on the two images; Enable then names
 * the finger to follow. Every update looks that finger up and passes its phase to the down, move
 * or up step, which share _joystickDown. The move step places the knob and reports it, and the up
 * step puts everything back to rest.
 */
using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>Follows one finger with the stick's knob. It reports in UI units, so that the stick feels the same in every window.</summary>
public class JoyControl : Control
{
    private const float DeadRadius = 0.2f;
    private const float UnitsPerStep = 50;

    public Action<int, Vector2>? OnJoyStickMove;
    public Action? OnJoyStickStop;

    /// <summary>Gets how far the finger is beyond the ring.</summary>
    public Action<Vector2>? OnJoyStickMoveOutRadius;

    private Graphic _ballImg = null!;
    private Graphic _ballBorderImg = null!;
    private float _radius;
    private int fingerId;
    private bool _joystickDown;
    private bool _reachMax;

    /// <summary>Its finger is on the screen, wherever that is.</summary>
    internal bool IsHeld => IsFingerDown(fingerId);

    internal float PixelsPerUnit => _ballBorderImg.Canvas?.ScaleFactor ?? 1;

    internal Vector2 RingOnScreen => LogicManager.UiCamera!.WorldToScreen(_ballBorderImg.Transform.Position).AsVector2();

    public void SetJoyBallBorder(SceneObject knob, SceneObject ring)
    {
        (_ballImg, _ballBorderImg) = (knob.Part<Graphic>(), ring.Part<Graphic>());
        _radius = ring.Transform.Rect.Width * 0.5f;
        _AlphaLess();
    }

    public void Enable(bool enable, int fingerId)
    {
        this.fingerId = fingerId;
        Enabled = enable;
        // Switching off in mid-drag still reports the stop, or the player would run on. If the up
        // step has already run, the flag is false and no second stop goes out.
        if (!enable && _joystickDown)
            _onJoystickUp();
    }

    public bool IsReachMax() => _reachMax;

    public override void UpdateControl()
    {
        if (Enabled)
            UpdateMobileControl();
    }

    public void UpdateMobileControl()
    {
        // A finger missing from the list changes nothing here. ActorController notices it through
        // IsHeld after the controls have been stepped, and ends the press by disabling the stick.
        for (int i = 0; i < Util.GetTouchCount(); i++)
        {
            Touch touch = Input.GetTouch(i);
            if (touch.FingerId != fingerId)
                continue;
            switch (touch.Phase)
            {
                case TouchPhase.Began: _onJoystickDown(); break;
                case TouchPhase.Moved: _onJoystickMove(touch.Position); break;
                case TouchPhase.Ended: _onJoystickUp(); break;
            }
            return;
        }
    }

    /// <summary>The same for a mouse that doesn't act as a finger.</summary>
    public void UpdatePCControl()
    {
        if (!Util.GetMouseButton(0))
        {
            if (_joystickDown || Util.GetMouseButtonUp(0))
                _onJoystickUp();
        }
        else if (_joystickDown)
        {
            _onJoystickMove(Input.MousePosition);
        }
        else
        {
            _onJoystickDown();
        }
    }

    private void _onJoystickDown()
    {
        _AlphaNormal();
        _joystickDown = true;
    }

    private void _onJoystickMove(Vector2 position)
    {
        if (!_joystickDown)
            return;
        // With a radius of 100 and a scale of 2, a finger 300 pixels to the right is at (150, 0):
        // the knob stops at (100, 0), the report is (2, 0) and the excess (50, 0). The ring may
        // shift in answer to the excess, so its centre is read anew at each move.
        Vector2 finger = (position - RingOnScreen) / PixelsPerUnit;
        _reachMax = finger.Length() > _radius;
        Vector2 knob = _reachMax ? Vector2.Normalize(finger) * _radius : finger;
        _ballImg.Transform.AnchoredPosition = knob;
        // Too close to the middle for a direction: the knob moves, but nothing is reported.
        if (knob.Length() < DeadRadius)
            return;
        OnJoyStickMove?.Invoke(fingerId, knob / UnitsPerStep);
        if (_reachMax)
            OnJoyStickMoveOutRadius?.Invoke(finger - knob);
    }

    private void _onJoystickUp()
    {
        _AlphaLess();
        _reachMax = _joystickDown = false;
        _ballImg.Transform.AnchoredPosition = Vector2.Zero;
        OnJoyStickStop?.Invoke();
    }

    private void _AlphaLess() => (_ballImg.Color, _ballBorderImg.Color) = (Color.White with { A = 0.1f }, Color.White with { A = 0.5f });

    private void _AlphaNormal() => _ballImg.Color = _ballBorderImg.Color = Color.White;
}
