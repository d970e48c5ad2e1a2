/*
 * Connects the skill panel's widgets with the player's cooldowns. InitSkills looks up the parts
 * and hands the bar and the two extra buttons their places; from then on UpdateCooldowns is called
 * with the current time and moves the masks. The player holds cooldowns as end times in game time,
 * where zero means that none is running, and the code here resets those of the jump and the
 * advanced skills once they have passed. SetShowState swaps the panel between normal and
 * transformed skills.
 */
using Engine;
using static Corelay.LocalPlay.Control;

namespace Corelay.LocalPlay;

// The skill panel: the bar, the buttons of transformation and general, and the cooldowns of the jump and the advanced skills.
public partial class ActorController
{
    private const float SecondsBetweenBarUpdates = 0.2f;
    private const uint BarSlots = 9;

    // The two extra buttons take the places of these slots while those are empty.
    private const uint SlotOfChangeButton = 5;
    private const uint SlotOfSpecialButton = 6;

    private readonly ActorSkill actorSkill = new();
    private readonly SkillChangeButton actorChangeShow = new();
    private readonly SkillSpecialButton actorSpecialSkill = new();
    private SceneObject oImgNormalHit = null!;
    private SceneObject oAdvanceSkillNode = null!;
    private Transform oImgSill6Rect = null!;
    private Image _jumpMasks = null!;
    private (SceneObject Overlay, Image Mask) _bf, _aq, _jn;
    private float updateCDTime;

    /// <summary>
    /// Slots count from 1 here, while the buttons behind CheckSkillIsOpenByIndex and GetBtnOrgPos
    /// count from 0. An index above 9 is ignored.
    /// </summary>
    public void UpdateSkillIcon(uint index, uint skillId)
    {
        if (index > BarSlots)
            return;
        actorSkill.UpdateSkillIcon(index, skillId);
        if (index != SlotOfChangeButton)
            return;
        // An icon for slot 5 claims the place that the transformation's button may have borrowed,
        // so the extra buttons are told to reset their positions.
        actorChangeShow.ResetButtonPos();
        actorSpecialSkill.ResetButtonPos();
    }

    /// <summary>Shows a skill that isn't open yet.</summary>
    public void UpdateFightReadyInfo(uint index, uint skillId) => actorSkill.UpdateFightReadyInfo(index, skillId);

    public bool CheckSkillIsOpenByIndex(uint index) => actorSkill.CheckSkillBtIsOpenByIndex(index);

    public void UpdateChangePreCD(bool open, float pre, float total) => actorChangeShow.UpdateChangePreCD(pre, total);

    public void SetChangeShowOpenState(bool open) => actorChangeShow.SetChangeShowOpenState(open);

    /// <summary>
    /// Has to be called after the main panel's order has changed, because the countdown's order is
    /// computed from it once and then stays.
    /// </summary>
    public void SetMainPanelOrder() => actorChangeShow.SetSortLayer();

    public void OnUpdateSpecialSkillId() => actorSpecialSkill.updateSkillState(oImgSill6Rect);

    /// <summary>Swaps the panel to the skills of the transformation, or back. The buttons that go are released.</summary>
    public void SetShowState(bool changed)
    {
        actorSkill.SetShowState(changed);
        oImgNormalHit.SetActive(!changed);
        oAdvanceSkillNode.SetActive(!changed);
        actorChangeShow.SetShowState(changed);
        if (changed)
        {
            controlState.Release(EControl.eSkill1, EControl.eSkill6);
            controlState.Release(EControl.eSkillBF, EControl.eSkillJN);
        }
        else
        {
            controlState.Release(EControl.eSkill7, EControl.eSkill9);
        }
    }

    public void updateSkillCDState(float time)
    {
        // The bar is refreshed at most five times a second: after an update at 10.0 the next can
        // come at 10.2.
        if (time < updateCDTime + SecondsBetweenBarUpdates)
            return;
        updateCDTime = time;
        actorSkill.updateSkillCDState(time, _player.skillModule);
    }

    public void updateJumpCD()
    {
        // Zero means that no jump cooldown runs; the mask was already emptied when the last one
        // ended.
        if (Util.IsZero(_player.JumpCD))
            return;
        float left = _player.JumpCD - GameTime.Now;
        // The mask shrinks with the time left: 3 seconds left of 4 give 0.75. Without a jump
        // configuration the time is divided by itself, so the mask stays full until the end.
        _jumpMasks.FillAmount = left > 0 ? left / (AttrDataProvider.JumpCfg?.nJumpCD ?? left) : 0;
        // Clearing the end time makes the next calls return early.
        if (left < 0)
            _player.JumpCD = 0;
    }

