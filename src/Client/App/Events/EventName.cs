namespace Corelay.App;

/// <summary>The names of the events on the bus of <see cref="EventManager"/>.</summary>
public static class EventName
{
    public static string UI_OnJoystickMoveStart = "UI_OnJoystickMoveStart";
    public static string UI_OnJoystickMove = "UI_OnJoystickMove";
    public static string UI_OnJoystickMoveEnd = "UI_OnJoystickMoveEnd";
    public static string UI_OnTerrainSimpleTap = "UI_OnTerrainSimpleTap";
    public static string UI_OnAttackBtnClick = "UI_OnAttackBtnClick";

    /// <summary>The scripts change the scene: <see cref="SceneEventArgs"/> with the old and the new one.</summary>
    public static string OnSwitchScene = "OnSwitchScene";

    /// <summary>The new scene is shown: <see cref="SceneEventArgs"/>.</summary>
    public static string OnSceneReady = "OnSceneReady";

    /// <summary>The new scene's walk data is there: <see cref="SceneEventArgs"/> with an old scene of 0.</summary>
    public static string OnMateReady = "OnMateReady";

    public static string InitMainScene = "InitMainScene";

    /// <summary>A cut-scene begins.</summary>
    public static string OnPlayPlot = "OnPlayPlot";

    /// <summary>The player casts a skill: <see cref="SkillEventArgs"/>.</summary>
    public static string OnPlayerCastSkill = "OnPlayerCastSkill";
}
