/*
 * Ends a play in a fixed order, whether it was stopped, failed in a frame or broke off during
 * set-up. OnPlayEnd first marks the play as not running, then releases its events, settles the
 * unfired ones and gives back fades, characters and view. Up to the finish callback _play stays
 * set, because these steps reach the play through it. Only then is it cleared, and control returns
 * to the player.
 */
using Corelay.Formats;
using Engine;

namespace Corelay.Plot;

// However a play ends, it ends here. A step that fails costs only itself.
public sealed partial class PlotManager
{
    internal bool IsEnding => _play is { IsRunning: false };

    /// <summary>The scripts take the view over after the plot, so the follow camera isn't turned back.</summary>
    public void SetPreStop() => _play?.IsPreStop = true;

    public bool IsPreStop() => _play?.IsPreStop ?? false;

    private void OnPlayEnd(Play play)
    {
        // A script or the finish callback may call Stop while the ending runs; that second call
        // returns here.
        if (!play.IsRunning)
            return;
        (play.IsRunning, play.IsGray) = (false, false);

        Guard("OnPlayEnd", () => ScriptCall.Run("PlotLua.OnEndPlot"));
        foreach (PlotEventBase part in PartsOf<PlotEventBase>())
            Guard("OnPlayEnd release", part.OnRelease);
        // Characters that load only now also join the play's parts, so the restoring and
        // destroying below must come later.
        SettleUnfiredEvents(play);
        Guard("OnPlayEnd", () => ClearFades(play));
        Guard("OnPlayEnd", RestoreChars);
        foreach (PlotEventCharacterLoad character in PartsOf<PlotEventCharacterLoad>())
            Guard("OnPlayEnd", character.Destroy);
        Guard("OnPlayEnd", () => GiveViewBack(play));
        Guard("OnPlayEnd", () => play.Finish?.Invoke());

        foreach (PlotEventBase part in play.Parts)
            Destroy(part.SceneObject);
        RenderTexture.GiveBack(play.Texture);
        // Until here PlayPlot returns at once, even from the finish callback.
        _play = null;
        ResHelper.Put(play.Assets);
        Runtime.Current.Clock.TimeScale = play.TimeScaleBefore;
        Guard("OnPlayEnd", () => GiveControlBack(play));

        void Guard(string step, Action work)
        {
            try
            {
                work();
            }
            catch (Exception e)
            {
                Log.Error($"{step} {play.Id} error:{e.Message}\n{e.StackTrace}");
            }
        }
    }

    /// <summary>A skipped plot leaves the world as a watched one does: what it didn't reach is fired and released at once.</summary>
    private void SettleUnfiredEvents(Play play)
    {
        foreach (PlotEvent e in play.Script?.GetEvents() ?? [])
        {
            if (e.IsFired() || e.Type is PlotEventType.DialogPlay or PlotEventType.NewDialogPlay or PlotEventType.End)
                continue;
            try
            {
                // Events without a component give null, so they are fired but not released.
                FirePlotEvent(e, e.index)?.OnRelease();
            }
            catch (Exception failure)
            {
                // Out of their time, events may miss what earlier ones were to load.
                Log.Info($"Plot {play.Id}: event {e.index} could not be settled. {failure.Message}");
            }
        }
    }

    private static void ClearFades(Play play)
    {
        FadeComponent fade = FadeComponent.GetInstance();
        if (play.OpenFades > 0)
            fade.SetUseBlack(true);
        // With two fades open, this fades out twice and leaves the count at 0.
        for (; play.OpenFades > 0; play.OpenFades--)
            fade.FadeOut(float.NaN, null);
        if (play.Script is { screen_black: true })
            fade.FadeIn(FadeSeconds, () => fade.FadeOut(float.NaN, null));
    }

    private void GiveViewBack(Play play)
    {
        play.Loader?.GiveShadowsBack();
        play.GameUiCamera?.Enabled = true;
        play.MainCamera?.LayerMask = uint.MaxValue;
        // IsRecoverCameraOnce reads the script through _play, so this must run before _play is
        // cleared.
        if (play.Camera.IsAlive() && !play.IsPreStop)
            LogicManager.SetCameraFadeBack(play.Camera, IsRecoverCameraOnce() ? 0 : float.NaN);
    }

    private void GiveControlBack(Play play)
    {
        if (ActorMgr.localPlayer is not { } hero)
            return;
        // After a set-up that ended early, play.Hero is null and control was never taken, so it
        // isn't given back.
        if (hero == play.Hero)
            hero.SetControlEnabled(true);
        CustomSceneManager.SetPosition(hero.TF.Position.X, hero.TF.Position.Z);
        RestoreAutoFight(play);
    }

    private static void RestoreAutoFight(Play play)
    {
        if (play.WasAutoFighting)
            ActorMgr.localPlayer?.StartAutoFight(null);
    }
}
