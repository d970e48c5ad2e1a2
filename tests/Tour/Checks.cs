using System.Diagnostics;

namespace Corelay.Tour;

/// <summary>Runs one check after the other, prints how each went, and counts.</summary>
internal sealed class Checks
{
    private bool _isRoadClosed;

    /// <summary>Keeps a picture of the check that fails.</summary>
    public Tourist? Witness { get; set; }

    public int Passed { get; private set; }

    public int Failed { get; private set; }

    /// <summary>Answers whether it passed.</summary>
    /// <param name="isNeeded">The checks behind it can't be reached without it, so the road ends where it fails.</param>
    public bool Visit(string name, Action check, bool isNeeded = true)
    {
        if (_isRoadClosed)
        {
            Failed++;
            Console.WriteLine($"  -  {name}: not reached");
            return false;
        }

        var time = Stopwatch.StartNew();
        try
        {
            check();
            Passed++;
            Console.WriteLine($"  ok {name} ({time.Elapsed.TotalSeconds:0.0} s)");
            return true;
        }
        catch (Exception e)
        {
            Failed++;
            _isRoadClosed |= isNeeded;
            Console.WriteLine($"FAIL {name}: {(e is DisappointedException ? e.Message : e.ToString())}");
            if (Witness is { HasLeft: false })
                Witness.Look($"failed {name}");
            return false;
        }
    }

    public static void Expect(bool isSo, string what)
    {
        if (!isSo)
            throw new DisappointedException(what);
    }
}
