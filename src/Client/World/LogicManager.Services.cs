using System.Numerics;
using Corelay.Formats;
using Engine;
using Sarvil;

// The small records that the manager keeps for the scripts.
public partial class LogicManager
{
    public const uint PlaneDistance = 1;

    // The areas that are closed, as bits or as one number from 1: those of the scene, and those of this player alone.
    public bool areaAloneMulEffect;
    public uint areaAloneFlag;
    public uint lastAloneAreaId;
    public bool playerAreaMulEffect;
    public uint playerAloneFlag;
    public uint lastPlayerAloneAreaId;

    public ushort citySceneId;
    public float cityPosX;
    public float cityPosY;

    public LuaFunction? monDieCallBack;

    /// <summary>The small scenes that are loaded for screens, oldest first.</summary>
    public List<UISceneInfo> uiSceneInfos = [];

    /// <summary>The sort order of the main screen, above which the HUD sorts its buttons.</summary>
    public static int nMainPanelOrder { get => Shared.MainPanelOrder; set => Shared.MainPanelOrder = value; }

    public static float packetInvalidDistance { get => Shared.PacketInvalidDistance; set => Shared.PacketInvalidDistance = value; }

    // Only scripts use these four.
    public static Vector4 curWeatherIntensity { get => Shared.CurWeatherIntensity; set => Shared.CurWeatherIntensity = value; }

    public static Vector4 srcWeatherIntensity { get => Shared.SrcWeatherIntensity; set => Shared.SrcWeatherIntensity = value; }

    public static Vector4 dstWeatherIntensity { get => Shared.DstWeatherIntensity; set => Shared.DstWeatherIntensity = value; }

    public static float weatherStartTime { get => Shared.WeatherStartTime; set => Shared.WeatherStartTime = value; }

    // Scripts set these three, and the local player calls them.
    public static Action<bool>? fActionAutoFight { get => Shared.ActionAutoFight; set => Shared.ActionAutoFight = value; }

    public static Func<bool>? fLongIdleAutoHangup { get => Shared.LongIdleAutoHangup; set => Shared.LongIdleAutoHangup = value; }

    public static Func<bool>? fAutoDoAction { get => Shared.AutoDoAction; set => Shared.AutoDoAction = value; }

    /// <summary>Voice messages. Made on first use, with the object that they sound from.</summary>
    public static WWWSpeechManager SpeechManager => Runtime.Current.Get(static () =>
    {
        var speaker = new SceneObject("Speech");
        speaker.KeepAcrossLevels();
        return new WWWSpeechManager { AudioSource = speaker.AddComponent<AudioSource>() };
    });

    /// <summary>Whatever the name says: true when the point is <b>near</b> the local player, or there is none.</summary>
    public static bool CheckPacketInvalid(Vector2 pos) =>
        ActorMgr.localPlayer is not { } hero || Vector2.Distance(hero.GetPlanePositon(), pos) <= packetInvalidDistance;

    public static bool CheckPacketInvalid(float posX, float posY) => CheckPacketInvalid(new Vector2(posX, posY));

    /// <summary>The open areas of scene and player that have walls around them, as bits.</summary>
    public uint calcAloneAreaEffect()
    {
        return Mask(areaAloneMulEffect, areaAloneFlag, lastAloneAreaId) | Mask(playerAreaMulEffect, playerAloneFlag, lastPlayerAloneAreaId);

        static uint Mask(bool several, uint flags, uint last) => several ? flags : last == 0 ? 0 : 1u << (int)((last - 1) % 32);
    }

    public void AddUISceneInfo(int sceneId, string sceneName, SceneObject? root) =>
        uiSceneInfos.Add(new UISceneInfo { sceneId = sceneId, sceneName = sceneName, root = root });

    public UISceneInfo? GetUISceneInfo(int sceneId) => uiSceneInfos.Find(info => info.sceneId == sceneId);

    public void RemoveUISceneInfo(int sceneId)
    {
        if (GetUISceneInfo(sceneId) is { } info)
            uiSceneInfos.Remove(info);
    }

    public void ClearUISceneInfoList() => uiSceneInfos.Clear();

    /// <summary>A UI scene may outlive a link, or come while the world still loads, and only one that is listed can be hidden.</summary>
    internal void ForgetGoneUiScenes() => uiSceneInfos.RemoveAll(static info => !info.root.IsAlive());

    // Scripts call this member by exactly this name.
    public void SetMonDieNofity(LuaFunction? func) => monDieCallBack = func;

    /// <summary>Tells the scripts of a monster's death, with its place in the UI camera's world.</summary>
    public void MonDieHandle(ushort monId, float screenPosX, float screenPosY)
    {
        if (monDieCallBack is { Ref: not 0 } callback)
            callback.call(monId, screenPosX, screenPosY);
    }

    public void ChangeWeather(int nOldWeather, int nNewWeather) => SceneWeatherUtil.ChangeWeather(nOldWeather, nNewWeather);

    private void syncCityPoint(ByteBuffer buffer) => (citySceneId, cityPosX, cityPosY) = buffer.Read<S2C.CityPoint>();
}
