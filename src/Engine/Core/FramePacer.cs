using System.Diagnostics;

namespace Engine;

/// <summary>Lets the frames follow each other at an even rate.</summary>
internal sealed class FramePacer(Clock clock)
{
    private const float RateWhileMinimised = 10;
    private const float RateWithoutWindow = 60;
    private long _due;

    /// <summary>Whether the next frame should have begun already.</summary>
    public bool IsLate(Window? window) => Stopwatch.GetTimestamp() >= _due + (long)(Stopwatch.Frequency / WantedRate(window));

    public void Wait(Window? window)
    {
        float rate = WantedRate(window);
        window?.WaitForDisplay(rate <= DisplayRate(window));

        // Where the driver waits for the display, it sets the pace; this only catches drivers that do not.
        if (clock.TargetFrameRate == 0)
            rate *= 1.02f;
        if (window is { IsMinimised: true })
            rate = RateWhileMinimised;

        long now = Stopwatch.GetTimestamp();
        _due += (long)(Stopwatch.Frequency / rate);
        if (_due <= now)
            _due = now;
        else
            Thread.Sleep(Math.Min((int)((_due - now) * 1000 / Stopwatch.Frequency), 1000));
    }

    private float WantedRate(Window? window) => clock.TargetFrameRate > 0 ? clock.TargetFrameRate : DisplayRate(window);

    private static float DisplayRate(Window? window) => window?.DisplayRate ?? RateWithoutWindow;
}
