using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

public enum AnimationCulling
{
    AlwaysAnimate,
    OnlyWhileRendered,
}

// An actor does one thing at a time. When that is over he stands idle, or lies dead.
public abstract partial class CustomActor
{
    /// <summary>Seconds of fading into standing and running.</summary>
    public const float s_CrossTime = 0.3f;

    private const int StartedByName = -1;

    public ActionType currentAction;

    public ActionType CurAction => currentAction;

    public string CurActionName => currentActionName;

    /// <summary>-1 when the action was started by the name of its clip.</summary>
    public int currentActionParam { get; set; }

    public string currentActionName { get; set; } = "";

    /// <summary>The seconds that were asked for; 0 when the clip decided.</summary>
    public float currentActionTime { get; set; }

    public bool currentActionLoop { get; set; }

    public bool currentActionShowLastFrame { get; set; }

    public float actionCompleteTime { get; set; }

    /// <summary>When a looping action ends by itself; 0 for never.</summary>
    public float actionLastTime { get; set; }

    public int currentPostureActionParam { get; set; }

    public float currentPostureActionTime { get; set; }

    public bool currentPostureActionLoop { get; set; }

    /// <summary>What the times of his skills' postures are multiplied by.</summary>
    public float SkillSpeedUp { get; set; } = 1;

    public virtual float GetSkillSpeedUpById(uint skillId) => SkillSpeedUp;

    public bool HasAction(string actionName) => m_ActorAnimation?[actionName] is not null;

    /// <summary>The clip's seconds; 0 when the body doesn't have it.</summary>
    public float GetActionTime(string actionName) => m_ActorAnimation?[actionName]?.Length ?? 0;

    /// <summary>A rider stands and runs as riders do, and doesn't flinch.</summary>
    /// <param name="time">The clip is stretched to so many seconds; 0 leaves it as it is.</param>
    /// <param name="cross">Seconds of fading over to it.</param>
    public virtual void SetAction(
        ActionType type, int param, float time = 0, float cross = 0, bool loopAnimation = false, bool showLastFrame = false)
    {
        if (m_MountAnimation is not null)
        {
            if (type is ActionType.Hurt or ActionType.HurtBack)
                return;
            param = type switch { ActionType.Idle => (int)IdleType.RideIdle, ActionType.Run => (int)RunType.RideRun, _ => param };
        }
        if (SetAction(type, GetActionName(type, param), time, cross, loopAnimation, showLastFrame))
            currentActionParam = param;
    }

    /// <summary>
    /// Without a time and without the clip nothing changes, and the answer is false. With a time the action runs even if unseen.
    /// </summary>
    public virtual bool SetAction(
        ActionType type, string actionName, float time = 0, float cross = 0, bool loopAnimation = false, bool showLastFrame = false,
        float beginTimePos = 0)
    {
        AnimationState? rideAnim = GetMountActionName(type, ref actionName);
        float duration = time;
        if (time == 0)
        {
            duration = rideAnim?.Length ?? GetActionTime(actionName);
            if (m_ActorAnimation is null || duration <= 0)
                return false;
            if (!HasAction(actionName) && ActionNames.Instance.LoadedOnDemand.Contains(actionName))
            {
                SetPreLoadAction(type, actionName, duration, cross, loopAnimation, showLastFrame, beginTimePos);
                return false;
            }
        }

        (currentAction, currentActionParam, actionLastTime, actionCompleteTime) = (type, StartedByName, 0, Now + duration);
        playAction(actionName, duration, cross, loopAnimation, showLastFrame, beginTimePos);
        (currentActionName, currentActionLoop, currentActionTime, currentActionShowLastFrame) =
            (actionName, loopAnimation, time, showLastFrame);
        PlayMountRunAction(type, rideAnim, actionName, duration, cross, loopAnimation);
        return true;
    }

