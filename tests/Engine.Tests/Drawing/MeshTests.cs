/*
 * Checks skinning on the processor side: baking a pose, bounds that follow bones, and merging
 * meshes. Figure supplies a triangle that hangs wholly on one bone, so expected positions can be
 * worked out by hand from the bone's placement. The tests run under a runtime that lives as long
 * as the test instance.
 */
using System.Numerics;

namespace Engine.Tests.Drawing;

[Collection("Runtime")]
public sealed class MeshTests : IDisposable
{
    private readonly Runtime _runtime = new(new RuntimeOptions { ManualStep = 0.02f });

    public void Dispose() => _runtime.Dispose();

    [Fact]
    public void A_baked_pose_with_the_world_scale_looks_like_the_figure()
    {
        var bone = new SceneObject("bone").Transform;
        SkinnedRenderer figure = Figure(bone);
        figure.Transform.LocalScale = new Vector3(2);
        figure.Transform.Position = new Vector3(5, 0, 0);
        bone.Position = new Vector3(7, 1, 0);
        bone.EulerAngles = new Vector3(0, 0, 90);
        _runtime.Frame();

        var baked = new Mesh();
        figure.Bake(baked);

        // The bone turns (0, 1, 0) into (-1, 0, 0) and moves it by (7, 1, 0) to (6, 1, 0). The
        // bake must take out the figure's own shift and scale, as LocalToWorld puts them back
        // here.
        Vector3 seen = Vector3.Transform(baked.Positions[1], figure.Transform.LocalToWorld);
        Assert.True(Vector3.Distance(new Vector3(6, 1, 0), seen) < 1e-4f);
        Assert.True(Vector3.Distance(Vector3.UnitY, baked.Normals[1]) < 1e-4f);
    }

    [Fact]
    public void The_bounds_of_a_figure_follow_its_bones()
    {
        var bone = new SceneObject("bone").Transform;
        SkinnedRenderer figure = Figure(bone);
        // Only the bone moves and no frame runs, so the bounds must come from the bone's present
        // place. The tolerance of 1 covers the half unit by which the triangle's centre lies off
        // the bone in X.
        bone.Position = new Vector3(0, 0, 500);

        Assert.True(Vector3.Distance(new Vector3(0, 0.5f, 500), figure.Bounds.Center) < 1);
    }

    [Fact]
    public void Merged_meshes_keep_their_vertices_and_count_their_bones_on()
    {
        var bone = new SceneObject("bone").Transform;
        Mesh one = Figure(bone).Mesh!, plain = new() { Positions = [default, Vector3.UnitX, Vector3.UnitY], SubMeshes = [[2, 1, 0]] };

        Mesh merged = Mesh.Merge([one, plain, one]);

        // Indices move on by the vertices before them: [2, 1, 0] becomes [5, 4, 3] after three
        // vertices and keeps its winding. The plain mesh adds no bone, so the last mesh's bone 0
        // becomes 1.
        Assert.Equal([0, 1, 2, 5, 4, 3, 6, 7, 8], merged.SubMeshes[0]);
        Assert.Equal(2, merged.BindPoses.Length);
        Assert.Equal(1, merged.BoneWeights[^1].Bone0);
        Assert.Equal(one.Positions[1], merged.Positions[7]);
    }

    private static SkinnedRenderer Figure(Transform bone)
    {
        var figure = new SceneObject("figure").AddComponent<SkinnedRenderer>();
        var weight = new BoneWeight(0, 0, 0, 0, Vector4.UnitX);
        figure.Mesh = new Mesh
        {
            Positions = [Vector3.Zero, Vector3.UnitY, Vector3.UnitX],
            Normals = [Vector3.UnitX, Vector3.UnitX, Vector3.UnitX],
            BoneWeights = [weight, weight, weight],
            BindPoses = [Matrix4x4.Identity],
            SubMeshes = [[0, 1, 2]],
        };
        figure.Bones = [bone];
        return figure;
    }
}
