using Corelay.TestSupport;

namespace Corelay.Bench;

/// <summary>
/// The main thread's frames in the three seconds after something has happened for the first time: the worst of each budgeted step, and
/// the worst of all the rest. The budgets read this thread's processor time meanwhile.
/// </summary>
internal sealed class WorstFrames
{
    private const double Seconds = 3;

    private readonly string _name;
    private readonly List<double> _frames = [];
    private readonly Dictionary<BudgetedStep, StepTime> _steps = [];
    private double _rest;

    public WorstFrames(PackedDemo game, string name, Action happen)
    {
        _name = name;
        BudgetLog log = game.Runtime.Get<BudgetLog>();
        game.Runtime.Clock.BudgetClock = () => ProcessorTime.OfThisThread;
        happen();
        for (int frame = 0; frame < Seconds / PackedDemo.SecondsPerFrame; frame++)
        {
            game.Serve();
            log.Pieces.Clear();
            double start = ProcessorTime.OfThisThread;
            game.Frame();
            Take(ProcessorTime.OfThisThread - start, log.Pieces);

            // Other threads load meanwhile.
            Thread.Sleep(4);
        }
        game.Runtime.Clock.BudgetClock = null;
        game.Runtime.Set<BudgetLog>(null);
    }

    /// <summary>Of whole frames.</summary>
    public double Median => Paired.Median(_frames);

    /// <param name="median">Of the fight's frames when they are timed in this same way.</param>
    /// <param name="warmMedian">Of frames without a pause between them, which find all in the processor's cache.</param>
    public void Print(double median, double warmMedian)
    {
        Console.WriteLine($"worst frames of {_name}");
        Console.WriteLine($"  all but the budgeted steps {_rest,6:0.00} ms, {_rest / median:0.0} times the median (goal 4),"
            + $" {_rest / warmMedian:0.0} times a frame without pauses");
        foreach ((BudgetedStep step, StepTime time) in _steps.OrderBy(entry => entry.Key))
        {
            string overrun = time.Overrun > 0 ? $"over by {time.Overrun:0.00} ms (goal {time.LeastWork:0.00}, its least work)" : "kept";
            Console.WriteLine($"  {step,-26} {time.Work,6:0.00} ms in {time.Pieces} pieces, budget of {time.Budget} ms {overrun}");
        }
    }

    private void Take(double frame, List<BudgetLog.Piece> pieces)
    {
        _frames.Add(frame);
        foreach (IGrouping<BudgetedStep, BudgetLog.Piece> step in pieces.GroupBy(piece => piece.Step))
        {
            var time = new StepTime([.. step]);
            frame -= time.Work;
            if (!_steps.TryGetValue(step.Key, out StepTime? worst) || time.Badness.CompareTo(worst.Badness) > 0)
                _steps[step.Key] = time;
        }
        _rest = Math.Max(_rest, frame);
    }

    /// <summary>One step in one frame.</summary>
    private sealed class StepTime(BudgetLog.Piece[] pieces)
    {
        public int Pieces => pieces.Length;

        public double Budget => pieces[0].Budget;

        public double Work => pieces.Sum(piece => piece.End - piece.Start);

        /// <summary>Its own work after the budget had run out.</summary>
        public double Overrun => pieces.Sum(piece => Math.Max(0, piece.End - Math.Max(piece.Start, Budget)));

        /// <summary>The piece in which the budget ran out, and the later ones that the step owes in any case.</summary>
        public double LeastWork =>
            pieces.Where(piece => piece.End > Budget).Where((piece, i) => i == 0 || piece.IsOwed).Sum(piece => piece.End - piece.Start);

        public (bool IsMissed, double Work) Badness => (Overrun > LeastWork, Work);
    }
}
