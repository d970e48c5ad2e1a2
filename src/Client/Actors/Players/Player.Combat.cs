/*
 * Keeps a player's team, family and reported target, and works out whom he may attack and which
 * colour his health bar gets. A new team or family id goes through OnSidesChanged, which also
 * updates his followers. CanAttack resolves a target to its master, then applies safe areas, camps
 * and, between players, team, family and battle mode. HpBarColor asks the local player's
 * CanAttack, so the bar shows how that player stands to this one. Separately, blows and posture
 * actions set fightStateOverTime, which IsInFightState compares with the clock.
 */
using Corelay.Formats;

namespace Corelay.Actors;

// Friend and foe of a player, and the fighting stance that he keeps for a while after a blow.
public partial class Player
{
    private const float FightStateSeconds = 6;

    /// <summary>0 for none.</summary>
    public uint playerTeamId, playerFamilyId;

    /// <summary>Whom the server reports as his target.</summary>
    public uint remoteTargetId;

    /// <summary>When he lowers his weapon; 0 when he never raised it.</summary>
    public float fightStateOverTime;

    /// <summary>
    /// Struck at 100, he holds the stance up to and including 106.
    /// </summary>
    public bool IsInFightState => fightStateOverTime != 0 && fightStateOverTime >= Now;

    public uint GetTeamId() => playerTeamId;

    public uint GetFamilyId() => playerFamilyId;

    /// <summary>
    /// Assigning playerTeamId directly would skip OnSidesChanged, and with it the update of his
    /// followers.
    /// </summary>
    public virtual void SetTeamId(uint teamId)
    {
        playerTeamId = teamId;
        OnSidesChanged();
    }

    public virtual void SetFamilyId(uint familyId)
    {
        playerFamilyId = familyId;
        OnSidesChanged();
    }

    public void SetRemoteTargetId(uint targetId) => remoteTargetId = targetId;

    public CustomActor? GetRemoteTarget() => ActorMgr.GetActor(remoteTargetId);

    /// <summary>He fights in the local player's team.</summary>
    public virtual bool GetTeamFightRel() =>
        ActorMgr.localPlayer is { } player && userBattleMode != BattleMode.eCamp && IsInTeamWith(player);

    public override void SetHpBarColor() => headTitleComp?.SetHpBarColor(HpBarColor());

    internal override void OnSidesChanged()
    {
        base.OnSidesChanged();
        ActorItor.UpdateFollowers(globalId);
    }

    /// <summary>
    /// Overwrites the old end instead of adding to it, so a shorter time also cuts a running stance
    /// short.
    /// </summary>
    public virtual void ResetFightOverTime(float time) => fightStateOverTime = Now + time;

    public override void Struck(CustomActor? sponsor, long damage, bool isHuiXin, bool isYinZhi, DamageSource ds)
    {
        base.Struck(sponsor, damage, isHuiXin, isYinZhi, ds);
        // A null sponsor counts as somebody else; only a blow he deals himself leaves the stance
        // alone.
        if (sponsor != this)
            ResetFightOverTime(FightStateSeconds);
    }

    public override float LaunchPostureAction(int skillActionId, float postureTime, bool loopAnimation)
    {
        base.LaunchPostureAction(skillActionId, postureTime, loopAnimation);
        ResetFightOverTime(FightStateSeconds);
        return postureTime;
    }

    /// <summary>Who has a master is judged as his master is.</summary>
    public override bool CanAttack(CustomActor target, bool bCheckState)
    {
        if (!base.CanAttack(target, bCheckState) || (target is EcsortObject escort && escort.IsBeRobbery()))
            return false;
        // With an owner id of 0, or an owner that ActorMgr doesn't find, the target is judged as
        // itself. His own follower resolves to him and is refused below.
        CustomActor judged = (target.ownGlobalId == 0 ? null : ActorMgr.GetActor(target.ownGlobalId)) ?? target;
        // The safe-area arm has to come first, or the arms for escorts and players would answer
        // before it. Monsters aren't covered by it.
        return judged != this && judged.actorType switch
        {
            ActorType.ePlayer or ActorType.eEscort when IsSafe(this) || IsSafe(judged) => false,
            ActorType.eEscort => GetRealBattleMode() == BattleMode.eFreePK,
            ActorType.ePlayer => CanAttackPlayer((Player)judged),
            ActorType.eMonster when judged is Monster monster && monster.MonsterCantSelecteState() => false,
            ActorType.eMonster or ActorType.eWujiang or ActorType.eArenaRobot => FightUtil.GetCampInfo(this, judged) == CampInfo.Enemy,
            _ => false,
        };

        static bool IsSafe(CustomActor actor) => actor.AreaProperty(SceneAreaPropertyType.eSafe) is not null;
    }

    /// <summary>The camps decide. Where they are at peace, team and family protect, and then the battle modes count.</summary>
    private bool CanAttackPlayer(Player other) => FightUtil.GetCampInfo(this, other) switch
    {
        CampInfo.Enemy => true,
        CampInfo.Peace when !IsInTeamWith(other) && !IsInFamilyWith(other) => (GetRealBattleMode(), other.GetRealBattleMode())
            is (BattleMode.eFreePK, _) or (BattleMode.eFamily, BattleMode.eFreePK or BattleMode.eFamily),
        _ => false,
    };

    /// <summary>
    /// Two players without a team both hold 0, which mustn't make them team-mates.
    /// </summary>
    private bool IsInTeamWith(Player other) => playerTeamId != 0 && playerTeamId == other.playerTeamId;

    private bool IsInFamilyWith(Player other) => playerFamilyId != 0 && playerFamilyId == other.playerFamilyId;

    /// <summary>Purple warns of one who attacks anybody.</summary>
    private HpBarType HpBarColor()
    {
        if (GetTeamFightRel())
            return HpBarType.eYellow;
        if (ActorMgr.localPlayer is not { } player)
            return HpBarType.eRed;
        bool isDangerous = userBattleMode == BattleMode.eFreePK;
        if (player.CanAttack(this, false))
            return isDangerous ? HpBarType.ePurple : HpBarType.eRed;
        // Reached when the local player can't attack him: in eFreePK mode a stranger in a safe
        // area still shows purple, a family member green.
        return isDangerous && !IsInFamilyWith(player) ? HpBarType.ePurple : HpBarType.eGreen;
    }
}
