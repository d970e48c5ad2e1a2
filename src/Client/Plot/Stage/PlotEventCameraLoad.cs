using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Plot;

/// <summary>Builds the plot's camera and UI, and keeps the shadows where that camera looks. It has no event in the file.</summary>
public sealed class PlotEventCameraLoad : PlotEventBase
{
    private const float LooksStraightDown = 0.999f;
    private const float MaxShadowDistance = 1000;

    private static readonly PlotEventType[] s_release = [PlotEventType.CameraRelease];

    private Camera _camera = null!;
    private Canvas? _canvas;
    private SceneObject? _skipPanel;
    private ShadowCamera? _shadows;
    private bool _drawsNothing;
    private bool _isCullingSet;
    private bool _hasShadows;
    private bool _showsSkipPanel = true;
    private int _captions;

    /// <summary>For a plot that keeps the game's UI. Set it before firing.</summary>
    public void SetCullUI(bool cullUI) => _drawsNothing = cullUI;

    public Canvas? GetCanvas() => _canvas;

    public bool IsCameraCullingSet() => _isCullingSet;

    public override void OnFire()
    {
        Camera main = Camera.Main!;
        _camera = PlotStage.AddCamera(Transform, "camera", main.FieldOfView, order: 1, _drawsNothing ? 0 : Layers(hidesWorld: false));
        (_camera.Clear, _camera.ClearColor) = (_drawsNothing ? CameraClear.Nothing : main.Clear, main.ClearColor);
        FollowGameCamera();
        manager.SetCamera(_camera);
        _shadows = ShadowCamera.instance;

        _canvas = PlotStage.AddCanvas(_camera.Transform, sortOrder: 0);
        PlotStage.AddSkipButton(manager.resCache!, _canvas, OnClickSkip, panel =>
        {
            _skipPanel = panel;
            ShowUIMain(_showsSkipPanel);
            CountCaptions(0);
            manager.CameraLoadComplete();
        });
    }

    public override void OnUpdate()
    {
        if (!manager.CanControlCamera() && !manager.HasLiveEvents(s_release))
            FollowGameCamera();
        if (_shadows.IsAlive() && _shadows.SceneObject.IsActive)
            CentreShadows(_shadows);
    }

    public void SetEffect(SceneObject effect)
    {
        Transform copy = SceneObject.Copy(effect, _camera.Transform).Transform;
        (copy.LocalPosition, copy.LocalRotation, copy.LocalScale) = (Vector3.Zero, Quaternion.Identity, Vector3.One);
    }

    /// <summary>Hides or shows the NPCs and monsters that are no characters of the plot, with their shadows.</summary>
    public void SetCameraCulling(bool hide)
    {
        if (_drawsNothing)
            return;
        _camera.LayerMask = Layers(hide);
        GiveShadowsBack();
        if (_shadows.IsAlive())
            _shadows.Push(null, (int)PlotStage.FigureLayers(hide));
        _isCullingSet = _hasShadows = true;
    }

    public void ShowUIMain(bool show)
    {
        _showsSkipPanel = show;
        _skipPanel?.SetActive(show);
    }

    public void OnClickSkip() => manager.Skip(manager.Stop);

    /// <summary>A caption covers the plot's canvas, maybe for long. Meanwhile the skip button stands on the overlay.</summary>
    internal void CountCaptions(int more)
    {
        _captions += more;
        Transform parent = _captions > 0 ? FadeComponent.GetInstance().Transform : _canvas!.Transform;
        if (_skipPanel is not { Transform: var panel } || panel.Parent == parent)
            return;
        panel.SetParent(parent, keepWorldPlacement: false);
        if (_captions == 0)
            panel.SetAsFirstSibling();
    }

    /// <summary>The ending doesn't leave this to the object's end: the next plot may begin in the same frame.</summary>
    internal void GiveShadowsBack()
    {
        if (_hasShadows && _shadows.IsAlive())
            _shadows.Pop();
        _hasShadows = false;
    }

    /// <summary>The plot begins without a skip button that takes too long.</summary>
    protected override void OnFrame()
    {
        if (HasWaitedTooLong)
            manager.CameraLoadComplete();
    }

    /// <summary>After a caption that failed, the button still stands on the overlay.</summary>
    protected override void OnDestroyed() => Destroy(_skipPanel);

    private static uint Layers(bool hidesWorld) => PlotStage.FigureLayers(hidesWorld) | (1u << PlotStage.SceneryLayer);

    private void FollowGameCamera() =>
        (_camera.Transform.Position, _camera.Transform.Rotation) = (manager.GetDefaultCameraPos(), manager.GetDefaultCameraRot());

    /// <summary>On the ground that the game's camera would look at from here: a level view has no middle on the ground.</summary>
    private void CentreShadows(ShadowCamera shadows)
    {
        Transform view = _camera.Transform;
        Quaternion game = manager.GetDefaultCameraRot();
        Quaternion downwards = Quaternion.Euler(game.eulerAngles.X, view.EulerAngles.Y, 0);
        if (-view.Forward.Y > LooksStraightDown)
            shadows.Transform.Position = view.Position;
        else if (Rays.Cast(new Ray(view.Position, Vector3.Transform(Vector3.UnitZ, downwards)), out RayHit hit, MaxShadowDistance))
            shadows.Transform.Position = hit.Point;
        shadows.OnProjectorUpdate();
    }
}
