using System.Diagnostics;
using System.Globalization;

namespace Corelay.Bench;

/// <summary>Marks a benchmark: <c>./bench NAME</c> calls the static method Run of this class.</summary>
[AttributeUsage(AttributeTargets.Class)]
internal sealed class BenchmarkAttribute(string name, string purpose) : Attribute
{
    public string Name { get; } = name;

    public string Purpose { get; } = purpose;
}

/// <summary>
/// Measures pairs of equal work, ours and what people would use instead, side by side in one run. The two take turns, and the best
/// round of each counts, so that a busy machine disturbs both alike.
/// </summary>
internal sealed class Comparison(string ours, string theirs)
{
    private const int Rounds = 200;
    private const double SecondsOfWarmUp = 0.3;

    private double _smallest = double.PositiveInfinity;
    private bool _hasTitle;

    /// <summary>Compares one kind of work. Both calls do it <paramref name="times"/> times.</summary>
    public void Add(string work, int times, Action ourCall, Action theirCall)
    {
        WarmUp(ourCall);
        WarmUp(theirCall);
        Result our = Result.Worst;
        Result their = Result.Worst;
        for (int round = 0; round < Rounds; round++)
        {
            our = our.BetterOf(Measure(ourCall, times));
            their = their.BetterOf(Measure(theirCall, times));
        }
        double ratio = their.Nanoseconds / our.Nanoseconds;
        _smallest = Math.Min(_smallest, ratio);
        Print(work, our, their, ratio);
    }

    /// <summary>Ends with the smallest ratio of all.</summary>
    public void Finish() => PrintRatio(_smallest);

    /// <summary>The last line of every benchmark: the other side's time divided by ours.</summary>
    public static void PrintRatio(double ratio) => Console.WriteLine(ratio < 1 ? $"ratio {ratio:F3}" : $"ratio {ratio:F2}");

    private void Print(string work, Result our, Result their, double ratio)
    {
        if (!_hasTitle) Console.WriteLine($"{"",-34}{ours,18}{theirs,22}{"ratio",10}");
        _hasTitle = true;
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{work,-34}{our,18}{their,22}{ratio,10:F2}"));
    }

    private static void WarmUp(Action call)
    {
        Stopwatch watch = Stopwatch.StartNew();
        while (watch.Elapsed.TotalSeconds < SecondsOfWarmUp) call();
    }

    private static Result Measure(Action call, int times)
    {
        long allocated = GC.GetAllocatedBytesForCurrentThread();
        long start = Stopwatch.GetTimestamp();
        call();
        double nanoseconds = Stopwatch.GetElapsedTime(start).TotalNanoseconds;
        return new Result(nanoseconds / times, (GC.GetAllocatedBytesForCurrentThread() - allocated) / (double)times);
    }

    private readonly record struct Result(double Nanoseconds, double Bytes)
    {
        public static Result Worst => new(double.PositiveInfinity, double.PositiveInfinity);

        public Result BetterOf(Result other) => new(Math.Min(Nanoseconds, other.Nanoseconds), Math.Min(Bytes, other.Bytes));

        public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{Nanoseconds:F0} ns {Bytes:F0} B");
    }
}