    public void updateBFSkillCD() => ShowCooldown(_player.BFCooldown, _bf.Overlay, _bf.Mask);

    public void updateAQSkillCD() => ShowCooldown(_player.AQCooldown, _aq.Overlay, _aq.Mask);

    public void updateJNSkillCD() => ShowCooldown(_player.JNCooldown, _jn.Overlay, _jn.Mask);

    /// <summary>An advanced skill's mask fills up while the skill gets ready.</summary>
    private static void ShowCooldown(Cooldown cooldown, SceneObject overlay, Image mask)
    {
        // An end time of zero marks a cooldown that has been dealt with, so the flash below isn't
        // repeated.
        if (Util.IsZero(cooldown.EndTime))
            return;
        float left = cooldown.EndTime - GameTime.Now;
        overlay.SetActive(left >= 0);
        // The reverse of the jump's mask: 2 seconds left of 8 give 1 - 0.25 = 0.75, and the value
        // nears 1 towards the end. Once the time is up it falls to 0 and the overlay is hidden.
        mask.FillAmount = left > 0 ? 1 - (left / cooldown.Seconds) : 0;
        if (left >= 0)
            return;
        cooldown.EndTime = 0;
        // The flash starts at the overlay's parent, as the overlay itself has just been switched
        // off.
        SkillButton.PlaySKillCdEffect(SkillButton.ReadyFlash, overlay.Transform.Parent!);
    }

    /// <summary>
    /// Order matters: the node of the advanced skills is looked up before AdvancedButton searches
    /// in it, and actorSkill is initialised before it is asked for the original places of its
    /// buttons.
    /// </summary>
    private void InitSkills(SceneObject main)
    {
        SkillControl buttons = AddControl<SkillControl>();
        buttons.InitWithObject(_panels.Skills);
        buttons.OnSkillFire = SkillFire;

        (oImgNormalHit, oAdvanceSkillNode) = (main.Part("oImgNormalHit"), main.Part("oAdvanceSkillNode"));
        oImgSill6Rect = main.Part("oImgSill6").Transform;
        _jumpMasks = main.Part<Image>("oImgJumpBg/oImgJumplMask");
        (_bf, _aq, _jn) = (AdvancedButton("BF"), AdvancedButton("AQ"), AdvancedButton("JN"));

        actorSkill.Init(_player, _panels.Root.Transform);
        actorChangeShow.InitUI(main.Part("oImgChangeNormal"), "Normal");
        // Button indices start at 0, so slot 5 is button 4. The extra button thus knows two
        // places: its own, noted in InitUI, and this one.
        actorChangeShow.SetSkill5Pos(actorSkill.GetBtnOrgPos(SlotOfChangeButton - 1));
        actorSpecialSkill.InitUI(main.Part("oImgSillSpecial"), "Special");
        actorSpecialSkill.SetSkill6Pos(actorSkill.GetBtnOrgPos(SlotOfSpecialButton - 1));

        (SceneObject, Image) AdvancedButton(string kind)
        {
            // The kind completes the names: "BF" finds oImgBFSkill and in it oImgSkillBF and
            // oImgSkillMaskBF.
            SceneObject button = oAdvanceSkillNode.Part($"oImg{kind}Skill");
            return (button.Part($"oImgSkill{kind}"), button.Part<Image>($"oImgSkillMask{kind}"));
        }
    }

    /// <summary>
    /// Can be called each frame: the bar holds itself back to its own interval, while the masks of
    /// jump and advanced skills move with every call as long as a cooldown runs.
    /// </summary>
    private void UpdateCooldowns(float time)
    {
        updateSkillCDState(time);
        updateJumpCD();
        actorChangeShow.UpdateChangeShowCD(time);
        actorSpecialSkill.UpdateSpecialCD();
        updateBFSkillCD();
        updateAQSkillCD();
        updateJNSkillCD();
    }

    /// <summary>
    /// Disposing a button gives its icon back and ends its highlight.
    /// </summary>
    private void DisposeSkills()
    {
        actorSkill.Release();
        actorChangeShow.Dispose();
        actorSpecialSkill.Dispose();
    }
}
