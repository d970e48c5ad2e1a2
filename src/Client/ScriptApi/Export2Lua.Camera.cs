using System.Numerics;
using Engine;
using Sarvil;

// The follow camera, and fades of the whole screen.
public partial class Export2Lua
{
    private static AttachCamera? FollowCamera => LogicManager.cameraRoot?.GetComponent<AttachCamera>();

    private static AttachCamera? PlayersCamera => ActorMgr.localPlayerId != 0 ? FollowCamera : null;

    /// <summary>Plays a clip on the camera inside its rig.</summary>
    public static void PlayCameraAnima(string archive, string clip) => FollowCamera?.PlayCameraAnimation(archive, clip);

    /// <summary>Plays a clip on the whole rig. The player can't turn the view meanwhile.</summary>
    public static void PlayRootCameraAnima(string archive, string clip) => FollowCamera?.PlayRootCameraAnimation(archive, clip);

    /// <summary>The camera follows that actor, as soon as he exists.</summary>
    public static void LockCameraTarget(uint globalId) => FollowCamera?.SetLockTargetId(globalId);

    /// <summary>The camera follows the local player again, from its usual place in the rig.</summary>
    public static void ResetCameraToPlayer()
    {
        PlayersCamera?.SetLockTargetId(ActorMgr.localPlayerId);
        PlayersCamera?.ResetPos();
    }

    /// <summary>Turns the view to a yaw in degrees, at once.</summary>
    public static void SetCameraRotY(int yaw) => PlayersCamera?.SetCameraRotY(yaw);

    /// <summary>How far above its target the camera aims.</summary>
    public static void SetCameraRootOffY(float offset) => PlayersCamera?.SetTargetRootOffY(offset);

    /// <summary>Turns the view to a pitch, within its limits, and a yaw, at once.</summary>
    public static void CameraRootRotateToDest(float pitch, float yaw) => FollowCamera?.RotateToDest(pitch, yaw);

    /// <summary>The player can't turn the view in this level; without a camera, in the next one.</summary>
    public static void DupCameraDisableRotate()
    {
        if (FollowCamera is { } camera)
            camera.DisableRotate();
        else
            ActorMgr.bDisableCameraRotateCache = true;
    }

    /// <summary>
    /// Moves the camera smoothly to a distance, a negative number. It has gone more than half of the way after the seconds, and nearly
    /// all of it after three times as long.
    /// </summary>
    public static void SetMiddleCameraDistance(float distance, float seconds) => LogicManager.SetMiddleCameraDistance(distance, seconds);

    /// <summary>
    /// Shakes the view along the rotation's forward axis; while there is nobody to follow, along the direction, unless that is zero.
    /// </summary>
    public static void ShockCamera(Vector3 rotation, float amplitude, float seconds, Vector3 direction)
    {
        if (FollowCamera is { FollowsAnother: true } follower)
            follower.Shock(rotation, amplitude, seconds);
        else if (Camera.Main is { } camera)
            AttachCamera.ShakeInPlace(camera, rotation, amplitude, seconds, direction);
    }

    /// <summary>Darkens the screen within the seconds, and then calls the function. It stays dark until FadeOut.</summary>
    public static void FadeIn(float seconds, LuaFunction? finished = null) =>
        FadeComponent.GetInstance().FadeIn(seconds, () => CallOnce(finished));

    /// <summary>Clears the screen again and then calls the function. After two FadeIn, only the second FadeOut does either.</summary>
    public static void FadeOut(float seconds, LuaFunction? finished = null) =>
        FadeComponent.GetInstance().FadeOut(seconds, () => CallOnce(finished));

    private static void CallOnce(LuaFunction? function, params object?[] arguments)
    {
        function?.call(arguments);
        function?.Dispose();
    }
}
