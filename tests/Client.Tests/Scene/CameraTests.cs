/*
 * Checks the camera: following a target, turning, shaking, clips, blur, the drag in UI scenes and
 * the choice of shaders. TestWorld supplies the running engine, and nothing moves until a test
 * steps it with Frames or Advance. Follow builds the usual rig, an AttachCamera on the scene's
 * camera root, and runs one frame so that it stands at its starting place. Tests then change the
 * target or call the camera, step again and compare position and angles. Some go through the
 * script functions of Export2Lua instead.
 */
using System.Numerics;
using Engine;
using static Corelay.Scene.CameraRotateInfo;

namespace Client.Tests.Scene;

[Collection("Runtime")]
public sealed class CameraTests : IDisposable
{
    private readonly TestWorld _world = new();
    /// <summary>
    /// Field initializers run in the order they are written, so the world exists before this object
    /// is made.
    /// </summary>
    private readonly Transform _target = new SceneObject("target").Transform;

    public void Dispose() => _world.Dispose();

    [Theory]
    [InlineData(10, 80, 50, 80)]
    [InlineData(10, 80, -30, 10)]
    [InlineData(10, 80, 20, 55)]
    [InlineData(10, 0, 50, 85)]
    public void The_players_pitch_stays_within_its_limits_and_outlives_a_reset(float min, float max, float turn, float pitch)
    {
        AttachCamera camera = Follow();
        camera.SetCameraAngleXLimit(min, max);
        camera.Rotate(Axis.eX, turn);
        camera.Rotate(Axis.eY, 30);
        _world.Frames(1);
        // The camera starts with a pitch of 35. A turn of 50 would give 85 and is held at 80, one
        // of -30 would give 5 and is raised to 10, and 20 gives 55. A maximum of 0 sets no upper
        // limit, so 85 stays.
        AssertNear(new Vector3(pitch, 30, 0), camera.Transform.EulerAngles);
        camera.ResetInitParam();
        _world.Frames(1);
        // The reset takes the yaw back to 0 but leaves the pitch that the player chose.
        AssertNear(new Vector3(pitch, 0, 0), camera.Transform.EulerAngles);
    }

    [Fact]
    public void A_timed_turn_takes_its_time_and_then_lets_go_of_the_view()
    {
        AttachCamera camera = Follow();
        camera.SetTargetRot(new Vector3(35, 90, 20));
        _world.Advance(1);
        // After one second the yaw is half way to 90, so the turn takes two. The pitch already was
        // 35, and the roll of 20 isn't taken over.
        AssertNear(new Vector3(35, 45, 0), camera.Transform.EulerAngles);
        _world.Advance(1.1f);
        // By now 2.1 seconds have passed and the turn is over. If it still held the view, the yaw
        // set here wouldn't show in the next frame.
        camera.SetCameraRotY(200);
        _world.Frames(1);
        AssertNear(new Vector3(35, 200, 0), camera.Transform.EulerAngles);
    }

    [Fact]
    public void A_lock_from_before_the_camera_holds_against_the_player()
    {
        // There is no rig yet that could be locked, so the wish is kept in
        // ActorMgr.bDisableCameraRotateCache. The new camera takes it over and clears it,
        // otherwise a later camera would start locked as well.
        _world.Lua("Export2Lua.DupCameraDisableRotate()");
        AttachCamera camera = Follow();
        camera.Rotate(Axis.eY, 30);
        _world.Frames(1);
        AssertNear(new Vector3(35, 0, 0), camera.Transform.EulerAngles);
        Assert.False(ActorMgr.bDisableCameraRotateCache);
    }

