using System.Diagnostics;

namespace Engine;

/// <summary>Lets the frames follow each other at an even rate.</summary>
internal sealed class FramePacer(Clock clock)
{
    private const float RateWhileMinimised = 10;
    private const float RateWithoutWindow = 60;
    private long due;

    public void Wait(Window? window)
    {
        float displayRate = window?.DisplayRate ?? RateWithoutWindow;
        float rate = clock.TargetFrameRate > 0 ? clock.TargetFrameRate : displayRate;
        window?.WaitForDisplay(rate <= displayRate);

        // Where the driver waits for the display, it sets the pace; this only catches drivers that do not.
        if (clock.TargetFrameRate == 0)
            rate *= 1.02f;
        if (window is { IsMinimised: true })
            rate = RateWhileMinimised;

        long now = Stopwatch.GetTimestamp();
        due += (long)(Stopwatch.Frequency / rate);
        if (due <= now)
            due = now;
        else
            Thread.Sleep(Math.Min((int)((due - now) * 1000 / Stopwatch.Frequency), 1000));
    }
}
