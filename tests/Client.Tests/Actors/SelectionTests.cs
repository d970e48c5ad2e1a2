/*
 * Checks how an actor becomes the current target and who counts as an enemy. Clicks go through
 * onMouseDown into ActorMgr's selection, which a locked target, hiding or removal can override,
 * and the selected actor carries a ring effect. Attack permission and bar colour are then judged
 * from camp, battle mode, team, family, area and master. The constructor's content supplies what
 * these rules read: the ring, a table of camp relations and two areas.
 */
using Corelay.Formats;

namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class SelectionTests : IDisposable
{
    private const int SafeArea = 901, WarArea = 902;

    private readonly TestWorld _world = Cast.World(content =>
    {
        content.AddArchive("UI/Textures/Battle");
        content.AddRows("configs/effect/effect.csv", "Id=107;AssetBundleName=Props/Prefabs/Effect/enemy_ring.prefab;AssetName=enemy_ring");
        // One row per camp, in the order of Enum.GetValues, which sorts by value. No row names its
        // own camp, so that order has to stay.
        content.SetRows("configs/attr/camp_define.csv", [.. Enum.GetValues<CampDefine>().Select(CampRow)]);
        // Appended, so the areas already in the table remain. The two new rows differ in id and
        // name alone; what sets the areas apart is their props below.
        content["configs/scene/sceneArea.csv"] += $"{SafeArea},1,safe,0,0,0,0;0|1;0|1;1\n{WarArea},1,war,0,0,0,0;0|1;0|1;1\n";
        content.AddRows(
            "configs/scene/sceneAreaProps.csv",
            $"nAreaId={SafeArea};nPropType=1;sStrParam1=1", $"nAreaId={WarArea};nPropType=3;sStrParam1=2");
    });

    public void Dispose() => _world.Dispose();

    [Fact]
    public void A_click_selects_and_shows_one_ring_until_the_actor_dies()
    {
        _world.SpawnHero();
        Monster toad = _world.Settled(_world.NewMonster());

        toad.onMouseDown();
        _world.Frames(2);
        EffectInstance? ring = toad.selectedEffectIns;
        // Two more frames must keep the ring that is already there, not make another for the same
        // selection.
        _world.Frames(2);

        Assert.Same(toad, ActorMgr.GetCurrentTarget());
        Assert.NotNull(ring);
        Assert.Same(ring, toad.selectedEffectIns);
        _world.Receive(new S2CBattle.Die(toad.globalId, 0));
        _world.Frames(1);
        Assert.Null(toad.selectedEffectIns);
    }

    [Fact]
    public void A_locked_target_holds_the_selection_but_not_on_an_actor_who_has_left()
    {
        _world.SpawnHero();
        _world.Record("ScrollMsgForHost");
        (Monster locked, Monster other) = (_world.NewMonster(), _world.NewMonster());
        _world.Receive(new S2C.LockTarget(locked.globalId));

        // The click is refused while the lock holds: the target stays, and the scripts get one
        // message for the player.
        other.onMouseDown();
        Assert.Same(locked, ActorMgr.GetCurrentTarget());
        Assert.Single(_world.Calls());

        ActorMgr.RemoveActor(locked.globalId, true);
        Assert.Equal(0u, ActorMgr.SelectedTarget);
    }

    [Fact]
    public void Without_a_hero_a_click_still_selects_and_hiding_unselects()
    {
        Monster toad = _world.Settled(_world.NewMonster());

        toad.onMouseDown();
        _world.Frames(2);
        Assert.Equal(toad.globalId, ActorMgr.SelectedTarget);

        toad.SetVisible(false);
        Assert.Equal(0u, ActorMgr.SelectedTarget);
    }

    /// <summary>
    /// The cases show which rule wins. A safe area forbids even an attack on an enemy camp; an
    /// enemy camp allows it even within one team; own camp, team or family forbid it even in
    /// eFreePK. With none of these, the modes decide: an eFreePK attacker may strike a peaceful
    /// victim, an eFamily one may not, and a war area lets two peaceful players fight.
    /// </summary>
    [Theory]
    [InlineData(BattleMode.eFreePK, BattleMode.ePeace, "", true)]
    [InlineData(BattleMode.ePeace, BattleMode.eFreePK, "", false)]
    [InlineData(BattleMode.eFamily, BattleMode.eFreePK, "", true)]
    [InlineData(BattleMode.eFamily, BattleMode.ePeace, "", false)]
    [InlineData(BattleMode.ePeace, BattleMode.ePeace, "war area", true)]
    [InlineData(BattleMode.eFreePK, BattleMode.eFreePK, "team", false)]
    [InlineData(BattleMode.eFreePK, BattleMode.eFreePK, "family", false)]
    [InlineData(BattleMode.ePeace, BattleMode.ePeace, "enemy camp, team", true)]
    [InlineData(BattleMode.eFreePK, BattleMode.eFreePK, "own camp", false)]
    [InlineData(BattleMode.eFreePK, BattleMode.eFreePK, "enemy camp, safe area", false)]
    public void Camp_area_team_family_and_mode_decide_whether_a_player_may_attack_another(
        BattleMode own, BattleMode theirs, string ties, bool may)
    {
        (Player attacker, Player victim) = (_world.NewPlayer(), _world.NewPlayer());
        (attacker.userBattleMode, victim.userBattleMode, attacker.campId) = (own, theirs, CampDefine.PvpA);
        // PvpB is at peace with PvpA in the camp table, so without a camp tie the other conditions
        // decide.
        victim.campId = Has("enemy camp") ? CampDefine.Monster : Has("own camp") ? CampDefine.PvpA : CampDefine.PvpB;
        // Without a tie both sides have 0, which must not count as a common team or family;
        // otherwise the first case would be refused.
        attacker.playerTeamId = victim.playerTeamId = Has("team") ? 7u : 0;
        attacker.playerFamilyId = victim.playerFamilyId = Has("family") ? 7u : 0;
        attacker.sceneAreaId = victim.sceneAreaId = Has("war area") ? WarArea : 0;
        if (Has("safe area"))
            victim.sceneAreaId = SafeArea;

        Assert.Equal(may, attacker.CanAttack(victim, true));

        // Matches by substring, so the name of a new tie must not occur inside another one.
        bool Has(string tie) => ties.Contains(tie, StringComparison.Ordinal);
    }

    /// <summary>
    /// The hero's team and family are both 7. An enemy camp gives red even to a team mate, but
    /// eFreePK gives purple even in an enemy camp; a shared family turns that purple back to green.
    /// </summary>
    [Theory]
    [InlineData(CampDefine.PvpA, BattleMode.ePeace, 7, 0, HpBarType.eYellow)]
    [InlineData(CampDefine.PvpA, BattleMode.ePeace, 0, 0, HpBarType.eGreen)]
    [InlineData(CampDefine.PvpA, BattleMode.eFreePK, 0, 0, HpBarType.ePurple)]
    [InlineData(CampDefine.PvpA, BattleMode.eFreePK, 0, 7, HpBarType.eGreen)]
    [InlineData(CampDefine.Monster, BattleMode.eCamp, 7, 0, HpBarType.eRed)]
    [InlineData(CampDefine.Monster, BattleMode.eFreePK, 0, 0, HpBarType.ePurple)]
    public void A_players_bar_tells_how_he_stands_to_the_hero(CampDefine camp, BattleMode mode, uint team, uint family, HpBarType colour)
    {
        LocalPlayer hero = _world.SpawnHero();
        (hero.playerTeamId, hero.playerFamilyId) = (7, 7);
        Player player = _world.NewPlayer();
        (player.campId, player.userBattleMode, player.playerFamilyId) = (camp, mode, family);

        // Comes last because the bar is read straight after it, with no frame between, and must
        // reflect the camp, mode and family set before.
        player.SetTeamId(team);

        Assert.Equal(colour, player.headTitleComp!.hpBarType);
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public void Bar_and_ring_change_as_soon_as_a_player_his_master_or_the_hero_changes_camps(bool isHero, bool hasMaster)
    {
        LocalPlayer hero = _world.SpawnHero();
        Player player = _world.Settled(_world.NewPlayer());
        // With a master, the escort is selected but the message below changes the player's camp,
        // so the change has to reach an actor whom it does not name.
        CustomActor selected = hasMaster ? _world.Spawn(ActorType.eEscort, 10, 10, Cast.Toad, player.globalId) : player;
        selected.onMouseDown();
        _world.Frames(2);
        Assert.Equal(HpBarType.eGreen, selected.headTitleComp!.hpBarType);
        EffectInstance? ring = selected.selectedEffectIns;

        _world.Receive(new S2CBattle.ChangeCampId(isHero ? hero.globalId : player.globalId, CampDefine.Monster));

        Assert.Equal(HpBarType.eRed, selected.headTitleComp.hpBarType);
        Assert.NotSame(ring, selected.selectedEffectIns);
    }

    [Fact]
    public void A_monster_with_a_master_is_judged_as_his_master()
    {
        Player player = _world.NewPlayer();
        Monster toad = _world.NewMonster();
        Assert.True(player.CanAttack(toad, true));

        // From here the toad is judged as the player himself, who cannot be his own enemy.
        toad.SetOwnerGlobalId(player.globalId);

        Assert.False(player.CanAttack(toad, true));
    }

    /// <summary>Each camp is its own friend, the monsters' enemy and at peace with the others.</summary>
    private static string CampRow(CampDefine own)
    {
        return string.Join(';', Enum.GetValues<CampDefine>().Select(other => $"{other}={(int)Relation(other)}"));

        // Equality is tested first, so in the row of Monster its own column is Friend and the
        // others Enemy, while in the row of PvpA Monster is Enemy and PvpB is Peace.
        CampInfo Relation(CampDefine other) =>
            other == own ? CampInfo.Friend : own == CampDefine.Monster || other == CampDefine.Monster ? CampInfo.Enemy : CampInfo.Peace;
    }
}
