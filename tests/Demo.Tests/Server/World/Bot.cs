/*
 * Plays one client inside the test's own process: calls and messages go straight into
 * Players.Receive, and what the world answers comes in through IPlayerLink and is kept in two
 * lists. Got reads the messages and Told the calls, while Forget empties the messages only, so
 * Told still holds everything since the login. Wait ticks the whole world, so Until, WalkTo and
 * Leap, which build on it, move all the other bots and monsters along too.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;

namespace Demo.Tests.Server.World;

/// <summary>A client without a socket or a window: it sends what a real one sends, and keeps what it is told.</summary>
internal sealed class Bot : IPlayerLink
{
    private readonly GameWorld _world;
    private readonly List<byte[]> _messages = [];
    private readonly List<ToClient> _calls = [];

    /// <summary>
    /// The station has to be set before Enter, which brings the hero into the world. Without one he
    /// comes in where the world puts him, which is how tests play a reconnect. The wait at the end
    /// gives the posted SceneLoaded its turn.
    /// </summary>
    public Bot(GameWorld world, string name, string? station)
    {
        (_world, Name) = (world, name);
        if (station is not null)
            world.Players.StartAt(name, station);
        Call(new ToServer.Enter(world.Data.Calls.PackKey, world.Data.Calls.UnpackKey, name));
        Call(new ToServer.Play());
        Wait(0.1);
    }

    public string Name { get; }

    /// <summary>
    /// Looked up by name at each use, so it follows the world's record of the name and not one
    /// particular login.
    /// </summary>
    public Hero Hero => _world.Players.Find(Name)!;

    public bool IsClosed { get; private set; }

    /// <summary>
    /// Taken from the newest LoadScene; throws if none has been told yet.
    /// </summary>
    public uint Instance => Told<ToClient.LoadScene>().Last().InstanceId;

    public IEnumerable<Actor> Around => _world.Actors.Where(Hero.Sees);

    public IEnumerable<T> Told<T>() => _calls.OfType<T>();

    /// <summary>
    /// Tries every kept message as a T and returns those that fit, in the order they came. Each try
    /// gets a buffer of its own, so asking again gives the same result.
    /// </summary>
    public List<T> Got<T>()
        where T : struct, IMessage<T>
    {
        List<T> found = [];
        foreach (byte[] bytes in _messages)
        {
            if (new ByteBuffer(bytes, takeOver: true).TryRead(out T message))
                found.Add(message);
        }
        return found;
    }

    public void Forget() => _messages.Clear();

    public void Call(ToServer call) => _world.Players.Receive(this, call);

    public void Send<T>(T message)
        where T : struct, IMessage<T>
    {
        var bytes = new ByteBuffer();
        bytes.Write(message);
        _world.Players.Receive(this, bytes);
    }

    public void Wait(double seconds) => _world.Tick(seconds);

    /// <summary>
    /// The limit is in world seconds. The condition is tested first, so nothing runs if it already
    /// holds; otherwise meanwhile goes before each tick of 0.05 and may itself let time pass.
    /// </summary>
    public void Until(Func<bool> done, double limit = 30, Action? meanwhile = null)
    {
        for (double end = _world.Now + limit; !done(); Wait(0.05))
        {
            Assert.True(_world.Now < end, $"still at step {Hero.Step.Id}, at {Hero.Position}");
            meanwhile?.Invoke();
        }
    }

    /// <summary>Walks there, or to the free ground nearest to it, and stops this far before it.</summary>
    public void WalkTo(Vector2 point, float before = 0)
    {
        Ground ground = _world.Data.Grounds[Hero.SceneId];
        // Tries a grid of 9 by 9 points, half a unit apart: i = 0 is (-2, -2) from the point, 40
        // the point itself and 80 (2, 2). The nearest free one wins, and MinBy throws if none is
        // free.
        Vector2 end = Enumerable.Range(0, 81).Select(i => point + (new Vector2((i % 9) - 4, (i / 9) - 4) / 2))
            .Where(near => ground.IsFree(near)).MinBy(near => Vector2.Distance(near, point));
        List<Vector2> way = ground.Way(Hero.Position, end);
        Assert.True(way.Count > 0, $"no way from {Hero.Position} to {point}");
        foreach (Vector2 corner in way)
        {
            if (Hero.DistanceTo(point) <= before)
                break;
            Send(new C2S.MoveBegin(Pixels(Hero.Position.X), Pixels(Hero.Position.Y), Pixels(corner.X), Pixels(corner.Y), Instance));
            Until(() => !Hero.IsWalking || Hero.DistanceTo(point) <= before);
            // Reports the world's own position for him, so that this message can't be taken for a
            // false claim.
            Send(new C2S.MoveEnd(Pixels(Hero.Position.X), Pixels(Hero.Position.Y), Instance));
        }
    }

    public void Slash(Actor target)
    {
        Vector2 way = Direction(target);
        Send(new C2SBattle.NormalAttack((sbyte)way.X, (sbyte)way.Y, 0, target.Id, Instance));
    }

    public void Cast(int skillId, Actor? target)
    {
        Vector2 way = target is null ? Vector2.UnitY * 100 : Direction(target);
        // The direction has a length of 100, which fits into a signed byte. Without a target he
        // aims along positive Y and sends 0 as the target's id.
        Send(new C2SBattle.SkillAttack((sbyte)way.X, (sbyte)way.Y, (ushort)skillId, 0, target?.Id ?? 0, Instance));
    }

    /// <summary>Walks onto a ring and takes its three leaps, or only the first of them.</summary>
    public void Leap(int triggerId, int legs = 3)
    {
        TriggerRow ring = _world.Data.Triggers.Single(trigger => trigger.nId == triggerId);
        WalkTo(ring.Place, before: 1);
        for (int leg = 0; leg < legs; leg++)
        {
            // Each leap has three numbers, behind one leading value: leap 0 starts at index 1,
            // leap 1 at 4 and leap 2 at 7. The first and third are sent as the landing place, and
            // the middle one isn't used.
            float[] end = ring.Data[(1 + (3 * leg))..];
            // Only the third leap is marked as the last, so a call with fewer legs leaves the
            // chain open.
            Send(new C2SBattle.BigJump(Pixels(Hero.Position.X), Pixels(Hero.Position.Y), Pixels(end[0]), 600, Pixels(end[2]), leg == 2, 1,
                0));
            Wait(1.3);
        }
    }

    public static uint Pixels(float units) => WireUnits.ToPixels(units);

    /// <summary>
    /// The span is valid only during the call, so its bytes have to be copied to be kept.
    /// </summary>
    void IPlayerLink.Send(ReadOnlySpan<byte> message) => _messages.Add(message.ToArray());

    void IPlayerLink.Call(ToClient call)
    {
        // What the table's signature can't carry would end a real link.
        (string name, object?[] arguments) = CallRecords.Write(call);
        // Written only for the check; the result is dropped, and a call that doesn't fit throws
        // inside the test.
        _world.Data.Calls.Write(name, arguments);
        _calls.Add(call);
        if (call is ToClient.LoadScene)
            _world.Post(() => Call(new ToServer.SceneLoaded()));
    }

    void IPlayerLink.Close() => IsClosed = true;

    /// <summary>
    /// The small addition keeps Normalize from a zero vector, which would give NaN, when both stand
    /// on one spot. A target 3 to the right and 4 up gives about (60, 80).
    /// </summary>
    private Vector2 Direction(Actor target) => Vector2.Normalize(target.Position - Hero.Position + new Vector2(0, 0.001f)) * 100;
}
