using System.Numerics;
using Engine;
using Sarvil;

namespace Corelay.Startup;

/// <summary>Counts frames in windows of half a second. The next window begins where the last one should have ended.</summary>
internal struct FrameCounter(double start)
{
    private const double Window = 0.5;

    private double _end = start + Window;
    private int _frames;

    /// <summary>True when a window has just closed.</summary>
    public bool Count(double now, ref int framesPerSecond)
    {
        _frames++;
        if (now <= _end)
            return false;
        framesPerSecond = (int)(_frames / Window);
        _frames = 0;
        _end += Window;
        return true;
    }
}

/// <summary>Measures the frame rate from the start to the end of the application.</summary>
public class FPSUtil : Component
{
    private const float SecondsBetweenReports = 60;

    public static int m_CurrentFps;

    /// <summary>Told of the frame rate once a minute.</summary>
    public Action<int>? fCallBack;

    private FrameCounter _counter;
    private float _sinceReport;

    public static int GetCurFps() => m_CurrentFps;

    protected override void OnFirstFrame() => _counter = new FrameCounter(Runtime.Current.Clock.RealTime);

    protected override void OnFrame()
    {
        Clock clock = Runtime.Current.Clock;
        _counter.Count(clock.RealTime, ref m_CurrentFps);
        _sinceReport += clock.DeltaTime;
        if (_sinceReport < SecondsBetweenReports)
            return;
        _sinceReport = 0;
        fCallBack?.Invoke(m_CurrentFps);
    }
}
