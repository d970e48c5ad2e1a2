using System.Numerics;
using Corelay.Formats;

namespace Corelay.LocalPlay;

// Fighting by himself around the place where it was switched on. This only chooses; tracing walks and casts.
public partial class LocalPlayer
{
    private const float SecondsBetweenDecisions = 0.1f;
    private const float PauseAfterInput = 1;
    private const float SecondsBetweenStartSignals = 0.4f;
    private const float HomeRadius = 1;

    public bool m_bIsOnAutoFight;
    public OnSwitchAutoFight? OnSwitchAutoFightAction;

    /// <summary>The setting for whom to choose: 1 prefers monsters, 2 players.</summary>
    public int targetType;

    /// <summary>Monsters go before drops.</summary>
    public bool bGuaJiPriorMonster;

    /// <summary>Only actors of this name are attacked; null for all.</summary>
    private string? m_sAutoFightTarget;

    private int m_AutoFightSceneId;
    private Vector3 m_AutoFightStartPoint;
    private bool m_bAutoFightReturn;
    private float m_fAutoFightWait;
    private float m_fAutoFightTick;
    private float m_fAutoFightSyncWaitTime;
    private float _homeUnreachableUntil;

    public delegate void OnSwitchAutoFight(bool on);

    /// <summary>How far he strays from the start before he walks back.</summary>
    public static float MaxAutoFighDist { get => Values.MaxAutoFightDistance; set => Values.MaxAutoFightDistance = value; }

    /// <summary>How far his normal attack reaches.</summary>
    private float StrikeReach => skillModule.GetSkillPosture(NormalSkillId ?? 0)?.Distance ?? 0;

    public bool IsOnAutoFight() => m_bIsOnAutoFight;

    public void SetTargetType(int type) => targetType = type;

    public int GetTargetType() => targetType;

    public void StartAutoFight(string? name)
    {
        if (m_bIsOnAutoFight)
            return;

        // From now on he chooses whom he fights, so he may also pass over the monster that was clicked last.
        (m_bIsOnAutoFight, m_sAutoFightTarget, lockTarget) = (true, name, false);
        CheckResetAutoFightPos();
        actorController.OnAutoFightChange(true);
        ShowAutoFightUIEffect();
        StopPathing();
        StopFollowing();
        ToStopTrustee();
        OnSwitchAutoFightAction?.Invoke(true);
        OnAutoFightStartCallBack();
    }

    public void StopAutoFight()
    {
        if (!m_bIsOnAutoFight)
            return;
        (m_bIsOnAutoFight, m_sAutoFightTarget, m_AutoFightSceneId, m_bAutoFightReturn) = (false, null, 0, false);
        actorController.OnAutoFightChange(false);
        RemoveAutoFightUIEffect();
        OnSwitchAutoFightAction?.Invoke(false);
        LogicManager.fActionAutoFight?.Invoke(false);
    }

    public void SwitchAutoFight()
    {
        if (m_bIsOnAutoFight)
            StopAutoFight();
        else
            StartAutoFight(null);
    }

    /// <summary>The scripts hear of the start again whenever the player has stepped in.</summary>
    public void OnAutoFightStartCallBack()
    {
        m_fAutoFightSyncWaitTime = Now + SecondsBetweenStartSignals;
        if (m_bIsOnAutoFight)
            LogicManager.fActionAutoFight?.Invoke(true);
    }

    public void setAutoFightWait() => (m_fAutoFightWait, _pursuit) = (Now + PauseAfterInput, default);

    /// <summary>Makes the present place the one to fight around.</summary>
    public void CheckResetAutoFightPos()
    {
        if (m_bIsOnAutoFight)
            (m_AutoFightStartPoint, m_AutoFightSceneId, _homeUnreachableUntil, _pursuit) = (GetPositon(), LogicManager.sceneId, 0, default);
    }

    /// <summary>One step of the dispatch; it never ends it.</summary>
    public bool processAutoFight()
    {
        if (!m_bIsOnAutoFight || Now < m_fAutoFightWait)
            return false;
        if (m_AutoFightSceneId != LogicManager.sceneId)
        {
            StopAutoFight();
        }
        else if (Now >= m_fAutoFightTick && !HasPlayerState(PlayerState.eCollect | PlayerState.eDig))
        {
            m_fAutoFightTick = Now + SecondsBetweenDecisions;
            DecideAutoFight();
        }
        return false;
    }

    /// <summary>Answers whether there is something to fight, and looks for it if need be.</summary>
    public bool CheckSkillTargetId()
    {
        if (skillTargetId != 0)
            return true;
        if (ActorMgr.GetSkillTargetByName(m_sAutoFightTarget, targetType) is not { } target || (PassesOver(target) && !IsInReach(target)))
            return false;
        if (!TryToChangeShow())
            SetSkillTarget(target.globalId, (int)GetNextSkill(), false);
        return true;
    }

    /// <summary>Answers whether the player is on his way back to the start.</summary>
    public bool CheckAutoFightReturn(out float distance)
    {
        distance = Vector3.Distance(GetPositon(), m_AutoFightStartPoint);
        if (m_bAutoFightReturn)
        {
            m_bAutoFightReturn = distance >= HomeRadius;
            if (!m_bAutoFightReturn || (UnderPathing && !IsWalkingTo(m_AutoFightStartPoint)))
                return false;
            return m_bAutoFightReturn = WalkHome(PathReasonValue.eKillMon);
        }

        if ((distance < MaxAutoFighDist && m_AutoFightSceneId == LogicManager.sceneId) || playFunc != 0 || !WalkHome())
            return false;
        m_bAutoFightReturn = true;
        CancelSkillTarget();
        ActorMgr.SetCurrentSelectTarget(null, false);
        return true;
    }

    /// <summary>With nothing to do he walks to where the arrow points, or else back to the start.</summary>
    /// <param name="distance">To the start.</param>
    public bool PathToPoint(float distance)
    {
        if (_targetTip.Place is { } tip)
            WalkTo(new Vector3(tip.X, 0, tip.Y));
        else if (IsMoving() || playFunc != 0 || (distance < HomeRadius && m_AutoFightSceneId == LogicManager.sceneId) || !WalkHome())
            return false;
        return true;
    }

    /// <summary>Whoever has come to him can be struck without a step.</summary>
    private bool IsInReach(CustomActor target) => Vector3.Distance(GetPositon(), target.GetPositon()) <= StrikeReach;

    private void DecideAutoFight()
    {
        if ((bGuaJiPriorMonster && CheckSkillTargetId()) || AutoPickUpAndCollect() || CheckAutoFightReturn(out float distance))
            return;
        if (bGuaJiPriorMonster || !CheckSkillTargetId())
            PathToPoint(distance);
    }

    private bool WalkHome(PathReasonValue purpose = PathReasonValue.eCommon)
    {
        if (!KeepsAt(Home, m_AutoFightStartPoint, IsWalkingTo(m_AutoFightStartPoint), HomeRadius, ref _homeUnreachableUntil))
            return false;
        WalkTo(m_AutoFightStartPoint, purpose: purpose);
        return true;
    }

    private void WalkTo(Vector3 place, PathCallBack? arrived = null, PathReasonValue purpose = PathReasonValue.eCommon) =>
        PathTo(LogicManager.sceneId, place.X, place.Z, 0, arrived, cancelSkillTarget: true, equipMount: true, pathReasonValue: purpose);
}
