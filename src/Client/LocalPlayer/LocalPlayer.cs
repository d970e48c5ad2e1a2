using Corelay.Formats;
using Engine;
using static Corelay.LocalPlay.Control;

namespace Corelay.LocalPlay;

/// <summary>
/// The character that is played on this device. This file holds its life and its frame; what it does next is decided in
/// <see cref="Dispatch"/> and nowhere else.
/// </summary>
public partial class LocalPlayer : Player, IDisposable
{
    public ActorController actorController = null!;

    /// <summary>From a scene switch until the new scene is ready. The whole frame is skipped meanwhile.</summary>
    public bool stop;

    private QualityManager m_QualityMgr = null!;
    private bool m_boSettingIdleAction;

    /// <summary>Something that waits until the player is free. Answers whether it acted.</summary>
    public delegate bool WaitAction();

    /// <summary>Runs once, at the next dispatch that gets so far. A new one replaces one that still waits.</summary>
    public WaitAction? InputWaitAction { get; set; }

    /// <summary>The same for casts; it runs after <see cref="InputWaitAction"/>.</summary>
    public WaitAction? InputWaitAction2 { get; set; }

    public AttrModule attrModule { get; set; } = null!;

    public SkillModule skillModule { get; set; } = null!;

    public static UIEffectManager uiEffectManager => Managers.UIEffect;

    public CustomSceneManager sceneMgr => field ??= Managers.Tiles;

    private static RunValues Values => Runtime.Current.Get<RunValues>();

    /// <summary>Hiding him takes the controls away once, but a change of scene may give them back once too often.</summary>
    private bool AreControlsDisabled => actorController.EnableControlRefer < 0 || !IsVisible();

    public ActorController GetActorController() => actorController;

    public override bool Init(ActorType type, uint globalId, ushort configId, uint configType)
    {
        if (!base.Init(type, globalId, configId, configType))
            return false;

        m_QualityMgr = Managers.Quality;
        SetPickUpTypes(Managers.Settings.pick_color);
        targetType = Managers.Settings.target_select;
        AddModule(attrModule = new AttrModule());
        AddModule(skillModule = new SkillModule());

        TF.Name = "LocalPlayer";
        actorController = AddComponent<ActorController>();
        actorController.Init(this);

        WingsShowType = Runtime.Current.Settings.GetInt(WingsSetting);
        runFootPrintInfo = DataManager.actorShowDataProvider.GetFootPrintInfo(RunPrints, configId);
        fightRunFootPrintInfo = DataManager.actorShowDataProvider.GetFootPrintInfo(FightRunPrints, configId);
        Managers.Events.AddEventListener(EventName.OnPlayPlot, OnPlayPlot);
        return true;
    }

    public override void OnUpdate(float time)
    {
        if (IsDestroyed() || stop)
            return;

        // The dispatch runs in here, before the controls are read: a key acts in the frame after it.
        base.OnUpdate(time);
        if (IsDestroyed())
            return;
        ReportCutFlight();
        AllowForGathering();
        UpdateFlyEffect();
        skillModule.UpdateSkill();
        actorController.UpdateController(time);
        processFootPrint();
        updateTargetTipPath();
        m_QualityMgr.SetHighFrameMode(!m_bIsOnAutoFight && (IsPathing || IsJumping() || actorController.IsKeyDown(EControl.eJoyMove)));
        CountDownToPathBadge();
        if (!ProcessAutoDoAction())
            ProcessIdleLongTimeUpdate();
    }

    /// <summary>
    /// Called whenever an action may end, so in each frame in which he stands or runs. Here the player decides what he does next:
    /// walk, fight, go on with a path, or stand.
    /// </summary>
    public override void setToIdleAction()
    {
        // Disabling the controls asks for a dispatch, and a step of the dispatch may disable them.
        if (m_boSettingIdleAction)
            return;
        m_boSettingIdleAction = true;
        try
        {
            Dispatch();
        }
        finally
        {
            m_boSettingIdleAction = false;
        }
    }

    /// <summary>Stands, unless a cut-scene holds the player in his fight stance.</summary>
    public void trySetToIdleAction()
    {
        if (!IsFightIdle(currentAction, currentActionParam) || !Managers.Plot.IsPlaying())
            base.setToIdleAction();
    }

    public bool processWaitAction()
    {
        WaitAction? action = InputWaitAction ?? InputWaitAction2;
        if (InputWaitAction != null)
            InputWaitAction = null;
        else
            InputWaitAction2 = null;
        return action != null && action();
    }

