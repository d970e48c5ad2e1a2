namespace Corelay.LocalPlay;

// Two timers let the scripts take over from a player who does nothing. An end time of 0 is off.
public partial class LocalPlayer
{
    private const float HangUpRetrySeconds = 3;

    /// <summary>The activity that the scripts run; 0 for none.</summary>
    public int playFunc;

    public bool bPlayFuncIdleLongTimeAction = true;

    private GlobalInteger _idleStopNoticeTime = new("nIdleStopNoticeTime");
    private GlobalInteger _autoDoActionTime = new("nAutoDoActionTime");
    private float m_fAutoDoActionWait;
    private float nIdleTimeWait;

    /// <summary>Seconds of standing until the scripts are asked to hang up.</summary>
    public int IdleStopNoticeTime => _idleStopNoticeTime.Read();

    /// <summary>Seconds without input until the scripts are asked to act.</summary>
    public int nAutoDoActionTime => _autoDoActionTime.Read();

    /// <summary>The player did something. The reasons 2 and 3 are the scripts' own errands and don't count.</summary>
    public void SetAutoDoActionWait(byte reason)
    {
        if (reason is 2 or 3)
            return;
        m_fAutoDoActionWait = Now + nAutoDoActionTime;
        if (m_fAutoFightSyncWaitTime <= Now)
            OnAutoFightStartCallBack();
    }

    public void SetIdleLongTimeWait() => nIdleTimeWait = Now + IdleStopNoticeTime;

    public void SetPlayFuncData(int playFunc, bool guajiLock)
    {
        bGuaJiPriorMonster = guajiLock;
        this.playFunc = playFunc;
        if (DataManager.globalDataProvider.GetPlayFuncDataInfo(playFunc) is { } rules)
            bPlayFuncIdleLongTimeAction = rules.bIdleLongTimeAction;
    }

    public bool ProcessAutoDoAction()
    {
        if (!IsDue(m_fAutoDoActionWait))
            return false;
        m_fAutoDoActionWait = 0;
        return LogicManager.fAutoDoAction?.Invoke() ?? false;
    }

    public void ProcessIdleLongTimeUpdate()
    {
        if (!IsDue(nIdleTimeWait))
            return;
        if (!bPlayFuncIdleLongTimeAction || !IsVisible())
            nIdleTimeWait = 0;
        else if (LogicManager.fLongIdleAutoHangup is { } hangUp)
            nIdleTimeWait = hangUp() ? 0 : Now + HangUpRetrySeconds;
    }

    private static bool IsDue(float endTime) => endTime > 0 && Now >= endTime;
}
