using System.Diagnostics;

namespace Engine;

/// <summary>Lets the frames follow each other at an even rate.</summary>
internal sealed class FramePacer(Clock clock)
{
    private const float RateWhileMinimised = 10;
    private const float RateWithoutWindow = 60;
    private long _due;

    /// <summary>Whether the next frame should have begun already.</summary>
    public bool IsLate(Window? window) =>
        Stopwatch.GetTimestamp() >= _due + (long)(Stopwatch.Frequency / RateOn(DisplayRate(window), clock.TargetFrameRate));

    public void Wait(Window? window)
    {
        float display = DisplayRate(window), rate = RateOn(display, clock.TargetFrameRate);
        window?.WaitForDisplay(rate <= display);

        // Where the driver waits for the display, it sets the pace; this only catches drivers that do not.
        if (rate == display)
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

    /// <summary>What the game asks for; the display's own rate where it asks for none, or for 60 on a display of 59.94.</summary>
    internal static float RateOn(float display, int wanted) =>
        wanted <= 0 || Math.Abs(wanted - display) <= display / 100 ? display : wanted;

    private static float DisplayRate(Window? window) => window?.DisplayRate ?? RateWithoutWindow;
}
