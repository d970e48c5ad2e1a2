using Engine;
using Sarvil;

namespace Corelay.App;

/// <summary>What a <see cref="TimerInfo"/> calls.</summary>
public interface ITimerBehaviour
{
    void TimerUpdate();
}

/// <summary>An entry of the <see cref="TimerManager"/>.</summary>
public class TimerInfo(string className, EngineObject target)
{
    /// <summary>How often the target has been called.</summary>
    public long tick;

    /// <summary>The entry rests.</summary>
    public bool stop;

    /// <summary>The entry goes at the end of the next run.</summary>
    public bool delete;

    /// <summary>Offers <see cref="ITimerBehaviour"/>.</summary>
    public EngineObject target = target;

    public string className = className;
}
