using Engine;
using Sarvil;

// The host's own displays: loading screen, frames of the HUD, cursor.
public partial class Export2Lua
{
    /// <summary>Moves the bar of the loading screen, from 0 to 1.</summary>
    public static void SetViewProcess(float progress) => Managers.Game.SetViewProgress(progress);

    /// <summary>Loads "selectserverbg.jpg" from beside the package, and calls the function with the texture.</summary>
    public static void GetLoginSelectServerBg(LuaFunction? loaded) =>
        Managers.Game.StartLoadViewLoaderBg("selectserverbg", texture => CallOnce(loaded, texture));

    /// <summary>Tells the host that a full-screen panel has opened or closed.</summary>
    public static void SetCommonPanelVisible(bool visible) => ActorMgr.localPlayer?.SetCommonPanelVisible(visible);

    /// <summary>The sort order of the main panel, above which the HUD's effects and countdown are drawn.</summary>
    public static void SetMainPanelOrder(int order)
    {
        LogicManager.nMainPanelOrder = order;
        ActorMgr.localPlayer?.actorController?.SetMainPanelOrder();
    }

    /// <summary>Shows a character's photo in the target frame, while a player is in it.</summary>
    public static void UpdateTargetHeadIcon(string charId, int picIndex) =>
        ActorMgr.localPlayer?.actorController?.targetHead?.UpdateTargetHeadIcon(charId, picIndex);

    /// <summary>Lets the host fill a duel's frame with the health of the player and his opponent.</summary>
    public static void SetArenaTopHead(SceneObject frame, uint opponentId) =>
        ActorMgr.localPlayer?.actorController?.SetArenaTopHeadUIObj(frame, opponentId);

    /// <summary>The host lets go of the duel's frame.</summary>
    public static void DelArenaTopHead() => ActorMgr.localPlayer?.actorController?.DelArenaTopHeadUIObj();

    /// <summary>Hides the mouse cursor, or shows the game's own with its hot spot at x and y. Path and mode aren't used.</summary>
    public static void SetCursor(string? path, float x, float y, int mode, bool show)
    {
        Runtime.Current.IsCursorShown = show;
        if (show)
            Runtime.Current.Cursor = new Cursor(Runtime.Current.Assets.BuiltIn<Texture>("Texture/cursor"), (int)x, (int)y);
    }

    /// <summary>Unloads the cached models that nobody shows, without the usual wait.</summary>
    public static void CheckUnusedCommonModel() => ActorMgr.Instance.CheckUnusedCommonModel(GameTime.Now, forceFree: true);
}
