using Corelay.Formats;

namespace Corelay.LocalPlay;

// Sitting, digging, gathering and fishing.
public partial class LocalPlayer
{
    /// <summary>The step of fishing that follows the cast of the line.</summary>
    public uint nextFishAct;

    public void Sitdown()
    {
        if (HasPlayerState(PlayerState.eSitdown))
        {
            if (mountShowed)
                SetMountId(0);
            return;
        }
        if (HasPlayerState(PlayerState.eFish) || Managers.Plot.IsPlaying() || !ScriptCall.AskBool("CheckCanSit", false))
            return;
        StopFollowing();
        if (IsInFightState)
            return;
        Halt();
        AddPlayerState(PlayerState.eSitdown);
        SetAction(ActionType.SitDown, 0);
        ScriptCall.Run("CBattleModule.OnSitdown");
    }

    /// <summary>Only stops the player: the scripts set the state and the action.</summary>
    public void Dig()
    {
        if (!HasPlayerState(PlayerState.eDig) && !IsInFightState)
            Halt();
    }

    public void CollectionDo()
    {
        if (HasPlayerState(PlayerState.eCollect))
            return;
        StopFollowing();
        Halt();
        AddPlayerState(PlayerState.eCollect);
        SetAction(ActionType.Collect, 0);
        ScriptCall.Run("ReqSyncCollectionDo");
    }

    /// <param name="step">One of <see cref="Player.FishType"/>.</param>
    public void Fish(uint step)
    {
        if ((HasPlayerState(PlayerState.eFish) && stateValue == step) || !ScriptCall.AskBool("CheckCanFish", false))
            return;
        StopFollowing();
        Halt();
        if (IsInFightState)
        {
            StopSkillAttack();
            ClearFightOverTime();
            StopAction();
        }
        SetPlayerState(PlayerState.eFish, (byte)step);
        ScriptCall.Run("CBattleModule.OnFish", (byte)step);
    }

    public void StopFish()
    {
        if (HasPlayerState(PlayerState.eFish))
            StopDiaoYu();
    }

    public void setNextFishAct(uint step) => nextFishAct = step;

    public uint getNextFishAct() => nextFishAct;
}
