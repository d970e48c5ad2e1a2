using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>The looks of one button of the skill panel: icon, lock, cooldown and flashes.</summary>
public class SkillButton : IDisposable
{
    /// <summary>The effect at the end of a cooldown.</summary>
    public const uint ReadyFlash = 685;

    private const float SecondsBetweenCountdownUpdates = 0.5f;
    private const int HighlightOrder = 70;

    public SceneObject buttonObject = null!;
    public SceneObject oLock = null!;
    public Text txtOpenLv = null!;
    public Text txtTips = null!;
    public bool bHasOpen;

    /// <summary>It is shown, locked, before it opens.</summary>
    public bool bPreOpen;

    /// <summary>The lock's countdown; it takes minutes, a colon and seconds.</summary>
    public string sUnLock = "";

    private readonly IconSlot _icon;
    private Image _skillMasks = null!;
    private SceneObject _skillMaskBgs = null!;
    private Graphic? oSkillCircle;
    private UIEffectInstance? uiChangeEffect;
    private float nUpdateLockTime;
    private float nUpdateEndTime;
    private int _shownSeconds;

    public SkillButton() => _icon = new IconSlot(icon => Icon.Sprite = Sprite.Whole(icon) ?? OldSprite);

    public uint SkillId { get; set; }

    public SceneObject GO { get; private set; } = null!;

    public Image Icon { get; private set; } = null!;

    /// <summary>The template's picture, which shows while no icon does.</summary>
    public Sprite? OldSprite { get; private set; }

    public string? IconPath => _icon.Path;

    protected Text CountdownText { get; private set; } = null!;

    /// <summary>What a button without a countdown says on its lock.</summary>
    protected static string LockedText => HudText.Get(8, 7);

    /// <summary>A flash that ends by itself. It leaves its parent, so that a button which is hidden doesn't take it along.</summary>
    public static void PlaySKillCdEffect(uint effectId, Transform parent) =>
        Managers.UIEffect.PlayEffect(effectId, parent, Vector3.Zero, static effect =>
        {
            effect.SetUIParent(null);
            effect.GetTransform()?.SetAsFirstSibling();
        });

    /// <param name="index">The end of the names of the button's parts.</param>
    public virtual void InitUI(SceneObject button, string index)
    {
        buttonObject = button;
        SetSkillButton(button.Part($"oSkillIcon{index}"));
        GO.SetActive(true);
        oLock = button.Part($"oLock{index}");
        (txtOpenLv, txtTips) = (oLock.Part<Text>("txtOpen"), button.Part<Text>($"txtTip{index}"));
        (_skillMasks, _skillMaskBgs) = (button.Part<Image>($"oImgSkillMaskCol{index}"), button.Part($"oImgSkillMask{index}"));
        CountdownText = button.Part<Text>($"txtCd{index}");
        oSkillCircle = button.FindChild("oSkillCircle")?.GetComponent<Graphic>();
        ClearCD();
    }

    public void SetSkillButton(SceneObject icon)
    {
        (GO, Icon) = (icon, icon.Part<Image>());
        OldSprite = Icon.Sprite;
        GO.SetActive(false);
    }

    /// <summary>Loads an icon; null gives it back.</summary>
    public void ShowIcon(string? path)
    {
        if (path == null)
            _icon.Clear();
        else
            _icon.Load(path);
    }

    public void SetGray(bool gray)
    {
        Icon.Material = gray ? Managers.Shader.GetMaterialUIGray() : null;
        oSkillCircle?.Material = Icon.Material;
    }

    public void SetEffectType() => _skillMasks.FillMethod = FillMethod.Vertical;

    public void ClearCD()
    {
        (_skillMasks.FillAmount, CountdownText.Value, _shownSeconds) = (0, "", 0);
        _skillMaskBgs.SetActive(false);
    }

    /// <summary>Shows a skill's cooldown. When that is over it clears the skill's end time.</summary>
    public void UpdateCD(SkillInfo? info, float fullSeconds)
    {
        if (info == null || info.cdEndTime == 0)
            ClearCD();
        else if (!ShowCooldown(info.cdEndTime, fullSeconds))
            info.cdEndTime = 0;
    }

    /// <summary>Minutes and seconds until an end, over a mask that grows.</summary>
    public void UpdateEndTime(float endTime, float total)
    {
        float now = GameTime.Now, left = endTime - now;
        if (left > 0 && now < nUpdateEndTime + SecondsBetweenCountdownUpdates)
            return;
        nUpdateEndTime = now;
        _skillMasks.FillAmount = left < 0 ? 0 : (total - left) / total;
        CountdownText.Value = left < 0 ? "" : Util.BuildMinuteSecondsString(HudText.WholeSeconds(left));
    }

    public void UpdateWaitEndTime(float endTime, float total) => UpdateEndTime(endTime, total);

    public void UpdateLockTime(float endTime, float total)
    {
        if (GameTime.Now < nUpdateLockTime + SecondsBetweenCountdownUpdates)
            return;
        nUpdateLockTime = GameTime.Now;
        UpdateLockTimeShow(endTime, total);
    }

    /// <summary>The time until the button opens, on its lock.</summary>
    public void UpdateLockTimeShow(float endTime, float total)
    {
        float left = endTime - GameTime.Now;
        if (left < 0)
        {
            (_skillMasks.FillAmount, CountdownText.Value, txtOpenLv.Value) = (1, "", LockedText);
            SetGray(false);
            return;
        }
        (int minutes, int seconds) = Math.DivRem(HudText.WholeSeconds(left), 60);
        (_skillMasks.FillAmount, txtOpenLv.Value) = ((total - left) / total, Language.Fill(sUnLock, minutes, ":", seconds));
    }

    /// <summary>Replaces the button's highlight; 0 for none.</summary>
    public void PlaySKillChangeEffect(uint effectId)
    {
        if (uiChangeEffect is { effectInstance: not null })
            uiChangeEffect.Destroy();
        uiChangeEffect = effectId == 0 ? null : Managers.UIEffect.PlayEffect(effectId, buttonObject.Transform, Vector3.Zero, effect =>
        {
            effect.SetUIParent(buttonObject.Transform);
            effect.GetTransform()?.SetAsFirstSibling();
            effect.SetSortOrder(LogicManager.nMainPanelOrder + HighlightOrder);
            // Particles stop while the HUD is hidden, which must not count as the end of a highlight that loops.
            effect.SetAutoDestroy(effect.effectInstance?.particle_system is not { Loop: true });
        });
    }

    public void Dispose()
    {
        _icon.Clear();
        PlaySKillChangeEffect(0);
    }

    /// <summary>Whole seconds over a mask that shrinks. When none are left it flashes and answers false.</summary>
    protected bool ShowCooldown(float endTime, float fullSeconds)
    {
        float left = endTime - GameTime.Now, share = left > 0 && fullSeconds > 0 ? left / fullSeconds : 0;
        if (Util.IsZero(share))
        {
            ClearCD();
            PlaySKillCdEffect(ReadyFlash, CountdownText.Transform.Parent!);
            return false;
        }
        _skillMasks.FillAmount = share;
        _skillMaskBgs.SetActive(true);
        if (HudText.WholeSeconds(left) is var seconds && seconds != _shownSeconds)
            (_shownSeconds, CountdownText.Value) = (seconds, $"{seconds}");
        return true;
    }
}