    /// <summary>Shows the clip on the body, with the effect that goes with it.</summary>
    public virtual void playAction(
        string actionName, float time, float cross, bool loopAnimation, bool currentActionShowLastFrame, float beginTimePos)
    {
        if (!IsVisible() || m_ActorAnimation?[actionName] is not { } clip)
            return;

        // One who is born out of the ground isn't seen until his clip has lifted him.
        SetAnimationCullingType(currentAction == ActionType.Born ? AnimationCulling.AlwaysAnimate : AnimationCulling.OnlyWhileRendered);
        DestroyLoopEffect();
        if (currentActionShowLastFrame)
        {
            Play(m_ActorAnimation, clip, time, 0, loopAnimation, clip.Length);
            return;
        }
        Play(m_ActorAnimation, clip, time, currentAction == ActionType.None ? 0 : cross, loopAnimation, beginTimePos);
        PlayActionEffect(actionName, clip.Speed, loopAnimation);
    }

    public virtual float LaunchPostureAction(int skillActionId, float postureTime, bool loopAnimation)
    {
        SetAction(ActionType.Attack, skillActionId, postureTime, 0, loopAnimation);
        return postureTime;
    }

    /// <summary>Plays a clip that the server or a script names.</summary>
    /// <param name="nSpeed">Thousandths; 0 is the usual speed too.</param>
    /// <param name="nLastTime">Milliseconds after which a loop ends; 0 for never.</param>
    /// <param name="nPassTime">Milliseconds into the clip at which it starts.</param>
    public void PlayerActionByName(
        string actionName, uint nSpeed, bool loopAnimation, uint nLastTime, uint nPassTime, string? sResPath, string? sBoneName)
    {
        float duration = GetActionTime(actionName) / (nSpeed == 0 ? 1 : nSpeed / 1000f);
        float start = nPassTime / 1000f;
        if (duration <= 0)
        {
            SetDynamicAction(ActionType.Spec, actionName, duration, 0, loopAnimation, false, start);
            return;
        }

        if (!string.IsNullOrEmpty(sBoneName))
            SetDynamicBoneState(sBoneName);
        SetAction(ActionType.Spec, actionName, duration, 0, loopAnimation, false, start);
        if (nLastTime != 0)
            actionLastTime = Now + (nLastTime / 1000f);
    }

    /// <summary>A named clip that the body lacks was asked for.</summary>
    public virtual bool SetDynamicAction(
        ActionType type, string actionName, float time, float cross, bool loopAnimation, bool showLastFrame, float beginTimePos) => true;

    /// <summary>A rider's clip that doesn't come with the body was asked for.</summary>
    public virtual bool SetPreLoadAction(
        ActionType type, string actionName, float time, float cross, bool loopAnimation, bool showLastFrame, float beginTimePos) => true;

    public virtual void SetDynamicBoneState(string sBoneName) { }

    public virtual void SetAnimationCullingType(AnimationCulling type) =>
        m_ActorAnimation?.OnlyWhileRendered = type == AnimationCulling.OnlyWhileRendered;

    /// <summary>Ends the action with the next frame, also a looping one.</summary>
    public void StopAction() => (currentActionLoop, actionCompleteTime) = (false, 0);

    public void Recover() => SetAction(ActionType.Idle, 0, loopAnimation: true);

    /// <summary>Shows the action again, on another body or after he was hidden. It ends when it would have.</summary>
    public void RefreshAction()
    {
        if (m_ActorAnimation is null)
            return;

        // What he did before he mounted would take him down again.
        if (m_MountAnimation is not null && currentAction is not (ActionType.Idle or ActionType.Run or ActionType.Die))
        {
            Recover();
            return;
        }
        (float completeTime, float lastTime) = (actionCompleteTime, actionLastTime);

        // Whoever lies dead already is shown lying, and doesn't fall once more.
        bool showsLastFrame = currentActionShowLastFrame || (currentAction == ActionType.Die && Now >= completeTime);
        if (currentActionParam == StartedByName)
            SetAction(currentAction, currentActionName, 0, 0, currentActionLoop, showsLastFrame);
        else
            SetAction(currentAction, currentActionParam, 0, 0, currentActionLoop, showsLastFrame);
        (actionCompleteTime, actionLastTime) = (completeTime, lastTime);
    }

