/*
 * Checks how messages that carry an actor's numbers change the modules holding them: health and
 * shield, abilities, values, skill values and lines. A test sends several messages in a row,
 * because what matters is whether a later one replaces, extends or leaves alone what an earlier
 * one stored. The results are read from the modules, and the Lua spy shows whether the scripts
 * were told.
 */
using Corelay.Formats;

namespace Client.Tests.ActorKinds;

/// <summary>
/// xUnit does not run tests of one collection in parallel, which matters because they share the
/// static ActorMgr.
/// </summary>
[Collection("Runtime")]
public sealed class SyncTests : Stage
{
    [Fact]
    public void Abilities_replace_those_before_and_give_a_shield_only_to_one_who_has_none()
    {
        Spy("OnPlayerSyncAbility");
        BattleModule battle = World.Hero.battleModule;
        AttrModule abilities = World.Hero.attrModule;
        World.Receive(new S2C.AbilitySync(Hero, 300, Abilities(maxHp: 500, shield: 40)));
        World.Receive(new S2C.ShieldSync(Hero, 25));
        // The maximum shield stays at 40 and the current one at 25, because the hero already has a
        // shield. The power is 600 + 90 = 690, so it does count the new 90.
        World.Receive(new S2C.AbilitySync(Hero, 310, Abilities(maxHp: 600, shield: 90)));
        Assert.Equal(
            (310, 600, 25, 40, 690UL), (battle.CurrentHP, battle.MaxHP, battle.CurrentHuDun, battle.MaxHuDun, abilities.GetPower()));

        // A short list leaves nothing of the longer one: index 9, which held 600, reads 0, as does
        // an index below zero.
        World.Receive(new S2C.AbilitySync(Hero, 5, [7, -8]));
        Assert.Equal([0, 7, -8, 0, 0], ((int[])[-1, 0, 1, 2, 9]).Select(abilities.GetAbilByIndex));
        // One call for each AbilitySync and none for ShieldSync.
        Assert.Equal(3, Calls().Split(' ').Length);
    }

    [Fact]
    public void Of_other_actors_only_the_health_counts()
    {
        Monster toad = SpawnMonster();
        Spy("OnPlayerSyncAbility");
        World.Receive(new S2C.AbilitySync(toad.globalId, 300, Abilities(maxHp: 500, shield: 40)));
        // No actor has this id; the message must pass without effect.
        World.Receive(new S2C.AbilitySync(4444, 300, []));
        Assert.Equal((300, 1000, 0, ""), (toad.battleModule.CurrentHP, toad.battleModule.MaxHP, toad.battleModule.MaxHuDun, Calls()));
    }

    [Fact]
    public void Each_list_of_values_is_complete_and_a_bad_index_costs_only_itself()
    {
        ValueModule values = World.Hero.valueModule;
        // Index 3 is refused and logged, while 0 and 2 from the same message are kept. Values
        // arrive in thousandths, and 1500 times the float 0.001 is 1.5000001.
        World.Receive(new S2C.ValueSync(Hero, 3, [new(0, 1500), new(3, 1), new(2, -2000)]));
        Assert.Equal([1.5000001f, float.NaN, -2, float.NaN], Read());
        World.Receive(new S2C.ValueSync(Hero, 1, [new(1, 1000)]));
        Assert.Equal([float.NaN, 1, float.NaN, float.NaN], Read());
        World.Receive(new S2C.ValueSync(Hero, 3, []));
        Assert.All(Read(), value => Assert.True(float.IsNaN(value)));
        Assert.Single(World.Entries, entry => entry.Text.Contains("index past the end", StringComparison.Ordinal));

        // NaN marks an index without a value; xUnit treats two NaN as equal.
        float[] Read() => [.. Enumerable.Range(0, 4).Select(values.GetValue)];
    }

    [Fact]
    public void The_values_of_a_skill_count_from_one_and_stay_until_it_is_named_again()
    {
        World.Receive(new S2C.SkillValueSync(Hero, [(1, [1000, 2000, 3000]), (2, [4000])]));
        // Naming skill 1 again drops its third value, and skill 2 keeps its 4. Index 0 gives 0 for
        // a known skill but NaN for the unknown skill 3.
        World.Receive(new S2C.SkillValueSync(Hero, [(1, [8000, 2000])]));
        (uint Skill, uint Index)[] asked = [(1, 0), (1, 1), (1, 3), (2, 1), (3, 0)];
        Assert.Equal(
            [0, 8, float.NaN, 4, float.NaN], asked.Select(value => World.Hero.valueModule.GetSkillValue(value.Skill, value.Index)));
    }

    [Fact]
    public void Lines_are_added_removed_one_at_a_time_and_replaced()
    {
        LineModule lines = World.Hero.lineModule;
        foreach (S2C.Line line in (S2C.Line[])[new(1, 4444, 10), new(2, 4444, 11), new(1, 4444, 12)])
            World.Receive(new S2C.AddLine(Hero, line));
        // Two lines have id 1; only the older one, to 10, goes. Id 9 matches none and changes
        // nothing.
        World.Receive(new S2C.RemoveLine(Hero, 1));
        World.Receive(new S2C.RemoveLine(Hero, 9));
        Assert.Equal([11u, 12u], lines.GetLines().Select(line => line.destId));
        World.Receive(new S2C.LineList(Hero, [new(5, 4444, 13)]));
        Assert.Equal([13u], lines.GetLines().Select(line => line.destId));
    }

    private static long[] Abilities(long maxHp, long shield)
    {
        long[] abilities = new long[88];
        (abilities[9], abilities[87]) = (maxHp, shield);
        return abilities;
    }
}
