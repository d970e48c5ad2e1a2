/*
 * Checks how FightUtil picks the targets of a skill: by shape, by the filter for sides and bodies,
 * and by the limits on their number. The tests place toads and players around the hero, who looks
 * north, and call the search methods directly, without casting anything. The helpers for boxes,
 * triangles and rectangles are tested with plain points.
 */
using System.Numerics;
using Corelay.Formats;

namespace Client.Tests.Battle;

[Collection("Runtime")]
public class TargetTests
{
    /// <summary>
    /// Players are accepted only with these flags; the toads of the tables pass without them.
    /// </summary>
    private const uint Bodies = FightFilterType.SuperBody | FightFilterType.RigidBody;

    // The hero faces north. From him: a (0, 2) with 80 % health, b (2, 2.4) with 30 %, c (3, 2.5) with 30 %, d (0, -3), e (0, 6).
    [Theory]
    [InlineData(SkillRangeType.CIRCULAR, 0, 3.5f, 0, 0u, 0, "", "abd")]
    [InlineData(SkillRangeType.CIRCULAR, 5, 1, 0, 0u, 0, "", "e")]
    [InlineData(SkillRangeType.SECTOR, 0, 6, 90, 0u, 0, "", "abe")]
    [InlineData(SkillRangeType.RECTANGLE, 0, 1, 4, 0u, 0, "", "ad")]
    [InlineData(0, 0, 9, 9, 0u, 0, "a", "")]
    [InlineData(SkillRangeType.CIRCULAR, 0, 9, 0, 0u, 3, "d", "dab")]
    [InlineData(SkillRangeType.CIRCULAR, 0, 3.5f, 0, 0u, 1, "e", "a")]
    [InlineData(SkillRangeType.CIRCULAR, 0, 9, 0, FightFilterType.HpPercentMin, 0, "", "b")]
    [InlineData(SkillRangeType.CIRCULAR, 0, 9, 0, FightFilterType.HpPercentMax, 0, "", "d")]
    [InlineData(SkillRangeType.CIRCULAR, 0, 9, 0, FightFilterType.Self, 0, "", "")]
    [InlineData(SkillRangeType.CIRCULAR, 0, 9, 0, FightFilterType.Self | Bodies, 0, "H", "H")]
    public void A_group_finds_who_stands_in_its_shape(
        byte shape, float forward, float size, float spread, uint filter, byte count, string chosen, string expected)
    {
        using var fight = new Fight();
        // The distances sit close to the limits: b is 3.12 away and c 3.9, around the radius 3.5,
        // and at 39.8 and 50.2 degrees from north they lie on either side of the 45 that a sector
        // of 90 allows.
        Dictionary<char, CustomActor> actors = new()
        {
            ['a'] = fight.Toad(20, 22),
            ['b'] = fight.Toad(22, 22.4f),
            ['c'] = fight.Toad(23, 22.5f),
            ['d'] = fight.Toad(20, 17),
            ['e'] = fight.Toad(20, 25.99f),
            ['H'] = fight.Hero,
        };
        // b and c share the lowest health and d and e are both full, so the filters for least and
        // most health also show that the first of equals wins.
        foreach ((char name, int hp) in new[] { ('a', 80), ('b', 30), ('c', 30) })
            actors[name].battleModule.SetCurrentHp(hp, 100);

        var group = new SkillTimePoint { RangeType = shape, RangeValue2 = forward, RangeValue3 = size, RangeValue4 = spread };
        // A filter of 0 still finds enemies here, although CheckTarget refuses everybody for 0.
        group.Filter = filter;
        // The chosen actor comes first if it is in range and the others fill up the count: d with
        // a count of 3 gives "dab". Out of range, as e is at 3.5, it is passed over.
        uint chosenId = chosen == "" ? 0 : actors[chosen[0]].globalId;
        List<CustomActor> found = [];
        FightUtil.GetSkillTarget(new SkillContext(), fight.Hero, group, found, count, chosenId, default);
        // The letters keep the order of the search, so the order is checked as well.
        Assert.Equal(expected, string.Concat(found.Select(actor => actors.Single(pair => pair.Value == actor).Key)));
    }

