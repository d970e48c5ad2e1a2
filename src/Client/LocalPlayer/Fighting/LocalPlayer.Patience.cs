using System.Numerics;
using Corelay.Formats;

namespace Corelay.LocalPlay;

// What he has chosen himself (a monster, a drop, a bush or the way home) doesn't hold him up, whatever keeps him from it: when the way left
// no longer becomes shorter, he passes it over for a while. What the player has clicked he never passes over.
public partial class LocalPlayer
{
    private const uint Home = uint.MaxValue;
    private const float SecondsWithoutProgress = 2;

    /// <summary>
    /// How he gets on isn't looked at during a leap or a stun. Only this much of such a time counts as lost, so that he still has time to
    /// get on afterwards.
    /// </summary>
    private const float MaxSecondsBetweenLooks = 1.5f;

    /// <summary>Whoever still gathers or digs after this time hasn't been refused by the server.</summary>
    private const float SecondsToRefuse = 1;

    /// <summary>He tries one thing in each decision. A whole herd across the river is through before its first comes up again.</summary>
    private const float MinSecondsToPassOver = 3;
    private const float MaxSecondsToPassOver = 30;

    /// <summary>To find that there is no way takes a search of the whole ground.</summary>
    private const float SecondsBetweenVainSearches = 1;

    /// <summary>More than any way on foot: whoever has the leap behind him has got on, however far it is from there.</summary>
    private const float LengthOfLeap = 1000;

    private Pursuit _pursuit;
    private float _lastTimeWithFreeHands;

    internal bool PassesOver(CustomActor thing) => Now < thing.UnreachableUntil && IsOwnChoice(thing.globalId);

    /// <summary>Automatic fighting or following has chosen it, or would; the player hasn't clicked it.</summary>
    private bool IsOwnChoice(uint id) =>
        (m_bIsOnAutoFight || followPlayerName != null || followActorGlobalId != 0) && !(lockTarget && id == skillTargetId);

    private bool KeepsAt(CustomActor thing, bool isOnTheWay, float reach) =>
        KeepsAt(thing.globalId, thing.GetPositon(), isOnTheWay, reach, ref thing.UnreachableUntil);

    /// <summary>Whether he should set out for that place, or go on.</summary>
    /// <param name="reach">How near to it is near enough.</param>
    private bool KeepsAt(uint id, Vector3 place, bool isOnTheWay, float reach, ref float unreachableUntil)
    {
        bool isOwnChoice = IsOwnChoice(id);

        // Whom he has passed over by himself for longer, the player may still send him to.
        if (Now < unreachableUntil && (isOwnChoice || unreachableUntil <= Now + SecondsBetweenVainSearches))
            return false;
        if ((isOnTheWay || HasWayTo(place, reach)) && (!isOwnChoice || GetsOn(id, place, isOnTheWay)))
            return true;

        float secondsLost = 0;
        if (id == _pursuit.Id)
            (secondsLost, _pursuit) = (Now - _pursuit.StartTime, default);
        float pause = isOwnChoice ? Math.Clamp(3 * secondsLost, MinSecondsToPassOver, MaxSecondsToPassOver) : SecondsBetweenVainSearches;
        unreachableUntil = Now + pause;
        if (isOnTheWay)
            StopPathing();
        return false;
    }

    private bool GetsOn(uint id, Vector3 place, bool isOnTheWay)
    {
        if (IsRooted)
            return true;

        // Whoever runs away may be as fast as he.
        bool isChase = IsMoving() && ActorMgr.GetActor(id)?.IsMoving() == true;
        if (isChase || id != _pursuit.Id)
            _pursuit = new Pursuit(id, StartTime: Now, LookTime: Now, WayLeft: float.PositiveInfinity, SecondsLost: 0);

        float way = isOnTheWay ? WayLeftTo(place) : float.PositiveInfinity;
        float secondsLost = way < _pursuit.WayLeft ? 0 : _pursuit.SecondsLost + MathF.Min(Now - _pursuit.LookTime, MaxSecondsBetweenLooks);
        _pursuit = _pursuit with { LookTime = Now, WayLeft = MathF.Min(way, _pursuit.WayLeft), SecondsLost = secondsLost };
        return secondsLost < SecondsWithoutProgress;
    }

    /// <summary>What he gathers or digs up takes its time, which isn't lost. Called in every frame.</summary>
    private void AllowForGathering()
    {
        if (!HasPlayerState(PlayerState.eCollect | PlayerState.eDig))
            _lastTimeWithFreeHands = Now;
        else if (Now - _lastTimeWithFreeHands > SecondsToRefuse)
            _pursuit = default;
    }

    /// <summary>Along the way points, which may only lead to a jump, and straight on from there.</summary>
    private float WayLeftTo(Vector3 place)
    {
        (Vector2 at, float length) = (Planar(GetPositon()), _isDirectWay ? 0 : LengthOfLeap);
        if (nextWayPoint != Vector3.Zero)
            (at, length) = (Planar(nextWayPoint), length + PlanarDistanceTo(nextWayPoint));
        foreach (Vector2 point in pathWayPoints)
            (at, length) = (point, length + Vector2.Distance(at, point));
        return length + Vector2.Distance(at, Planar(place));
    }

    private readonly record struct Pursuit(uint Id, float StartTime, float LookTime, float WayLeft, float SecondsLost);
}
