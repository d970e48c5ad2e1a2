using Engine;

namespace Corelay.Plot;

/// <summary>A film: a template that animates itself and its own camera. The plot's end waits for it.</summary>
public sealed class PlotEventFullAnimation : PlotEventTimed
{
    private const int SkipButtonOrder = 10;

    private Animation? _animation;
    private Camera? _camera;
    private ScreenEffect? _gray;
    private bool _hasFailed;
    private bool _isSkipped;

    public static int GetLocalPlayerPro() => (ActorMgr.localPlayer?.configId ?? 0) - 1;

    /// <summary>What the name of a film ends with, where each class has its own.</summary>
    public static string ProToName(int pro) => pro switch { 0 => "meng_jiang", 1 => "jian_ke", 2 => "gong_shou", _ => "" };

    /// <summary>Null until the film has loaded.</summary>
    public Camera? GetCamera() => _camera;

    public bool IsSkip() => _isSkipped;

    public override void OnFire()
    {
        base.OnFire();
        manager.ShowUIMain(false);
        string name = event_data.GetString("clip_name") + (event_data.GetBool("pro_diff") ? "_" + ProToName(GetLocalPlayerPro()) : "");
        manager.resCache!.Load<SceneObject>($"Props/Prefabs/Other/PlotAnim/{name}.prefab", name, template =>
        {
            if (IsDestroyed)
                return false;
            _hasFailed = template is null || !Show(SceneObject.Copy(template, Transform));
            if (_hasFailed)
                Log.Error($"Plot {manager.playingId}: the film \"{name}\" is missing or has no animation");
            return true;
        });
    }

    public override void OnUpdate()
    {
        if (_animation is null && !_hasFailed)
        {
            if (!HasWaitedTooLong)
                return;
            Log.Warning($"Plot {manager.playingId}: the film of event {event_data.index} took too long to load");
        }
        if (_animation is null || !_animation.IsPlaying() || IsCutShort || _isSkipped)
            End();
        else if (_camera is not null)
            StreamTilesAround(_camera.Transform.Position);
        if (_isSkipped)
            manager.Skip(manager.Stop);
    }

    /// <summary>A film can be skipped even in a plot that can't. That ends the whole plot.</summary>
    public void OnClickSkip() => manager.Skip(DoSkip);

    public void DoSkip()
    {
        // The film may have ended during the fade.
        if (IsDestroyed)
        {
            manager.Stop();
            return;
        }
        if (_animation?.Clips.FirstOrDefault(clip => _animation.IsPlaying(clip.Name)) is { } playing)
        {
            _animation[playing.Name]!.Time = playing.Length;
            _animation.Sample();
        }
        _isSkipped = true;
    }

    /// <summary>Makes the film as grey or as colourful as the plot is now.</summary>
    public void CheckAndAddGrayEffect()
    {
        if (manager.AddGray)
            _gray ??= PlotEventScreenGray.AddGrayComponent(_camera);
        else if (_gray is not null && _camera!.Effects.Remove(_gray))
            _gray = null;
    }

    protected override void OnDestroyed() => event_data.Complete();

    private bool Show(SceneObject film)
    {
        if ((_animation = film.GetComponentInChildren<Animation>()) is null)
            return false;
        film.SetRendererLayers(PlotStage.PlotLayer);
        if ((_camera = film.GetComponentInChildren<Camera>()) is not null && manager.GetCamera() is { } own)
        {
            (_camera.Clear, _camera.LayerMask, _camera.Order) = (own.Clear, own.LayerMask, own.Order);
            own.Enabled = false;
        }
        PlotStage.AddSkipButton(manager.resCache!, PlotStage.AddCanvas(Transform, SkipButtonOrder), OnClickSkip);
        CheckAndAddGrayEffect();
        return true;
    }

    /// <summary>The plot camera goes on from the film's last frame.</summary>
    private void End()
    {
        Camera own = manager.GetCamera()!;
        if (_camera is { Transform: var last })
            (own.Transform.Position, own.Transform.Rotation, own.FieldOfView) = (last.Position, last.Rotation, _camera.FieldOfView);
        own.Enabled = true;
        Finish();
        manager.ShowUIMain(true);
    }
}
