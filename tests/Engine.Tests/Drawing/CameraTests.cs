/*
 * Checks that a camera converts points between world, viewport and screen consistently, and which
 * camera counts as the main one. Each test has a runtime of its own, in which it makes its cameras
 * as components of new objects.
 */
using System.Numerics;

namespace Engine.Tests.Drawing;

[Collection("Runtime")]
public sealed class CameraTests : IDisposable
{
    private readonly Runtime _runtime = new(new RuntimeOptions { ManualStep = 0.02f });

    public void Dispose() => _runtime.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Screen_points_lead_to_the_world_and_back(bool orthographic)
    {
        var camera = new SceneObject("eye").AddComponent<Camera>();
        camera.Orthographic = orthographic;
        camera.Transform.Position = new Vector3(3, 2, -4);
        camera.Transform.EulerAngles = new Vector3(20, 130, 0);
        camera.Transform.LocalScale = new Vector3(2);
        // The third number is the depth at which ScreenToWorld places the point; a pixel alone
        // gives only a ray.
        var screen = new Vector3(300, 500, 7);

        Vector3 world = camera.ScreenToWorld(screen);
        Ray ray = camera.ScreenToRay(new Vector2(300, 500));

        Assert.True(Vector3.Distance(screen, camera.WorldToScreen(world)) < 0.01f);
        // The cross product vanishes when the point lies on the line of the ray.
        Assert.True(Vector3.Cross(world - ray.Origin, ray.Direction).Length() < 0.001f);
    }

    [Fact]
    public void The_upper_right_of_the_view_is_the_upper_right_of_the_screen()
    {
        var camera = new SceneObject("eye").AddComponent<Camera>();

        Vector3 seen = camera.WorldToViewport(new Vector3(1, 0.5f, 4));

        Assert.True(seen.X > 0.5f && seen.Y > 0.5f);
        Assert.Equal(4, seen.Z, 4);
        Assert.True(camera.WorldToScreen(new Vector3(0, 0, -4)).Z < 0);
        // M22 is 1 / tan(half the upright angle), so this works out the full angle in degrees.
        Assert.Equal(60, MathF.Atan(1 / camera.Projection.M22) * 360 / MathF.PI, 3);
    }

    [Fact]
    public void The_main_camera_is_the_oldest_active_one_of_that_name()
    {
        Assert.Null(Camera.Main);
        var first = new SceneObject("Main Camera").AddComponent<Camera>();
        var second = new SceneObject("Main Camera").AddComponent<Camera>();
        Assert.Same(first, Camera.Main);

        // Inactive cameras are passed over; once the first is back, creation order decides again.
        first.SceneObject.SetActive(false);
        Assert.Same(second, Camera.Main);

        first.SceneObject.SetActive(true);
        Assert.Same(first, Camera.Main);
    }
}
