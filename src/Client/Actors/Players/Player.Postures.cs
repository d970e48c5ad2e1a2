using Corelay.Formats;

namespace Corelay.Actors;

// How a player stands and runs: on his mount, ready to fight, or sitting, digging and gathering as the server says.
public partial class Player
{
    /// <summary>In the order in which they count: the clip that leads in, and the loop that follows.</summary>
    private static readonly (PlayerState State, ActionType Entry, IdleType Loop)[] s_postures =
    [
        (PlayerState.eSitdown, ActionType.SitDown, IdleType.SitLoop),
        (PlayerState.eDig, ActionType.Dig, IdleType.DigLoop),
        (PlayerState.eCollect, ActionType.Collect, IdleType.CollectLoop),
    ];

    public PlayerState playerState;

    /// <summary>The step of his fishing, a <see cref="FishType"/>.</summary>
    public byte stateValue;

    private IdleType? PostureLoop
    {
        get
        {
            foreach ((PlayerState state, _, IdleType loop) in s_postures)
            {
                if (HasPlayerState(state))
                    return loop;
            }
            return null;
        }
    }

    public bool HasPlayerState(PlayerState state) => (playerState & state) != 0;

    public void AddPlayerState(PlayerState state) => playerState |= state;

    public byte GetStateValue() => stateValue;

    /// <summary>The state in which he is found: he is in the middle of it.</summary>
    public void SetPlayerState(PlayerState state, byte value)
    {
        (playerState, stateValue) = (state, value);
        if (!HasPlayerState(PlayerState.eFish))
            PutFishingGearAway();
        if (PostureLoop is { } loop)
            SetAction(ActionType.Idle, (int)loop, loopAnimation: true);
        else if (HasPlayerState(PlayerState.eFish))
            DiaoYu(value);
    }

    /// <summary>A change that one watches. A posture that ends has no clip: he simply stands again.</summary>
    public void UpdatePlayerState(PlayerState state, byte value)
    {
        PlayerState changed = playerState ^ state;
        bool hasFishingChanged = value != stateValue || (changed & PlayerState.eFish) != 0;
        (playerState, stateValue) = (state, value);

        // One who goes from fishing straight into a posture doesn't keep the rod in his hand.
        if (hasFishingChanged && !HasPlayerState(PlayerState.eFish))
            PutFishingGearAway();
        foreach ((PlayerState posture, ActionType entry, _) in s_postures)
        {
            if ((changed & state & posture) == 0)
                continue;
            SetAction(entry, 0, 0, s_CrossTime);
            return;
        }

        if (hasFishingChanged && HasPlayerState(PlayerState.eFish))
        {
            // He has broken off the cast that one still sees. Its end would make him stand idle.
            StopSkillAttack();
            DiaoYu(value);
        }
        else if (hasFishingChanged)
        {
            StopDiaoYu();
        }
    }

    public override void playRunAction()
    {
        bool fights = IsInFightState && HasAction(RunName[(int)RunType.FightRun]);
        Run(mountModel is not null ? RunType.RideRun : fights ? RunType.FightRun : RunType.Run);
    }

    /// <summary>A player may cast while he walks, so a step never changes his clip.</summary>
    public override void OnRemoteRuning() { }

    /// <summary>An action is over, and he is about to stand.</summary>
    public virtual void CompleteCurAction() { }

    public override bool idleCanComplete(float currentTime) =>
        base.idleCanComplete(currentTime)
        && ((IdleType)currentActionParam is not (IdleType.ToIdle or IdleType.ToFight) || currentTime >= actionCompleteTime);

    public override void processAction(float currentTime)
    {
        if (!ActionCanComplete(currentTime))
            return;
        RecoverIfAlive();
        if (currentAction == ActionType.DiaoYu && HasPlayerState(PlayerState.eFish))
        {
            AdvanceFishing();
            return;
        }
        CompleteCurAction();
        setToIdleAction();
    }

    public override void setToIdleAction()
    {
        if (IsRemoteRunning)
        {
            // After a blow or whatever else he did on the way, he runs on.
            if (IsWalking && currentAction != ActionType.Run && m_ActorAnimation is not null && !IsAttacking() && !IsDead())
                playRunAction();
            return;
        }
        float cross = currentAction == ActionType.Idle ? 0 : s_CrossTime;
        if (IsDead())
            base.setToIdleAction();
        else if (mountModel is not null)
            SitInSaddle();
        else if (IsInFightState)
            Stand(IdleType.FightIdle, cross);
        else if (IsDoing(ActionType.Idle, (int)IdleType.FightIdle) && HasAction(IdleName[(int)IdleType.ToIdle]))
            SetAction(ActionType.Idle, (int)IdleType.ToIdle);
        else if (PostureLoop is { } loop)
            Stand(loop, 0);
        else
            Stand(IdleType.Idle, cross);
    }

    /// <summary>A mount that has just appeared starts its clip together with the rider's.</summary>
    private void SitInSaddle()
    {
        bool appears = !mountShowed;
        showMount();
        if (appears || !IsDoing(ActionType.Idle, (int)IdleType.RideIdle))
            SetAction(ActionType.Idle, (int)IdleType.RideIdle, loopAnimation: true);
    }

    /// <summary>A body without that clip, such as a monster's, stands as it always does.</summary>
    private void Stand(IdleType idle, float cross)
    {
        if (IsDoing(ActionType.Idle, (int)idle))
            return;
        if (idle != IdleType.Idle && !HasAction(IdleName[(int)idle]))
            Stand(IdleType.Idle, cross);
        else
            SetAction(ActionType.Idle, (int)idle, 0, cross, loopAnimation: true);
    }
}
