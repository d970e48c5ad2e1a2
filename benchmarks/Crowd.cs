/*
 * Compares the frame rate of 200 animated figures in this engine with the same figures in
 * Raylib-cs, skinned on the processor or by a shader. The program starts itself again for each
 * measurement: an environment variable tells the child which part to run, and the child answers
 * with one marked line on its output. The parent takes each part's best of three rounds and prints
 * our rate divided by that of the faster Raylib set-up. The figures' places, the poses and the
 * frame counter are public members that don't depend on the engine's runtime.
 */
using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using Corelay.Gallery;
using Engine;

namespace Corelay.Bench;

/// <summary>200 walking villagers of about 1,000 triangles, 30 bones and one texture, one light, at 1280 × 720.</summary>
[Benchmark("crowd", "200 animated figures, beside the same models through Raylib-cs, in the faster of its set-ups")]
internal static class Crowd
{
    public const int Count = 200;
    public const int Width = 1280;
    public const int Height = 720;
    public const int PosesOfWalk = 60;
    private const int Rounds = 3;
    private const double Seconds = 2.5;
    private const string Part = "CORELAY_CROWD_PART";

    public static readonly Vector3 Eye = new(0, 9, -17);
    public static readonly Vector3 Middle = new(0, 0, 3);
    /// <summary>
    /// Points from the scene up to the sun; the light gets the opposite direction.
    /// </summary>
    private static readonly Vector3 s_sun = Vector3.Normalize(new Vector3(-0.6f, 0.6f, -0.5f));

    public static void Run()
    {
        Mesh mesh = Figure.BuildMesh();
        // Only a child has the variable. It must return before the rounds below, or it would start
        // children of its own.
        if (Environment.GetEnvironmentVariable(Part) is { } part)
        {
            double rate = part switch
            {
                "engine" => Ours(mesh),
                "processor" => RaylibCrowd.Measure(mesh, skinOnGpu: false),
                _ => RaylibCrowd.Measure(mesh, skinOnGpu: true),
            };
            // The mark lets the parent find this line among whatever else is printed, and the
            // invariant culture keeps the decimal point the same on both ends.
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{Part} {rate}"));
            return;
        }

        Console.WriteLine($"{Count} figures of {mesh.SubMeshes[0].Length / 3} triangles, "
            + $"{mesh.Positions.Length} vertices and {mesh.BindPoses.Length} bones");
        (double Processor, double Shader, double Ours)[] rounds =
            [.. Enumerable.Range(0, Rounds).Select(_ => (RateOf("processor"), RateOf("shader"), RateOf("engine")))];
        double processor = rounds.Max(r => r.Processor), shader = rounds.Max(r => r.Shader), ours = rounds.Max(r => r.Ours);
        Console.WriteLine($"this engine                                  {ours,6:0.0} frames/s");
        Console.WriteLine($"Raylib-cs, skinned by UpdateModelAnimation   {processor,6:0.0} frames/s");
        Console.WriteLine($"Raylib-cs, skinned by a shader               {shader,6:0.0} frames/s");
        // Above 1, this engine is faster than both set-ups.
        Comparison.PrintRatio(ours / Math.Max(processor, shader));
    }