    public virtual void playRunAction() => Run(UsualRun());

    public void RefreshRunAction()
    {
        if (currentAction == ActionType.Run || IsPathing)
            SetAction(ActionType.Run, (int)UsualRun(), loopAnimation: true);
    }

    /// <summary>Called after each step of a move that the server ordered. He runs, unless he is dead or can't move.</summary>
    public virtual void OnRemoteRuning()
    {
        if (IsRemoteRunning && currentAction != ActionType.Run && !IsDead() && !battleModule.GetState(BattleState.eCanNotMove))
            SetAction(ActionType.Run, 0, loopAnimation: true);
    }

    public virtual void processAction(float currentTime)
    {
        if (!ActionCanComplete(currentTime))
            return;
        RecoverIfAlive();
        setToIdleAction();
    }

    public virtual bool ActionCanComplete(float currentTime)
    {
        switch (currentAction)
        {
            case ActionType.Spec when currentActionLoop:
                return false;
            case ActionType.Idle:
                return idleCanComplete(currentTime);
            case ActionType.Run:
                if (mountModel is not null && !mountShowed)
                {
                    showMount();
                    SetAction(ActionType.Run, (int)RunType.RideRun, loopAnimation: true);
                }
                return !IsRemoteRunning;
            default:
                return !battleModule.HasWaitingPosture() && currentTime >= actionCompleteTime;
        }
    }

    public virtual bool idleCanComplete(float currentTime) => currentAction == ActionType.Idle;

    public virtual void setToIdleAction()
    {
        if (!IsDead() && currentAction != ActionType.Idle)
            SetAction(ActionType.Idle, 0, 0, s_CrossTime, loopAnimation: true);
        else if (IsDead() && currentAction != ActionType.Die)
            SetAction(ActionType.Die, 0);
    }

    /// <summary>Without a body no action gives way to standing. This one is long over, and a new body has nothing to show of it.</summary>
    private bool HasMissedAction =>
        currentAction != ActionType.Die && !currentActionLoop && !currentActionShowLastFrame && Now >= actionCompleteTime;

    private protected bool IsDoing(ActionType type, int param) => currentAction == type && currentActionParam == param;

    private protected void Run(RunType run)
    {
        if (!IsDoing(ActionType.Run, (int)run))
            SetAction(ActionType.Run, (int)run, 0, s_CrossTime, loopAnimation: true);
    }

    private protected void RecoverIfAlive()
    {
        if (currentAction == ActionType.Die && !IsDead())
            Recover();
    }

    private static void Play(Animation animation, AnimationState clip, float seconds, float cross, bool loops, float start)
    {
        clip.Speed = seconds > 0 ? clip.Length / seconds : 1;
        clip.End = loops ? ClipEnd.Loop : ClipEnd.Hold;
        clip.Time = start;
        animation.CrossFade(clip.Name, cross);
    }

    private RunType UsualRun() =>
        mountModel is not null ? RunType.RideRun : HasAction(GetActionName(ActionType.Run, 0)) ? RunType.Run : RunType.FightRun;

    private void EndTimedAction(float time)
    {
        if (actionLastTime == 0 || actionLastTime >= time)
            return;
        actionLastTime = 0;
        StopAction();
    }

    /// <summary>One who left the world dying begins his next life standing.</summary>
    private void ForgetAction()
    {
        (m_idleName, m_runName) = (null, null);
        (currentAction, currentActionParam, actionCompleteTime, actionLastTime) = (ActionType.Idle, 0, 0, 0);
        (currentActionLoop, currentActionShowLastFrame) = (true, false);
    }
}
