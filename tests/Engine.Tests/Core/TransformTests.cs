/*
 * Checks rotations, placement under parents and smoothing against values worked out beforehand.
 * AssertClose compares by distance, since the calculations leave rounding errors. Angles therefore
 * have to come back as the expected numbers, not just as an equal rotation.
 */
using System.Numerics;

namespace Engine.Tests.Core;

public sealed class TransformTests : RuntimeTest
{
    [Fact]
    public void Euler_angles_turn_into_a_rotation_and_back()
    {
        var q = Quaternion.Euler(30, 45, 60);
        // These numbers belong to a turn about z first, then x, then y.
        AssertClose(new Vector4(0.391904f, 0.200562f, 0.360423f, 0.822363f), new Vector4(q.X, q.Y, q.Z, q.W));
        AssertClose(new Vector3(30, 45, 60), q.eulerAngles);
        AssertClose(Vector3.UnitX, Vector3.Transform(Vector3.UnitZ, Quaternion.Euler(0, 90, 0)));
    }

    /// <summary>
    /// At x = 90 and 270, y and z turn about one axis and can't be told apart; the turn is expected
    /// in y, with z at 0. Angles count upwards from 0, so 350 must not come back as -10.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(350, 10, 200)]
    [InlineData(90, 40, 0)]
    [InlineData(270, 120, 0)]
    [InlineData(0, 359, 0)]
    public void Euler_angles_read_back_in_one_turn(float x, float y, float z)
    {
        var o = new SceneObject("o").Transform;
        o.EulerAngles = new Vector3(x, y, z);
        AssertClose(new Vector3(x, y, z), o.EulerAngles, 0.01f);
    }

    [Fact]
    public void World_and_local_placement_agree_through_parents()
    {
        Transform parent = new SceneObject("parent").Transform;
        (parent.Position, parent.EulerAngles, parent.LocalScale) = (new Vector3(10, 0, 0), new Vector3(0, 90, 0), new Vector3(2, 2, 2));
        Transform child = new SceneObject("child").Transform;
        child.Position = new Vector3(10, 0, 4);

        child.SetParent(parent);
        AssertClose(new Vector3(10, 0, 4), child.Position);
        // The offset (0, 0, 4) turned back by 90 degrees is (-4, 0, 0), and divided by the scale
        // of 2 it is (-2, 0, 0).
        AssertClose(new Vector3(-2, 0, 0), child.LocalPosition);
        AssertClose(new Vector3(0.5f), child.LocalScale);
        AssertClose(Vector3.UnitZ, child.Forward);

        parent.Position = Vector3.Zero;
        AssertClose(new Vector3(0, 0, 4), child.Position);
        child.LookAt(new Vector3(5, 0, 4));
        AssertClose(Vector3.UnitX, child.Forward);
        // Translate follows the child's own axes, where forward is now +X, and the parent's scale
        // does not count: 3 stays 3.
        child.Translate(new Vector3(0, 0, 3));
        AssertClose(new Vector3(3, 0, 4), child.Position);
        // This quarter turn takes +Z to +X and +X to -Z, so (3, 0, 4) becomes (4, 0, -3).
        child.RotateAround(Vector3.Zero, Vector3.UnitY, 90);
        AssertClose(new Vector3(4, 0, -3), child.Position);

        child.SetParent(null, keepWorldPlacement: false);
        Assert.Equal(child.LocalPosition, child.Position);
    }

    [Fact]
    public void Senseless_directions_and_rotations_change_nothing()
    {
        Transform o = new SceneObject("o").Transform;
        o.EulerAngles = new Vector3(0, 30, 0);
        o.Forward = Vector3.Zero;
        AssertClose(new Vector3(0, 30, 0), o.EulerAngles, 0.001f);
        // An all-zero quaternion is no rotation; it reads back as the identity, not as the former
        // 30 degrees.
        o.Rotation = default;
        Assert.Equal(Quaternion.Identity, o.Rotation);
        // Rounding can lift the cosine of equal directions above 1, where the arc cosine is NaN.
        // The opposite directions below have a zero cross product, which gives no axis.
        Assert.Equal(0, Vector3.Angle(new Vector3(0.1f, 0.2f, 0.3f), new Vector3(0.1f, 0.2f, 0.3f)), 0.05);
        Assert.Equal(180, Quaternion.Angle(Quaternion.Identity, Quaternion.FromToRotation(Vector3.UnitZ, -Vector3.UnitZ)), 0.01);
    }

    [Fact]
    public void Smooth_damp_arrives_and_never_overshoots()
    {
        float value = 0;
        float velocity = 0;
        for (int i = 0; i < 200; i++)
        {
            float next = Maths.SmoothDamp(value, 10, ref velocity, 0.3f, 1 / 60f);
            // The lower bound is the previous value, so a step back fails as well as a step past
            // 10.
            Assert.InRange(next, value, 10);
            value = next;
        }

        Assert.Equal(10, value, 0.01);
    }

    private static void AssertClose(Vector3 expected, Vector3 actual, float tolerance = 0.0001f) =>
        Assert.True(Vector3.Distance(expected, actual) < tolerance, $"expected {expected}, got {actual}");

    /// <summary>
    /// The quaternions q and -q are the same rotation, but this check tells them apart.
    /// </summary>
    private static void AssertClose(Vector4 expected, Vector4 actual) =>
        Assert.True(Vector4.Distance(expected, actual) < 0.00001f, $"expected {expected}, got {actual}");
}
