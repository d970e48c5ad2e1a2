/*
 * Checks two managers as components on bare scene objects: EventManager, which passes named events
 * to its handlers, and ObjectPoolManager, which lends out a fixed stock of copies. Handlers write
 * into _heard, so its content shows who ran and in what order.
 */
using Engine;

namespace Client.Tests.App;

[Collection("Runtime")]
public sealed class EventManagerTests : IDisposable
{
    private readonly TestRun _world = new();
    private readonly List<string> _heard = [];

    public void Dispose() => _world.Dispose();

    [Fact]
    public void A_handler_added_twice_runs_twice_until_one_is_removed()
    {
        EventManager events = new SceneObject("events").AddComponent<EventManager>();
        events.AddEventListener("bell", Hear);
        events.AddEventListener("bell", Hear);
        events.FireEvent("bell", null, null);
        events.RemoveEventListener("bell", Hear);
        events.FireEvent("bell", null, null);
        events.RemoveEventListener("bell", Hear);
        // Nothing is left to remove, and this must pass quietly. The events give 2 + 1 + 0 = 3
        // calls.
        events.RemoveEventListener("bell", Hear);
        events.FireEvent("bell", null, null);
        Assert.Equal(3, _heard.Count);

        // Each use of Hear makes a new delegate, but delegates with the same target and method are
        // equal, so removal finds it.
        void Hear(object? sender, EventArgs? args) => _heard.Add("ding");
    }

    [Fact]
    public void A_handler_that_removes_itself_leaves_the_others_their_turn()
    {
        EventManager events = new SceneObject("events").AddComponent<EventManager>();
        // Declared before the lambda, which needs the variable to remove itself.
        EventHandler once = null!;
        once = (_, _) =>
        {
            _heard.Add("once");
            events.RemoveEventListener("bell", once);
        };
        events.AddEventListener("bell", once);
        events.AddEventListener("bell", (_, args) => _heard.Add($"scene {((SceneEventArgs)args!).newSceneId}"));
        events.FireEvent("bell", null, new SceneEventArgs(1, 2, 3, 4));
        events.FireEvent("bell", null, new SceneEventArgs(2, 5, 3, 4));
        Assert.Equal(["once", "scene 2", "scene 5"], _heard);
    }

    [Fact]
    public void A_pool_hands_out_its_copies_and_no_more()
    {
        ObjectPoolManager pools = new SceneObject("pools").AddComponent<ObjectPoolManager>();
        // Two copies are made, and a third Get yields null although 9 is given as well.
        pools.CreatePool("leaves", 2, 9, new SceneObject("leaf"));
        SceneObject? first = pools.Get("leaves"), second = pools.Get("leaves");
        Assert.True(first!.IsActive);
        Assert.Null(pools.Get("leaves"));
        Assert.Null(pools.Get("stones"));

        pools.Release("leaves", first);
        pools.Release("leaves", second!);
        // The repeated release must not store the copy twice, or it would be lent to two users.
        // The last one released comes out first.
        pools.Release("leaves", second!);
        Assert.Same(second, pools.Get("leaves"));
        Assert.Same(first, pools.Get("leaves"));
        Assert.Null(pools.Get("leaves"));

        // As when the scene ends in which it was used.
        EngineObject.DestroyNow(first);
        pools.Release("leaves", first);
        Assert.Null(pools.Get("leaves"));
    }
}
