/*
 * Drives particle systems through time by hand and checks their life span, count, extent and
 * motion. Make returns a stopped system with fixed numbers, a test alters what it needs and calls
 * Play, and Run then advances the shared runtime in steps of 0.1 seconds. Results are read from
 * Count, IsAlive and Bounds, so no picture is needed.
 */
using System.Numerics;

namespace Engine.Tests.Drawing;

[Collection("Runtime")]
public sealed class ParticleTests : IDisposable
{
    private readonly Runtime _runtime = new(new RuntimeOptions { ManualStep = 0.1f });

    public void Dispose() => _runtime.Dispose();

    [Fact]
    public void A_system_is_alive_until_its_last_particle_and_that_of_its_children_is_gone()
    {
        // The parent emits for 0.5 s and its particles last another 0.5 s, so it is empty after
        // about 1 s. The child's last particle goes at about 2 s. The checks at 1.4 s and 2.4 s
        // fall on either side of that.
        ParticleSystem parent = Make(length: 0.5f, life: 0.5f), child = Make(length: 0.5f, life: 1.5f);
        child.Transform.SetParent(parent.Transform);
        Assert.False(parent.IsAlive);

        // Only the parent is told to play; the child has to start with it.
        parent.Play();
        Assert.True(parent.IsAlive);
        Run(seconds: 1.4f);
        Assert.Equal(0, parent.Count);
        Assert.True(parent.IsAlive);
        Run(seconds: 1);
        Assert.False(parent.IsAlive);
    }

    [Fact]
    public void An_endless_system_lives_until_stopped_and_loses_its_particles_when_switched_off()
    {
        ParticleSystem rain = Make(length: 0.5f, life: 0.5f);
        rain.Loop = true;
        rain.Play();
        Run(seconds: 3);
        Assert.True(rain.IsAlive && rain.Count > 0);

        // Stopping without clearing ends emission only; particles already out live up to 0.5 s
        // more.
        rain.Stop();
        Assert.True(rain.IsAlive);
        Run(seconds: 0.7f);
        Assert.False(rain.IsAlive);

        rain.PlaysByItself = true;
        rain.SceneObject.SetActive(false);
        rain.SceneObject.SetActive(true);
        Run(seconds: 0.3f);
        Assert.True(rain.Count > 0);
        // No frame runs after this, so switching off must clear the particles at once.
        rain.SceneObject.SetActive(false);
        Assert.Equal((0, false), (rain.Count, rain.IsAlive));
    }

    /// <summary>
    /// The box is 2 wide and the parent scales by 3, hence 2 or 6. Particles have no size or speed
    /// of their own that could widen the bounds, and they need not reach both ends of the box, so 5
    /// percent may be missing.
    /// </summary>
    [Theory]
    [InlineData(false, 2)]
    [InlineData(true, 6)]
    public void Lengths_follow_the_parents_scale_only_when_asked(bool withHierarchy, float width)
    {
        var parent = new SceneObject("parent").Transform;
        parent.LocalScale = new Vector3(3);
        ParticleSystem system = Make(length: 1, life: 5);
        system.Transform.SetParent(parent, false);
        (system.Source, system.SourceSize, system.Speed, system.Size) =
            (ParticleSource.Box, new Vector3(2, 0, 0), Vector2.Zero, Vector2.Zero);
        (system.ScalesWithHierarchy, system.Bursts, system.MaxCount) = (withHierarchy, [new Vector2(0, 400)], 300);
        system.Play();
        Run(seconds: 0.3f);

        Assert.Equal(300, system.Count);
        Assert.InRange(system.Bounds.Size.X, width * 0.95f, width);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Particles_fall_down_however_their_source_is_turned(bool localSpace)
    {
        // A single particle without speed starts at the origin, so the centre of the bounds gives
        // the direction of its fall. That must be down in the world even when positions are kept
        // in the turned local space.
        ParticleSystem system = Make(length: 1, life: 5);
        (system.LocalSpace, system.Gravity, system.Speed, system.Rate, system.Bursts) =
            (localSpace, 10, Vector2.Zero, 0, [new Vector2(0, 1)]);
        system.Transform.EulerAngles = new Vector3(-90, 30, 0);
        system.Play();
        Run(seconds: 1);

        Assert.InRange(Vector3.Angle(-Vector3.UnitY, system.Bounds.Center), 0, 0.1f);
    }

    [Theory]
    [InlineData(2e9f, 0, 20_000)]
    [InlineData(float.PositiveInfinity, 0, 20_000)]
    [InlineData(0, 3e38f, 20_000)]
    [InlineData(float.NaN, float.NaN, 0)]
    public void No_rate_or_burst_makes_a_frame_endless(float rate, float burst, int count)
    {
        // MaxCount is opened fully, so the 20,000 must be the system's own ceiling on living
        // particles. NaN has to count as nothing.
        ParticleSystem system = Make(length: 1, life: 5);
        (system.Rate, system.Bursts, system.MaxCount) = (rate, [new Vector2(0, burst)], int.MaxValue);
        system.Play();
        Run(seconds: 0.3f);

        Assert.Equal(count, system.Count);
    }

    [Fact]
    public void Drag_brings_a_particle_to_rest()
    {
        // Speed 3 under drag 1 leads to a path of about 3 / 1 = 3, against 30 without drag. The
        // life of 20 s outlasts the run.
        ParticleSystem system = Make(length: 1, life: 20);
        (system.Speed, system.Drag, system.Rate, system.Bursts) = (new Vector2(3), 1, 0, [new Vector2(0, 1)]);
        system.Play();
        Run(seconds: 10);

        Assert.InRange(system.Bounds.Center.Length(), 2.8f, 3);
    }

    private ParticleSystem Make(float length, float life)
    {
        var system = new SceneObject("system").AddComponent<ParticleSystem>();
        // Clearing first means that no particle from before the settings below is counted. Life
        // gets the same number twice, which keeps the lifetimes exact.
        system.Stop(clear: true);
        (system.Loop, system.Length, system.Life, system.Rate, system.PlaysByItself) = (false, length, new Vector2(life), 20, false);
        return system;
    }

    private void Run(float seconds)
    {
        // The step must equal the runtime's ManualStep, or seconds would no longer mean simulated
        // time. As t is a rounded sum, a long run may be a frame off, so checks keep clear of the
        // exact moment of change.
        for (float t = 0; t < seconds; t += 0.1f)
            _runtime.Frame();
    }
}
