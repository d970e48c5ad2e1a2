using System.Numerics;

namespace Corelay.ActorKinds;

// Whose the drop is, and the two ways into the bag: the player walks over it, or it flies to him.
public partial class DropObj
{
    private const float PickMarkSeconds = 2;

    /// <summary>Between two requests for a team's personal drop, and from the end of its protection to the first of them.</summary>
    private const uint RetrySeconds = 2;
    private const float SecondsUntilFlight = 1;

    private SensorComponent? _sensor;
    private bool _isRequested;
    private float _nextRetryTime;
    private float? _pickMarkEnd;

    /// <summary>When the drop may fly to the local player by itself.</summary>
    private float? _collectTime;

    /// <summary>It was picked from afar, so it flies wherever he has gone meanwhile.</summary>
    private bool _isFlightPending;

    /// <summary>How near the local player must come. The scripts may widen it.</summary>
    public static float dropDistance => All.PickUpDistance != 0 ? All.PickUpDistance : All.PickUpDistance = PlainReach;

    /// <summary>The team that owns it; 0 for none.</summary>
    public uint nTeamId { get; private set; }

    /// <summary>In the server's seconds. From then on anybody may take it.</summary>
    public uint nDropProtectTime { get; private set; }

    /// <summary>The character who owns it; 0 for none.</summary>
    public ulong nCharId { get; private set; }

    /// <summary>The character whose team owns it; 0 for none.</summary>
    public ulong nTeamCharId { get; private set; }

    public bool bTeamPersonal { get; private set; }

    /// <summary>Keeps the drop from flying by itself for two seconds, while it is being picked up in another way.</summary>
    public bool bPick
    {
        get => Now <= _pickMarkEnd;
        set => _pickMarkEnd = value ? Now + PickMarkSeconds : null;
    }

    private static float PlainReach => GlobalValues.Real("fDropDistance");

    public static float GetDropDistance() => dropDistance;

    public static void SetDropDistance(float distance) => All.PickUpDistance = distance;

    public ulong GetCharId() => nCharId;

    public uint GetTeamId() => nTeamId;

    public ulong GetTeamCharId() => nTeamCharId;

    public ulong GetDropProtectTime() => nDropProtectTime;

    public bool GetTeamPersonal() => bTeamPersonal;

    public void SetDropExt(uint teamId, uint protectTime, ulong charId, ulong teamCharId, byte flagCreate, byte teamPersonal)
    {
        (nTeamId, nDropProtectTime, nCharId, nTeamCharId) = (teamId, protectTime, charId, teamCharId);
        (_isFresh, bTeamPersonal) = (flagCreate != 0, teamPersonal == 1);
        if (charId != 0 && ActorMgr.localPlayer?.nCharId == charId && !_isFlightPending)
            _collectTime = Now + GlobalValues.Real("fAutoGetTime");
    }

    /// <summary>
    /// Whether it was asked for already. A team's personal drop may be asked for again and again once its protection is over.
    /// </summary>
    public bool HasPicked(ulong nServerTime)
    {
        if (!bTeamPersonal || nServerTime == 0 || Now < _nextRetryTime)
            return _isRequested;
        _nextRetryTime = Now + RetrySeconds;
        return _isRequested && nServerTime < (ulong)nDropProtectTime + RetrySeconds;
    }

    public void ResetPickedState() => _isRequested = false;

    public void ChangeDropDistance(float distance) => _sensor?.SetSensorInfo(this, distance);

    /// <summary>The local player wants other things now, and may be standing on this one.</summary>
    public void ChangePickUpState(bool bCanPick)
    {
        if (ActorMgr.localPlayer is { } player && DistanceTo(player) <= dropDistance)
            PickUp(player);
    }

    public void PickUp(CustomActor? actor)
    {
        bool isRequested = actor is LocalPlayer player ? HasPicked(player.GetServerTimeValue()) : _isRequested;
        if (actor == null || isRequested || !actor.InPickUpType(configType, Quality))
            return;
        _isRequested = true;
        if (DistanceTo(actor) <= PlainReach)
            ScriptCall.Run("PlayerPickDrop", globalId);
        else if (!_isFlightPending)
            (_isFlightPending, _collectTime) = (true, Now + SecondsUntilFlight);
    }

    private float DistanceTo(CustomActor actor) => Vector3.Distance(actor.GetPositon(), GetPositon());

    private void CollectIfDue(float time)
    {
        if (!(time >= _collectTime) || bPick || ActorMgr.localPlayer is not { } player)
            return;
        if (!_isFlightPending && DistanceTo(player) > GlobalValues.Real("fAutoGetDistance"))
            return;
        _collectTime = null;
        if (Managers.Quality.level != QualityLevels.Low)
            player.PlayGetItemEffect(_showId, TF.Position.X, TF.Position.Y, TF.Position.Z);
        ScriptCall.Run("StartPlayerPickDrop", globalId);
        MarkDestroy();
    }

    private void ResetPickUp()
    {
        _sensor?.Enabled = false;
        (nTeamId, nDropProtectTime, nCharId, nTeamCharId, bTeamPersonal) = (0, 0, 0, 0, false);
        (_isRequested, _nextRetryTime, _pickMarkEnd, _collectTime, _isFlightPending) = (false, 0, null, null, false);
    }
}
