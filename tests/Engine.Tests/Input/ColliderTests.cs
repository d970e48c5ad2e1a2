/*
 * Casts rays at box and mesh colliders and checks what they hit, how far away and in which order,
 * then sends touches through the input queue to see which colliders count a click. The expected
 * distances follow from where the tests place the objects.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class ColliderTests : RuntimeTest
{
    /// <summary>
    /// The direction has length 2 on purpose: distances must come out in world units all the same.
    /// </summary>
    private static readonly Ray s_ahead = new(new Vector3(0, 0, -10), new Vector3(0, 0, 2));

    [Fact]
    public void A_ray_finds_the_nearest_active_box_on_its_layers()
    {
        SceneObject near = Box("near", 0);
        SceneObject far = Box("far", 5);
        far.Transform.LocalScale = new Vector3(2);
        far.Layer = 3;
        var hits = new List<RayHit>();

        Rays.CastAll(s_ahead, hits);
        // The near box's front is at z = -0.5, 9.5 from the start. The far one is scaled to 2
        // around z = 5, so its front is at 4 and the distance 14.
        Assert.Equal([(near, 9.5f), (far, 14)], hits.Select(h => (h.Object, h.Distance)));
        Assert.Equal(new Vector3(0, 0, 4), hits[1].Point);
        Assert.True(Rays.Cast(s_ahead, out RayHit hit, layerMask: 1u << 3));
        Assert.Equal(far, hit.Object);
        near.SetActive(false);
        Assert.True(Rays.Cast(s_ahead, out hit));
        Assert.Equal(far, hit.Object);
        far.GetComponent<BoxCollider>()!.Enabled = false;
        Assert.False(Rays.Cast(s_ahead, out _));
        near.SetActive(true);
        // The box is 9.5 away, just beyond the limit. The next ray passes at y = 2, above its top
        // at 0.5.
        Assert.False(Rays.Cast(s_ahead, out _, maxDistance: 9));
        Assert.False(Rays.Cast(new Ray(new Vector3(0, 2, -10), Vector3.UnitZ), out _));
    }

    [Fact]
    public void A_mesh_tells_the_texture_coordinate_of_the_hit()
    {
        var mesh = new Mesh
        {
            Positions = [new(0, 0, 0), new(0, 0, 4), new(4, 0, 4), new(4, 0, 0)],
            TextureCoordinates = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)],
            SubMeshes = [[0, 1, 2, 0, 2, 3]],
        };
        mesh.RecalculateBounds();
        var ground = new SceneObject("ground");
        ground.Transform.Position = new Vector3(10, 1, 0);
        ground.AddComponent<MeshCollider>().Mesh = mesh;

        Assert.True(Rays.Cast(new Ray(new Vector3(13, 5, 1), -Vector3.UnitY), out RayHit hit));
        // Relative to the ground the ray lands at (3, 0, 1), and on a side of 4 that is 0.75 and
        // 0.25.
        Assert.Equal((4, new Vector2(0.75f, 0.25f)), (hit.Distance, hit.TextureCoordinate));
        // The cast before has already done any work that is needed only once, so this one must
        // allocate nothing.
        long before = GC.GetAllocatedBytesForCurrentThread();
        Rays.Cast(new Ray(new Vector3(13, 5, 1), -Vector3.UnitY), out _);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void A_click_begins_and_ends_on_the_same_collider()
    {
        Camera camera = new SceneObject("camera").AddComponent<Camera>();
        camera.Transform.Position = new Vector3(0, 0, -10);
        SceneObject left = Box("left", 0);
        left.Transform.Position = new Vector3(-3, 0, 0);
        SceneObject right = Box("right", 0);
        right.Transform.Position = new Vector3(3, 0, 0);
        Clicks leftClicks = left.AddComponent<Clicks>();
        Clicks second = left.AddComponent<Clicks>();
        Clicks rightClicks = right.AddComponent<Clicks>();

        Tap(camera, left, left);
        Tap(camera, left, right);
        // Only the first tap counts, and for both components on the left box; the second ended on
        // another collider.
        Assert.Equal((1, 1, 0), (leftClicks.Count, second.Count, rightClicks.Count));
        // The boxes are not on layer 5, so this camera no longer finds them and the count stays.
        camera.LayerMask = 1u << 5;
        Tap(camera, left, left);
        Assert.Equal(1, leftClicks.Count);
    }

    /// <summary>
    /// The frame between the two events lets the press be handled at its own place before the
    /// finger is lifted elsewhere.
    /// </summary>
    private void Tap(Camera camera, SceneObject from, SceneObject to)
    {
        Vector3 start = camera.WorldToScreen(from.Transform.Position);
        Vector3 end = camera.WorldToScreen(to.Transform.Position);
        Runtime.Input.Queue.Touch(1, TouchPhase.Began, new Vector2(start.X, start.Y));
        Frames(1);
        Runtime.Input.Queue.Touch(1, TouchPhase.Ended, new Vector2(end.X, end.Y));
        Frames(2);
    }

    private static SceneObject Box(string name, float z)
    {
        var box = new SceneObject(name);
        box.Transform.Position = new Vector3(0, 0, z);
        box.AddComponent<BoxCollider>();
        return box;
    }

    private sealed class Clicks : Component, IColliderClick
    {
        public int Count { get; private set; }

        public bool IsCovered(Vector2 screen) => false;

        public void OnColliderClick(Vector2 screen) => Count++;
    }
}
