using System.Numerics;
using Engine;

namespace Corelay.Actors;

// The hop that a player makes by himself, and the clips of any flight. In a hop he stays on the ground and only his model rises.
public partial class Player
{
    /// <summary>The gravity of a hop.</summary>
    public const float fJumpAccelerator = -18;

    private JumpArc _arc;

    /// <summary>Null while he isn't jumping. During a wind-up it lies ahead.</summary>
    private double? _arcStartTime;

    private bool _arcLiftsModel;

    /// <summary>How far his model is off the ground.</summary>
    private float _modelLift;

    /// <summary>After some days of play a float is so coarse that a flight would move in steps.</summary>
    private static double ExactNow => Runtime.Current.Clock.Time;

    public override bool IsJumping() => _arcStartTime is not null;

    /// <summary>In the air and between two leaps, the jump itself goes on to the next clip.</summary>
    public override bool ActionCanComplete(float currentTime)
    {
        bool isJumping = IsJumping() || IsLeaping;
        return !(isJumping && currentAction is ActionType.SkillJump or ActionType.JumpReady) && base.ActionCanComplete(currentTime);
    }

    public void SelfJump(Vector3 startPosition, Vector3 dstPosition)
    {
        if (AttrDataProvider.JumpCfg is not { } config)
            return;
        if (IsLeaping)
            StopBigJump();
        float seconds = FlightSeconds(Vector3.Distance(startPosition, dstPosition), config.nJumpSpeed);
        if (seconds == 0)
        {
            _SetPosition(dstPosition);
            return;
        }

        TF.Position = startPosition;
        (_arc, _arcStartTime, _arcLiftsModel) = (JumpArc.Hop(seconds), ExactNow, true);
        SetDirection(dstPosition - startPosition, true);
        SetAction(ActionType.SkillJump, (int)JumpType.Up, _arc.RiseSeconds);
        onJumpStart();
        battleModule.SkillMoveTo(dstPosition, seconds, 0, 0, 0);
    }

    public virtual void onJumpStart() => ShowFootprint(false);

    public virtual void onJumpEnd() => ShowFootprint(true);

    public void processJump(double time)
    {
        if (jumpState != JumpState.None || _arcStartTime is not { } start)
            return;
        float seconds = (float)(time - start);
        if (seconds >= _arc.Seconds)
        {
            playJumpRestAction();
            cancelJumpAction();
            return;
        }

        if (seconds >= _arc.RiseSeconds)
            PassOnTo(JumpType.Fall, _arc.FallSeconds, 0);
        if (_arcLiftsModel)
        {
            float height = _arc.HeightAt(seconds);
            LiftModel(height);
            UpdateHeadTitlePos(false, height);
        }
    }

    public virtual void playJumpRestAction() => PassOnTo(JumpType.End, 0, 0.1f);

    /// <summary>Ends the arc. A big jump's way over the ground goes on.</summary>
    public void cancelJumpAction()
    {
        if (!IsJumping())
            return;
        _arcStartTime = null;
        LiftModel(0);
        HangPlate();
        onJumpEnd();
    }

    /// <summary>0 when there is no way to go, or no speed to go it with.</summary>
    private static float FlightSeconds(float distance, float speedInHundredths) =>
        speedInHundredths > 0 && !Util.IsZero(distance) ? distance / (speedInHundredths / 100) : 0;

    /// <summary>To the next clip of a flight, unless something else has taken over, or he has mounted meanwhile.</summary>
    private void PassOnTo(JumpType clip, float seconds, float cross)
    {
        if (currentAction == ActionType.SkillJump && currentActionParam != (int)clip && m_MountAnimation is null)
            SetAction(ActionType.SkillJump, (int)clip, seconds, cross);
    }

    /// <summary>His shadow stays on the ground.</summary>
    private void LiftModel(float height)
    {
        if (model is null || height == _modelLift)
            return;
        model.Transform.LocalPosition = new Vector3(0, height, 0);
        modelShadow?.Transform.LocalPosition -= new Vector3(0, (height - _modelLift) / model.Transform.LocalScale.Y, 0);
        _modelLift = height;
    }
}
