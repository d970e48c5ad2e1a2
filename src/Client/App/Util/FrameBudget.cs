using Engine;

namespace Corelay.App;

/// <summary>A time limit for work that is spread over frames. It runs from the moment it is made.</summary>
public readonly struct FrameBudget(double milliseconds)
{
    private readonly double _start = Now;
    private readonly BudgetLog? _log = Runtime.Current.Find<BudgetLog>();

    public bool IsSpent => Now > _start + milliseconds;

    private static double Now => Runtime.Current.Clock.BudgetMilliseconds;

    /// <summary>Times one piece of work until it is disposed, if the run has a <see cref="BudgetLog"/>.</summary>
    /// <param name="isOwed">The step does this piece however late it is.</param>
    public TimedPiece Time(BudgetedStep step, bool isOwed = false) =>
        _log is null ? default : new TimedPiece(_log, new BudgetLog.Piece(step, milliseconds, Now - _start, 0, isOwed), _start);

    public readonly struct TimedPiece(BudgetLog? log, BudgetLog.Piece piece, double budgetStart) : IDisposable
    {
        public void Dispose() => log?.Pieces.Add(piece with { End = Now - budgetStart });
    }
}

public enum BudgetedStep
{
    Packets,
    ModelClones,
    ModelReleases,
    Tiles,
}

/// <summary>What the budgeted steps did. Nothing is timed until somebody asks the runtime for one; he also empties it.</summary>
public sealed class BudgetLog
{
    public List<Piece> Pieces { get; } = new(1024);

    /// <summary>All in milliseconds; start and end count from the start of the budget.</summary>
    public readonly record struct Piece(BudgetedStep Step, double Budget, double Start, double End, bool IsOwed);
}
