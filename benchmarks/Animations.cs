/*
 * Sets the cost of a whole engine frame with 300 animated figures against a plain loop over as
 * many matrix products. One figure is built with its clip and copied, and each copy starts at
 * another point of the walk. The loop gets the same tree of bones as flat arrays, so both sides
 * handle 9,000 bones a pass and the result can be given for each bone.
 */
using System.Numerics;
using Engine;

namespace Corelay.Bench;

/// <summary>A frame with 300 walking figures of 30 bones, without drawing: sampled clips, written transforms, finished matrices.</summary>
[Benchmark("animation", "300 animated figures of 30 bones, beside a plain loop over as many matrix products")]
internal static class Animations
{
    private const int Figures = 300;
    private const int Bones = 30;
    private const int BonesOfLimb = 6;
    private const int Repeats = 20;

    /// <summary>The hip carries four limbs and a spine.</summary>
    private static int Parent(int bone) => bone == 0 ? -1 : bone % BonesOfLimb == 0 ? 0 : bone - 1;

    public static void Run()
    {
        using var runtime = new Runtime(new RuntimeOptions { ManualStep = 1 / 60f });
        SceneObject figure = MakeFigure();
        for (int i = 0; i < Figures; i++)
        {
            Animation animation = SceneObject.Copy(figure).GetComponent<Animation>()!;
            // Spreads the figures over the whole clip: figure 150 starts at 0.5.
            animation["walk"]!.NormalizedTime = i / (float)Figures;
            animation.Play("walk");
        }

        Matrix4x4[] local = [.. Enumerable.Range(0, Figures * Bones).Select(i => Matrix4x4.CreateRotationX(i))];
        var world = new Matrix4x4[local.Length];
        // Moves the parent's number into the figure's own block of 30: entry 36 is bone 6 of
        // figure 1, so its parent is 36 - 6 + 0 = 30. Hips get 0.
        int[] parents =
            [.. Enumerable.Range(0, local.Length).Select(i => Parent(i % Bones) is >= 0 and var parent ? i - (i % Bones) + parent : 0)];

        var comparison = new Comparison("a whole frame", "products alone");
        // 20 passes over 9,000 bones make 180,000 units of work in each call.
        comparison.Add("each bone", Repeats * local.Length, () => Repeat(runtime.Frame),
            () => Repeat(() => Multiply(local, parents, world)));
        comparison.Finish();
    }

    private static void Multiply(Matrix4x4[] local, int[] parents, Matrix4x4[] world)
    {
        // Parents stand before their children, so a child finds its parent's product of this pass.
        for (int i = 0; i < local.Length; i++)
            world[i] = local[i] * world[parents[i]];
    }

    private static void Repeat(Action one)
    {
        for (int i = 0; i < Repeats; i++)
            one();
    }

    private static SceneObject MakeFigure()
    {
        var figure = new SceneObject("figure");
        var walk = new ClipBuilder("walk");
        var bones = new Transform[Bones];
        var paths = new string[Bones];
        float[] times = [.. Enumerable.Range(0, 31).Select(i => i / 30f)];
        // Parent gives a smaller number than the bone's own, so the parent's transform and path
        // exist already. Bone 7 gets "bone 0/bone 6/bone 7".
        for (int i = 0; i < Bones; i++)
        {
            int parent = Parent(i);
            bones[i] = new SceneObject($"bone {i}").Transform;
            bones[i].SetParent(parent < 0 ? figure.Transform : bones[parent]);
            paths[i] = parent < 0 ? $"bone {i}" : $"{paths[parent]}/bone {i}";
            walk.AddPosition(paths[i], [0], [new Vector3(0, 0.2f, 0)]);
            // The 31 keys cover one full turn of the sine, so the last pose meets the first when
            // the clip loops. Adding i shifts each bone's swing.
            walk.AddRotation(paths[i], times, times.Select(t => Quaternion.Euler(20 * MathF.Sin((t * MathF.Tau) + i), 0, 0)));
            walk.AddScale(paths[i], [0], [Vector3.One]);
        }

        AnimationClip clip = walk.Build(length: 1);
        clip.End = ClipEnd.Loop;
        figure.AddComponent<Animation>().AddClip(clip, clip.Name);
        return figure;
    }
}
