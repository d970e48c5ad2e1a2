/*
 * Picks the actors that a skill's group touches, from its filter bits, its shape and a limit on
 * their number. GetSkillTarget is the full path: it places the shape, tries the cast's own target
 * and the sponsor, then leaves the remaining room to Search. The methods for a single shape go
 * straight to Search, which visits actors through ShapeSearch, an object whose fields hold the
 * state of the running search. Both paths take an actor only after CheckTarget accepts it, and
 * write into the caller's list, which GetSkillTarget alone clears first.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Battle;

/// <summary>The bits of a group's filter: whom it may find.</summary>
public static class FightFilterType
{
    public const uint Enemy = 1;
    public const uint Friend = 2;
    /// <summary>
    /// Lets the dead be found as well as the living; it doesn't single them out.
    /// </summary>
    public const uint Death = 4;
    public const uint Self = 8;

    /// <summary>Players are always super bodies: without this bit none is found.</summary>
    public const uint SuperBody = 16;

    public const uint RigidBody = 32;
    /// <summary>
    /// The sponsor's owner is found through this bit alone, whatever the camp bits say.
    /// </summary>
    public const uint Owner = 64;
    public const uint HpPercentMin = 128;
    public const uint HpPercentMax = 256;
    public const uint HpLimit = HpPercentMin | HpPercentMax;
    /// <summary>
    /// Owner is not part of the mask, so GetTargetFilter turns a filter of 64 into 65, which looks
    /// for enemies too.
    /// </summary>
    public const uint CampMask = Enemy | Friend | Self;
}

/// <summary>Decides whom a skill touches. That only picks who shows a hit: the damage is the server's.</summary>
public static partial class FightUtil
{
    private const byte CenterOnTarget = 1;
    private const byte CenterOnStart = 2;

    public static CampInfo GetCampInfo(CustomActor src, CustomActor dst) =>
        DataManager.attrDataProvider.GetCampInfo((uint)src.campId, (uint)dst.campId);

    /// <summary>A group that names no camp looks for enemies.</summary>
    public static uint GetTargetFilter(SkillTimePoint timePoint) =>
        Has(timePoint.Filter, FightFilterType.CampMask) ? timePoint.Filter : timePoint.Filter | FightFilterType.Enemy;

    /// <summary>
    /// A filter of 0 finds nobody, and no bit lets an invincible target through. Death, SuperBody
    /// and RigidBody each lift one exclusion.
    /// </summary>
    public static bool CheckTarget(uint filter, CustomActor sponsor, CustomActor target)
    {
        BattleModule battle = target.battleModule;
        return filter != 0
            && !battle.IsInvicibility()
            && (Has(filter, FightFilterType.Death) || !battle.IsDie)
            && IsOnWantedSide(filter, sponsor, target)
            && (Has(filter, FightFilterType.SuperBody) || !battle.IsSuperBody())
            && (Has(filter, FightFilterType.RigidBody) || !battle.IsRigidBody());
    }

    /// <summary>The cast's own target comes first, then the sponsor if the group is for him alone, then others inside the shape.</summary>
    public static void GetSkillTarget(
        SkillContext context, CustomActor sponsor, SkillTimePoint timePoint, List<CustomActor> results,
        byte effectCount, uint targetId, Vector3 targetPos)
    {
        results.Clear();
        uint filter = GetTargetFilter(timePoint);
        int count = effectCount == 0 ? byte.MaxValue : effectCount;
        // The switch binds tighter than the plus, so the offset, turned with the sponsor, is added
        // to whichever centre is picked.
        Vector3 center = PlanarOffset(sponsor, timePoint.RangeValue1, timePoint.RangeValue2) + timePoint.TargetCenter switch
        {
            CenterOnTarget => targetPos,
            CenterOnStart => context.ShareContext!.StartPos,
            _ => sponsor.GetPositon(),
        };
        TargetShape shape = ShapeOf(timePoint.RangeType, sponsor, center, timePoint);

        CustomActor? chosen = targetId == 0 ? null : ActorMgr.GetActor(targetId);
        if (chosen != null && CheckTarget(filter, sponsor, chosen) && shape.Contains(chosen.GetPositon()))
            results.Add(chosen);
        // True when Self is the only camp bit: 12 (Self and Death) qualifies, 9 (Self and Enemy)
        // doesn't. The sponsor needn't stand inside the shape, and must be added here because the
        // search leaves out the local player.
        bool isForSelf = (filter & FightFilterType.CampMask) == FightFilterType.Self;
        if (isForSelf && results.Count < count && !results.Contains(sponsor) && CheckTarget(filter, sponsor, sponsor))
            results.Add(sponsor);
        // The chosen actor is skipped even if it was refused above, as it has already had its
        // test. With an effectCount of 1 and the chosen actor accepted, no room is left and nobody
        // else is searched for.
        Search(shape, sponsor, chosen, count - results.Count, timePoint, results);
    }

    /// <summary>
    /// Tests the shape only, around the centre as given: the filter and the offset in RangeValue1
    /// and RangeValue2 play no part.
    /// </summary>
    public static bool CheckTargetInRange(CustomActor sponsor, CustomActor target, Vector3 rangeCenter, SkillTimePoint timePoint) =>
        ShapeOf(timePoint.RangeType, sponsor, rangeCenter, timePoint).Contains(target.GetPositon());

    /// <summary>
    /// Adds to the list without clearing it, so count is the room left, not the final size. The
    /// row's own RangeType is ignored.
    /// </summary>
    public static void GetRectangleTargets(
        CustomActor sponsor, CustomActor? skipTarget, Vector3 center, int count, SkillTimePoint timePoint, List<CustomActor> results) =>
        Search(ShapeOf(SkillRangeType.RECTANGLE, sponsor, center, timePoint), sponsor, skipTarget, count, timePoint, results);

    public static void GetCircularTargets(
        CustomActor sponsor, CustomActor? skipTarget, Vector3 center, int count, SkillTimePoint timePoint, List<CustomActor> results) =>
        Search(ShapeOf(SkillRangeType.CIRCULAR, sponsor, center, timePoint), sponsor, skipTarget, count, timePoint, results);

    public static void GetSectorTargets(
        CustomActor sponsor, CustomActor? skipTarget, Vector3 center, int count, SkillTimePoint timePoint, List<CustomActor> results) =>
        Search(ShapeOf(SkillRangeType.SECTOR, sponsor, center, timePoint), sponsor, skipTarget, count, timePoint, results);

    /// <summary>For a group that wants only the weakest or the healthiest: keeps that one first in the list, and answers true.</summary>
    public static bool checkHpLimit(uint filter, List<CustomActor> results, CustomActor actor)
    {
        if (!Has(filter, FightFilterType.HpLimit))
            return false;
        if (results.Count == 0)
        {
            results.Add(actor);
            return true;
        }
        // With HpPercentMin, an actor at 30 against a kept one at 40 gives -10 and takes its
        // place. On a tie the earlier one stays.
        int lead = actor.battleModule.GetHpPercent() - results[0].battleModule.GetHpPercent();
        if ((lead < 0 && Has(filter, FightFilterType.HpPercentMin)) || (lead > 0 && Has(filter, FightFilterType.HpPercentMax)))
            results[0] = actor;
        // Also true for an actor that was turned down, so Visit neither adds it nor uses up room,
        // and the search goes on to compare the rest.
        return true;
    }

    /// <summary>
    /// One shared bit is enough, which is what the tests against CampMask and HpLimit rely on.
    /// </summary>
    private static bool Has(uint filter, uint bits) => (filter & bits) != 0;

    private static bool IsOnWantedSide(uint filter, CustomActor sponsor, CustomActor target)
    {
        if (target == sponsor)
            return Has(filter, FightFilterType.Self);
        if (target.globalId == sponsor.ownGlobalId)
            return Has(filter, FightFilterType.Owner);
        if (Has(filter, FightFilterType.Friend))
        {
            if (target.ownGlobalId != 0 && ActorMgr.GetActor(target.ownGlobalId) is { } owner)
            {
                // Actors of the same owner, and those that the sponsor owns, are friends whatever
                // their camp.
                if (target.ownGlobalId == sponsor.ownGlobalId || owner == sponsor)
                    return true;
                // Between a player and what another player owns, the team alone decides. This
                // returns at once, so a false answer also rules out the enemy test below. Team 0
                // matches nobody.
                if (sponsor is Player { actorType: ActorType.ePlayer } player && owner is Player { actorType: ActorType.ePlayer } master)
                    return player.playerTeamId != 0 && player.playerTeamId == master.playerTeamId;
            }
            if (GetCampInfo(sponsor, target) == CampInfo.Friend && !sponsor.CanAttack(target, true))
                return true;
        }
        return Has(filter, FightFilterType.Enemy) && sponsor.CanAttack(target, true);
    }

    private static TargetShape ShapeOf(byte rangeType, CustomActor sponsor, Vector3 center, SkillTimePoint group) =>
        new(rangeType, center, sponsor.GetDir(), group.RangeValue3, group.RangeValue4);

    private static void Search(
        in TargetShape shape, CustomActor sponsor, CustomActor? skipped, int count, SkillTimePoint group, List<CustomActor> results)
    {
        // Visit stops when the room falls to exactly 0, so a search begun with 0 would count down
        // past it and never fill up.
        if (count > 0)
            Runtime.Current.Get<ShapeSearch>().Run(shape, sponsor, skipped, GetTargetFilter(group), count, results);
    }

    /// <summary>Visits the players and monsters, but never the local player. One search at a time.</summary>
    private sealed class ShapeSearch
    {
        /// <summary>
        /// Made once and reused, so that a search doesn't allocate a delegate.
        /// </summary>
        private readonly ActorMgr.ForEachActorDelegate _visit;
        private TargetShape _shape;
        private CustomActor _sponsor = null!;
        private CustomActor? _skipped;
        private List<CustomActor> _results = null!;
        private uint _filter;
        private int _room;

        public ShapeSearch() => _visit = Visit;

        public void Run(in TargetShape shape, CustomActor sponsor, CustomActor? skipped, uint filter, int count, List<CustomActor> results)
        {
            (_shape, _sponsor, _skipped, _filter, _room, _results) = (shape, sponsor, skipped, filter, count, results);
            // Visit reads its input from the fields, so they must be set before this call, and a
            // search started from inside it would overwrite them. The references are dropped
            // afterwards so that no actor or list is kept alive.
            ActorMgr.ForEachActor(_visit, ActorMgr.CheckOption.ePlayerMon);
            (_sponsor, _skipped, _results) = (null!, null, null!);
        }

        /// <summary>Answers true when the list is full.</summary>
        private bool Visit(CustomActor actor)
        {
            if (actor == _skipped || !_shape.Contains(actor.GetPositon()) || !CheckTarget(_filter, _sponsor, actor))
                return false;
            // Contains keeps out a sponsor that GetSkillTarget has already added. It must come
            // before checkHpLimit, which could otherwise put an actor in the list twice.
            if (_results.Contains(actor) || checkHpLimit(_filter, _results, actor))
                return false;
            _results.Add(actor);
            return --_room == 0;
        }
    }
}
