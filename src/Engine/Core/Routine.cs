using System.Collections;

namespace Engine;

/// <summary>Anything a routine can wait for.</summary>
public interface IWaitable
{
    bool IsDone { get; }
}

/// <summary>Work that goes on over several frames.</summary>
public abstract class Operation : IWaitable
{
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
    internal Routine(Component owner, IEnumerator steps) => (Owner, Steps) = (owner, steps);

    public Component Owner { get; }

    internal IEnumerator Steps { get; }

    public bool IsDone { get; internal set; }
}
