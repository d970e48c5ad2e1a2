using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>The frame of the selected target. Players and monsters share one look; a boss has his own.</summary>
public sealed class TargetHead : IDisposable
{
    private SceneObject? oTargetHeadPanel;
    private SceneObject oOldGrp = null!;
    private SceneObject oImgPeak = null!;
    private Slider targetHpProgress = null!;
    private Slider targetHuDunProgress = null!;
    private Text targetHpProgressText = null!;
    private Text targetHuDunProgressText = null!;
    private Text targetName = null!;
    private Text targetLevel = null!;
    private TargetPortrait _portrait = null!;
    private BossFrame _boss = null!;

    /// <summary>Levels above it count from 1 again, beside a badge.</summary>
    private int peakLevel;

    private (uint Id, ActorType Kind, string Name, int Level, int Job) _target = (0, default, "", 0, 0);
    private bool isBossTarget;
    private long lastMaxHpValue;

    public void Init(SceneObject go)
    {
        go.SetActive(false);
        go.OnClick(OnHeadClick);

        oOldGrp = go.Part("oldGrp");
        oOldGrp.Part("oBtnClose").OnClick(ClearTargetInfo);
        (targetHpProgress, targetHpProgressText) = (oOldGrp.Bar("Slider"), oOldGrp.Part<Text>("oHPProgressText"));
        (targetHuDunProgress, targetHuDunProgressText) = (oOldGrp.Bar("HuDunSlider"), oOldGrp.Part<Text>("HuDunSlider/oHuDunVal"));
        (targetName, targetLevel) = (oOldGrp.Part<Text>("oTextName"), oOldGrp.Part<Text>("oPeakLevelAvatar/oTxtLevel"));
        oImgPeak = oOldGrp.Part("oPeakLevelAvatar/oImgPeak");
        _portrait = new TargetPortrait(oOldGrp.Part<Image>("oImgHead"));
        _boss = new BossFrame(go.Part("oBossGrp"), ClearTargetInfo);
        peakLevel = GlobalValues.Integer("nPeakLevel");

        // Players choose their own names.
        targetName.KnowsTags = false;
        oTargetHeadPanel = go;
    }

    public bool IsTargetHeadVisible() => oTargetHeadPanel is { IsActive: true };

    /// <param name="nJob">The actor's model.</param>
    /// <param name="actorId">Its row in the table of its kind.</param>
    public void SetTargetInfo(
        uint globalId, ActorType actorType, string taretName, int targetLv, string? assetPath, string? assetName, int nJob,
        bool isCommonMonster, uint actorId)
    {
        // Every cast selects its target again, which must not restart a drain or take a photo away.
        if (oTargetHeadPanel == null || (IsTargetHeadVisible() && _target == (globalId, actorType, taretName, targetLv, nJob)))
            return;
        MonsterInfo? monster = actorType == ActorType.eMonster ? DataManager.monsterDataProvider.GetMonsterInfo(actorId) : null;
        isBossTarget = monster != null && Util.IsBid(monster.flag, (int)MonsterInfo.FlagType.eBoss);
        _boss.Stop();
        if (actorType is not (ActorType.ePlayer or ActorType.eMonster))
        {
            ClearTargetInfo();
            return;
        }

        _target = (globalId, actorType, taretName, targetLv, nJob);
        oTargetHeadPanel.SetActive(true);
        oOldGrp.SetActive(!isBossTarget);
        _boss.Group.SetActive(isBossTarget);
        if (isBossTarget)
            ShowBoss(monster!);
        else
            ShowOrdinary(assetPath, assetName);
    }

    public void SetTargetHp(long nCurHp, long nMaxHp)
    {
        if (oTargetHeadPanel == null)
            return;
        lastMaxHpValue = nMaxHp;
        if (isBossTarget)
        {
            _boss.SetHp(nCurHp, nMaxHp);
            return;
        }
        (targetHpProgress.Value, targetHpProgressText.Value) = (HudText.BarShare(nCurHp, nMaxHp), HudText.Fraction(nCurHp, nMaxHp));
        if (nCurHp == 0)
            ClearTargetInfo();
    }

    public void SetTargetHuDun(long nCurHuDun, long nMaxHuDun)
    {
        if (oTargetHeadPanel == null || isBossTarget)
            return;
        targetHuDunProgress.Value = HudText.BarShare(nCurHuDun, nMaxHuDun);
        targetHuDunProgressText.Value = HudText.Fraction(nCurHuDun, nMaxHuDun);
        targetHuDunProgressText.SceneObject.SetActive(nMaxHuDun != 0);
    }

    internal static void TellScripts(bool isShown) => ScriptCall.Run("CBattleModule.TargetHeadChange", isShown);

    public void ClearTargetInfo()
    {
        if (!IsTargetHeadVisible())
            return;
        oTargetHeadPanel!.SetActive(false);
        TellScripts(isShown: false);
    }

    /// <summary>A boss who has died loses his last layers first.</summary>
    public void ClearTargetInfoEx(bool boDie)
    {
        if (boDie && isBossTarget && lastMaxHpValue > 0)
            SetTargetHp(0, lastMaxHpValue);
        else
            ClearTargetInfo();
    }

    /// <summary>Shows the photo of the player in the frame.</summary>
    public void UpdateTargetHeadIcon(string charId, int picIndex)
    {
        if (IsTargetHeadVisible() && _target is { Kind: ActorType.ePlayer, Id: not 0 })
            _portrait.ShowPhoto(charId, picIndex);
    }

    public void Dispose()
    {
        if (oTargetHeadPanel == null)
            return;
        _portrait.Dispose();
        _boss.Dispose();
        (oTargetHeadPanel, isBossTarget) = (null, false);
    }

    private void ShowOrdinary(string? assetPath, string? assetName)
    {
        bool isPeak = _target.Level > peakLevel;
        oImgPeak.SetActive(isPeak);
        targetLevel.Value = _target.Level == 0 ? "" : $"{(isPeak ? _target.Level - peakLevel : _target.Level)}";
        targetName.Value = _target.Name;
        if (_target.Kind == ActorType.eMonster)
        {
            _portrait.ShowMonster(assetPath, assetName);
            return;
        }

        // The scripts answer with the photo, if he has one.
        _portrait.ShowJob(_target.Job);
        ScriptCall.Run("PlayerPicDataManager.ReqGlobalIdToCharId", _target.Id);
    }

    private void ShowBoss(MonsterInfo boss)
    {
        _boss.Begin(_target.Name, _target.Level, boss.nPerHpValue, boss.bHideHpVal, boss.nAngerValue);
        if (ActorMgr.GetActor(_target.Id)?.battleModule is { } battle)
            SetTargetHp(battle.CurrentHP, battle.MaxHP);
    }

    private void OnHeadClick()
    {
        Vector3 at = _portrait.Position;
        if (_target.Kind == ActorType.ePlayer)
            ScriptCall.Run("ClickSelecteTarget", at.X, at.Y, at.Z, _target.Id, _target.Name, _target.Level, _target.Job);
    }
}
