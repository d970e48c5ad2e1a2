using Engine;
using Sarvil;

/// <summary>
/// Brings the scene server's world to the player: it hands each message to the actors, follows the changes of scene and owns the
/// ground and the camera rig. The handlers are listed in LogicManager.Messages.cs.
/// </summary>
[CustomLuaClass]
public partial class LogicManager : Manager
{
    /// <summary>The archive of the level that is loaded.</summary>
    public string? sceneAssetBundle;

    /// <summary>The row of the scene whose level is loaded.</summary>
    public uint sceneConfigId;

    /// <summary>Changes when the new scene is ready; 0 is none.</summary>
    public static int sceneId { get => Shared.SceneId; set => Shared.SceneId = value; }

    /// <summary>The server's number for this copy of the scene. Scripts set it, and the player's moves carry it.</summary>
    public static uint sceneMemId { get => Shared.SceneMemId; set => Shared.SceneMemId = value; }

    /// <summary>Null before the managers are made.</summary>
    [NotForScripts]
    public static LogicManager? Instance => AppFacade.Instance.GetManager<LogicManager>(ManagerName.Logic);

    /// <summary>The ground of the scene. Every link starts with an empty one, which scene loading fills.</summary>
    public MateScene MateScene { get; private set; } = new();

    private static WorldState Shared => Runtime.Current.Get<WorldState>();

    private (string Name, EventHandler Listener)[] SceneEvents =>
    [
        (EventName.OnSwitchScene, OnSwitchScene),
        (EventName.OnSceneReady, OnSceneReady),
        (EventName.OnMateReady, OnMateReady),
        (EventName.InitMainScene, InitMainScene),
    ];

    public override void Initialize()
    {
        // Scripts may call this too, and no message may be handled twice.
        StopListening();
        RegisterHandlers();
        LoadSpecialSceneCameraInfo();
        foreach ((string name, EventHandler listener) in SceneEvents)
            EventMgr.AddEventListener(name, listener);
        Monster.OnMonDie += MonDieHandle;
        Shared.UiEvents = Runtime.Current.Events;
        MateScene = new MateScene();
    }

    public override void Uninitialize()
    {
        StopListening();
        ActorMgr.Clear();
        ActorMgr.DestroySceneTriggers();
        ActorMgr.localPlayer?.Dispose();
        ActorMgr.localPlayer = null;
        (cameraRoot, cameraMiddle, sceneId) = (null, null, 0);
        listDropTargetInfo.Clear();
        m_SpecialCameraInfo.Clear();
        ForgetGoneUiScenes();
        // The next link names the weather anew, and it must not count as shown already.
        SceneWeatherUtil.ResetCurrentInfo();
    }

    /// <summary>The scene that was asked for is the one that stands.</summary>
    public void OnSameSceneChange() => ActorMgr.localPlayer?.StopAutoFight();

    public void Update()
    {
        Runtime.Current.Find<WWWSpeechManager>()?.Update();
        Rig.Update(Runtime.Current.Clock.DeltaTime);
        SceneWeatherUtil.UpdataWeather();
    }

    protected override void OnCreated() => UiRoots.Instance.PanelFloatBuilt += PanelFloatTip.InitFloatTipInfo;

    protected override void OnFrame() => Update();

    private static SceneInfo? SceneRow(int id) => DataManager.sceneDataProvider.GetSceneInfo(id);

    private void StopListening()
    {
        UnRegisterHandlers();
        foreach ((string name, EventHandler listener) in SceneEvents)
            EventMgr.RemoveEventListener(name, listener);
        Monster.OnMonDie -= MonDieHandle;
    }

    private void OnSwitchScene(object? sender, EventArgs? args)
    {
        ActorMgr.Clear();
        if (args is SceneEventArgs { newSceneId: not 0 } e)
            ActorMgr.localPlayer?.OnSwitchScene(e.oldSceneId, e.newSceneId);
    }

    /// <summary>Level and ground are loaded.</summary>
    private void OnMateReady(object? sender, EventArgs? args)
    {
        if (args is not SceneEventArgs { newSceneId: not 0 } e)
            return;
        SetUpCamera(e.newSceneId);
        if (ActorMgr.localPlayer is not { } hero)
            return;
        hero.SetPosition(e.x, e.y);
        hero.ReSetFlyBackPositon();
        hero.OnMateReady();
    }

    private void OnSceneReady(object? sender, EventArgs? args)
    {
        if (args is not SceneEventArgs e)
            return;
        int left = sceneId;
        sceneId = e.newSceneId;
        if (sceneId == 0)
            return;
        ActorMgr.LoadSceneTriggers(sceneId);
        ActorMgr.localPlayer?.OnReadyForRun();
        if (cameraRoot is not null)
            MapComponent.cameraAngle = cameraRoot.Transform.EulerAngles.Y;
        ActorMgr.localPlayer?.OnRenderForRun();
        FindSceneLights(left);
    }

    private static void FindSceneLights(int leftSceneId)
    {
        if (SceneObject.Find("jiaosedengguang") is not { } figureLight)
            return;
        if (SceneRow(leftSceneId) is { } left && SceneRow(sceneId) is { } entered && left.sSceneFileName != entered.sSceneFileName)
            SceneWeatherUtil.ResetCurrentInfo();
        SceneWeatherUtil.sceneLightParam = figureLight.GetComponent<SceneLightingParam>();
        SceneWeatherUtil.sceneDirectLight = SceneObject.Find("Directional light");
    }

    /// <summary>Scripts fire this event; the world has nothing to do then.</summary>
    private void InitMainScene(object? sender, EventArgs? args) { }
}
