/*
 * Runs fights of 200 actors in the packed demo and checks counts instead of times: bytes
 * allocated, bodies posed, draw calls and shaders compiled. CrowdedFight gathers the actors, then
 * each round calls Serve before Frame. Two tests need no window; the one that counts draw calls
 * does.
 */
using System.Numerics;
using Engine;

namespace Demo.Tests;

/// <summary>What a fight of 200 actors costs, in counts that hold on any machine.</summary>
[Collection("Runtime")]
public sealed class CrowdedFightTests
{
    [Fact]
    public void No_garbage_comes_with_every_frame_and_the_unseen_are_not_posed()
    {
        const int Frames = 150;
        using var game = new PackedDemo(withWindow: false);
        new CrowdedFight(game).Gather(200, inView: 150);
        SkinnedRenderer[] bodies = ActorMgr.Root.GetComponentsInChildren<SkinnedRenderer>();
        Dictionary<SkinnedRenderer, Quaternion[]> poses = bodies.ToDictionary(body => body, PoseOf);
        HashSet<SkinnedRenderer> seen = [];
        // Holds the bytes of each frame. Of 150 frames more than 37 must allocate nothing, as 150
        // / 4 is 37 in whole numbers.
        List<long> garbage = [];
        for (int frame = 0; frame < Frames; frame++)
        {
            seen.UnionWith(bodies.Where(body => body.IsVisible));
            game.Serve();
            // Read after Serve, so that what the server allocates on this thread isn't charged to
            // the frame.
            long before = GC.GetAllocatedBytesForCurrentThread();
            game.Frame();
            garbage.Add(GC.GetAllocatedBytesForCurrentThread() - before);
        }

        // A changed text or a pool that grows may allocate, now and then.
        Assert.True(garbage.Count(bytes => bytes == 0) > Frames / 4, $"Bytes in each frame: {string.Join(' ', garbage)}");
        // Of 200 actors 150 are gathered in view, which leaves 50 unseen; up to 10 more may stay
        // out of sight.
        Assert.InRange(bodies.Length - seen.Count, 50, 60);
        SkinnedRenderer[] posed = [.. bodies.Where(body => !PoseOf(body).SequenceEqual(poses[body]))];
        Assert.InRange(posed.Length, 120, 150);
        Assert.Empty(posed.Except(seen));

        static Quaternion[] PoseOf(SkinnedRenderer body) => [.. body.Bones.Select(bone => bone!.LocalRotation)];
    }

    [Fact]
    public void No_machine_starts_the_demo_at_high_quality_even_if_it_does_not_tell_its_speed()
    {
        using var game = new PackedDemo(withWindow: false);
        Assert.All((int[])[0, 6000], megahertz => Assert.Equal((int)QualityLevels.Medium, SettingManager.DeviceLevel(64_000, megahertz)));
    }

    [Fact]
    public void It_takes_at_most_100_draw_calls_and_compiles_no_shader()
    {
        Assert.SkipWhen(Environment.GetEnvironmentVariable("DISPLAY") is null or "", "There is no display");
        using var game = new PackedDemo(withWindow: true);
        var fight = new CrowdedFight(game);
        // Taken before the actors gather, so a shader that is compiled only for the fight or the
        // rain fails the test.
        int compiled = game.Runtime.Drawing.Counters.ShadersCompiled;
        fight.Gather(200, inView: 200);
        for (int frame = 0; frame < 20; frame++)
        {
            game.Serve();
            game.Frame();
            // The lower bound catches a frame that draws next to nothing and would pass as cheap.
            Assert.InRange(game.Runtime.Drawing.Counters.Calls, 30, 100);
        }

        // In the rain, with wings, companions and their effects.
        game.EnterAt("11");
        Assert.Equal(compiled, game.Runtime.Drawing.Counters.ShadersCompiled);
    }
}
