/*
 * Plays the demo's story with bots in a world that runs inside the test, and checks the rules the
 * world keeps against them. The story test calls Play again and again until the hero's step
 * changes: Play revives a dead hero, else lets IsOnTheWay bring him to the step's scene, else has
 * Do act on the step. Other tests reuse Play to reach a state in mid-step and then drop the bot,
 * send calls that come too early, or walk off. One test plays nothing and compares the tables with
 * the walkable ground.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;

namespace Demo.Tests.Server.World;

public class StoryTests : WorldTest
{
    /// <summary>
    /// Numbers for Leap, used by IsOnTheWay: 4 goes to the part of scene 2 beyond Z 90, 5 leads
    /// away from it.
    /// </summary>
    private const int RingToPool = 4, RingToShrine = 5;

    /// <summary>
    /// Static, since MemberData reads it before there is a test object. Stations whose name begins
    /// with F are left out.
    /// </summary>
    public static TheoryData<string> StoryStations => [.. Data.Stations.Keys.Where(name => name[0] != 'F')];

    [Theory]
    [MemberData(nameof(StoryStations))]
    public void The_story_can_be_played_to_its_end_from_each_station(string station)
    {
        Bot ann = Enter(station);
        // Each pass plays one step; the story is over when the hero's step is of kind None.
        while (ann.Hero.Step.Kind != StepTask.None)
        {
            StepRow step = ann.Hero.Step;
            // The step is kept from before the wait, so the wait ends as soon as the hero has
            // another one; a step that can't be finished runs into the limit.
            ann.Until(() => ann.Hero.Step != step, limit: 300, () => Play(ann, step));
            // The hero's state in the world isn't enough: the last Step message must have told the
            // client the same step.
            Assert.Equal(ann.Hero.Step.Id, ann.Told<ToClient.Step>().Last().Id);
        }

        // Wherever he began, he ends with the same things; coins and pearls are his own affair.
        Assert.Equal([(1, 1, true), (2, 3, false), (4, 1, false), (9, 1, true), (10, 1, true)], ann.Told<ToClient.Bag>().Last().Items);
        Assert.Equal(4, ann.Hero.Level);
    }

    /// <summary>
    /// Gathers every kind of place from the tables, each with a name for the failure message, its
    /// scene and a reach. The place named FishingSpot is excepted.
    /// </summary>
    [Fact]
    public void Everybody_and_everything_stands_where_a_hero_can_come()
    {
        (string What, int Scene, Vector2 Place, float Reach)[] places =
        [
            .. Data.Stations.Values.Select(row => ($"station {row.Name}", row.SceneId, row.Place, 0f)),
            .. Data.Steps.Values.Select(row => ($"step {row.Id}", row.SceneId, row.Place, row.Kind == StepTask.Talk ? 1f : 0)),
            .. Data.Places.Values.Where(row => row.Name != "FishingSpot").Select(row => (row.Name, row.SceneId, row.Place, 0f)),
            .. Data.Npcs.Select(row => ($"NPC {row.nId}", row.nSceneId, new Vector2(row.nPosX + 0.5f, row.nPosZ + 0.5f), 0f)),
            .. Data.Roles.Select(row => ($"{row.Kind} {row.ConfigId}", row.SceneId, new Vector2(row.X, row.Z), 0f)),
            .. Data.Spawns.Select(row => ($"monster {row.nMonsterId}", row.nSceneId, new Vector2(row.nPosX, row.nPosZ), 0f)),
            .. Data.Gates.Select(row => ($"gate {row.nId}", row.nSceneId, row.Place, 0f)),
            .. Data.Gates.Select(row => ($"behind gate {row.nId}", row.nTargetSceneId, row.Arrival, 0f)),
            .. Data.Triggers.Select(row => ($"trigger {row.nId}", row.nSceneId, row.Place, 0f)),
            .. Data.Neighbours.SelectMany(row => Cells.Points(row.Way).Select(point => (row.Name, row.SceneId, point, 0f))),
        ];
        // A hero talks from in front of a figure, so a Talk step with its place at (10, 20) is
        // tested at (10, 19); the other places have reach 0 and must be free themselves.
        string[] blocked =
            [.. places.Where(p => !Data.Grounds[p.Scene].IsFree(p.Place - new Vector2(0, p.Reach))).Select(p => $"{p.What} {p.Place}")];
        // All blocked places are joined into the message, so one run shows the whole list and not
        // just the first.
        Assert.True(blocked.Length == 0, string.Join(", ", blocked));
    }

    [Fact]
    public void A_step_is_not_ended_by_saying_so()
    {
        Bot ann = Enter("4");
        int step = ann.Hero.Step.Id;
        ann.WalkTo(new Vector2(52, 34));
        ann.Call(new ToServer.Finish(step));
        ann.Call(new ToServer.Talk(1));
        ann.Call(new ToServer.Wear(1, On: true));
        ann.Call(new ToServer.Wear(13, On: true));
        ann.Call(new ToServer.Ride(true));
        // Time must pass before the checks, so that an effect that comes only with a later tick
        // would show too.
        ann.Wait(1);
        Assert.Equal(step, ann.Hero.Step.Id);
        Assert.Empty(ann.Hero.Character.Worn);
        Assert.False(ann.Hero.IsRiding);
    }

    [Fact]
    public void A_reconnect_keeps_place_bag_and_progress_and_a_picked_bush_stays_picked()
    {
        Bot ann = Enter("6");
        // One call is enough here: the Gather case walks to a bush, gathers and waits by itself,
        // which gives the one item checked below.
        Play(ann, ann.Hero.Step);
        Vector2 place = ann.Hero.Position;
        World.Players.Drop(ann);

        // The same default name brings back the same player; no station is given, so what is
        // checked comes from the kept state.
        Bot again = Enter();
        Assert.Equal(place, again.Hero.Position);
        Assert.Equal(1, again.Told<ToClient.Step>().Single().Done);
        Assert.Contains((2, 1, false), again.Told<ToClient.Bag>().Last().Items);
        // The picked bush must be missing from what the new connection is shown, which leaves two
        // of this kind.
        Assert.Equal(2, again.Got<S2C.SceneObjDesc>().Count(thing => thing is { SubType: SceneObjType.eCollect, ConfigId: 1 }));
        Assert.Single(World.Actors.OfType<Mei>());
    }

    [Fact]
    public void The_cart_waits_for_its_own_hero_and_a_reconnect_begins_the_escort_again()
    {
        Bot ann = Enter("9"), bob = Enter("8", "Bob");
        Cart cart = ann.Around.OfType<Cart>().Single();
        // Bob is in the world too, but must not be shown the actors that belong to Ann's step.
        Assert.DoesNotContain(bob.Got<S2C.ActorDesc>(), actor => actor.ActorType is ActorType.eEscort or ActorType.eTaskNpc);
        // Ann goes well away from the cart, which begins at (15, 29), so it has nobody to walk
        // with.
        ann.WalkTo(new Vector2(15, 10));
        ann.Wait(1);
        Assert.False(cart.IsWalking);

        // The robbery takes item 3 out of the bag. After the reconnect it must be back and the
        // cart at its beginning, or the escort couldn't be played again.
        ann.Until(() => cart.IsRobbed, 60, () => Play(ann, ann.Hero.Step));
        Assert.Equal(2, ann.Told<ToClient.Sky>().Last().WeatherId);
        Assert.False(ann.Hero.Character.Bag.ContainsKey(3));
        World.Players.Drop(ann);
        Bot again = Enter();
        Assert.Equal(StepTask.Escort, again.Hero.Step.Kind);
        Assert.Equal(1, again.Hero.Character.Bag[3]);
        Assert.Equal(new Vector2(15, 29), again.Around.OfType<Cart>().Single().Position);
    }

    [Fact]
    public void Mei_leads_through_the_gate_and_is_found_behind_it()
    {
        Bot ann = Enter("7");
        ann.Call(new ToServer.Ride(true));
        ann.Wait(0.1);
        ann.Call(new ToServer.Finish(ann.Hero.Step.Id));
        // The bot keeps within 3 of Mei until she is out of the hero's sight; only then does
        // asking for her place prove that she is found in another scene.
        ann.Until(() => !ann.Hero.Sees(ann.Hero.Mei), meanwhile: () => ann.WalkTo(ann.Hero.Mei.Position, before: 3));
        ann.Call(new ToServer.Locate(0));
        Assert.Equal(new ToClient.Located(2, 15, 10), ann.Told<ToClient.Located>().Single());
    }

    [Fact]
    public void A_step_away_ends_gathering_and_a_carp_needs_the_right_moment()
    {
        Bot ann = Enter("6");
        Thing bush = ann.Around.OfType<Thing>().First(thing => thing.Type == SceneObjType.eCollect);
        ann.WalkTo(bush.Position, before: 2);
        ann.Call(new ToServer.Gather(bush.Id));
        ann.WalkTo(ann.Hero.Position + new Vector2(1, 0));
        // Longer than the 2 that Do waits for a whole gathering, so an unbroken one would have
        // brought its item by now.
        ann.Wait(3);

        ann.WalkTo(new Vector2(66, 27.5f));
        ann.Call(new ToServer.Fish());
        ann.Wait(2);
        ann.Call(new ToServer.Fish());
        // Covers both failures at once: the gathering left by a step and the line pulled in too
        // early.
        Assert.Empty(ann.Told<ToClient.Gained>());
        // The call that follows a bite directly is the one that brings the carp, item 4.
        ann.Until(() => ann.Told<ToClient.Bite>().Count() == 2);
        ann.Call(new ToServer.Fish());
        Assert.Equal(4, ann.Told<ToClient.Gained>().Single().ItemId);
    }

    /// <summary>Does a bit of what the step asks for, as a player would.</summary>
    private static void Play(Bot bot, StepRow step)
    {
        Hero hero = bot.Hero;
        // Does one thing a call, in this order, since a dead hero can't travel and a step can only
        // be done at its place. Callers repeat it until what they wait for has come.
        if (hero.IsDead)
            bot.Call(new ToServer.Revive());
        else if (!IsOnTheWay(bot, step))
            Do(bot, step);
    }

    /// <summary>
    /// Returns true if this turn went into travelling, and false if the hero is already in the
    /// right part of the world, so that Play may act.
    /// </summary>
    private static bool IsOnTheWay(Bot bot, StepRow step)
    {
        Hero hero = bot.Hero;
        // Scene 2 counts as two places, divided at Z 90 (Y of the flat position). A hero at 20
        // with a step at 95 is in the right scene but still has to leap, so this is asked before
        // the scenes are compared.
        bool atPool = hero.SceneId == 2 && hero.Position.Y > 90, wantsPool = step.SceneId == 2 && step.Z > 90;
        if (atPool != wantsPool)
        {
            bot.Leap(atPool ? RingToShrine : RingToPool);
        }
        else if (hero.SceneId != step.SceneId)
        {
            // Single relies on one gate in each scene the hero has to leave; a second row for that
            // scene would throw here.
            GateRow gate = Data.Gates.Single(gate => gate.nSceneId == hero.SceneId);
            bot.WalkTo(gate.Place, before: 2);
            bot.Call(new ToServer.EnterGate(gate.nId));
        }
        else
        {
            return false;
        }
        return true;
    }

    private static void Do(Bot bot, StepRow step)
    {
        switch (step.Kind)
        {
            // For these two kinds the client's word is enough; the others need the deed itself.
            case StepTask.Watch or StepTask.Script: bot.Call(new ToServer.Finish(step.Id)); break;
            case StepTask.Reach: bot.WalkTo(step.Place); break;
            case StepTask.Wear: bot.Call(new ToServer.Wear(step.Target, On: true)); break;
            case StepTask.Chat: bot.Call(new ToServer.Chat("Hello")); break;
            case StepTask.Ride: bot.Call(new ToServer.Ride(true)); break;
            case StepTask.Talk: At(step.Place, 2, new ToServer.Talk(step.Target)); break;
            case StepTask.Sit: At(step.Place, 0.5f, new ToServer.Sit()); break;
            // Acts only to cast (None) or to pull (Dip). In between, the guard sends the step to
            // the default case, so time passes without a call that would spoil the catch.
            case StepTask.Fish when bot.Hero.Fishing is FishingStep.None or FishingStep.Dip: At(step.Place, 1, new ToServer.Fish()); break;
            case StepTask.Escort:
                // The last Step message names the actor to walk with, so the bot knows it the way
                // a client would.
                bot.WalkTo(bot.Around.Single(actor => actor.Id == bot.Told<ToClient.Step>().Last().WalkWith).Position, 3);
                break;
            case StepTask.Gather:
                Thing thing =
                    bot.Around.OfType<Thing>().First(thing => thing.Type == SceneObjType.eCollect && thing.ConfigId == step.Target);
                At(thing.Position, 2, new ToServer.Gather(thing.Id));
                // The next turn could walk off, and a step away ends the gathering.
                bot.Wait(2);
                break;
            // A living monster 104 in sight goes before the step's own target. If neither is
            // there, the pattern fails and the turn does nothing.
            case StepTask.Kill when (Nearest(bot, 104) ?? Nearest(bot, step.Target)) is { } monster:
                bot.WalkTo(monster.Position, before: 2.5f);
                bot.Slash(monster);
                bot.Wait(0.4);
                break;
            default: break;
        }

        // Walks up to the given distance first, because the call that follows depends on where the
        // hero stands.
        void At(Vector2 place, float before, ToServer call)
        {
            bot.WalkTo(place, before);
            bot.Call(call);
        }
    }
}
