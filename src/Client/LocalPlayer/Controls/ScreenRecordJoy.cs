using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>The stick of the recording view: pushed to a side, it circles the camera slowly that way.</summary>
public class ScreenRecordJoy : Component
{
    /// <summary>How far the knob goes, in UI units.</summary>
    public float r = 90;

    /// <summary>Degrees a second.</summary>
    public int speed = 20;

    private Transform? cameraT;
    private Transform _knob = null!;

    /// <summary>-1 left, 0 still, 1 right.</summary>
    private int moveType;

    public void ReGet() => cameraT = ActorMgr.localPlayer?.actorController.MainCamera?.Transform;

    public void OnDragIng(PointerEventData data)
    {
        moveType = 0;
        if (!Transform.ScreenToLocal(data.Position, LogicManager.UiCamera, out Vector2 point))
            return;
        _knob.AnchoredPosition = Vector2.MoveTowards(Vector2.Zero, point, r);
        moveType = point.X > 0 ? 1 : -1;
    }

    public void OnDragEnd(PointerEventData data) => Release();

    protected override void OnCreated()
    {
        ReGet();
        _knob = SceneObject.Part("oScreenRecordJoyBall").Transform;
        SceneObject.On(UiEventKind.Drag, OnDragIng);
        SceneObject.On(UiEventKind.EndDrag, OnDragEnd);
    }

    protected override void OnDisabled() => Release();

    protected override void OnFrame()
    {
        if (moveType == 0)
            return;
        if (!cameraT.IsAlive())
            ReGet();
        cameraT?.Rotate(new Vector3(0, Runtime.Current.Clock.DeltaTime * moveType * speed, 0), aroundWorldAxes: true);
    }

    private void Release() => (_knob.AnchoredPosition, moveType) = (Vector2.Zero, 0);
}
