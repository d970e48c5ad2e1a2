using System.Numerics;

namespace Corelay.ActorKinds;

/// <summary>
/// The local player's walk to somebody or something that he wants to deal with: he leaves his fight, and rides if it is far.
/// </summary>
internal static class Approach
{
    /// <summary>True when the walk has started. While the player can't move, <paramref name="tryAgain"/> is called instead.</summary>
    public static bool Start(
        LocalPlayer player, int sceneId, Vector2 place, float tolerance, LocalPlayer.PathCallBack onArrival, Action tryAgain)
    {
        int result = player.PathTo(
            sceneId, place.X, place.Y, tolerance, onArrival,
            cancelSkillTarget: true, equipMount: true, showEffect: true, stopAutoFight: true);
        if (result == LocalPlayer.PathRefused)
            tryAgain();
        return result == LocalPlayer.PathStarted;
    }
}
