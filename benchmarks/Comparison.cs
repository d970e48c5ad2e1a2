using System.Diagnostics;

namespace Corelay.Bench;

/// <summary>Marks a benchmark: <c>./bench NAME</c> calls the static method Run of this class.</summary>
[AttributeUsage(AttributeTargets.Class)]
internal sealed class BenchmarkAttribute(string name, string purpose) : Attribute
{
    public string Name { get; } = name;

    public string Purpose { get; } = purpose;
}

/// <summary>Measures pairs of equal work, ours and what people would use instead, and prints a line for each.</summary>
internal sealed class Comparison(string ours, string theirs)
{
    private const int LeastRounds = 7, MaxRounds = 200;
    private const double SecondsOfWarmUp = 0.5, SecondsOfRounds = 4;

    private double _smallest = double.PositiveInfinity;
    private bool _hasTitle;

    /// <summary>The last line of every benchmark: the other side's time divided by ours.</summary>
    public static void PrintRatio(double ratio) => Console.WriteLine(ratio < 1 ? $"ratio {ratio:F3}" : $"ratio {ratio:F2}");

    /// <summary>Compares one kind of work. Both calls do it <paramref name="times"/> times.</summary>
    public void Add(string work, int times, Action ourCall, Action theirCall)
    {
        int rounds = Math.Clamp((int)(SecondsOfRounds / (WarmUp(ourCall) + WarmUp(theirCall))), LeastRounds, MaxRounds);
        Paired time = Paired.Measure(rounds, () => ProcessorTime.Of(ourCall), () => ProcessorTime.Of(theirCall));
        _smallest = Math.Min(_smallest, time.Ratio);
        if (!_hasTitle)
            Console.WriteLine($"{"",-34}{ours,18}{theirs,24}{"ratio",10}");
        _hasTitle = true;
        Console.WriteLine($"{work,-34}{Cost(time.Ours, ourCall),18}{Cost(time.Theirs, theirCall),24}{time.Ratio,10:F2}");

        string Cost(double milliseconds, Action call) => $"{milliseconds * 1e6 / times:F0} ns {Garbage(call) / (double)times:F0} B";
    }

    /// <summary>Ends with the smallest ratio of all.</summary>
    public void Finish() => PrintRatio(_smallest);

    /// <summary>Gives the seconds of one call.</summary>
    private static double WarmUp(Action call)
    {
        var watch = Stopwatch.StartNew();
        int calls = 0;
        for (; watch.Elapsed.TotalSeconds < SecondsOfWarmUp; calls++)
            call();
        return watch.Elapsed.TotalSeconds / calls;
    }

    private static long Garbage(Action call)
    {
        long before = GC.GetAllocatedBytesForCurrentThread();
        call();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }
}
