/*
 * Drives the simulation and gives its parts one shared clock, actor list and agenda. Tick first
 * runs the posted work, then divides the elapsed time into steps. Each step moves the clock, runs
 * the plans that are due, ticks the actors and lastly updates the heroes' views, which thus see
 * the step's results.
 */
using System.Collections.Concurrent;

namespace Corelay.Demo.Server;

/// <summary>
/// Everything that happens in the demo's world. <see cref="Tick"/> owns all of its state: other threads only <see cref="Post"/>.
/// It has no socket and reads no clock.
/// </summary>
public sealed class GameWorld
{
    private const double LongestStep = 0.05;

    private readonly ConcurrentQueue<Action> _inbox = [];
    /// <summary>
    /// Order settles ties, since PriorityQueue promises none among equal priorities: plans for the
    /// same moment run as they were made.
    /// </summary>
    private readonly PriorityQueue<Action, (double Time, long Order)> _agenda = new();
    private readonly List<Actor> _actors = [];
    private long _planned;
    private uint _lastId;

    public GameWorld(GameData data, Random dice)
    {
        // Data comes before the parts because Fairground looks up its scene while it is being
        // built. Populate comes last, when every part exists.
        Data = data;
        Dice = dice;
        Movement = new Movement(this);
        Combat = new Combat(this);
        Spawns = new Spawns(this);
        Story = new Story(this);
        Chores = new Chores(this);
        Fairground = new Fairground(this);
        Chat = new Chat(this);
        Players = new Players(this);
        Spawns.Populate();
    }

    /// <summary>One failed message, actor or plan costs only itself, and is told here.</summary>
    public Action<Exception> Failed { get; set; } = error => Console.Error.TryWriteLine($"World: {error}");

    public GameData Data { get; }

    public Random Dice { get; }

    public Players Players { get; }

    /// <summary>Seconds since the world began.</summary>
    public double Now { get; private set; }

    public IReadOnlyList<Actor> Actors => _actors;

    public IEnumerable<Hero> Heroes => _actors.OfType<Hero>();

    internal Movement Movement { get; }

    internal Combat Combat { get; }

    internal Spawns Spawns { get; }

    internal Story Story { get; }

    internal Chores Chores { get; }

    internal Fairground Fairground { get; }

    internal Chat Chat { get; }

    /// <summary>From any thread: runs at the start of the next tick.</summary>
    public void Post(Action work) => _inbox.Enqueue(work);

    public void Tick(double seconds)
    {
        // The count is taken once, so work that posts more work leaves it for the next tick and
        // can't hold this one up.
        for (int waiting = _inbox.Count; waiting > 0 && _inbox.TryDequeue(out Action? work); waiting--)
            Guard(work);
        // 0.12 seconds become three steps of 0.04. Zero seconds still make one step, so plans
        // already due run.
        int steps = Math.Max((int)Math.Ceiling(seconds / LongestStep), 1);
        for (int i = 0; i < steps; i++)
            Step(seconds / steps);
    }

    public Actor? Find(uint id) => _actors.Find(actor => actor.Id == id);

    /// <summary>
    /// Ids begin at 1, which leaves 0 free for messages such as LockTarget(0), which releases the
    /// lock.
    /// </summary>
    internal uint NextId() => ++_lastId;

    internal T Add<T>(T actor)
        where T : Actor
    {
        _actors.Add(actor);
        return actor;
    }

    internal void Remove(Actor actor)
    {
        // Step goes through a copy of the list, so this mark is what keeps an actor removed during
        // a step from being ticked later in it.
        actor.IsGone = true;
        _actors.Remove(actor);
    }

    internal void After(double seconds, Action plan) => _agenda.Enqueue(plan, (Now + seconds, _planned++));

    internal float Between(float min, float max) => min + ((max - min) * Dice.NextSingle());

    private void Step(double seconds)
    {
        Now += seconds;
        // A plan may make another with no delay; that one is due at once and runs in this same
        // loop.
        while (_agenda.TryPeek(out _, out var due) && due.Time <= Now)
            Guard(_agenda.Dequeue());

        // A scene without heroes sleeps.
        HashSet<int> awake = [.. Heroes.Select(hero => hero.SceneId)];
        // The copy lets actors add and remove others while they tick. Newcomers get their first
        // tick in the next step.
        foreach (Actor actor in _actors.ToArray())
        {
            if (!actor.IsGone && (awake.Contains(actor.SceneId) || actor.Viewer is not null))
                Guard(() => actor.Tick((float)seconds));
        }
        // Heroes reads the live list, so a view's update must not add or remove actors: the
        // enumeration would throw outside Guard.
        foreach (Hero hero in Heroes)
            Guard(hero.View.Update);
    }

    /// <summary>
    /// Nothing is rolled back: whatever the work changed before it threw stays changed.
    /// </summary>
    private void Guard(Action work)
    {
        try
        {
            work();
        }
        catch (Exception error)
        {
            Failed(error);
        }
    }
}
