using System.Collections;

namespace Engine;

/// <summary>Anything a routine can wait for.</summary>
public interface IWaitable
{
    bool IsDone { get; }
}

/// <summary>Work that goes on over several frames.</summary>
public class Operation : IWaitable
{
    internal Operation() { }

    public virtual bool IsDone { get; protected internal set; }

    /// <summary>0 to 1.</summary>
    public virtual float Progress { get; protected internal set; }
}

/// <summary>Yield one to wait for seconds of game time.</summary>
public sealed class WaitSeconds(float seconds)
{
    public float Seconds { get; } = seconds;
}

/// <summary>Yield it to go on after the frame was drawn.</summary>
public sealed class WaitEndOfFrame
{
    public static WaitEndOfFrame Instance { get; } = new();
}

/// <summary>
/// A C# iterator that runs on a component. It may yield null (next frame), <see cref="WaitSeconds"/>,
/// <see cref="WaitEndOfFrame"/>, another iterator or routine, or any <see cref="IWaitable"/>.
/// </summary>
public sealed class Routine : IWaitable
{
    private readonly Stack<IEnumerator> _outer = [];
    private IEnumerator _steps;
    private IWaitable? _awaited;
    private double _wakeTime;
    private long _wakeFrame;
    private bool _isStepping;

    internal Routine(Component owner, IEnumerator steps) => (Owner, _steps) = (owner, steps);

    public Component Owner { get; }

    public bool IsDone { get; private set; }

    internal bool WaitsForEndOfFrame { get; private set; }

    /// <summary>Whoever waits for it goes on; "finally" blocks of its iterators run.</summary>
    internal void Stop()
    {
        if (IsDone)
            return;
        IsDone = true;
        if (!_isStepping)
            Leave();
    }

    /// <summary>Goes on if what it waits for has come.</summary>
    internal void Continue(Clock clock)
    {
        if (Owner.IsDestroyed)
            Stop();
        else if (!IsDone && clock.FrameCount >= _wakeFrame && clock.Time >= _wakeTime && _awaited is not { IsDone: false })
            Step(clock);
    }

    internal void Step(Clock clock)
    {
        (_awaited, _wakeTime, _wakeFrame, WaitsForEndOfFrame) = (null, 0, 0, false);
        _isStepping = true;
        try
        {
            while (!IsDone && !Advance(clock))
            {
            }
        }
        catch (Exception e)
        {
            IsDone = true;
            Runtime.Current.Log.WriteRepeated(e, $"{Owner}, routine {_steps.GetType().Name}");
        }

        _isStepping = false;
        if (IsDone)
            Leave();
    }

    /// <summary>One step of the innermost iterator. True when there is something to wait for.</summary>
    private bool Advance(Clock clock)
    {
        if (!_steps.MoveNext())
        {
            (_steps as IDisposable)?.Dispose();
            if (_outer.Count == 0)
                IsDone = true;
            else
                _steps = _outer.Pop();
            return false;
        }

        switch (_steps.Current)
        {
            case WaitSeconds wait:
                _wakeTime = clock.Time + wait.Seconds;
                _wakeFrame = clock.FrameCount + 1;
                return true;
            case WaitEndOfFrame:
                WaitsForEndOfFrame = true;
                return true;
            case WebRequest request:
                _awaited = request.Send();
                return true;
            case IWaitable other:
                _awaited = other;
                return true;
            case IEnumerator inner:
                _outer.Push(_steps);
                _steps = inner;
                return false;
            default:
                _wakeFrame = clock.FrameCount + 1;
                return true;
        }
    }

    /// <summary>Runs the "finally" blocks that are still due, from the inside out. One that fails holds up nobody else.</summary>
    private void Leave()
    {
        for (IEnumerator? left = _steps; left is not null; _outer.TryPop(out left))
        {
            try
            {
                (left as IDisposable)?.Dispose();
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e, $"{Owner}, end of routine {left.GetType().Name}");
            }
        }
    }
}

/// <summary>All routines that run, in order of their start.</summary>
internal sealed class Routines(Clock clock)
{
    private readonly List<Routine> _running = [];

    public Routine Start(Component owner, IEnumerator steps)
    {
        var routine = new Routine(owner, steps);
        if (owner.IsDestroyed)
            routine.Stop();
        else
            routine.Step(clock);
        if (!routine.IsDone)
            _running.Add(routine);
        return routine;
    }

    public void StopAll(Component owner)
    {
        for (int i = 0; i < _running.Count; i++)
        {
            if (_running[i].Owner == owner)
                _running[i].Stop();
        }
    }

    /// <summary>Those that wait for the end of the frame, or all others. What starts meanwhile waits for the next pass.</summary>
    public void Run(bool endOfFrame)
    {
        int count = _running.Count;
        for (int i = 0; i < count; i++)
        {
            if (_running[i].WaitsForEndOfFrame == endOfFrame)
                _running[i].Continue(clock);
        }

        _running.RemoveAll(static routine => routine.IsDone);
    }
}
