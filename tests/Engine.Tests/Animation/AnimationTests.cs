/*
 * Checks how clips play, end, mix, pause and move bones, on a figure with a single arm. The clips
 * move the arm evenly along X, 10 a second for walk and 20 for run, and a frame lasts a tenth of a
 * second, so the arm's X shows which clip has run for how long. Frames moves the clock; nothing is
 * posed between calls to it. Later tests add a camera and a mesh to see what may rest out of view,
 * and measure what copies and running clips allocate.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class AnimationTests : RuntimeTest
{
    private readonly SceneObject _figure;
    private readonly Transform _arm;
    private readonly Animation _animation;

    public AnimationTests()
    {
        _figure = new SceneObject("figure");
        _arm = new SceneObject("arm").Transform;
        // The arm must hang under the figure by this name, as the clips find it by the path "arm".
        _arm.SetParent(_figure.Transform);
        _animation = _figure.AddComponent<Animation>();
        _animation.AddClip(Moving("walk", 10), "walk");
        _animation.AddClip(Moving("run", 20), "run");
    }

    /// <summary>
    /// With Once, time goes back to 0 at the end while the arm keeps its last pose. Loop lets time
    /// run on: after 1.2 s it is 1.2, but the arm is at 2. Backwards from the end, 0.7 s leave time
    /// 0.3 and the arm at 3. At double speed 0.4 s count as 0.8.
    /// </summary>
    [Theory]
    [InlineData(ClipEnd.Once, 1, 0, 1.1f, 10, false, 0)]
    [InlineData(ClipEnd.Hold, 1, 0, 1.5f, 10, true, 1)]
    [InlineData(ClipEnd.Loop, 1, 0, 1.2f, 2, true, 1.2f)]
    [InlineData(ClipEnd.Once, -1, 1, 0.7f, 3, true, 0.3f)]
    [InlineData(ClipEnd.Once, -1, 1, 1.1f, 0, false, 0)]
    [InlineData(ClipEnd.Once, 2, 0, 0.4f, 8, true, 0.8f)]
    public void A_clip_ends_by_its_rule(ClipEnd end, float speed, float from, float seconds, float x, bool playing, float time)
    {
        AnimationState state = _animation["walk"]!;
        (state.End, state.Speed, state.NormalizedTime) = (end, speed, from);
        Assert.True(_animation.Play("walk"));
        // Rounded, since a float product just below a whole number would otherwise lose a frame.
        Frames((int)MathF.Round(seconds * 10));
        Assert.Equal(x, _arm.LocalPosition.X, 0.01);
        Assert.Equal((playing, time), (_animation.IsPlaying("walk"), MathF.Round(state.Time, 3)));
    }

    /// <summary>
    /// The three frames while switched off don't count; the two after it put the arm at 2, not 5.
    /// </summary>
    [Theory]
    [InlineData(false, true)]
    [InlineData(true, false)]
    public void A_clip_started_while_switched_off_runs_once_it_is_on(bool enabled, bool active)
    {
        _animation.Enabled = enabled;
        _figure.SetActive(active);
        Assert.True(_animation.Play("walk"));
        Frames(3);
        _animation.Enabled = true;
        _figure.SetActive(true);
        Frames(2);

        Assert.Equal(2, _arm.LocalPosition.X, 0.01);
    }

    [Fact]
    public void A_cross_fade_mixes_by_weight_and_ends_the_others()
    {
        // Looping keeps both clips from ending by themselves, so only the fade can stop walk.
        _animation["walk"]!.End = _animation["run"]!.End = ClipEnd.Loop;
        _animation.Play("walk");
        Frames(2);
        // Both clips get the same time, so the mixed pose can be worked out from one number.
        _animation["run"]!.Time = _animation["walk"]!.Time;
        _animation.CrossFade("run", 0.4f);

        // A pause in the very frame of the fade changes nothing.
        Runtime.Clock.TimeScale = 0;
        Frames(1);
        Runtime.Clock.TimeScale = 1;
        Frames(2);
        // Two of the four frames of the fade have passed, so each clip weighs a half at time 0.4:
        // 4 / 2 + 8 / 2 = 6. Two frames later run is alone at 0.6, which gives 12.
        Assert.Equal(6, _arm.LocalPosition.X, 0.01);
        Assert.True(_animation.IsPlaying("walk"));
        Frames(2);
        Assert.False(_animation.IsPlaying("walk"));
        Assert.Equal(12, _arm.LocalPosition.X, 0.01);
    }

    [Fact]
    public void A_queued_clip_follows_and_a_removed_one_is_gone()
    {
        Assert.False(_animation.Play("fly"));
        _animation.Play("walk");
        _animation.PlayQueued("run");
        // Walk lasts ten frames, so after nine the queued clip must still wait, and after twelve
        // it has taken over.
        Frames(9);
        Assert.False(_animation.IsPlaying("run"));
        Frames(3);
        Assert.True(_animation.IsPlaying("run"));
        _animation.RemoveClip("run");
        Frames(2);
        Assert.False(_animation.IsPlaying());
        Assert.Null(_animation["run"]);
    }

    [Fact]
    public void Switched_off_time_stands_still_and_an_active_object_starts_anew()
    {
        (_animation.DefaultClip, _animation.PlaysByItself) = (_animation["walk"]!.Clip, true);
        _animation.Play();
        Frames(3);
        _animation.Enabled = false;
        Frames(3);
        _animation.Enabled = true;
        // Disabling the component only halts the time, so the 0.3 s are kept. Deactivating the
        // object stops the clip, and activating it starts the default clip from 0.
        Assert.Equal(0.3f, _animation["walk"]!.Time, 0.001);
        _figure.SetActive(false);
        Assert.False(_animation.IsPlaying());
        _figure.SetActive(true);
        Assert.True(_animation.IsPlaying("walk"));
        Assert.Equal(0, _animation["walk"]!.Time);
    }

    [Fact]
    public void What_hangs_on_a_bone_moves_along()
    {
        Transform sword = new SceneObject("sword").Transform;
        // Without keeping its world placement the sword takes its local position as seen from the
        // arm, so it follows each pose.
        sword.SetParent(_arm, keepWorldPlacement: false);
        sword.LocalPosition = new Vector3(0, 1, 0);
        _animation.Play("walk");
        Frames(5);
        Assert.Equal(new Vector3(5, 1, 0), Rounded(sword.Position));
        _figure.Transform.Position = new Vector3(0, 0, 7);
        Frames(1);
        Assert.Equal(new Vector3(6, 1, 7), Rounded(sword.Position));
        // Letting go keeps the world placement by default: the arm goes on to 7, the sword stays
        // at 6.
        sword.SetParent(null);
        Frames(1);
        Assert.Equal(new Vector3(6, 1, 7), Rounded(sword.Position));
    }

    [Fact]
    public void The_bones_of_an_unseen_model_may_rest_while_its_time_runs_on()
    {
        Camera camera = new SceneObject("camera").AddComponent<Camera>();
        camera.Transform.Position = new Vector3(0, 0, -10);
        // The camera stands at Z -10 and looks away from the figure at the origin; turning Forward
        // round brings it into view.
        camera.Transform.Forward = -Vector3.UnitZ;
        var box = new Mesh { Positions = [-Vector3.One, Vector3.One, Vector3.UnitX], SubMeshes = [[0, 1, 2]] };
        box.RecalculateBounds();
        _figure.AddComponent<MeshRenderer>().Mesh = box;
        _animation.OnlyWhileRendered = true;
        _animation.Play("walk");
        Frames(4);
        // The time has run for four frames, but the arm hasn't been moved. Once in view it goes
        // straight to 6, the pose for 0.6 s, and doesn't catch up from 0.
        Assert.Equal((0, 0.4f), (_arm.LocalPosition.X, MathF.Round(_animation["walk"]!.Time, 3)));
        camera.Transform.Forward = Vector3.UnitZ;
        Frames(2);
        Assert.Equal(6, _arm.LocalPosition.X, 0.01);

        // A clip that ends out of view owes its last pose.
        camera.Transform.Forward = -Vector3.UnitZ;
        Frames(10);
        Assert.False(_animation.IsPlaying());
        // The clip has ended unseen, and the arm may have stopped at any pose from about the turn
        // of the camera. Its end pose at 10 is only asked for after it is seen again.
        Assert.InRange(_arm.LocalPosition.X, 6, 8);
        camera.Transform.Forward = Vector3.UnitZ;
        Frames(2);
        Assert.Equal(10, _arm.LocalPosition.X, 0.01);
    }

    [Theory]
    [InlineData("is carried in")]
    [InlineData("grows into view")]
    [InlineData("hands its part to somebody in view")]
    [InlineData("loses its animation and is carried in")]
    public void A_model_far_out_of_view_is_drawn_in_the_very_frame_in_which_it(string how)
    {
        new SceneObject("camera").AddComponent<Camera>().Transform.Position = new Vector3(0, 0, -10);
        Transform bearer = new SceneObject("bearer").Transform;
        _figure.Transform.SetParent(bearer);
        bearer.Position = new Vector3(0, 0, -100);
        MeshRenderer part = _arm.SceneObject.AddComponent<MeshRenderer>();
        part.Mesh = new Mesh { Positions = [-Vector3.One, Vector3.One, Vector3.UnitX], SubMeshes = [[0, 1, 2]] };
        _animation.OnlyWhileRendered = true;
        _animation.Play("walk");
        Frames(2);
        // Out of view the renderer isn't even among the running ones, so each case below must
        // bring it back by itself and in time for the next frame.
        Assert.Equal(0, Runtime.Current.Scenes.Running<Renderer>().Count);

        // Destroyed before the move, so the animation can't be what wakes the renderer.
        if (how.StartsWith("loses", StringComparison.Ordinal))
            EngineObject.DestroyNow(_animation);
        // The box reaches 1 from its middle; a hundredfold it spans Z -200 to 0 and so passes the
        // camera at -10.
        if (how.StartsWith("grows", StringComparison.Ordinal))
            bearer.LocalScale = new Vector3(100);
        else if (how.StartsWith("hands", StringComparison.Ordinal))
            _arm.SetParent(null, keepWorldPlacement: false);
        else
            bearer.Position = Vector3.Zero;
        Frames(1);
        Assert.True(part.IsVisible);
    }

    [Fact]
    public void A_copy_has_its_own_states_and_a_steady_crowd_allocates_nothing()
    {
        _animation["walk"]!.End = ClipEnd.Loop;
        SceneObject copy = SceneObject.Copy(_figure);
        copy.GetComponent<Animation>()!.Play("walk");
        Frames(5);
        // Only the copy was played, so the arm it was copied from must still be at 0.
        Assert.Equal((5, 0), (Rounded(copy.FindChild("arm")!.Transform.LocalPosition).X, _arm.LocalPosition.X));

        for (int i = 0; i < 20; i++)
            SceneObject.Copy(_figure).GetComponent<Animation>()!.Play("walk");
        // Lets lists and caches grow to their size first, so the measured frames show the steady
        // state.
        Frames(20);
        long before = GC.GetAllocatedBytesForCurrentThread();
        Frames(100);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void A_copy_is_one_object_for_each_node_component_and_clip_state()
    {
        for (int i = 0; i < 28; i++)
            new SceneObject($"bone {i}").Transform.SetParent(_arm);
        // Measured before the lines below, which add components to the arm and would make the copy
        // bigger.
        long copied = Allocated(() => SceneObject.Copy(_figure));
        // 30 nodes are the figure, the arm and the 28 bones; the two states belong to walk and
        // run. Equal sums mean that the copy makes nothing besides, such as new clips or lists
        // left over.
        long nodes = 30 * Allocated(() => new SceneObject("arm"));
        long animations = Allocated(() => _arm.SceneObject.AddComponent<Animation>());
        long states = 2 * Allocated(() => new AnimationState(_animation, _animation["walk"]!.Clip, "walk"));
        Assert.Equal(nodes + animations + states, copied);
    }

    /// <summary>
    /// What is made is handed out, or optimised code might keep it on the stack. The least of a few measurements counts, since the
    /// runtime now and then makes something for itself meanwhile.
    /// </summary>
    private static long Allocated(Func<object> make) => Enumerable.Range(0, 5).Min(_ =>
    {
        long before = GC.GetAllocatedBytesForCurrentThread();
        GC.KeepAlive(make());
        return GC.GetAllocatedBytesForCurrentThread() - before;
    });

    /// <summary>The arm moves along X from 0 to the given distance in a second, and keeps its rotation and scale.</summary>
    private static AnimationClip Moving(string name, float distance)
    {
        // Rotation and scale have a single key and so stay constant; only the position has two, at
        // 0 and 1 s.
        var builder = new ClipBuilder(name);
        builder.AddPosition("arm", [0, 1], [Vector3.Zero, new Vector3(distance, 0, 0)]);
        builder.AddRotation("arm", [0], [Quaternion.Identity]);
        builder.AddScale("arm", [0], [Vector3.One]);
        return builder.Build(1);
    }

    /// <summary>
    /// Takes off the small errors of float sums, so that vectors can be compared with Equal.
    /// </summary>
    private static Vector3 Rounded(Vector3 v) => new(MathF.Round(v.X, 3), MathF.Round(v.Y, 3), MathF.Round(v.Z, 3));
}
