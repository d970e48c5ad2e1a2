using Engine;

namespace Corelay.App;

/// <summary>A time limit for work that is spread over frames. It runs from the moment it is made.</summary>
public readonly struct FrameBudget(double milliseconds)
{
    private readonly double _end = Runtime.Current.Clock.BudgetMilliseconds + milliseconds;

    public bool IsSpent => Runtime.Current.Clock.BudgetMilliseconds > _end;
}
