using Engine;

// The change of scene, its areas, its light and its weather.
public partial class Export2Lua
{
    private const uint LayersWithoutScenery = (1 << 0) | (1 << 10);

    /// <summary>False while <see cref="SMap"/> has hidden the scenery.</summary>
    public static bool smapShow
    {
        get => Runtime.Current.Get<SceneryView>().IsShown;
        set => Runtime.Current.Get<SceneryView>().IsShown = value;
    }

    /// <summary>Begins a change of scene: the actors go, and packets wait until <see cref="OnSceneReady"/>.</summary>
    public static void OnSwitchScene(int oldSceneId, int newSceneId)
    {
        try
        {
            Managers.Events.FireEvent(EventName.OnSwitchScene, null, new SceneEventArgs(oldSceneId, newSceneId, 0, 0));
        }
        finally
        {
            Managers.Effect.OnSwitchScene();
            StopDispatch();
        }
    }

    /// <summary>Places the camera and the player on the scene's ground. LoadScene does this itself when it loads a level.</summary>
    public static void OnMateReady(int newSceneId, int x, int y) =>
        Managers.Events.FireEvent(EventName.OnMateReady, null, new SceneEventArgs(0, newSceneId, x, y));

    /// <summary>Ends a change of scene: the new one becomes the present one, and the waiting packets are handled.</summary>
    public static void OnSceneReady(int oldSceneId, int newSceneId, int x, int y)
    {
        try
        {
            Managers.Events.FireEvent(EventName.OnSceneReady, null, new SceneEventArgs(oldSceneId, newSceneId, x, y));
        }
        finally
        {
            StartDispatch();
        }
    }

    /// <summary>Fires the event "InitMainScene".</summary>
    public static void InitMainScene() => Managers.Events.FireEvent(EventName.InitMainScene, null, null);

    /// <summary>Whether the local player exists.</summary>
    public static bool MainSceneAllDone() => ActorMgr.localPlayer != null;

    /// <summary>Leaves the scene for an empty one.</summary>
    public static void UnloadCurScene() => Managers.Resources.UnloadCurScene();

    /// <summary>Whether the tiles around a point are in place.</summary>
    public static bool CheckNodesReady(float x, float y) => Managers.Tiles.CheckNodesReady(x, y);

    /// <summary>The server's number for this copy of the scene; the player's moves carry it.</summary>
    public static void SetMemSceneId(uint id) => LogicManager.sceneMemId = id;

    /// <summary>The name of the place in the HUD. An error without a local player.</summary>
    public static void SetMapName(string name) => RequiredHero.actorController.SetMapName(name);

    /// <summary>Whether an area, counted within its scene from 0, has a property of that type.</summary>
    public static bool HasSceneAreaPropertySet(int sceneId, int areaIndex, int propertyType) =>
        AreaProperty(sceneId, areaIndex, propertyType) != null;

    /// <summary>The number of an area's property; 0 without one.</summary>
    public static int GetCommonAreaProperty(int sceneId, int areaIndex, int propertyType) =>
        AreaProperty(sceneId, areaIndex, propertyType)?.n ?? 0;

    /// <summary>The same for an area by its id.</summary>
    public static int GetAreaProperty(int areaId, int propertyType) =>
        DataManager.sceneDataProvider.GetSceneAreaDataProperty(areaId, propertyType)?.value.n ?? 0;

    /// <summary>The id of an area that is counted within its scene; 0 when there is none.</summary>
    public static int GetAreaId(int sceneId, int areaIndex) =>
        DataManager.sceneDataProvider.GetSceneAreaData(sceneId, areaIndex)?.nAreaId ?? 0;

    /// <summary>The player has entered an area: plays its music, or stops the music when it has none.</summary>
    public static void OnSceneAreaChange(int sceneId, int areaIndex)
    {
        if (AreaProperty(sceneId, areaIndex, (int)SceneAreaPropertyType.eSceneBGM)?.bgm is { Length: > 0 } music)
            Managers.Sound.PlayBGM(music);
        else
            Managers.Sound.StopBGM();
    }

    /// <summary>The areas that the scene has open, as bits; 0 is all. Walls stand around all of them, or only the last.</summary>
    public static void SetAreaAloneFlag(uint flag, uint lastAreaId, bool wallsAroundAll)
    {
        if (LogicManager.Instance is not { } logic)
            return;
        (logic.areaAloneFlag, logic.lastAloneAreaId, logic.areaAloneMulEffect) = (flag, lastAreaId, wallsAroundAll);
        ApplyOpenAreas(logic);
    }

    /// <summary>The same for the areas that are open to this player alone.</summary>
    public static void SetActorAreaAloneFlag(uint flag, uint lastAreaId, bool wallsAroundAll)
    {
        if (LogicManager.Instance is not { } logic)
            return;
        (logic.playerAloneFlag, logic.lastPlayerAloneAreaId, logic.playerAreaMulEffect) = (flag, lastAreaId, wallsAroundAll);
        ApplyOpenAreas(logic);
    }

