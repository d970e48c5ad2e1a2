using Engine;
using Sarvil;

namespace Corelay.Startup;

/// <summary>
/// The loading screen: a picture, a bar, a line that tells what is being done and one with the sizes of downloads. The scripts end
/// it, by filling the bar and allowing it to go. Without its panel every call is harmless.
/// </summary>
public class ViewLoader : ILoadingProgress
{
    private const float FullBar = 100;
    private const float FadeSeconds = 0.6f;

    private RawImage? _background;
    private Texture? _builtInTexture;
    private Action? _completed;
    private bool _autoRemove;

    public enum State
    {
        eNone = 0,
        eLoading = 1,
        eLoaded = 2,
    }

    public State state { get; set; }

    public SceneObject? loadingPanel { get; set; }

    /// <summary>The bar with its two lines.</summary>
    public SceneObject? loadingProgress { get; set; }

    public Slider? progressSlider { get; set; }

    /// <summary>A line for the game's own hints. The host leaves it empty.</summary>
    public Text? loadingTips { get; set; }

    public Text? loadingText { get; set; }

    public Text? resourceText { get; set; }

    /// <summary>The screen stands, and isn't fading out.</summary>
    public bool IsShown => loadingPanel.IsAlive();

    /// <summary>What the tables and the preloads move the bar by, besides a fifth each. Set when there are downloads.</summary>
    public float PreProcessStep { get; set; }

    /// <summary>Shows the screen.</summary>
    public void Init()
    {
        SceneObject? template = Runtime.Current.Assets.BuiltIn<SceneObject>("oLoadingPanel");
        SceneObject? canvas = SceneObject.Find("Canvas");
        if (template == null || canvas == null)
        {
            Log.Error($"There is no loading screen: {(canvas == null ? "the scene has no canvas" : "its template is missing")}.");
            return;
        }

        loadingPanel = SceneObject.Copy(template, canvas.Transform);
        loadingPanel.Name = "oLoadingPanel";
        loadingPanel.Transform.MatchRect();

        _builtInTexture = Runtime.Current.Assets.BuiltIn<Texture>("Texture/loadingBg");
        if (loadingPanel.FindChild("oImageBg") is { } background)
        {
            if (background.GetComponent<FullscreenImageScaler>() == null)
                background.AddComponent<FullscreenImageScaler>();
            _background = background.GetComponent<RawImage>();
            if (_background != null)
                _background.Texture = _builtInTexture;
        }

        loadingTips = Util.Get<Text>(loadingPanel, "oLoadingTips");
        loadingProgress = loadingPanel.FindInTree("oProgress");
        loadingText = Util.Get<Text>(loadingProgress, "oLoadingText");
        resourceText = Util.Get<Text>(loadingProgress, "oResourceText");
        progressSlider = loadingProgress?.GetComponent<Slider>();
        if (progressSlider != null)
            (progressSlider.Min, progressSlider.Max, progressSlider.Value) = (0, FullBar, 0);
        state = State.eNone;
    }

    /// <summary>Once per frame.</summary>
    public void Update()
    {
        if (state == State.eLoaded && _autoRemove)
            Remove();
        else if (state == State.eLoading && progressSlider.IsAlive() && Util.AlmostLarge(progressSlider.Value, progressSlider.Max))
            state = State.eLoaded;
    }

    /// <summary>From now on a full bar counts as the end. The callback learns of the screen's removal.</summary>
    public void StartLoading(Action? cb)
    {
        if (state != State.eNone || !loadingPanel.IsAlive())
            return;
        _completed = cb;
        state = State.eLoading;
    }

    public void StartLoading(LuaFunction cb) => StartLoading(() => cb.call());

    /// <summary>Lets the screen go as soon as the bar is full.</summary>
    public void SetAutoRemove() => _autoRemove = true;

    public float GetCurrentProgress() => (progressSlider?.Value ?? 0) / FullBar;

    /// <summary>0 to 1; what lies outside is cut.</summary>
    public void SetProgress(float progress)
    {
        if (progressSlider.IsAlive())
            progressSlider.Value = Math.Clamp(progress, 0, 1) * FullBar;
    }

    public void SetProcessNumOrText(float nPro, string sShowText) => SetLoadingText(sShowText);

    public void SetProcessStepText(float nPro, string sStepText) => SetLoadingText(sStepText);

    public void SetProcessVersionStepText(float nPro, int TotalBytes) => SetLoadingText(Language.TipsGetVersionInfoCRC);

    public void SetGetVersionInfoText() => SetLoadingText(Language.TipsGetVersionInfo);

    public void SetTipsPreLoadShader() => SetLoadingText(Language.TipsPreLoadShader);

    public void SetTipsReadyStartGame() => SetLoadingText(Language.TipsReadyStartGame);

    public void SetLoadingText(string text) => Write(loadingText, text);

    public void SetResourceText(string text) => Write(resourceText, text);

    // Backgrounds could take turns, but that is switched off: the screen keeps its first one.

    public bool UpdateChangeViewIndex() => false;

    public uint GetChangeViewIndex() => 0;

    public void SetViewLoadBgState(bool mayChange) { }

    public void SetViewProcessState(bool mayChange) { }

    /// <summary>Takes over a texture that was loaded for the screen. When the screen has gone, so does the texture.</summary>
    public void SetLoadViewBg(Texture? texture)
    {
        if (!texture.IsAlive())
            return;
        EngineObject.DestroyNow(_builtInTexture, assetsToo: true);
        _builtInTexture = null;
        if (!_background.IsAlive())
        {
            EngineObject.DestroyNow(texture, assetsToo: true);
            return;
        }
        EngineObject.DestroyNow(_background.Texture, assetsToo: true);
        _background.Texture = texture;
    }

    /// <summary>Fades out over the scripts' first screen. For whoever looks for it by name, it is gone at once.</summary>
    private void Remove()
    {
        Action? completed = _completed;
        _completed = null;
        completed?.Invoke();

        if (loadingPanel.IsAlive())
        {
            (SceneObject panel, Texture? texture) = (loadingPanel, _background?.Texture ?? _builtInTexture);
            CanvasGroup all = panel.GetComponent<CanvasGroup>() ?? panel.AddComponent<CanvasGroup>();
            all.TakesHits = false;
            ClearNames(panel.Transform);
            Tween.Alpha(all, 0, FadeSeconds).Completed = () =>
            {
                EngineObject.DestroyNow(texture, assetsToo: true);
                EngineObject.Destroy(panel);
            };
        }
        _builtInTexture = null;
        _background = null;
        loadingPanel = null;
        state = State.eNone;
    }

    private static void ClearNames(Transform node)
    {
        node.SceneObject.Name = "";
        for (int i = 0; i < node.ChildCount; i++)
            ClearNames(node.GetChild(i));
    }

    private static void Write(Text? widget, string text)
    {
        if (widget.IsAlive())
            widget.Value = text;
    }
}