    [Fact]
    public void A_search_for_one_shape_goes_around_any_centre_and_leaves_out_who_is_skipped()
    {
        using var fight = new Fight();
        CustomActor skipped = fight.Toad(30, 31), ahead = fight.Toad(30, 34), beside = fight.Toad(31.5f, 30), behind = fight.Toad(30, 29);
        var centre = new Vector3(30, 0, 30);
        List<CustomActor> rectangle = [], circle = [], sector = [];

        // The rectangle reaches behind the centre as well as ahead of it, so the toad at z 29 is
        // found. The skipped toad at z 31 lies in all three shapes and appears in none.
        FightUtil.GetRectangleTargets(fight.Hero, skipped, centre, 9, new() { RangeValue3 = 1, RangeValue4 = 5 }, rectangle);
        FightUtil.GetCircularTargets(fight.Hero, skipped, centre, 9, new() { RangeValue3 = 2 }, circle);
        FightUtil.GetSectorTargets(fight.Hero, skipped, centre, 9, new() { RangeValue3 = 5, RangeValue4 = 90 }, sector);

        Assert.Equal([ahead, behind], rectangle);
        Assert.Equal([beside, behind], circle);
        Assert.Equal([ahead], sector);
        var disc = new SkillTimePoint { RangeType = SkillRangeType.CIRCULAR, RangeValue3 = 2 };
        Assert.Equal([false, true], new[] { ahead, beside }.Select(toad => FightUtil.CheckTargetInRange(fight.Hero, toad, centre, disc)));
        // The box takes half sizes: 5 along its direction and 1 across. The direction has length
        // 2, which must not stretch the box.
        Assert.Equal(
            [new(29, 0, 25), new(29, 0, 35), new(31, 0, 25), new(31, 0, 35)],
            new FightUtil.LogicOrientedBox(centre, new Vector3(5, 0, 1), 2 * Vector3.UnitZ).GetVertices());
    }

    [Fact]
    public void The_filter_decides_about_sides_and_bodies()
    {
        using var fight = new Fight();
        CustomActor hero = fight.Hero, toad = fight.Toad(20, 22), mei = fight.Spawn(ActorType.ePlayer, 18, 20);
        CustomActor meisToad = fight.Spawn(ActorType.eMonster, 17, 20, SkillTables.Toad, owner: mei.globalId);
        const uint Enemy = FightFilterType.Enemy, Friend = FightFilterType.Friend;

        Assert.False(FightUtil.CheckTarget(0, hero, toad));
        Assert.False(FightUtil.CheckTarget(Enemy, toad, hero));
        Assert.True(FightUtil.CheckTarget(Enemy | Bodies, toad, hero));
        Assert.False(FightUtil.CheckTarget(Enemy | Bodies, hero, mei));
        Assert.True(FightUtil.CheckTarget(Friend | Bodies, hero, mei));
        // A toad and the player who owns it are neither enemies nor friends; only the Owner flag
        // matches them.
        Assert.False(FightUtil.CheckTarget(Enemy | Friend | Bodies, meisToad, mei));
        Assert.True(FightUtil.CheckTarget(FightFilterType.Owner | Bodies, meisToad, mei));

        Assert.False(FightUtil.CheckTarget(Enemy | Friend, hero, meisToad));
        fight.Hero.SetTeamId(5);
        ((Player)mei).SetTeamId(5);
        // The toad follows its owner's team: it becomes the hero's friend once both players are in
        // team 5.
        Assert.True(FightUtil.CheckTarget(Friend, hero, meisToad));

        mei.battleModule.OnDie(0, true);
        Assert.False(FightUtil.CheckTarget(Friend | Bodies, hero, mei));
        // Death admits the dead in addition to the other flags, which still have to match.
        Assert.True(FightUtil.CheckTarget(Friend | Bodies | FightFilterType.Death, hero, mei));
        toad.battleModule.AddState(BattleState.eInvincible);
        Assert.False(FightUtil.CheckTarget(Enemy | Bodies, hero, toad));
    }

    [Theory]
    [InlineData(1, 1, true, true)]
    [InlineData(3, 1.5f, false, true)]
    [InlineData(-0.1f, 1, false, false)]
    public void Points_lie_in_or_beside_plain_figures(float x, float z, bool inTriangle, bool inRectangle)
    {
        // The triangle's long side is x / 4 + z / 2 = 1: (1, 1) gives 0.75 and lies inside, (3,
        // 1.5) gives 1.5 and lies only in the rectangle. The height 9 shows that y is ignored.
        Vector3 a = Vector3.Zero, b = new(4, 0, 0), c = new(4, 0, 2), d = new(0, 0, 2), point = new(x, 9, z);
        Assert.Equal((inTriangle, inRectangle), (FightUtil.TestTriangle(a, b, d, point), FightUtil.TestRectangle(a, b, c, d, point)));
    }
}