    /// <summary>
    /// Each runs in a process of its own, as it would for its users: each library wants the window and OpenGL for itself.
    /// </summary>
    private static double RateOf(string part)
    {
        // Runs the same executable with the benchmark's name as its argument.
        var start = new ProcessStartInfo(Environment.ProcessPath!, "crowd")
        {
            RedirectStandardOutput = true, Environment = { [Part] = part }
        };
        if (part != "engine")
        {
            // What the engine does for itself: the C library keeps the memory that a software driver takes for every frame.
            start.Environment["MALLOC_TRIM_THRESHOLD_"] = start.Environment["MALLOC_MMAP_THRESHOLD_"] = "536870912";
        }

        using Process process = Process.Start(start)!;
        // Returns when the child closes its output, so the parts never run side by side.
        string answer = process.StandardOutput.ReadToEnd();
        string? line = answer.Split('\n').FirstOrDefault(line => line.StartsWith(Part, StringComparison.Ordinal));
        // A child that fails before its answer leaves no marked line, and its whole output goes
        // into the exception. The space after the mark may stay, as parsing allows it.
        return line is null ? throw new InvalidOperationException($"The part \"{part}\" failed: {answer}")
            : double.Parse(line.AsSpan(Part.Length), CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// Ten rows of 20, centred on X. Figure 0 stands at (-9.975, 0, -4.5) and figure 199 at (9.975,
    /// 0, 9). The row comes from a whole-number division.
    /// </summary>
    public static Vector3 Place(int i) => new(((i % 20) - 9.5f) * 1.05f, 0, ((i / 20) - 3) * 1.5f);

    private static double Ours(Mesh mesh)
    {
        SDL.SDL3.SDL_SetHint(SDL.SDL3.SDL_HINT_AUDIO_DRIVER, "dummy"u8);
        using var runtime = new Runtime(new RuntimeOptions { Window = true, Title = "crowd", Width = Width, Height = Height });
        // So high that the limit doesn't hold the frames back.
        runtime.Clock.TargetFrameRate = 10000;
        var camera = new SceneObject("Main Camera").AddComponent<Camera>();
        (camera.Clear, camera.ClearColor, camera.FieldOfView) = (CameraClear.Color, Color.FromRgb(0xD9E2E7), 50);
        camera.Transform.Position = Eye;
        camera.Transform.LookAt(Middle);
        new SceneObject("Sun").AddComponent<Light>().Transform.Forward = -s_sun;

        var clothes =
            new Material(Shader.Find("Kaldrun/Character")!) { MainTexture = Figure.Clothes(Painter.Red, Painter.NightBlue, Painter.Moss) };
        AnimationClip walk = Walk();
        for (int i = 0; i < Count; i++)
        {
            Animation animation = Figure.Place(mesh, clothes, Place(i), 180).Root.AddComponent<Animation>();
            animation.AddClip(walk, walk.Name);
            // Neighbours are 7 of 60 poses apart: figure 10 starts at 70 % 60 = 10, a sixth of the
            // walk. As 7 and 60 share no factor, all 60 starts occur.
            animation[walk.Name]!.NormalizedTime = i * 7 % PosesOfWalk / (float)PosesOfWalk;
            animation.Play(walk.Name);
        }

        double rate = Rate(runtime.Frame);
        // After the measurement, so that saving the picture doesn't count.
        SaveScreenshot(runtime, camera);
        return rate;
    }

    /// <summary>
    /// Figure.Walk's angle is in degrees and is turned into radians here.
    /// </summary>
    public static Quaternion BoneRotation(int bone, int pose) =>
        Quaternion.CreateFromAxisAngle(Vector3.UnitX, Figure.Walk(bone, pose / (float)PosesOfWalk) * MathF.PI / 180);

    private static AnimationClip Walk()
    {
        var walk = new ClipBuilder("walk");
        int[] poses = [.. Enumerable.Range(0, PosesOfWalk + 1)];
        var paths = new string[Figure.Bones.Length];
        for (int bone = 0; bone < paths.Length; bone++)
        {
            (string name, int parent, Vector3 place) = Figure.Bones[bone];
            // Reads the parent's path, so Figure.Bones must list parents before their children.
            paths[bone] = parent < 0 ? name : $"{paths[parent]}/{name}";
            // The places are measured from the figure's origin, but a clip moves a bone relative
            // to its parent, so the parent's place is taken off. Only the root keeps its own.
            walk.AddPosition(paths[bone], [0], [parent < 0 ? place : place - Figure.Bones[parent].Place]);
            walk.AddRotation(
                paths[bone], [.. poses.Select(pose => pose / (float)PosesOfWalk)], [.. poses.Select(pose => BoneRotation(bone, pose))]);
            walk.AddScale(paths[bone], [0], [Vector3.One]);
        }

        AnimationClip clip = walk.Build(length: 1);
        clip.End = ClipEnd.Loop;
        return clip;
    }

    private static void SaveScreenshot(Runtime runtime, Camera camera)
    {
        if (Environment.GetEnvironmentVariable("CORELAY_PICTURES") is not { } folder)
            return;
        camera.StartRoutine(Photographer.TakeScreenshot(Path.Combine(folder, "crowd-ours.png")));
        // The routine needs one more frame to take the picture.
        runtime.Frame();
    }

    /// <summary>Frames a second in the best stretch of ten frames: a busy machine disturbs the others.</summary>
    public static double Rate(Action frame)
    {
        // Ten frames go uncounted first.
        for (int i = 0; i < 10; i++)
            frame();
        double best = double.PositiveInfinity;
        var whole = Stopwatch.StartNew();
        // The time is checked only between stretches, so the last one runs to its end.
        while (whole.Elapsed.TotalSeconds < Seconds)
        {
            long start = Stopwatch.GetTimestamp();
            for (int i = 0; i < 10; i++)
                frame();
            best = Math.Min(best, Stopwatch.GetElapsedTime(start).TotalSeconds / 10);
        }

        // Ten frames in 0.05 s are 0.005 s each, which gives 200 a second.
        return 1 / best;
    }
}
