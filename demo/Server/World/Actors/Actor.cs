/*
 * Moves an actor along a queue of corners and tells the heroes who know it. WalkTo finds a way and
 * Walk queues it; Tick then spends the time on it, and BeginLeg announces each new corner until
 * OnArrival ends the walk. Messages go through Show, which includes a hero himself, or ShowOthers,
 * which goes by the heroes' views. Position and route are changed before the message that reports
 * them is built.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Anything that stands or walks in a scene. A place's Y is the world's z.</summary>
public abstract class Actor(GameWorld world, int sceneId, Vector2 position)
{
    /// <summary>
    /// The corners still ahead, with the current target in front. Empty means that the actor
    /// stands.
    /// </summary>
    private readonly Queue<Vector2> _route = [];

    public uint Id { get; } = world.NextId();

    public int SceneId { get; internal set; } = sceneId;

    public Vector2 Position { get; internal set; } = position;

    /// <summary>Of length 1. At first towards the camera.</summary>
    public Vector2 Facing { get; private set; } = -Vector2.UnitY;

    /// <summary>Units a second.</summary>
    public float Speed { get; private set; }

    /// <summary>The one hero for whom it exists; null for what all share.</summary>
    public Hero? Viewer { get; init; }

    public bool IsGone { get; internal set; }

    public bool IsWalking => _route.Count > 0;

    internal GameWorld World { get; } = world;

    internal Ground Ground => World.Data.Grounds[SceneId];

    internal uint X => WireUnits.ToPixels(Position.X);

    internal uint Z => WireUnits.ToPixels(Position.Y);

    private short WireSpeed => (short)WireUnits.ToHundredths(Speed);

    public float DistanceTo(Vector2 point) => Vector2.Distance(Position, point);

    /// <summary>
    /// Infinite between scenes, so a test for "near enough" fails there without asking for the
    /// scene.
    /// </summary>
    public float DistanceTo(Actor other) => other.SceneId == SceneId ? DistanceTo(other.Position) : float.PositiveInfinity;

    /// <summary>Tells all who see this actor, a hero himself too.</summary>
    internal void Show<T>(in T message)
        where T : struct, IMessage<T>
    {
        (this as Hero)?.Send(message);
        // A hero has already had the message directly, so his own View must not know him, or he
        // would get it twice.
        ShowOthers(message);
    }

    internal void ShowOthers<T>(in T message)
        where T : struct, IMessage<T>
    {
        foreach (Hero hero in World.Heroes)
        {
            if (hero.View.Knows(this))
                hero.Send(message);
        }
    }

    internal void IntroduceTo(Hero hero)
    {
        Describe(hero);
        // A newcomer learns just the next corner; the later ones reach him as ChangePath when the
        // actor turns.
        if (_route.TryPeek(out Vector2 next))
            hero.Send(new S2C.CreateMovingFollower(Id, X, Z, WireUnits.ToPixels(next.X), WireUnits.ToPixels(next.Y), (ushort)WireSpeed));
        else if (hero != this)
            hero.Send(new S2C.CreateStaticFollower(Id, X, Z));
        hero.Send(new S2C.DataEnd(Id));
    }

    internal virtual void Tick(float seconds)
    {
        // What is left after a corner is spent on the next leg. With 5 units to go and corners 3
        // and then 4 units apart, the first takes 3, and the other 2 cover half of the second leg.
        for (float left = Speed * seconds; _route.TryPeek(out Vector2 next);)
        {
            float distance = DistanceTo(next);
            if (distance > left)
            {
                Position += (next - Position) * (left / distance);
                return;
            }
            left -= distance;
            Position = _route.Dequeue();
            if (IsWalking)
                BeginLeg(wasWalking: true);
            else
                OnArrival();
        }
    }

    internal void Face(Vector2 direction)
    {
        // Below a length of 0.001 the old facing stays; normalizing a zero vector would give NaN.
        if (direction.LengthSquared() > 1e-6f)
            Facing = Vector2.Normalize(direction);
    }

    internal void SetSpeed(float speed)
    {
        if (speed == Speed)
            return;
        Speed = speed;
        Show(new S2C.SetSpeed(Id, (uint)WireSpeed));
    }

    /// <summary>False when there is no way.</summary>
    internal bool WalkTo(Vector2 point)
    {
        // Without a way the actor keeps the route it had.
        List<Vector2> way = Ground.Way(Position, point);
        if (way.Count > 0)
            Walk(way);
        return way.Count > 0;
    }

    /// <summary>Straight from corner to corner.</summary>
    internal void Walk(IEnumerable<Vector2> corners)
    {
        // Must be read before the route is cleared, or a change of course would be announced as a
        // start from standing. The corners must not be empty, because BeginLeg peeks at the first.
        bool wasWalking = IsWalking;
        _route.Clear();
        foreach (Vector2 corner in corners)
            _route.Enqueue(corner);
        BeginLeg(wasWalking);
    }

    internal void Stop()
    {
        if (IsWalking)
            EndWalk(Position);
    }

    internal void EndWalk(Vector2 point)
    {
        // Comes first so that X and Z in the message are those of the end point.
        Slide(point);
        ShowOthers(new S2C.MoveEnd(Id, (int)X, (int)Z, 0));
    }

    /// <summary>For moves that another message shows: a dash, a jump, a knock-back.</summary>
    internal virtual void Slide(Vector2 point)
    {
        _route.Clear();
        Position = point;
    }

    internal void Place(Vector2 point)
    {
        Slide(point);
        Show(new S2C.SetPos(Id, X, Z));
    }

    /// <summary>Sends the descriptor and what the kind adds to it.</summary>
    private protected abstract void Describe(Hero to);

    private protected virtual void OnArrival() => EndWalk(Position);

    private protected S2C.ActorDesc Descriptor(ActorType type, int configId, int level, CampDefine camp, Actor? owner = null) => new(
        Id, type, camp, (ushort)level, (ushort)WireSpeed, (ushort)configId,
        WireUnits.ToDirectionByte(Facing.X), WireUnits.ToDirectionByte(Facing.Y), SkillSpeedUp: 100, owner?.Id ?? 0);

    private void BeginLeg(bool wasWalking)
    {
        Vector2 next = _route.Peek();
        Face(next - Position);
        (uint endX, uint endZ) = (WireUnits.ToPixels(next.X), WireUnits.ToPixels(next.Y));
        // Those who already see it walking need just the new target; a start also carries the
        // place and the speed.
        if (wasWalking)
            ShowOthers(new S2C.ChangePath(Id, (int)endX, (int)endZ));
        else
            ShowOthers(new S2C.MoveBegin(Id, X, Z, endX, endZ, WireSpeed));
    }
}
