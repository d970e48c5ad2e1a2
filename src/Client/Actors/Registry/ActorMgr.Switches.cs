using Engine;

namespace Corelay.Actors;

// What concerns all actors at once, and the switches that other parts of the client leave here for each other.
public sealed partial class ActorMgr
{
    private readonly Switches _switches = new();
    private readonly HashSet<uint> _forcedHidden = [];

    /// <summary>How many other players may be shown.</summary>
    public static int MaxViewPlayer { get => State._switches.MaxViewPlayer; set => State._switches.MaxViewPlayer = value; }

    /// <summary>How many more may be shown. While it is 0, a new player starts hidden and loads nothing.</summary>
    public static int LeftViewPlayer { get => State._switches.LeftViewPlayer; set => State._switches.LeftViewPlayer = value; }

    /// <summary>The next frame works out anew which players are shown.</summary>
    public static bool bFroceUpdatePlayerVisible
    {
        get => State._switches.ForcesVisibilityPass;
        set => State._switches.ForcesVisibilityPass = value;
    }

    public static bool bHidePet
    {
        get => State._switches.HidesPets;
        set
        {
            bool wereHidden = bHidePet;
            State._switches.HidesPets = value;
            if (wereHidden && !value)
                ActorItor.ShowOwnCompanions();
        }
    }

    // What auto-fight may use by itself.
    public static bool autoChangeShow { get => State._switches.AutoChangeShow; set => State._switches.AutoChangeShow = value; }

    public static bool autoSpecialSkill { get => State._switches.AutoSpecialSkill; set => State._switches.AutoSpecialSkill = value; }

    public static bool autoBFSkill { get => State._switches.AutoBFSkill; set => State._switches.AutoBFSkill = value; }

    public static bool autoAQSkill { get => State._switches.AutoAQSkill; set => State._switches.AutoAQSkill = value; }

    public static bool autoJNSkill { get => State._switches.AutoJNSkill; set => State._switches.AutoJNSkill = value; }

    // Who is playing, for reports.
    public static string sAccountId { get => State._switches.AccountId; set => State._switches.AccountId = value; }

    public static string sCharID { get => State._switches.CharacterId; set => State._switches.CharacterId = value; }

    /// <summary>What the scripts asked for before there was a follow camera. The camera takes it and clears it.</summary>
    public static bool bDisableCameraRotateCache
    {
        get => State._switches.DisablesCameraRotation;
        set => State._switches.DisablesCameraRotation = value;
    }

    /// <summary>Players of several servers meet here, so their names keep the server's tag.</summary>
    public static bool bIsWorld => State._switches.IsWorld;

    /// <summary>Models show the soft spot under them.</summary>
    public static bool showStaticShadow => State._switches.ShowsStaticShadow;

    public static void SetIsWorldFlagAndUpdatePlayName(bool bIsWorld)
    {
        State._switches.IsWorld = bIsWorld;
        localPlayer?.UpdateNameByIsWorldStatusChange(bIsWorld);
    }

    public static void ShowStaticShadow(bool show)
    {
        State._switches.ShowsStaticShadow = show;
        foreach (CustomActor actor in Actors)
            ApplyShadow(actor);
        if (localPlayer is { } player)
            ApplyShadow(player);
    }

    /// <summary>A rider has only the shadow of his mount.</summary>
    public static void ApplyShadow(CustomActor actor)
    {
        if (actor.mountShowed)
            ApplyShadow(actor.mountModel);
        actor.modelShadow?.SetActive(showStaticShadow && !actor.mountShowed);
    }

    public static void ApplyShadow(SceneObject? model) => model?.FindChild(CustomActor.ShadowNodeName)?.SetActive(showStaticShadow);

    public static void ApplyQuality(uint actorId, SceneObject obj) => Managers.Quality.ApplyActorQuality(actorId, obj);

    /// <summary>Hides an actor, also one that is still to come, or shows him again. It holds across scenes.</summary>
    public void SetVisibleGlobalId(uint globalId, bool visible)
    {
        if (visible)
            _forcedHidden.Remove(globalId);
        else
            _forcedHidden.Add(globalId);
        GetActor(globalId)?.SetVisible(visible);
    }

    public bool GetVisibleInfo(uint globalId) => !_forcedHidden.Contains(globalId);

    public void OnDisconnect() => _forcedHidden.Clear();

    private void ReadSettings()
    {
        StoredSettings stored = Runtime.Current.Settings;
        if (AppFacade.Instance.GetManager<SettingManager>(ManagerName.Setting) is { } settings)
            _switches.MaxViewPlayer = settings.player_num;
        _switches.AutoBFSkill = stored.GetInt(SettingManager.ADVANCE_BFSKILL_TOGGLE, 1) == 1;
        _switches.AutoAQSkill = stored.GetInt(SettingManager.ADVANCE_AQSKILL_TOGGLE, 1) == 1;
        _switches.AutoJNSkill = stored.GetInt(SettingManager.ADVANCE_JNSKILL_TOGGLE, 1) == 1;
    }

    private sealed class Switches
    {
        public int MaxViewPlayer, LeftViewPlayer;
        public bool ForcesVisibilityPass, HidesPets, DisablesCameraRotation, IsWorld;
        public bool AutoChangeShow, AutoSpecialSkill, AutoBFSkill, AutoAQSkill, AutoJNSkill;
        public bool ShowsStaticShadow = true;
        public string AccountId = "";
        public string CharacterId = "0";
    }
}
