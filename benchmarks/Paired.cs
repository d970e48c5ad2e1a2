using System.Runtime.InteropServices;
using Corelay.TestSupport;

namespace Corelay.Bench;

/// <summary>
/// Two sides that took turns in one process: the median time of each, and the median of the rounds' ratios, theirs to ours. What else
/// the machine does disturbs both turns of a round alike.
/// </summary>
internal readonly record struct Paired(double Ours, double Theirs, double Ratio)
{
    /// <summary>Each call does a turn's work and gives its time. A first round doesn't count.</summary>
    public static Paired Measure(int rounds, Func<double> ours, Func<double> theirs)
    {
        (double Ours, double Theirs)[] times = [.. Enumerable.Range(0, rounds + 1).Select(_ => (ours(), theirs()))];
        times = times[1..];
        return new Paired(
            Median(times.Select(t => t.Ours)), Median(times.Select(t => t.Theirs)), Median(times.Select(t => t.Theirs / t.Ours)));
    }

    public static double Median(IEnumerable<double> values)
    {
        double[] sorted = [.. values.Order()];
        return (sorted[(sorted.Length - 1) / 2] + sorted[sorted.Length / 2]) / 2;
    }
}

/// <summary>Milliseconds that all threads of this process have worked. Waiting for a core doesn't count.</summary>
internal static class ProcessorTime
{
    private const int ThreadClock = 3;

    public static double Now => Environment.CpuUsage.TotalTime.TotalMilliseconds;

    /// <summary>Of the calling thread alone; the wall clock where the system doesn't tell.</summary>
    public static double OfThisThread => OperatingSystem.IsLinux() && ReadClock(ThreadClock, out ClockTime time) == 0
        ? (time.Seconds * 1e3) + (time.Nanoseconds / 1e6)
        : Engine.Clock.WallMilliseconds;

    /// <summary>The mean of so many calls.</summary>
    public static double Of(Action work, int times = 1)
    {
        double start = Now;
        for (int i = 0; i < times; i++)
            work();
        return (Now - start) / times;
    }

    /// <summary>The mean of so many frames, without the server's turns between them.</summary>
    public static double OfFrames(PackedDemo game, int frames)
    {
        double sum = 0;
        for (int i = 0; i < frames; i++)
        {
            game.Serve();
            double start = Now;
            game.Frame();
            sum += Now - start;
        }
        return sum / frames;
    }

    [DllImport("libc", EntryPoint = "clock_gettime")]
    [DefaultDllImportSearchPaths(DllImportSearchPath.SafeDirectories)]
    private static extern int ReadClock(int clock, out ClockTime time);

    private readonly record struct ClockTime(long Seconds, long Nanoseconds);
}
