/*
 * Checks which actors the client shows and which ones its target searches return. Actors are
 * spawned around the hero at (20, 20), so their coordinates decide who is nearest and who is out
 * of reach. The tests then query the static ActorMgr and ActorItor, or toggle visibility through
 * Lua, and compare the results with the spawned objects.
 */
using Corelay.Formats;

namespace Client.Tests.ActorKinds;

[Collection("Runtime")]
public sealed class QueryTests : Stage
{
    [Fact]
    public void The_nearest_players_show_with_their_pets_and_team_mates_take_no_place()
    {
        // Reading World starts it, so the limit below is set on a running world.
        _ = World;
        ActorMgr.MaxViewPlayer = 2;
        // Along the hero's row the distances are 4, 15, 3, 1 and 2. With two places, the players
        // at 21 and 22 win them.
        Player[] players = [.. ((float[])[24, 35, 23, 21, 22]).Select(x => Actor<Player>(World.Announce(ActorType.ePlayer, x, 20)))];
        Pet[] pets =
            [.. ((uint[])[players[0].globalId, players[3].globalId, Hero]).Select(owner => Spawn<Pet>(ActorType.ePet, Toad, owner: owner))];
        (players[1].playerTeamId, World.Hero.playerTeamId) = (3, 3);
        World.Settle();
        Assert.Equal([false, true, false, true, true], players.Select(player => player.IsVisible() && player.model != null));
        Assert.Equal([false, true, true], pets.Select(pet => pet.IsVisible()));
        // Two places less the four players outside the team gives -2; the team mate is not
        // counted.
        Assert.Equal(-2, ActorMgr.LeftViewPlayer);

        List<(uint, float)> team = [];
        ActorItor.ForEachTeamMemPoint((id, x, _) => team.Add((id, x)));
        Assert.Equal([(players[1].globalId, 35)], team);
    }

    [Fact]
    public void Whom_the_scripts_hide_stays_hidden()
    {
        CustomActor[] actors = [Spawn<Player>(ActorType.ePlayer, TestWorld.HeroJob), Spawn<Pet>(ActorType.ePet, Toad, owner: 55)];
        // Hiding comes first, and a second of updates must not undo it.
        foreach (bool visible in (bool[])[false, true])
        {
            Array.ForEach(actors, actor => World.Lua($"Export2Lua.SetVisibleGlobalId({actor.globalId}, {(visible ? "true" : "false")})"));
            World.Advance(1);
            Assert.All(actors, actor => Assert.Equal(visible, actor.IsVisible()));
        }
    }

    [Fact]
    public void Cycling_meets_every_target_in_reach_once_the_nearest_first()
    {
        Monster far = SpawnMonster(x: 24), near = SpawnMonster(x: 21), middle = SpawnMonster(x: 22);
        SpawnMonster(x: 39, z: 39);
        // Spawn order was far, near, middle, so this order comes from distance; the fourth call
        // wraps round.
        Assert.Equal([near, middle, far, near], Enumerable.Range(0, 4).Select(_ => ActorMgr.SwitchTarget(useNearest: false, 0)));
        Assert.Equal(
            [near, near], Enumerable.Range(0, 2).Select(_ => ActorItor.GetNextTarget(World.Hero.GetPositon(), useNearest: true, 0)));

        // Monsters are left out only as long as there is somebody else.
        Assert.Same(near, ActorItor.GetNextTarget(World.Hero.GetPositon(), useNearest: true, targetType: 2));
    }

    [Fact]
    public void Names_find_the_nearest_target_in_reach_and_other_players_anywhere()
    {
        Monster outOfReach = SpawnMonster(x: 39, z: 39);
        Monster far = SpawnMonster(x: 24), near = SpawnMonster(x: 22), nearest = SpawnMonster(x: 21);
        (outOfReach.actorName, far.actorName, near.actorName) = ("King", "Crab", "Crab");
        Player player = Spawn<Player>(ActorType.ePlayer, TestWorld.HeroJob, 39, 39);
        // "Crab" fits the monsters at 24 and 22, and the closer one wins.
        Assert.Equal([near, null, nearest], ((string[])["Crab", "King", ""]).Select(name => ActorItor.GetSkillTargetByName(name, 0)));
        Assert.Equal([player, null], ((string[])[player.realName, "Crab"]).Select(ActorItor.GetPlayerByName));
    }
}
