/*
 * Measures the processor time of whole client frames, as a multiple of the time that filling the
 * screen once takes. Run goes through the story's stations and two sizes of fight; for each,
 * Measure warms up, times frames against fills and prints a row. Compare then times the fight of
 * 200 under cheaper settings. Everything happens in one running game, so the order matters:
 * Compare works on the fight that the last Gather left.
 */
using Corelay.Gallery;
using Corelay.TestSupport;
using Engine;

namespace Corelay.Bench;

/// <summary>Whole frames of the real client at 1334 × 750, with presenting. The unit is a frame that only fills the screen once.</summary>
[Benchmark("world", "whole frames of the story and of a fight of 200 actors, beside filling the screen once with a plain texture")]
internal static class World
{
    private const int Rounds = 20, FramesPerTurn = 3;

    /// <summary>The runtime compiles a method for good after 30 calls, on a thread whose time would count.</summary>
    private const int FramesOfWarmUp = 45;

    private static readonly (string Station, string Title)[] s_story =
        [("4", "the square"), ("9", "the oil cart"), ("11", "the stones, in the rain"), ("14", "the feast")];

    public static void Run()
    {
        using var game = new PackedDemo(withWindow: true);
        var fill = new ScreenFill(game.Runtime);
        Console.WriteLine($"{game.Runtime.Device.GraphicsName}, medium quality; processor time of all threads");
        Console.WriteLine($"{"",-32}{"frame",10}{"fill",10}{"fills",8}{"goal",6}{"calls",7}{"triangles",11}");
        foreach ((string station, string title) in s_story)
        {
            game.EnterAt(station);
            Measure($"story: {title}", goal: 4);
        }

        var fight = new CrowdedFight(game);
        fight.Gather(50, inView: 50);
        Measure("fight of 50", goal: 4.5);
        fight.Gather(200, inView: 200);
        double fills = Measure("fight of 200", goal: 6);
        foreach (ushort width in (ushort[])[1000, 667])
            Compare($"rendered {width} wide", () => Managers.Quality.SetResolutionWidth(width));
        Compare("at low quality", () => Managers.Quality.level = QualityLevels.Low);
        Comparison.PrintRatio(1 / fills);

        // Beside the same fight at medium quality, not beside the fill.
        void Compare(string setting, Action choose)
        {
            // Both sides share one game, so each turn has to choose its settings anew. The second
            // side sets both the level and the width, since the first may have changed either.
            Paired times = Paired.Measure(Rounds / 2, () => FramesAfter(choose), () => FramesAfter(() =>
            {
                Managers.Quality.level = QualityLevels.Medium;
                Managers.Quality.SetResolutionWidth(0);
            }));
            // A Ratio of 1.25 gives 1 - 0.8 and prints as 20 %.
            Console.WriteLine($"  {setting,-30}{times.Ours,7:0.0} ms, which saves {100 * (1 - (1 / times.Ratio)):0} %");
        }

        // The first frame after the change is drawn but not counted, so that the cost of switching
        // stays out of the two that are.
        double FramesAfter(Action change)
        {
            change();
            ProcessorTime.OfFrames(game, 1);
            return ProcessorTime.OfFrames(game, 2);
        }

        // Returns the frame's cost in fills: a Ratio of 0.25 gives 4. The goal is only printed
        // beside it, not enforced.
        double Measure(string work, double goal)
        {
            ProcessorTime.OfFrames(game, FramesOfWarmUp);
            Paired times = Paired.Measure(Rounds, () => ProcessorTime.OfFrames(game, FramesPerTurn),
                () => ProcessorTime.Of(fill.Draw, FramesPerTurn));
            // Comes after the timing, so that taking a picture can't slow the measured frames.
            FrameCounters counted = SaveScreenshot(game, work);
            Console.WriteLine($"{work,-32}{times.Ours,7:0.0} ms{times.Theirs,7:0.0} ms{1 / times.Ratio,8:0.00}{goal,6}"
                + $"{counted.Calls,7}{counted.Triangles,11}");
            return 1 / times.Ratio;
        }
    }

    /// <summary>Gives the counters of a frame that no fill has gone before.</summary>
    private static FrameCounters SaveScreenshot(PackedDemo game, string name)
    {
        // Pictures are taken only if the variable names a folder. The colon is dropped from the
        // file name: "story: the feast" becomes "story the feast.png".
        if (Environment.GetEnvironmentVariable("CORELAY_PICTURES") is { } folder)
            Camera.Main!.StartRoutine(Photographer.TakeScreenshot(Path.Combine(folder, $"{name.Replace(":", "")}.png")));
        // Drawn with or without a picture, because the counters are read from these frames.
        ProcessorTime.OfFrames(game, 2);
        return game.Runtime.Drawing.Counters;
    }

    /// <summary>One triangle with one small texture over the whole window, presented.</summary>
    private sealed class ScreenFill(Runtime runtime)
    {
        private readonly Material _material = new(Shader.Find("Engine/ScreenCopy")!);
        private readonly Texture _texture = Figure.Clothes(Painter.Red, Painter.NightBlue, Painter.Moss);

        public void Draw()
        {
            Gpu gpu = runtime.Drawing.Gpu!;
            gpu.DrawInto(null, runtime.ScreenWidth, runtime.ScreenHeight);
            gpu.DrawScreen(_material, _texture, runtime.Drawing.Globals);
            // Presenting belongs to the unit, since the client's frames are timed with it too.
            runtime.Window!.Present();
        }
    }
}
