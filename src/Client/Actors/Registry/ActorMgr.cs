using Engine;

namespace Corelay.Actors;

/// <summary>The actors of the scene. There are none yet; it keeps the account and the switches of the settings.</summary>
public partial class ActorMgr
{
    public static ActorMgr Instance { get; } = new();

    public static string sAccountId = "";
    public static string sCharID = "0";
    public static LocalPlayer? localPlayer;
    public static int MaxViewPlayer;
    public static int nMaxReadyModelTick;
    public static bool bHidePet;
    public static bool autoChangeShow;
    public static bool autoSpecialSkill;
    public static bool autoBFSkill;
    public static bool autoAQSkill;
    public static bool autoJNSkill;

    /// <summary>How many actors are in the scene, the local player not counted.</summary>
    public int Count => 0;

    public void Init() { }

    /// <summary>Whoever waits for a model gets none, at once.</summary>
    public void LoadCommonModel(CommonModelType type, uint modelId, Func<SceneObject?, bool> callback) => callback(null);

    public void LoadCommonModel(string abName, string assetName, Func<SceneObject?, bool> callback) => callback(null);

    public void CacheCommonModel(CommonModelType type, uint modelId, int count) { }

    public void CacheCommonModel(string abName, string assetName, int count) { }
}
