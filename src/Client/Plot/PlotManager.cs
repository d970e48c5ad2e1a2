using Corelay.Formats;
using Engine;

namespace Corelay.Plot;

/// <summary>
/// Plays one cut-scene at a time: takes controls, view and UI from the player, fires the plot's events by its clock, and gives
/// everything back. Scripts get the manager with each event of theirs, and call its members by name.
/// </summary>
/// <remarks>
/// Any call into the scripts or an event may end the play, and even start the next. So whoever goes on after such a call first asks
/// whether his <see cref="Play"/> is still running.
/// </remarks>
public sealed partial class PlotManager : Manager
{
    private const int FadeInFirst = 1, BlackAtOnce = 2;

    private Play? _play;

    public delegate void PlotFinishCallback();

    /// <summary>-1 while none plays.</summary>
    public int playingId => _play?.Id ?? -1;

    /// <summary>Counts the archives of the present play.</summary>
    public ResHelper? resCache => _play?.Assets;

    internal PlotScript? Script => _play?.Script;

    public static PlotManager GetInstance() => Managers.Plot;

    /// <summary>Still true during the finish callback, so a plot that follows another starts in the next frame.</summary>
    public bool IsPlaying() => Script is not null;

    /// <summary>The callback runs however the plot ends, but not when another one plays or the file is missing.</summary>
    public void PlayPlot(int id, PlotFinishCallback? finish)
    {
        if (_play is not null)
            return;
        Play play = _play = new Play(id, finish);
        try
        {
            SaveAutoFight();
            EventMgr.FireEvent(EventName.OnPlayPlot, null, null);
            SetUp(play);
        }
        catch (Exception e)
        {
            Log.Error($"PlayPlot {id} error:{e.Message}\n{e.StackTrace}");
            OnPlayEnd(play);
        }
    }

    public void Stop()
    {
        if (_play is { Script: not null } play)
            OnPlayEnd(play);
    }

    /// <summary>Ends the play in the next frame.</summary>
    public void SetErrorFlag() => _play?.HasFailed = true;

    /// <summary>Without the link there is no world to play in.</summary>
    public override void Uninitialize() => Stop();

    protected override void OnFrame()
    {
        if (_play is not { Script: not null } play)
            return;
        try
        {
            if (play.HasFailed)
                OnPlayEnd(play);
            else if (play.Camera.IsAlive() && play.IsUiLoaded && !play.IsFadingIn)
                Step(play);
        }
        catch (Exception e)
        {
            OnPlayEnd(play);
            Log.Warning(e.Message);
        }
    }

    private void SetUp(Play play)
    {
        if (ActorMgr.localPlayer is not { } hero)
        {
            OnPlayEnd(play);
            return;
        }
        hero.StopLocalMove();
        hero.StopPathing();

        string path = PlotScript.PathOf(play.Id);
        if (DataManager.GetConfigByte(path) is not { } bytes)
        {
            _play = null;
            Log.Error($"plot {play.Id} not exist");
            RestoreAutoFight(play);
            return;
        }
        PlotScript script = play.Script = PlotScript.Load(new PlotReader(bytes, path, DataManager.plotDataProvider.GetPlotEventDef));
        play.Assets = ResHelper.Get();
        play.Hero = hero;
        hero.SetControlEnabled(false);
        if (play.IsRunning)
            TakeView(play, script);

        foreach (PlotEvent e in script.GetEvents())
        {
            if (play.IsRunning && e.GetTime() < 0)
                FirePlotEvent(e, e.index);
        }
        if (play.IsRunning && script.GetStartEffect() == BlackAtOnce)
            FadeInImmediate();
        else if (play.IsRunning && script.GetStartEffect() == FadeInFirst)
            FadeInProcess();
    }

    private void Step(Play play)
    {
        ScriptCall.Run("PlotLua.Update");
        // An event that is fired meanwhile gets its first update in the next frame.
        for (int i = 0, count = play.Parts.Count; i < count && play.IsRunning; i++)
        {
            if (!play.Parts[i].IsDestroyed)
                play.Parts[i].OnUpdate();
        }
        if (!play.IsRunning || HasLiveEvents(s_characterLoads))
            return;
        if (!play.IsReady)
            Ready(play);
        if (play.IsRunning)
            FireDueEvents(play);
    }

    private void Ready(Play play)
    {
        play.IsReady = true;
        _readyAt = Now;
        double loadSeconds = _readyAt - play.CalledAt;
        Main.main?.Rig(RbiType.ePlot, $"{play.Id}", RbiState.eCompelete, (int)(loadSeconds * 1000));
        if (play.Script!.not_skip)
            ShowUIMain(false);
        ActorMgr.localPlayer?.SetMountId(0);
        ScriptCall.Run("PlotLua.Ready");
        if (!play.IsRunning)
            return;

        foreach (PlotEventCharacterLoad character in play.Characters.Values.ToArray())
            character.CheckSetVisible();
        Log.Warning(FormattableString.Invariant($"plot {play.Id} last {loadSeconds:0.###}"));
        if (play.IsRunning && play.Script.GetStartEffect() is (FadeInFirst or BlackAtOnce) and var effect)
            FadeOut(effect == FadeInFirst ? float.NaN : 0);
    }

    private void SaveAutoFight()
    {
        _play!.WasAutoFighting = ActorMgr.localPlayer?.IsOnAutoFight() ?? false;
        ActorMgr.localPlayer?.StopAutoFight();
    }

    /// <summary>All that one play has made or changed. Nothing of it reaches the next one.</summary>
    private sealed class Play(int id, PlotFinishCallback? finish)
    {
        public int Id { get; } = id;
        public PlotFinishCallback? Finish { get; } = finish;
        public double CalledAt { get; } = Now;
        public PlotScript? Script { get; set; }
        public ResHelper? Assets { get; set; }

        // How far it has come.
        public bool IsUiLoaded { get; set; }
        public bool IsFadingIn { get; set; }
        public bool IsReady { get; set; }
        public bool HasFailed { get; set; }
        public bool IsPreStop { get; set; }

        /// <summary>False from the first step of the ending on.</summary>
        public bool IsRunning { get; set; } = true;

        // What it gives back.
        public float TimeScaleBefore { get; } = Runtime.Current.Clock.TimeScale;
        public bool WasAutoFighting { get; set; }
        public LocalPlayer? Hero { get; set; }
        public Camera? MainCamera { get; set; }
        public Camera? GameUiCamera { get; set; }
        public int OpenFades { get; set; }

        // The clock.
        public double Skipped { get; set; }
        public Stack<double> Holds { get; } = [];

        /// <summary>The camera loader and the fired events, oldest first; also those that have ended.</summary>
        public List<PlotEventBase> Parts { get; } = [];
        public PlotEvent? Firing { get; set; }
        public Dictionary<int, PlotEventCharacterLoad> Characters { get; } = [];

        // The view.
        public PlotEventCameraLoad? Loader { get; set; }
        public Camera? Camera { get; set; }
        public Camera? TextureCamera { get; set; }
        public RenderTexture? Texture { get; set; }
        public bool ControlsCamera { get; set; }
        public bool IsGray { get; set; }
    }
}
