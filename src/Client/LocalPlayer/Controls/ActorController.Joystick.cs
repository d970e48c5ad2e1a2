using System.Numerics;
using Engine;
using static Corelay.LocalPlay.Control;

namespace Corelay.LocalPlay;

// The stick's ring, which goes to where the finger lands, and the reports of stick and keyboard.
public partial class ActorController
{
    private const int KeyboardFinger = -1;

    private JoyControl joyControl = null!;
    private Transform oJoyPanelTf = null!;
    private Transform oJoyBorderTf = null!;
    private Vector2 joyOriPos;

    /// <summary>How far the knob's edge gets from the middle of the ring, in UI units.</summary>
    private float _maxJoyRadius;

    private bool joyStickDown;
    private bool controlByJoyStick;
    private int joyStickFingerId;

    public void OnJoyPanelDown(PointerEventData data)
    {
        PlaceRing(data.Position);
        joyControl.Enable(true, data.PointerId);
        LimitJoyBorderPos();
        joyStickDown = true;
    }

    public void OnJoyPanelUp()
    {
        joyControl.Enable(false, 0);
        oJoyBorderTf.AnchoredPosition = joyOriPos;
        joyStickDown = false;
    }

    public void clearDownState()
    {
        if (joyStickDown)
            OnJoyPanelUp();
    }

    public void JoyStickMove(int fingerId, Vector2 direction)
    {
        if (Managers.Plot.IsPlaying())
            return;
        JoyDesMovePos = new Vector3(direction.X, 0, direction.Y);
        SetKeyDown(EControl.eJoyMove);
        (controlByJoyStick, joyStickFingerId) = (true, fingerId);
    }

    /// <summary>The keyboard's report.</summary>
    public void JoyStickMove(Vector3 direction) => JoyStickMove(KeyboardFinger, new Vector2(direction.X, direction.Y));

    public void JoyStickStop()
    {
        StopJoyStick();
        if (!Managers.Plot.IsPlaying())
            _player.CheckResetAutoFightPos();
    }

    /// <summary>The player has stopped. A stick that is still held says so again in the next frame.</summary>
    public void StopJoyStick()
    {
        SetKeyUp(EControl.eJoyMove);
        controlByJoyStick = false;
    }

    /// <summary>If the player wants it so, the ring follows a finger that leaves it.</summary>
    public void JoyStickMoveOutRadius(Vector2 excess)
    {
        if (!Managers.Settings.stick_dynamic)
            return;
        oJoyBorderTf.AnchoredPosition += excess;
        LimitJoyBorderPos();
    }

    /// <summary>Keeps ring and knob on the left half of the screen.</summary>
    public void LimitJoyBorderPos()
    {
        if (!joyControl.Enabled)
            return;
        var margin = new Vector2(_maxJoyRadius * joyControl.PixelsPerUnit);
        var corner = new Vector2(Runtime.Current.ScreenWidth / 2, Runtime.Current.ScreenHeight);
        Vector2 centre = joyControl.RingOnScreen, inside = Vector2.Max(margin, Vector2.Min(centre, corner - margin));
        if (inside != centre)
            PlaceRing(inside);
    }

    /// <summary>The setting is read at every move, so there is nothing to refresh.</summary>
    public void RefreshDynamicJoyState() { }

    private void InitJoystick(SceneObject panel)
    {
        SceneObject ring = panel.Part("oJoyBorder"), knob = ring.Part("oJoyBall");
        (oJoyPanelTf, oJoyBorderTf, joyOriPos) = (panel.Transform, ring.Transform, ring.Transform.AnchoredPosition);
        _maxJoyRadius = (ring.Transform.Rect.Width + knob.Transform.Rect.Width) * 0.5f;
        panel.On(UiEventKind.PointerDown, OnJoyPanelDown);
        panel.On(UiEventKind.PointerUp, _ => OnJoyPanelUp());

        // A press on the mount's button is not a press on the stick beneath it.
        panel.Part("oImgHorseBg").On(UiEventKind.PointerDown, _ => { });

        joyControl = AddControl<JoyControl>();
        joyControl.SetJoyBallBorder(knob, ring);
        joyControl.OnJoyStickMove = JoyStickMove;
        joyControl.OnJoyStickStop = JoyStickStop;
        joyControl.OnJoyStickMoveOutRadius = JoyStickMoveOutRadius;
        joyControl.Enable(false, 0);
    }

    private void PlaceRing(Vector2 screen)
    {
        if (oJoyPanelTf.ScreenToLocal(screen, LogicManager.UiCamera, out Vector2 local))
            oJoyBorderTf.LocalPosition = new Vector3(local, 0);
    }
}
