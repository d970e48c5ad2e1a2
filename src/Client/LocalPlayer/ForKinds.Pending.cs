/*
 * Gives LocalPlayer fields that keep what callers put in them, and methods that change nothing,
 * with one empty extension for ActorController.
 */
namespace Corelay.LocalPlay;

// Delete this file together with the stand-in LocalPlayer.
public partial class LocalPlayer
{
    public const int PathStarted = 0, PathRefused = 2;
    public uint trackNpcId, targetIdFromHp;
    public Func<bool>? InputWaitAction;
    public AttrModule? attrModule;
    public delegate void PathCallBack();
    public delegate void ForEachTeamMemPointDelegate(uint globalId, float x, float z);
    public void SetAutoDoActionWait(byte reason) { }
    public void SetFollowActor(uint globalId) { }
    public void PlayGetItemEffect(uint showWayId, float x, float y, float z) { }
    /// <summary>
    /// The answer 1 is neither PathStarted nor PathRefused, and callback is never called, so
    /// whoever waits for the arrival hears nothing.
    /// </summary>
    public int PathTo(int sceneId, float x, float y, float tolerance, PathCallBack? callback, bool cancelSkillTarget, bool equipMount, bool showEffect, bool stopAutoFight) => 1;
}

internal static class HudForKindsPending
{
    public static void OnUpdateSpecialSkillId(this ActorController hud) { }
}