    /// <summary>Shows the walls of the areas whose bits are set, without closing any ground.</summary>
    public static void SetAloneAreaBlockEffect(uint mask) => SceneAreaAloneBlock.LoadBlocksByMask(LogicManager.sceneId, mask);

    /// <summary>Shows four walls around the player, so far from him along x and z. With 0 they go.</summary>
    public static void SetDupLimitAreaEffect(int width, int height)
    {
        if (ActorMgr.localPlayer?.TF is { } hero)
            SceneAreaAloneBlock.LoadLimitArea(hero.Position, width, height);
    }

    /// <summary>The name of a part of the day, counted from 0.</summary>
    public static string GetSceneTimeName(int index) => DataManager.sceneDataProvider.GetSceneTimeName(index);

    /// <summary>Whether that part of the day is dark.</summary>
    public static bool IsSceneTimeNight(int index) => DataManager.sceneDataProvider.IsSceneTimeNight(index);

    /// <summary>Tints the world, at once or in two seconds. From grey 0.5 upwards it is at its brightest.</summary>
    public static void SetSceneBrightness(Color brightness, bool immediate) => Managers.Shader.SetTargetBrightness(brightness, immediate);

    /// <summary>The tint that was set last.</summary>
    public static Color GetSceneBrightness() => Managers.Shader.GetTargetBrightness();

    /// <summary>Changes the weather; WeatherModule.ChangeWeatherEffect is then asked for its particles.</summary>
    public static void SetWeahterChange(int oldWeatherId, int newWeatherId)
    {
        if (oldWeatherId != newWeatherId)
            LogicManager.Instance?.ChangeWeather(oldWeatherId, newWeatherId);
    }

    /// <summary>Does nothing.</summary>
    public static void SetSceneLight(bool on) { }

    /// <summary>Does nothing.</summary>
    public static void SetSceneWeather(bool on) { }

    /// <summary>Activates an object that carries a lighting set, and lights everything by it.</summary>
    public static void SetUISceneLightParm(SceneObject? lightingSet)
    {
        if (lightingSet?.GetComponent<SceneLightingParam>() is not { } lighting)
            return;
        lightingSet.SetActive(true);
        lighting.SetupParams();
    }

    /// <summary>Blends from one lighting set to another within the seconds, through the set of the target.</summary>
    public static void SetUISceneLightParmLerp(SceneObject target, SceneObject? from, SceneObject? to, float seconds) =>
        (target.GetComponent<LerpLightParm>() ?? target.AddComponent<LerpLightParm>()).SetLerp(target, from, to, seconds);

    /// <summary>Switches the camera that draws the world's shadows on or off.</summary>
    public static void SetSceneShadowCamera(bool show) => ShadowCamera.instance?.SceneObject.SetActive(show);

    /// <summary>Hides the scenery, so that the player stands before plain blue; the next call shows it again.</summary>
    public static void SMap()
    {
        bool isShown = smapShow = !smapShow;
        bool showsEffects = isShown && Managers.Quality.Info is not { showSceneEffect: false };
        Managers.Tiles.FindRoot("Map")?.SetActive(isShown);
        Managers.Tiles.FindRoot("Effect")?.SetActive(showsEffects);
        if (Camera.Main is { } camera)
        {
            camera.SceneObject.FindChild("Effect")?.SetActive(showsEffects);
            SceneryView view = Runtime.Current.Get<SceneryView>();
            if (!isShown)
                (view.Layers, camera.ClearColor) = (camera.LayerMask, new Color(0, 0, 1));
            (camera.Clear, camera.LayerMask) = isShown ? (CameraClear.Sky, view.Layers) : (CameraClear.Color, LayersWithoutScenery);
        }
        ActorMgr.GetCurrentTarget()?.UpdateSelectedEffect();
    }

    private static SceneAreaPropertyValue? AreaProperty(int sceneId, int areaIndex, int propertyType) =>
        DataManager.sceneDataProvider.GetSceneAreaDataProperty(sceneId, areaIndex, propertyType)?.value;

    private static void ApplyOpenAreas(LogicManager logic)
    {
        logic.MateScene.areaAloneMaskFlag = logic.areaAloneFlag | logic.playerAloneFlag;
        Hero?.OnOpenAreasChanged();
        SetAloneAreaBlockEffect(logic.calcAloneAreaEffect());
    }

    private sealed class SceneryView
    {
        public bool IsShown { get; set; } = true;

        /// <summary>What the camera saw before the scenery was hidden. A level leaves out the layer of the portraits.</summary>
        public uint Layers { get; set; } = uint.MaxValue;
    }
}
