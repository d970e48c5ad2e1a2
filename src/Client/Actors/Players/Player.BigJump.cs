using System.Numerics;

namespace Corelay.Actors;

// Great leaps from landing to landing, which a trigger starts. Each may begin with a wind-up and end in a rest.
// Of another player's leaps the server tells one by one.
public partial class Player
{
    /// <summary>Upward speed at the start of a leap that doesn't climb.</summary>
    public const float BigJumpV0 = 10;

    /// <summary>For a wind-up or a rest whose clip the body lacks.</summary>
    private const float DefaultPauseSeconds = 0.1f;

    /// <summary>The server may place him so near to a leap's end without ending the leap: it is only ahead of him.</summary>
    private const float LandingTolerance = 1;

    private readonly Queue<Landing> _landings = [];
    private Flight? _flight;

    /// <summary>The leap that is under way, or waits for its wind-up.</summary>
    private Landing _leap;

    private double _pauseEndTime;

    /// <summary>Where the server has sent him while he was in the air.</summary>
    private (Vector3 Goal, float AcceleratorTime, bool Initiative)? _walkAfterLanding;

    /// <summary>During a wind-up or a rest, arc and flight stand still.</summary>
    public JumpState jumpState { get; private set; }

    /// <summary>From the first wind-up to the last landing, the rests between included.</summary>
    internal bool IsLeaping => _flight is not null || jumpState != JumpState.None;

    public override bool FlyModelFollowPos() => _flight is not null;

    /// <summary>Leaps to the first so many points, one after the other.</summary>
    /// <param name="tJumpUpIndex">For each point, the number of its flight's clip.</param>
    /// <param name="tJumpReadyIndex">The number of the wind-up's clip; 0 for none.</param>
    /// <param name="tJumpRestIndex">Above 0 where he rests after landing.</param>
    public virtual void BigJump(Vector3[] destVecPos, int[] tJumpUpIndex, int[] tJumpReadyIndex, int[] tJumpRestIndex, byte posSize)
    {
        int count = Math.Min(posSize, destVecPos.Length);
        if (count == 0 || IsLeaping || AttrDataProvider.JumpCfg is null)
            return;
        StopMove(true);
        SetMountId(0);

        for (int i = 0; i < count; i++)
        {
            int flightClip = i < tJumpUpIndex.Length ? tJumpUpIndex[i] : (int)JumpType.Up;
            bool rests = tJumpRestIndex.ElementAtOrDefault(i) > 0;
            _landings.Enqueue(new Landing(destVecPos[i], flightClip, tJumpReadyIndex.ElementAtOrDefault(i), rests));
        }
        OnBigJump(destVecPos[0]);
        StartLeap(_landings.Dequeue());
    }

    /// <summary>One leap from where he is. A height of exactly 0 means the ground's.</summary>
    public void BigJump(Vector3 dstPosition, int nJumpUpIndex, int nJumpReadyIndex)
    {
        // Another player lags behind the server, and is still on his way to where he took off.
        StopRemoteMove();
        _walkAfterLanding = null;
        StartLeap(new Landing(dstPosition, nJumpUpIndex, nJumpReadyIndex, Rests: false));
    }

    public void StopBigJump()
    {
        if (!IsJumping() && !IsLeaping)
            return;
        cancelJumpAction();
        cancelJumpMove();
    }

    /// <summary>Being placed anywhere else ends a leap, which would carry him away again.</summary>
    public override void SetPosition(float posX, float posY)
    {
        base.SetPosition(posX, posY);
        _walkAfterLanding = null;
        if (IsLeaping && Vector2.Distance(new Vector2(posX, posY), Planar(_leap.Point)) > LandingTolerance)
            StopBigJump();
    }

    /// <summary>He is shown a little late, so the walk that follows a leap may be announced before he has landed.</summary>
    public override void StartRemoteMove(Vector3 dist, float acceleratorTime, bool initiative)
    {
        if (IsLeaping)
            _walkAfterLanding = (dist, acceleratorTime, initiative);
        else
            base.StartRemoteMove(dist, acceleratorTime, initiative);
    }

    /// <summary>Before the first leap.</summary>
    public virtual void OnBigJump(Vector3 destPos) { }

    /// <summary>At the start of each leap.</summary>
    public virtual void OnBigJumpOne(Vector3 startPoint, Vector3 endPoint, bool lastPos, int nBigJumpUpIndex, int nJumpReadyIndex) { }

    /// <summary>After the last one, or when they are broken off.</summary>
    public virtual void OnBigJumpEnd() { }

