using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.LocalPlay;

// Whether a jump may start, where it lands and what the server hears. The flight is the same for all players.
public partial class LocalPlayer
{
    /// <summary>A big jump has added "can't move" to the battle states, and must take it away once.</summary>
    private bool _isHeldByJump;

    /// <summary>When the next jump is allowed; 0 for now.</summary>
    public float JumpCD { get; set; }

    /// <summary>The leap forward on the jump key.</summary>
    public bool SelfJump()
    {
        if (IsJumping() || !MayMoveFreely || AreControlsDisabled || JumpCD > Now || HasPlayerState(PlayerState.eFish)
            || AttrDataProvider.JumpCfg is not { } rules)
            return false;
        Halt();

        Vector3 start = GetPositon(), landing = start + (rules.nJumpFar * GetDir().normalized);
        FightUtil.FixLineMovePoint(start, ref landing);
        if (Vector3.Distance(start, landing) < rules.nJumpNear)
            return false;

        SetMountId(0);
        SelfJump(start, landing);
        BattleModule.SendJump(start, landing);
        _landing = OnWire(landing);
        JumpCD = Now + rules.nJumpCD;
        return true;
    }

    /// <summary>The chain of leaps that a jump trigger starts.</summary>
    public override void BigJump(Vector3[] destPos, int[] tJumpUpIndex, int[] tJumpReadyIndex, int[] tJumpRestIndex, byte posSize)
    {
        if (!HasMoveLimit && !IsJumping())
            base.BigJump(destPos, tJumpUpIndex, tJumpReadyIndex, tJumpRestIndex, posSize);
    }

    public override void OnBigJump(Vector3 dest)
    {
        if (!_isHeldByJump)
            battleModule.AddState(BattleState.eCanNotMove);
        _isHeldByJump = true;

        // Planned anew from the far bank, his way would lead back over this trigger, again and again.
        if (_isDirectWay)
            StopPathing();

        // The same goes for whom he chases on this bank, also if a rush has brought him here.
        if (getSkillTarget()?.GetPositon() is { } target && CreatePath(target.X, target.Z, breaks, true))
            CancelSkillTarget();
        actorController.SetCameraLogicForceFollow(true);
    }

    public override void OnBigJumpOne(Vector3 start, Vector3 end, bool lastPos, int nBigJumpUpIndex, int nJumpReadyIndex) =>
        BattleModule.SendBigJump(start, end, lastPos, (uint)nBigJumpUpIndex, (uint)nJumpReadyIndex);

    public override void OnBigJumpEnd()
    {
        if (!_isHeldByJump)
            return;
        _isHeldByJump = false;

        // The server may have cleared all states during the flight.
        if (IsRooted)
            battleModule.RemoveState(BattleState.eCanNotMove);
        actorController.SetCameraLogicForceFollow(false);
        checkContinuePath();
    }

    /// <summary>Also in the wind-up, and in the rest between two leaps.</summary>
    private void EndJump()
    {
        _landing = null;
        StopBigJump();
        if (_isHeldByJump)
            cancelJumpMove();
    }
}
