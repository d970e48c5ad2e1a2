using Engine;

namespace Corelay.LocalPlay;

// Changing into a monster for a while, and the wait until the next time.
public partial class LocalPlayer
{
    private const float SecondsBetweenChangeRequests = 0.3f;

    /// <summary>The player has a form to change into.</summary>
    public bool bOpenChangeShow;

    private GlobalInteger _changeSeconds = new("nChangeShowCD");
    private GlobalInteger _changeWaitSeconds = new("nChangeShowWaitCD");
    private ushort nToChangeMonId;
    private ushort nToChangeWeapon;
    private ushort nToChangeWings;
    private float nSelfChangeShowTick;

    /// <summary>Seconds that a transformation lasts.</summary>
    public int nChangeShowCDConst => _changeSeconds.Read();

    /// <summary>Seconds from its end until the next one.</summary>
    public int nChangeShowWaitCDConst => _changeWaitSeconds.Read();

    public void SetChangeMonData(ushort monId, ushort weapon, ushort wings) =>
        (nToChangeMonId, nToChangeWeapon, nToChangeWings) = (monId, weapon, wings);

    public bool SelfChangeShow(bool isAutoChange)
    {
        if ((isAutoChange && !ActorMgr.autoChangeShow) || AreControlsDisabled || !bOpenChangeShow
            || nChangeShowCD >= Now || nChangeShowWaitCD >= Now || Now < nSelfChangeShowTick)
            return false;
        nSelfChangeShowTick = Now + SecondsBetweenChangeRequests;
        SetMountId(0);
        int untilNext = nChangeShowCDConst + nChangeShowWaitCDConst;
        SetChangeModelId(nToChangeMonId, nToChangeWeapon, nToChangeWings, nChangeShowCDConst, untilNext, true);
        BattleModule.SendChangeShow(nToChangeMonId);
        return true;
    }

    /// <summary>Transforms if the settings let automatic fighting do so.</summary>
    public bool TryToChangeShow() => !bChangeModel && SelfChangeShow(true);

    public override void SetChangeModelId(ushort nChangeMonId, ushort nWeapon, ushort nWings, float nShowCD, float nWaitCD, bool bUpdate)
    {
        bool changes = nChangeMonId != this.nChangeMonId;
        base.SetChangeModelId(nChangeMonId, nWeapon, nWings, nShowCD, nWaitCD, bUpdate);
        if (nShowCD != 0 && nChangeMonId != 0)
            nChangeShowCD = Now + nShowCD;

        // The wait puts the usual skills on the bar, so the form's own are put there after it, also when the form stays.
        if (nWaitCD != 0)
            SetChangeShowWaitCD(nWaitCD);
        if (changes || (nWaitCD != 0 && nChangeMonId != 0))
            actorController.SetShowState(nChangeMonId != 0);
    }

    public override void SetChangeShowWaitCD(float nWaitCD)
    {
        nChangeShowWaitCD = nWaitCD == 0 ? 0 : Now + nWaitCD;
        actorController.SetShowState(false);
    }

    public override void onChangeModelLoaded(SceneObject model, int id)
    {
        base.onChangeModelLoaded(model, id);
        StartChangeModelSkill();
    }

    public override void onChangePlayerLoaded(SceneObject model, int id)
    {
        bool wasTransformed = bChangeModel;
        base.onChangePlayerLoaded(model, id);
        if (!wasTransformed)
            StartChangeModelSkill();
    }

    /// <summary>The form's body may come when he has died or left the scene meanwhile.</summary>
    public bool StartChangeModelSkill() => !battleModule.IsDie && !stop && StartSkillHit(ActorChangeSkillConst.Birth_Skill_Index);

    /// <summary>Himself again: he mounts for the rest of a long way.</summary>
    public override void OnRestChangeModel()
    {
        if (!mountShowed && tryMount && UnderPathing && CanEquipMount(false, true))
            OnMountOperater();
    }
}
