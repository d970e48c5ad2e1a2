using Engine;

namespace Corelay.Plot;

/// <summary>Covers the screen with the overlay's picture and types a caption on it.</summary>
public sealed class PlotEventScreenBlack : PlotEventTimed
{
    public override void OnFire()
    {
        manager.CountCaptions(+1);
        base.OnFire();
        StartTime = manager.GetTime();
        string caption = event_data.GetString("content") ?? "";
        FadeComponent.GetInstance().SetUseBlack(false);
        manager.FadeInImmediate();
        FadeComponent.GetInstance().SetContent(caption);
    }

    public override void OnRelease()
    {
        manager.CountCaptions(-1);
        FadeComponent.GetInstance().ClearContent();
        FadeComponent.GetInstance().SetUseBlack(true);
    }

    /// <summary>The engine's own hook, so that it also ends while the plot waits for a character.</summary>
    protected override void OnFrame()
    {
        if (!IsOver)
            return;
        Finish();
        OnRelease();
        manager.FadeOut(PlotManager.FadeSeconds);
    }
}

/// <summary>Takes the colours out of the plot's view, and out of any film that plays meanwhile.</summary>
public sealed class PlotEventScreenGray : PlotEventTimed
{
    private ScreenEffect? _effect;

    public static ScreenEffect? AddGrayComponent(Camera? camera)
    {
        if (!camera.IsAlive() || Managers.Shader.FindShader(ShaderManager.ShaderImageEffectGray) is not { } shader)
            return null;
        var gray = new ScreenEffect(new Material(shader));
        camera.Effects.Add(gray);
        return gray;
    }

    public override void OnFire()
    {
        base.OnFire();
        _effect = AddGrayComponent(manager.GetCamera());
        SetGray(true);
    }

    public override void OnUpdate()
    {
        if (!IsOver)
            return;
        if (_effect is not null)
            manager.GetCamera()?.Effects.Remove(_effect);
        Finish();
        SetGray(false);
    }

    private void SetGray(bool isGray)
    {
        manager.AddGray = isGray;
        foreach (PlotEventFullAnimation film in manager.PartsOf<PlotEventFullAnimation>())
            film.CheckAndAddGrayEffect();
    }
}

/// <summary>To black and back.</summary>
public sealed class PlotEventScreenFade : PlotEventBase
{
    public override void OnFire() => manager.FadeIn(PlotManager.FadeSeconds, () => manager.FadeOut(PlotManager.FadeSeconds));
}

public sealed class PlotEventScreenFadeIn : PlotEventBase
{
    public override void OnFire() => manager.FadeIn(PlotManager.FadeSeconds, null);
}

public sealed class PlotEventScreenFadeOut : PlotEventBase
{
    public override void OnFire() => manager.FadeOut(PlotManager.FadeSeconds);
}

/// <summary>Slow or fast motion. The plot's clock follows it, and so does this event's own time.</summary>
public sealed class PlotEventTimeScale : PlotEventTimed
{
    /// <summary>At 0 the clock that is to end the event would stand still.</summary>
    private const float MinScale = 0.01f;

    public override void OnFire()
    {
        base.OnFire();
        Runtime.Current.Clock.TimeScale = Math.Max(event_data.GetFloat("scale"), MinScale);
    }

    public override void OnUpdate()
    {
        if (!IsOver)
            return;
        Runtime.Current.Clock.TimeScale = 1;
        Finish();
    }
}