    public virtual void setJumpReady(Vector3 pos, float readyTime, JumpState state) =>
        (_leap, _pauseEndTime, jumpState) = (_leap with { Point = pos }, ExactNow + readyTime, state);

    public virtual void startJumpMove(Vector3 pos, float moveTime) => _flight = new Flight(GetPositon(), pos, ExactNow, moveTime);

    public virtual void setJumpRest() =>
        (jumpState, _pauseEndTime) = (JumpState.Rest, ExactNow + PauseSeconds(ActionType.SkillJump, (int)JumpType.End));

    public virtual void cancelJumpMove()
    {
        bool wasLeaping = IsLeaping;
        (_flight, jumpState, _walkAfterLanding) = (null, JumpState.None, null);
        _landings.Clear();
        if (wasLeaping)
            OnBigJumpEnd();
        ScriptCall.Run("Player.SetIsJumping", false);
    }

    public void processJumpReady(double time)
    {
        if (jumpState != JumpState.Ready || time < _pauseEndTime)
            return;
        jumpState = JumpState.None;
        TakeOff();
    }

    public void processJumpMove(double time)
    {
        if (jumpState != JumpState.None || _flight is not { } flight)
            return;
        float seconds = (float)(time - flight.StartTime);
        if (seconds < flight.Seconds)
            _SetPosition(flight.PointAt(seconds, _arc));
        else
            Land(flight.End);
    }

    public void processJumpRest(double time)
    {
        if (jumpState != JumpState.Rest || time < _pauseEndTime)
            return;
        jumpState = JumpState.None;
        if (_landings.TryDequeue(out Landing next))
            StartLeap(next);
    }

    private void StartLeap(Landing leap)
    {
        if (AttrDataProvider.JumpCfg is not { } config)
            return;
        Vector3 start = GetPositon();
        Vector3 end = leap.Point.Y == 0 ? OnGround(Planar(leap.Point), start.Y) : leap.Point;
        _leap = leap with { Point = end };
        float seconds = FlightSeconds(Vector2.Distance(Planar(start), Planar(end)), config.nBigJumpSpeed);
        if (seconds > 0)
        {
            _arc = JumpArc.Leap(seconds, end.Y - start.Y, config.nBigJumpInitRate / 100);
            WindUpOrTakeOff(end - start);
        }
        else
        {
            setJumpReady(end, 0, JumpState.None);
            startJumpMove(end, 0);
        }

        OnBigJumpOne(start, end, _landings.Count == 0, leap.FlightClip, leap.WindUpClip);
        if (seconds == 0)
            Land(end);
    }

    private void WindUpOrTakeOff(Vector3 direction)
    {
        float windUp = _leap.WindUpClip > 0 ? PauseSeconds(ActionType.JumpReady, _leap.WindUpClip) : 0;
        LiftModel(0);
        (_arcStartTime, _arcLiftsModel) = (ExactNow + windUp, false);
        SetDirection(direction, true);
        onJumpStart();
        setJumpReady(_leap.Point, windUp, windUp > 0 ? JumpState.Ready : JumpState.None);
        if (windUp == 0)
            TakeOff();
        else if (!IsDead())
            SetAction(ActionType.JumpReady, _leap.WindUpClip, windUp);
    }

    private void TakeOff()
    {
        _arcStartTime = ExactNow;
        if (!IsDead())
            SetAction(ActionType.SkillJump, _leap.FlightClip, _arc.RiseSeconds);
        startJumpMove(_leap.Point, _arc.Seconds);
    }

    private void Land(Vector3 point)
    {
        _SetPosition(point);
        cancelJumpAction();
        if (_landings.Count == 0)
        {
            var walk = _walkAfterLanding;
            cancelJumpMove();
            playJumpRestAction();
            if (walk is var (goal, acceleratorTime, initiative))
                StartRemoteMove(goal, acceleratorTime, initiative);
        }
        else if (_leap.Rests)
        {
            playJumpRestAction();
            setJumpRest();
        }
        else
        {
            StartLeap(_landings.Dequeue());
        }
    }

    private float PauseSeconds(ActionType type, int clip) =>
        GetActionTime(GetActionName(type, clip)) is > 0 and var seconds ? seconds : DefaultPauseSeconds;

    private readonly record struct Landing(Vector3 Point, int FlightClip, int WindUpClip, bool Rests);

    private readonly record struct Flight(Vector3 Start, Vector3 End, double StartTime, float Seconds)
    {
        public Vector3 PointAt(float seconds, JumpArc arc) =>
            Vector3.Lerp(Start, End, seconds / Seconds) with { Y = Start.Y + arc.HeightAt(seconds) };
    }
}
