using System.Diagnostics;

namespace Corelay.Tour;

/// <summary>Visits one station after the other and counts.</summary>
internal sealed class Stations
{
    private readonly Stopwatch _time = Stopwatch.StartNew();
    private bool _isRoadClosed;

    /// <summary>Keeps a picture of the station that fails.</summary>
    public Tourist? Witness { get; set; }

    public int Passed { get; private set; }

    public int Failed { get; private set; }

    /// <param name="isNeeded">The stations behind it can't be reached without it, so the road ends where it fails.</param>
    public void Visit(string name, Action station, bool isNeeded = true)
    {
        if (_isRoadClosed)
        {
            Failed++;
            Console.WriteLine($"  -  {name}: not reached");
            return;
        }

        double began = _time.Elapsed.TotalSeconds;
        try
        {
            station();
            Passed++;
            Console.WriteLine($"  ok {name} ({_time.Elapsed.TotalSeconds - began:0.0} s)");
        }
        catch (Exception e)
        {
            Failed++;
            _isRoadClosed |= isNeeded;
            Console.WriteLine($"FAIL {name}: {(e is DisappointedException ? e.Message : e.ToString())}");
            Witness?.Look("failed");
        }
    }

    public static void Expect(bool isSo, string what)
    {
        if (!isSo)
            throw new DisappointedException(what);
    }
}
