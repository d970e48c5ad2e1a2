using Engine;
using Sarvil;

[CustomLuaClass]
public enum QualityLevels
{
    /// <summary>Before the boot has set one. As an argument: the present level.</summary>
    None = 0,
    Low = 1,
    Medium = 2,
    High = 3,
}

/// <summary>Holds the graphics quality level and applies its row of "configs/qualityInfo.csv", also while the game is played.</summary>
[CustomLuaClass]
public class QualityManager : Manager
{
    private const string SAVE_RESOLUTION = "SAVE_RESOLUTION";

    private readonly List<Action> _changeCallbacks = [];
    private bool _isSetUp;
    private bool _isHighFrameMode;

    /// <summary>A change runs the callbacks and is stored after them. The frame rate follows at the next change of its mode.</summary>
    public QualityLevels level
    {
        get => m_level;
        set
        {
            if (value == m_level)
                return;
            (Oldlevel, m_level) = (m_level, value);
            OnLevelChanged();
            SettingManager.quality_level = (int)value;
        }
    }

    public QualityLevels Oldlevel { get; private set; }

    [NotForScripts]
    public QualityLevels m_level { get; private set; }

    /// <summary>The row of the present level; null when it has none.</summary>
    [NotForScripts]
    public QualityInfo? Info => InfoOf(m_level);

    /// <summary>Registers the manager's own callbacks, which come before all others. Only the first call counts.</summary>
    public void Setup()
    {
        if (_isSetUp)
            return;
        (_isSetUp, Oldlevel) = (true, m_level);
        _changeCallbacks.InsertRange(0, [OnQualityChangedResolution, OnQualityChangedAntiAliasing, OnQualityChangedActor]);
    }

    /// <summary>Applies the stored level, once the tables are there.</summary>
    public void Init()
    {
        Setup();
        level = (QualityLevels)SettingManager.quality_level;
        setHighFrameMode(false);
    }

    public void AddChangeCallback(Action callback) => _changeCallbacks.Add(callback);

    public void RemoveChangeCallback(Action? callback) => _changeCallbacks.Remove(callback!);

    /// <summary>The width in pixels at which the world is rendered; 0 is that of the window. The UI stays sharp.</summary>
    public void SetResolutionWidth(ushort width)
    {
        Runtime runtime = Runtime.Current;
        runtime.Settings.SetInt(SAVE_RESOLUTION, width == 0 ? runtime.ScreenWidth : Math.Min(width, runtime.ScreenWidth));
        // The engine never renders wider than the window, whatever size that is dragged to, and lets the height follow.
        SetResolution(width, 0);
    }

    [NotForScripts]
    public void SetResolution(int width, int height) => Runtime.Current.Drawing.SetRenderSize(width, height);

    /// <summary>The high mode is for while the player steers.</summary>
    public void SetHighFrameMode(bool high)
    {
        if (high != _isHighFrameMode)
            setHighFrameMode(high);
    }

    /// <summary>Brings the materials of an actor's model to the present level.</summary>
    public void ApplyActorQuality(uint globalId, SceneObject? model)
    {
        if (Info is not { } info || !model.IsAlive())
            return;
        // A model out of the cache may have been lowered before the level rose.
        if (info.actorUseHighMat)
            CharacterMaterials.Restore(model, onlyLowered: true);
        else
            CharacterMaterials.Lower(model);
    }

    protected override void OnCreated()
    {
        if (SettingManager is { HasQualityLevel: true })
            Setup();
        if (Runtime.Current.Settings.Has(SAVE_RESOLUTION))
            SetResolutionWidth((ushort)Runtime.Current.Settings.GetInt(SAVE_RESOLUTION));
    }

    private static QualityInfo? InfoOf(QualityLevels level) => DataManager.globalDataProvider.GetQualityInfo((int)level);

    private void OnLevelChanged()
    {
        // A callback may add or remove others.
        for (int i = 0; i < _changeCallbacks.Count; i++)
            _changeCallbacks[i]();
    }

    private void setHighFrameMode(bool high)
    {
        _isHighFrameMode = high;
        if (Info is { } info)
            Runtime.Current.Clock.TargetFrameRate = high ? info.highFps : info.normalFps;
    }

    private void OnQualityChangedResolution()
    {
        if (Info is not { } info)
            return;
        SetResolutionWidth(info.resolutionX);
        EffectManager.nMaxUseTotolEffect = info.nMaxUseEffect;
    }

    private void OnQualityChangedAntiAliasing()
    {
        if (Info is { } info)
            Runtime.Current.Drawing.AntiAliasing = info.antiAliasing;
    }

    private void OnQualityChangedActor()
    {
        if (Info is not { } info || InfoOf(Oldlevel)?.actorUseHighMat == info.actorUseHighMat)
            return;
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            ApplyActorQuality(actor.globalId, actor.model);
            ApplyActorQuality(actor.globalId, actor.mountModel);
        }
        // The local player is never lowered himself, but he shares materials with those who were.
        if (info.actorUseHighMat && ActorMgr.localPlayer is { } player)
        {
            CharacterMaterials.Restore(player.model, onlyLowered: false);
            CharacterMaterials.Restore(player.mountModel, onlyLowered: false);
        }
    }
}