    public override void SetAction(
        ActionType type, int param, float time = 0, float cross = 0, bool loopAnimation = false, bool showLastFrame = false)
    {
        (ActionType before, int paramBefore) = (currentAction, currentActionParam);
        base.SetAction(type, param, time, cross, loopAnimation, showLastFrame);

        bool ran = before == ActionType.Run, runs = type == ActionType.Run;
        if (ran != runs || (runs && param != paramBefore))
            prepareStepSounds();
        if (IsFightIdle(type, param))
            ToStopTrustee();
        if (type is not (ActionType.Idle or ActionType.Hurt))
            nIdleTimeWait = 0;
        else if (nIdleTimeWait == 0)
            SetIdleLongTimeWait();
    }

    /// <summary>Counted: two disables need two enables.</summary>
    public override void SetControlEnabled(bool enable)
    {
        if (enable)
        {
            if (actorController.EnableControlRefer < 0)
                actorController.EnableControlRefer++;
        }
        else if (actorController.EnableControlRefer-- == 0)
        {
            base.StopMove(true);
            StopSkillAttack();
            setToIdleAction();
        }
    }

    /// <summary>Counted as well: an enable too many doesn't outweigh the next disable.</summary>
    public override void SetAttackControlEnabled(bool enable) =>
        actorController.EnableAttackControlRefer = Math.Min(actorController.EnableAttackControlRefer + (enable ? 1 : -1), 0);

    public override bool SetVisible(bool show)
    {
        if (!base.SetVisible(show))
            return false;
        SetControlEnabled(show);
        return true;
    }

    public override void CancelLocalStatus()
    {
        base.CancelLocalStatus();
        StopPathing();
    }

    public override void Die(uint sponsorId, bool immediately)
    {
        ForgetWaitingCasts();
        base.Die(sponsorId, immediately);

        // Falling has taken him off his mount, but not off one that still loads.
        if (mountId >= 0)
            SetMountId(0);
        CancelSkillTarget();
        CancelLocalStatus();
        CancelTraceSkill();
    }

    public override void Struck(CustomActor? sponsor, long damage, bool isHuiXin, bool isYinZhi, DamageSource ds)
    {
        base.Struck(sponsor, damage, isHuiXin, isYinZhi, ds);
        if (sponsor != null && ActorMgr.GetCurrentTarget() == null)
            ActorMgr.SetCurrentSelectTarget(sponsor, false);
        ToStopTrustee();
    }

    public void OnPlayPlot(object? sender, EventArgs? args)
    {
        actorController.CheckTranfer(false);
        actorController.ReleaseInput();
    }

    public override void OnDestroy()
    {
        if (IsDestroyed())
            return;
        StopPathing();
        EndJump();
        base.OnDestroy();
        actorController?.Destroy();
        ClearFlyEffect();
        RemoveBadges();
        _targetTip.Dispose();
        Managers.Events.RemoveEventListener(EventName.OnPlayPlot, OnPlayPlot);
    }

    public void Dispose()
    {
        OnDestroy();
        DestroyGameObject();
    }

    private static bool IsFightIdle(ActionType type, int param) => type == ActionType.Idle && param == (int)IdleType.FightIdle;

    /// <summary>What the player does next: the first of these that has something to do.</summary>
    private void Dispatch()
    {
        if (stop)
        {
            trySetToIdleAction();
            return;
        }
        if (IsRemoteRunning || PlayQueuedSkill())
            return;
        if (battleModule.IsDie)
        {
            StopAutoFight();
            trySetToIdleAction();
            return;
        }
        if (AreControlsDisabled)
        {
            processFollowActor();
            if (moveToNextWayPoint(true))
                return;
            StopLocalMove();
            trySetToIdleAction();
            return;
        }
        if (FinishToFight())
            return;
        if (processWaitAction())
        {
            StopFollowing();
            return;
        }
        if (processRushAttack() || processAttack() || enterMoveStatement(true))
        {
            StopFollowing();
            setAutoFightWait();
            return;
        }
        if (traceSkillTarget() || processFollowPlayer())
            return;
        processFollowActor();
        processAutoFight();
        if (moveToNextWayPoint(true))
            return;

        if (IsMoving())
            StopMove(true);
        if (ActionCanComplete(Now))
            trySetToIdleAction();
    }

    /// <summary>What tables and scripts set for whoever is played in this run; it outlasts a reconnect.</summary>
    private sealed class RunValues
    {
        public float MaxAutoFightDistance { get; set; } = 10;

        public bool PlaysToFight { get; set; }
    }
}
