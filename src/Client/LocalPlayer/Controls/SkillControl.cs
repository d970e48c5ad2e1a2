using Engine;

namespace Corelay.LocalPlay;

/// <summary>Turns presses on the buttons of the skill panel into presses of their slots.</summary>
public class SkillControl : Control
{
    private static readonly (string Button, EControl Slot)[] s_buttons =
    [
        .. Enumerable.Range(1, 9).Select(n => ($"oImgSill{n}", EControl.eSkillNormal + n)),
        ("oImgSitBg", EControl.eSkillSit),
        ("oImgJumpBg", EControl.eSkillJump),
        ("oImgNormalHit", EControl.eSkillNormal),
        ("oImgChangeNormal", EControl.eSkillChangeShow),
        ("oImgSillSpecial", EControl.eSkillSpecial),
        ("oAdvanceSkillNode/oImgBFSkill", EControl.eSkillBF),
        ("oAdvanceSkillNode/oImgAQSkill", EControl.eSkillAQ),
        ("oAdvanceSkillNode/oImgJNSkill", EControl.eSkillJN),
    ];

    public Action<EControl, bool>? OnSkillFire;

    private readonly List<EControl> _held = [];
    private SceneObject _skillPanel = null!;

    public void InitWithObject(SceneObject skillPanel)
    {
        _skillPanel = skillPanel;
        foreach ((string button, EControl slot) in s_buttons)
            AddSkillEvent($"oSkillMain/{button}", slot);
    }

    public void AddSkillEvent(string path, EControl slot)
    {
        SceneObject button = _skillPanel.Part(path);
        button.On(UiEventKind.PointerDown, OnSkillFireDownWrapper(slot));
        button.On(UiEventKind.PointerUp, OnSkillFireUpWrapper(slot));
    }

    public Action<PointerEventData> OnSkillFireDownWrapper(EControl slot) => _ =>
    {
        _held.Add(slot);
        OnSkillFire?.Invoke(slot, true);
    };

    public Action<PointerEventData> OnSkillFireUpWrapper(EControl slot) => _ => Release(slot);

    /// <summary>A button that was hidden under the finger never hears that it is lifted.</summary>
    public override void UpdateControl()
    {
        while (_held.Count > 0 && Util.GetTouchCount() == 0)
            Release(_held[0]);
    }

    private void Release(EControl slot)
    {
        _held.Remove(slot);
        OnSkillFire?.Invoke(slot, false);
    }
}
