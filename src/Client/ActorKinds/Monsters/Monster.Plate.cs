using Corelay.Formats;
using static Corelay.Resources.MonsterInfo;

namespace Corelay.ActorKinds;

// When name and HP bar show: always, from the first blow on, while selected, or only during a fight.
public partial class Monster
{
    private const float FadeStartSeconds = 2.5f;
    private const float FadeEndSeconds = 3;

    /// <summary>Longer than the fade lasts, so it begins with a small step down.</summary>
    private const float FullFadeSeconds = 0.6f;

    /// <summary>Coming to life counts as a blow. Null while no fade is due.</summary>
    private float? _lastStruckTime;

    protected override bool ShowsNameWhenStruck => base.ShowsNameWhenStruck || ShowsPlateOnlyInFight;

    protected override bool ShowsHpBarWhenStruck => base.ShowsHpBarWhenStruck || ShowsPlateOnlyInFight;

    protected override bool ShowsHpBarAtRest => base.ShowsHpBarAtRest && !MonsterCantSelecteState();

    /// <summary>This rule for the name holds for the HP bar too, whatever the bar's own says.</summary>
    private bool ShowsPlateOnlyInFight => monsterInfo.nShowName == VisibleType.eAttackSelectShow;

    public override bool headInitVisible() =>
        monsterInfo is not { nShowName: VisibleType.eSelectShow, nShowHpBar: VisibleType.eSelectShow };

    public void RefreshHeadInfo()
    {
        _lastStruckTime = Now;
        ShowPlateAtRest();
        if (monsterInfo.nShowName == VisibleType.eVisible)
            ApplyRowNameColor();
        SetHeaderName(PlateName);
    }

    public void RefreshMonsterHpState() => ShowHp(ShowsHpBarAtRest);

    public override void RefreshHeadOnSelectState(bool bSelect)
    {
        if (bSelect)
            headTitleComp?.SetVisible(true);
        if (monsterInfo.nShowName == VisibleType.eSelectShow || ShowsPlateOnlyInFight)
            ShowName(bSelect);
        if (monsterInfo.nShowHpBar == VisibleType.eSelectShow || ShowsPlateOnlyInFight)
            ShowHp(bSelect);
    }

    public override void SetHpBarColor()
    {
        bool isEnemy = ActorMgr.localPlayer is not { } player || FightUtil.GetCampInfo(player, this) == CampInfo.Enemy;
        headTitleComp?.SetHpBarColor(isEnemy ? HpBarType.eRed : HpBarType.eGreen);
    }

    public override void OnUpdate(float time)
    {
        base.OnUpdate(time);
        if (_lastStruckTime is { } struck && ShowsPlateOnlyInFight)
            FadePlate(time - struck);
    }

    /// <summary>The fade waits while the monster stands in the target frame.</summary>
    private void FadePlate(float sinceLastBlow)
    {
        if (sinceLastBlow <= FadeStartSeconds || ActorMgr.localPlayer is not { } player || player.targetIdFromHp == globalId)
            return;
        if (sinceLastBlow < FadeEndSeconds)
        {
            SetShowGroupAlpha((FadeEndSeconds - sinceLastBlow) / FullFadeSeconds);
            return;
        }

        _lastStruckTime = null;
        ShowName(false);
        ShowHp(false);
        // The bar of its next cast hangs there too.
        SetShowGroupAlpha(1);
    }
}
