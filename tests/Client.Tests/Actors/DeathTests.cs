/*
 * Makes actors die while walking, thrown, leaping, hidden or still without a model, and checks
 * that later events don't raise them. Deaths come either from battleModule.OnDie or from server
 * messages. AssertLies holds the strict check of the final pose; the other tests compare the
 * action name and, where it matters, the position.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Actors;

/// <summary>Who lies dead stays down, whatever comes late.</summary>
[Collection("Runtime")]
public sealed class DeathTests : IDisposable
{
    private readonly TestWorld _world = Cast.World();

    public void Dispose() => _world.Dispose();

    [Theory]
    [InlineData(ActorType.eMonster, Cast.Toad)]
    [InlineData(ActorType.ePlayer, Cast.Job)]
    public void One_who_dies_on_his_way_lies_where_he_died(ActorType kind, ushort row)
    {
        CustomActor actor = _world.Spawn(kind, 10, 10, row);
        _world.Walk(actor, 20, 10);
        _world.Frames(3);

        // Taken in the middle of the walk, before he dies; a second later he must not have gone
        // any further.
        Vector3 place = actor.GetPositon();
        actor.battleModule.OnDie(0, false);
        _world.Advance(1);
        Assert.Equal((place, "Die"), (actor.GetPositon(), actor.CurActionName));
        // A late end of the walk, at x = 12, must not swap the death clip for standing.
        _world.Receive(new S2C.MoveEnd(actor.globalId, 1200, 1000, 0));

        Assert.Equal("Die", actor.CurActionName);
    }

    [Fact]
    public void One_who_is_thrown_to_his_death_still_lands()
    {
        Monster toad = _world.Settled(_world.NewMonster());
        // Death follows with no frame in between, so the throw has not moved him yet. It must
        // still carry him to x = 13.
        _world.Receive(new S2CBattle.SkillMove(toad.globalId, 1300, 1000, 0, 400, 0, 0, 0));
        _world.Receive(new S2CBattle.Die(toad.globalId, 0));
        _world.Advance(1);

        Assert.Equal((13, "Die"), (toad.GetPositon().X, toad.CurActionName));
    }

    [Fact]
    public void One_who_is_found_dead_lies_there_as_soon_as_he_has_a_body()
    {
        Player player = _world.NewPlayer();
        // Only MaxHp is filled in and the rest keeps its defaults, which makes him dead before his
        // model exists.
        _world.Receive(new S2C.BattleData { ActorId = player.globalId, MaxHp = 10 });

        // Stops at the first step with a model, so a fall that started only now would not be
        // finished.
        _world.Until(() => player.model is not null);

        AssertLies(player);
    }

    [Fact]
    public void One_who_is_shown_again_neither_falls_again_nor_gets_his_plate_back()
    {
        Player player = _world.Settled(_world.NewPlayer());
        player.battleModule.OnDie(0, false);
        _world.Advance(2);

        // Showing him again must put the clip back at its end, and the plate above his head must
        // stay hidden.
        player.SetVisible(false);
        player.SetVisible(true);

        AssertLies(player);
        Assert.False(player.headTitleComp!.Visible());
    }

    [Fact]
    public void Neither_a_late_blow_nor_the_leaps_that_lay_before_him_lift_a_corpse()
    {
        Player player = _world.Settled(_world.NewPlayer());
        // Two leaps, each with a wind-up of one second, so death and the staggering blow arrive
        // before he takes off.
        player.BigJump([new Vector3(20, 0, 10), new Vector3(30, 0, 10)], [1, 1], [1, 1], [], 2);

        _world.Receive(new S2CBattle.Die(player.globalId, 0));
        _world.Receive(new S2CBattle.Struck { ActorId = player.globalId, MaxHp = 10, Stagger = true });

        // Looks before each frame, so even one frame with another action fails.
        for (int frame = 0; frame < 90; frame++)
        {
            Assert.Equal("Die", player.CurActionName);
            _world.Frames(1);
        }
    }

    /// <summary>
    /// The clip's name alone would also fit a corpse that is still falling; the time must have
    /// reached the clip's length.
    /// </summary>
    private static void AssertLies(CustomActor actor)
    {
        AnimationState fall = actor.ActorAnimation!["Die"]!;
        Assert.Equal(("Die", true), (actor.Clip(), fall.Time >= fall.Length));
    }
}
