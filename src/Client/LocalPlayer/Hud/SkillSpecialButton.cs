using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>The button that calls the general: his head, and the cooldown of his skill.</summary>
public class SkillSpecialButton : SkillButton
{
    private Vector3 tInitPos;
    private Vector3 skill6Pos;

    private static LocalPlayer? Hero => ActorMgr.localPlayer;

    private static Skill? SpecialSkill => DataManager.skillDataProvider.GetSkillData(Hero?.SpecialSkillId ?? 0);

    public override void InitUI(SceneObject button, string index)
    {
        base.InitUI(button, index);
        button.SetActive(false);
        tInitPos = button.Transform.LocalPosition;
    }

    public void SetSkill6Pos(Vector3 position) => skill6Pos = position;

    public void ResetButtonPos()
    {
        buttonObject.Transform.LocalPosition = tInitPos;
        UpdateSkillIcon();
    }

    public bool BeShowButton() => Hero is { SpecialSkillId: not 0 };

    public void updateSkillState(Transform sixthButton) => SetCheckVisible(sixthButton);

    public void SetCheckVisible(Transform sixthButton)
    {
        bool show = BeShowButton();
        buttonObject.SetActive(show);
        oLock.SetActive(!show);
        if (!show)
            return;
        if (!Hero!.IsChangeRoleStateIng() && !sixthButton.IsValidLocalPos())
            buttonObject.Transform.LocalPosition = skill6Pos;
        UpdateSkillIcon();
    }

    public void UpdateSkillIcon()
    {
        if (!BeShowButton())
        {
            buttonObject.SetActive(false);
        }
        else if (DataManager.wujiangDataProvider.GetWujiangInfo(Hero!.equipHeroId) is { nHeadIcon: not 0 } general)
        {
            ShowIcon($"icons/wujiang/head/{general.nHeadIcon}.png");
            txtTips.Value = SpecialSkill?.SkillTip ?? txtTips.Value;
            bHasOpen = true;
            GO.SetActive(true);
        }
        else
        {
            ShowIcon(null);
        }
    }

    public void UpdateSpecialCD()
    {
        if (Hero is not { SpecialSkillCD: >= 0, SpecialSkillId: not 0 } hero)
            return;
        uint wholeSeconds = (SpecialSkill?.Levels.Get(hero.SpecialSkillLevel)?.CD ?? 0) / 1000;
        if (!ShowCooldown(hero.SpecialSkillCD, wholeSeconds))
            hero.SetSpecialSkillCd(0);
    }
}
