using System.Diagnostics;

namespace Corelay.Tour;

/// <summary>Visits one station after the other and counts. Behind one that fails the road ends: the others need it.</summary>
internal sealed class Stations
{
    private readonly Stopwatch _time = Stopwatch.StartNew();
    private bool _isRoadClosed;

    public int Passed { get; private set; }

    public int Failed { get; private set; }

    public void Visit(string name, Action station)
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
            _isRoadClosed = true;
            Console.WriteLine($"FAIL {name}: {(e is DisappointedException ? e.Message : e.ToString())}");
        }
    }

    public static void Expect(bool isSo, string what)
    {
        if (!isSo)
            throw new DisappointedException(what);
    }
}
