/*
 * Checks the camera rig that LogicManager keeps: the distance a scene gives it, zooming, and the
 * return from another camera. Scenes are entered by firing the two events of a scene change, and
 * the distance is read as the local Z of the rig's middle node. It is negative, so a lower value
 * means farther away.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.World;

[Collection("Runtime")]
public sealed class CameraRigTests : IDisposable
{
    private readonly TestWorld _world = new(content =>
    {
        // Scenes 91 and 92 have distances of their own, 90 falls back to -14, and the top view of
        // 93 stands at -20. Scenes 90 and 91 share the level file A, so going from one to the
        // other keeps -14 although 91 asks for -9.
        content.SetRows("configs/scene/SpecialSceneCameraInfo.csv", "nSceneId=91;nCameraZ=-9", "nSceneId=92;nCameraZ=-7");
        content.AddRows("configs/scene/scene.csv", "nId=90;sSceneFileName=A", "nId=91;sSceneFileName=A", "nId=92;sSceneFileName=B",
            "nId=93;sSceneFileName=C;bCameraTop=1");
    });

    public void Dispose() => _world.Dispose();

    private static float Distance => LogicManager.cameraMiddle!.Transform.LocalPosition.Z;

    [Theory]
    [InlineData(new[] { 90 }, -14)]
    [InlineData(new[] { 91 }, -9)]
    [InlineData(new[] { 90, 91 }, -14)]
    [InlineData(new[] { 90, 92 }, -7)]
    [InlineData(new[] { 92, 90 }, -14)]
    [InlineData(new[] { 90, 93 }, -20)]
    [InlineData(new[] { 93, 90 }, -14)]
    public void A_new_level_starts_at_its_own_distance_and_the_same_level_keeps_its_rig(int[] scenes, float distance)
    {
        foreach (int scene in scenes)
            Enter(scene);
        Assert.Equal(distance, Distance);
        Assert.Same(LogicManager.cameraMiddle, Camera.Main!.Transform.Parent!.SceneObject);
    }

    [Fact]
    public void Zoom_stays_within_its_limits_and_smooth_changes_add_up()
    {
        // Without a rig nothing moves and nothing fails.
        LogicManager.SetMiddleCameraDistanceDiff(0);
        LogicManager.ZoomMax();
        LogicManager.TryCreateAndRefreshCamera(90);

        _world.SpawnHero();
        LogicManager.Zoom(-7, 0);
        Assert.Equal(-14, Distance);
        LogicManager.SetMiddleCameraDistance(-12, 0.2f);
        // No frame has passed, so the rig is still at -14 and both changes are measured from
        // there: +2 and +1 add up to +3, which ends at -11.
        LogicManager.SetMiddleCameraDistance(-13, 0.2f);
        _world.Advance(3);
        Assert.Equal(-11, Distance, 0.01f);

        float tilt = LogicManager.GetCameraEulerAngles().X;
        LogicManager.ZoomMax();
        _world.Frames(1);
        Assert.Equal(-20, Distance);
        // From -11 to -20 are nine units, and the tilt grows by one degree for each.
        Assert.Equal(tilt + 9, LogicManager.GetCameraEulerAngles().X, 0.01f);
    }

    [Fact]
    public void The_rig_takes_the_view_over_from_another_camera_and_turns_back()
    {
        _world.SpawnHero();
        Vector3 before = Camera.Main!.Transform.Forward;
        Camera other = new SceneObject("Other").AddComponent<Camera>();
        (other.FieldOfView, other.Transform.Position, other.Transform.EulerAngles) = (30, new Vector3(3, 4, 5), new Vector3(10, 80, 0));
        LogicManager.SetCameraFadeBack(other, 0.5f);
        // The rig's camera stays the main one and jumps to the other's lens and place, so the
        // picture does not cut. It then glides back within half a second.
        Assert.Equal(30, Camera.Main.FieldOfView);
        Assert.Equal(0, Vector3.Distance(other.Transform.Position, Camera.Main.Transform.Position), 0.001f);
        _world.Advance(1);
        Assert.Equal(0, Vector3.Distance(before, Camera.Main.Transform.Forward), 0.01f);
    }

    private void Enter(int scene)
    {
        var entering = new SceneEventArgs(LogicManager.sceneId, scene, 0, 0);
        // Both events carry the old and the new scene id, and OnMateReady goes first.
        _world.Manager<EventManager>().FireEvent(EventName.OnMateReady, this, entering);
        _world.Manager<EventManager>().FireEvent(EventName.OnSceneReady, this, entering);
    }
}
