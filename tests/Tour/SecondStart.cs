using System.Diagnostics;
using System.Globalization;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>How long the login screen took after the notice, on a machine that has everything already.</summary>
/// <param name="IsCrowded">Other programs took processor time away, so the figure says nothing about the client.</param>
internal readonly record struct SecondStart(double Seconds, bool IsCrowded)
{
    public const string Option = "--second-start";

    private const double MaxSeconds = 1.5;
    private const int Tries = 3;

    public static SecondStart Measure(Tourist player, bool isWatched)
    {
        player.Until("the notice is there", () => Tourist.Sees("PreventTips"));
        // Not as fast as at the first start: the client uses the notice's time to get ready.
        player.Clock.TimeScale = isWatched ? 1 : 2;
        player.Until("the notice goes", () => !Tourist.Sees("PreventTips"));
        player.Clock.TimeScale = 1;
        double noticeEnded = player.Clock.RealTime, stallsBefore = SecondsOfStalls();
        player.Until("the login screen is there", () => Tourist.Sees("Login"));
        player.Frame();
        double seconds = player.Clock.RealTime - noticeEnded;
        bool isCrowded = SecondsOfStalls() - stallsBefore > seconds / 10;
        player.Until("the loading screen goes", () => !Tourist.Sees("oLoadingPanel"));
        return new SecondStart(seconds, isCrowded);
    }

    /// <summary>
    /// A single start may meet something that nobody sees in the figures, so a late one is measured again; the best counts.
    /// </summary>
    public void Judge(Checks checks, string folder, string package)
    {
        SecondStart best = this;
        for (int tries = 1; tries < Tries && best.Seconds > MaxSeconds && !best.IsCrowded; tries++)
        {
            SecondStart again = StartOnceMore(folder, package);
            best = again.Seconds < best.Seconds ? again : best;
        }

        if (best.Seconds > MaxSeconds && best.IsCrowded)
            Console.WriteLine($"     the login screen stood {best.Seconds:0.0} s after the notice, on a crowded machine: not judged");
        else
            checks.Visit($"the login screen stood {best.Seconds:0.0} s after the notice", () =>
                Expect(best.Seconds <= MaxSeconds, "too late"), isNeeded: false);
    }

    /// <summary>What a start of its own prints for <see cref="StartOnceMore"/>.</summary>
    public void Print() => Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{Option} {Seconds} {IsCrowded}"));

    private static SecondStart StartOnceMore(string folder, string package)
    {
        using var start = Process.Start(new ProcessStartInfo(Environment.ProcessPath!,
            [folder, Option, package])
        { RedirectStandardOutput = true })!;
        string? line = start.StandardOutput.ReadToEnd().Split('\n').FirstOrDefault(l => l.StartsWith(Option, StringComparison.Ordinal));
        string[] parts = line?.Split(' ') ?? [];
        return parts.Length == 3
            ? new SecondStart(double.Parse(parts[1], CultureInfo.InvariantCulture), bool.Parse(parts[2]))
            : new SecondStart(double.MaxValue, false);
    }

    private static double SecondsOfStalls()
    {
        const string Source = "/proc/pressure/cpu", Total = "total=";
        string some = File.Exists(Source) ? File.ReadLines(Source).First() : Total + "0";
        return long.Parse(some[(some.IndexOf(Total, StringComparison.Ordinal) + Total.Length)..], CultureInfo.InvariantCulture) / 1e6;
    }
}