    [Theory]
    [InlineData(true, false, 5, true)]
    [InlineData(false, false, 5, false)]
    [InlineData(false, false, 20, true)]
    [InlineData(false, true, 20, false)]
    public void The_camera_snaps_or_trails_and_arrives_in_every_case(bool isRigid, bool isHandedBack, float distance, bool snaps)
    {
        AttachCamera camera = Follow();
        camera.SetLogicForceFollow(isRigid);
        camera.force_follow = isHandedBack;
        _target.Position = new Vector3(distance, 0, 0);
        _world.Frames(1);
        // The exact comparison is meant: a trailing camera covers just a part of the way in one
        // frame. A rigid one snaps at any distance, a loose one snaps at 20 but trails at 5, and
        // with force_follow set it trails even at 20.
        Assert.Equal(snaps, camera.Transform.Position.X == distance);
        _world.Advance(2);
        AssertNear(new Vector3(distance, 1, 0), camera.Transform.Position, 0.05f);
        // Arriving clears force_follow, so it holds for one approach and the usual rules apply
        // again.
        Assert.False(camera.force_follow);
    }

    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, false)]
    public void A_shake_swings_along_its_axis_and_ends_where_it_began(bool hasRig, bool hasTarget)
    {
        if (hasRig)
            Follow(hasTarget);
        Transform view = Camera.Main!.Transform;
        (Vector3 place, Vector3 angles, float fieldOfView) = (view.Position, view.EulerAngles, Camera.Main.FieldOfView);
        Vector3 swing = Vector3.Zero;
        // Keeps the largest distance from the starting place on each axis, since the view may be
        // near its middle again whenever the test looks.
        _world.Stepped += () => swing = Vector3.Max(swing, Vector3.Abs(view.Position - place));
        for (int shake = 0; shake < 2; shake++)
        {
            // The second shake starts four frames after the first, while the view may be off its
            // place. It must still go back to the place before the first one, or repeated shakes
            // would move the camera away bit by bit. A yaw of 90 turns the swing onto the x axis.
            Export2Lua.ShockCamera(new Vector3(0, 90, 0), 0.5f, 0.3f, Vector3.Zero);
            _world.Frames(4);
        }
        _world.Advance(0.5f);
        Assert.InRange(swing.X, 0.2f, 1);
        AssertNear(Vector3.Zero, swing with { X = 0 });
        AssertNear(place, view.Position);
        AssertNear(angles, view.EulerAngles);
        Assert.Equal(fieldOfView, Camera.Main.FieldOfView);
        // Also holds where the test made no rig: the shake then adds an AttachCamera itself, and
        // the second shake uses it again.
        AttachCamera follower = Assert.Single(SceneObject.FindComponents<AttachCamera>());
        if (!hasRig)
            return;

        // The player comes.
        follower.SetTarget(_target);
        // A rig that had no target takes up its place above the player within one frame, also
        // after shakes.
        _world.Frames(1);
        AssertNear(new Vector3(0, 1, 0), follower.Transform.Position);
    }

    [Fact]
    public void A_clip_is_loaded_once_for_camera_and_rig_and_held_as_long_as_the_rig_lives()
    {
        // The clip lifts its object from 0 to 4 within a second, so after 0.7 seconds it is near
        // 2.8. The range below leaves room for a start some frames later.
        _world.Content.AddArchive("Clips", ("rise.clip.json", """
            {"length": 1, "tracks": [{"path": "", "of": "position", "times": [0, 1], "keys": [[0, 0, 0], [0, 4, 0]]}]}
            """));
        AttachCamera camera = Follow();
        _world.Lua("Export2Lua.PlayCameraAnima('Clips', 'rise') Export2Lua.PlayCameraAnima('Clips', 'rise')");
        _world.Advance(0.7f);
        Assert.InRange(Camera.Main!.Transform.LocalPosition.Y, 1, 3);
        // The clip was played twice, yet the archive has a single user, so the second call took
        // the loaded clip.
        Assert.Equal(1, _world.Content.Users["Clips"]);

        _world.Lua("Export2Lua.PlayRootCameraAnima('Clips', 'rise')");
        camera.Rotate(Axis.eY, 30);
        _world.Frames(1);
        // The player's turn has no effect while a clip moves the rig itself.
        AssertNear(new Vector3(35, 0, 0), camera.Transform.EulerAngles);
        // Destroying the rig gives the archive back. Without that it would stay loaded after its
        // last user is gone.
        EngineObject.DestroyNow(camera.SceneObject);
        Assert.DoesNotContain("Clips", _world.Content.Users.Keys);
    }

    [Theory]
    [InlineData(1.0f, false)]
    [InlineData(0.1f, true)]
    public void An_effects_blur_begins_after_its_delay_and_never_outlives_it(float seconds, bool isCutShort)
    {
        Camera camera = Camera.Main!;
        camera.SceneObject.AddComponent<RadialBlur>();
        var effect = new SceneObject();
        // The object is off while its delay is set, so that switching it on starts the effect with
        // 0.5 already in place.
        effect.SetActive(false);
        effect.AddComponent<RadialBlurControl>().timeStart = 0.5f;
        effect.SetActive(true);
        _world.Advance(0.4f);
        Assert.Empty(camera.Effects);
        _world.Advance(0.3f);
        Assert.Equal(500, Assert.Single(camera.Effects).Material.GetFloat("_BlurStrength"));
        // Either the effect is switched off here, and the blur must be gone within 0.1 seconds, or
        // it stays on and the blur has to end by itself within the next second.
        effect.SetActive(!isCutShort);
        _world.Advance(seconds);
        Assert.Empty(camera.Effects);
    }

    [Fact]
    public void A_shake_does_not_jerk_a_trailing_camera_onto_its_target()
    {
        AttachCamera camera = Follow();
        camera.SetLogicForceFollow(false);
        _target.Position = new Vector3(5, 0, 0);
        camera.Shock(Vector3.Zero, 0.5f, 0.3f);
        _world.Frames(1);
        // A small x shows that the camera still trails its target at 5, and a z other than 0 that
        // the shake is at work in the same frame. The shake has to be added to the trailing place
        // and must not replace it.
        Assert.InRange(camera.Transform.Position.X, 0.01f, 1);
        Assert.NotEqual(0, camera.Transform.Position.Z);
        _world.Advance(2);
        AssertNear(new Vector3(5, 1, 0), camera.Transform.Position, 0.05f);
    }

    [Fact]
    public void A_drag_swings_the_camera_of_a_ui_scene_up_to_its_limit_and_back_from_there()
    {
        MoveCamera orbit = new SceneObject().AddComponent<MoveCamera>();
        orbit.Transform.Position = new Vector3(0, 0, -4);
        orbit.SetTarget(_target);
        InputQueue mouse = _world.Runtime.Input.Queue;
        // The button goes down one frame before the mouse moves, so the drag has a point to start
        // from.
        mouse.MouseButton(true);
        _world.Frames(1);
        mouse.MouseMove(new Vector2(500, 0));
        _world.Frames(1);
        // A drag of 500 pixels ends at the limit of 15 degrees. The camera stays 4 units from the
        // target and keeps looking at it.
        AssertNear(new Vector3(0, 15, 0), orbit.Transform.EulerAngles);
        AssertNear(orbit.Transform.Forward * -4, orbit.Transform.Position);
        // These are positions, so the mouse goes back by 10 pixels. The yaw must leave the limit
        // at once; if the surplus of the first drag were kept, the player would have to undo it
        // before anything moved.
        mouse.MouseMove(new Vector2(490, 0));
        _world.Frames(1);
        Assert.InRange(orbit.Transform.EulerAngles.Y, 5, 14.9f);
    }

    [Fact]
    public void Bloom_depth_and_one_sided_water_find_their_shaders_and_their_camera()
    {
        var shared = new Material(Shader.Find(ShaderManager.ShaderDiffuse)!);
        MeshRenderer water = new SceneObject().AddComponent<MeshRenderer>();
        water.SharedMaterial = shared;
        water.SceneObject.AddComponent<WaterHack>();
        Camera.Main!.SceneObject.AddComponent<CameraDepth>();

        Follow().AddBloomEffect();

        Assert.True(Camera.Main.MakesDepthTexture);
        Assert.Equal(ShaderManager.ShaderImageEffectBloom, Assert.Single(Camera.Main.Effects).Material.Shader.Name);
        Assert.Equal(ShaderManager.ShaderWaterOneSided, water.SharedMaterial!.Shader.Name);
        // The water gets the one-sided shader on a material of its own. Changing the shared one
        // would alter whatever else is drawn with it.
        Assert.Equal(ShaderManager.ShaderDiffuse, shared.Shader.Name);
    }

    /// <summary>
    /// Creates the camera root and puts the rig on it. The frame at the end lets the camera take
    /// its starting place, so tests measure from there; without a target the rig exists but has
    /// nothing to follow.
    /// </summary>
    private AttachCamera Follow(bool hasTarget = true)
    {
        LogicManager.CreateSceneCameraRoot();
        AttachCamera camera = LogicManager.cameraRoot!.AddComponent<AttachCamera>();
        if (hasTarget)
            camera.SetTarget(_target);
        _world.Frames(1);
        return camera;
    }
}
