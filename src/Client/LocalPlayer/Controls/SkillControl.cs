/*
 * Hooks press and release handlers to each button in the table and reports both through
 * OnSkillFire. A press is kept in _held with its finger until the release event arrives, or until
 * UpdateControl finds that the finger is gone. Both ways end in Release.
 */
using Engine;

namespace Corelay.LocalPlay;

/// <summary>Turns presses on the buttons of the skill panel into presses of their slots.</summary>
public class SkillControl : Control
{
    /// <summary>
    /// The numbered buttons count on eSkill1 to eSkill9 following eSkillNormal directly in the
    /// enum: n = 3 pairs oImgSill3 with eSkill3. Reordering the enum would rewire them.
    /// </summary>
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

    private readonly List<(EControl Slot, int FingerId)> _held = [];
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

    /// <summary>
    /// OnSkillFire is read at the press, so it may be assigned after the handlers are hooked up.
    /// </summary>
    public Action<PointerEventData> OnSkillFireDownWrapper(EControl slot) => data =>
    {
        _held.Add((slot, data.PointerId));
        OnSkillFire?.Invoke(slot, true);
    };

    public Action<PointerEventData> OnSkillFireUpWrapper(EControl slot) => data => Release(slot, data.PointerId);

    /// <summary>A button that was hidden under the finger never hears that it is lifted.</summary>
    public override void UpdateControl()
    {
        // Runs backwards because Release takes entries out of the list. A cut-scene ends the
        // presses too, as IsFingerDown then answers no.
        for (int i = _held.Count - 1; i >= 0; i--)
        {
            if (!IsFingerDown(_held[i].FingerId))
                Release(_held[i].Slot, _held[i].FingerId);
        }
    }

    private void Release(EControl slot, int fingerId)
    {
        _held.Remove((slot, fingerId));
        OnSkillFire?.Invoke(slot, false);
    }
}
