/*
 * Plays random sequences of arrivals, outfits, mounts, transformations, removals and delayed
 * loads, and looks for stray or missing bodies after each step. DoSomething picks the step, and
 * AssertNoStrayBody compares the scene with the models of the actors in _actors. At the end of a
 * round the held loads are released, the last requested look is checked, and everything must have
 * gone back to ActorMgr's pools. The seed fixes the sequence, so a failure can be repeated.
 */
using Corelay.Formats;
using Engine;

namespace Client.Tests.Actors;

/// <summary>Looks, mounts, transformations, removals and the loads that they cause, in orders that nobody would think of.</summary>
[Collection("Runtime")]
public sealed class ArrivalOrderTests : IDisposable
{
    /// <summary>
    /// Object names that count as bodies. Other animated objects, such as mounts, are left out of
    /// the comparison by this list, so a new body in Cast needs its name here.
    /// </summary>
    private static readonly string[] s_bodies = ["plain", "robe", "warden", "00000", "00901", "00902"];

    private readonly TestWorld _world = Cast.World();
    private readonly List<CustomActor> _actors = [];

    public void Dispose() => _world.Dispose();

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void In_any_order_an_actor_shows_one_body_and_every_clone_goes_back_once(int seed)
    {
        var random = new Random(seed);
        for (int round = 0; round < 25; round++)
        {
            // Model loads stay pending until a step releases one, which lets them finish in
            // another order than they were asked for.
            _world.Content.Holds = path => path.StartsWith("Props/Prefabs", StringComparison.Ordinal);
            for (int step = 0; step < 80; step++)
            {
                DoSomething(random);
                AssertNoStrayBody();
            }
            _world.Content.ReleaseAll();
            _world.Settle();
            AssertNoStrayBody();
            // Has to wait for the released loads: before that, an actor may still rightly show an
            // older body or none.
            _actors.ForEach(AssertShowsWhatWasAskedLast);

            // Actors go first, then the cached models, then one frame passes. Any clone still lent
            // or left under either root was not given back, or was lost on the way.
            _actors.Clear();
            ActorMgr.Clear();
            ActorMgr.ClearMemoryProc();
            _world.Frames(1);
            Assert.Equal(
                (0, 0, 0), (ActorMgr.Models.LentCount, ActorMgr.ModelCacheRoot.Transform.ChildCount, ActorMgr.Root.Transform.ChildCount));
        }
    }

    private static void AssertShowsWhatWasAskedLast(CustomActor actor)
    {
        // The order of the arms matters: Warden is dressed from outfit parts and appears as
        // "warden", while Wolf, 902, appears as "00902". An untransformed player goes by his body
        // number.
        string expected = actor switch
        {
            Player { nChangeMonId: Cast.Warden } => "warden",
            Player { nChangeMonId: not 0 } player => $"00{player.nChangeMonId}",
            Player player => player.body == 0 ? "plain" : "robe",
            _ => $"00{actor.configId}",
        };
        if (actor.IsVisible())
            Assert.Equal((expected, true), (actor.model?.Name, actor.model?.IsActiveInHierarchy ?? false));
    }

    /// <summary>Whatever body can be seen anywhere is the model of an actor, and hangs on him.</summary>
    private void AssertNoStrayBody()
    {
        // Both queries run when the assertions read them. Comparing sorted ids makes an orphaned
        // body, a doubled one and a missing one fail alike.
        IEnumerable<SceneObject> seen =
            SceneObject.FindComponents<Animation>().Select(a => a.SceneObject).Where(o => s_bodies.Contains(o.Name));
        IEnumerable<CustomActor> shown = _actors.Where(actor => actor.IsVisible() && actor.model is not null);

        Assert.Equal(shown.Select(actor => actor.model!.Id).Order(), seen.Select(body => body.Id).Order());
        Assert.All(shown, actor => Assert.True(actor.model!.Transform.IsChildOf(actor.TF)));
    }

    private void DoSomething(Random random)
    {
        CustomActor? actor = _actors.Count == 0 ? null : _actors[random.Next(_actors.Count)];
        int choice = random.Next(20);
        // The first step of a round must add somebody; later arrivals need choice 0 and fewer than
        // four actors.
        if (actor is null || (choice == 0 && _actors.Count < 4))
        {
            // Replaces the 500 set by Cast.World, so that arrivals also meet a small or exhausted
            // limit.
            ActorMgr.LeftViewPlayer = random.Next(5);
            _actors.Add(random.Next(3) == 0 ? _world.NewMonster(Pick(Cast.Toad, Cast.Wolf)) : _world.NewPlayer());
            return;
        }

        switch (choice, actor)
        {
            case (1, _):
                _world.Receive(new S2C.DestroyFollower(actor.globalId));
                _actors.Remove(actor);
                break;
            case (2, _): actor.SetVisible(random.Next(4) != 0); break;
            case (3, _): _world.Walk(actor, random.Next(5, 30), random.Next(5, 30)); break;
            case (4, Player player): player.SetBodyAndWeapon(Pick(0, 1), Pick(0, 1), Pick(0, 1), Pick(0, 1), 0, true); break;
            case (5, Player player): _world.Change(player, Player.DescType.eMount, Pick(Cast.Buffalo, Cast.Donkey)); break;
            case (6, Player player): _world.Change(player, Player.DescType.eMountState, Pick(0, 1, 1)); break;
            case (7, Player player): player.Transform(Pick(0, 0, Cast.Toad, Cast.Wolf)); break;
            case (8, Player player): player.Transform(Cast.Warden, 1, Pick(0, 1)); break;
            case (9, Player player): _world.Change(player, Player.DescType.eFlyback, Pick(0, Cast.Treasure)); break;
            case (10, Player player): _world.Change(player, Player.DescType.eFootPrint, Pick(0, Cast.Prints, Cast.OtherPrints)); break;
            case (11, Player player): _world.Change(player, Player.DescType.eJianQi, Pick(0, Cast.Aura)); break;
            case (12, _): ActorMgr.Instance.CheckUnusedCommonModel(0, forceFree: true); break;
            // Also catches choices 4 to 11 when the actor is a monster, and 0 when four actors
            // exist. With no load pending these let frames pass instead.
            case ( < 17, _) when _world.Content.Held.Count > 0: _world.Content.Release(random.Next(_world.Content.Held.Count)); break;
            default: _world.Frames(random.Next(1, 4)); break;
        }

        // A repeated value weighs more: Pick(0, 1, 1) gives 1 in two cases out of three.
        ushort Pick(params ushort[] values) => values[random.Next(values.Length)];
    }
}
