/*
 * Runs the transformation's button through its states: hidden, announced with a countdown, open,
 * transformed and waiting. The announcement is kept here as an end time, while the times of
 * transformation and wait are read from the local player. UpdateChangeShowCD picks the one
 * countdown that applies and refreshes the lock, whereas the calls that change the state go
 * through SetCheckVisible to set visibility and place. InitUI must come first, since the other
 * methods use the parts it finds.
 */
using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>
/// The button of the transformation. It is announced with a countdown on its lock, opens, and from then on counts the time
/// of each transformation and the wait after it.
/// </summary>
public class SkillChangeButton : SkillButton
{
    private const uint ReadyHighlight = 2068;
    private const uint TransformedHighlight = 2069;
    private const uint TransformFlash = 2078;
    private const int CountdownOrder = 80;
    private const uint FifthButton = 4;

    /// <summary>The countdown stands at zero for a moment.</summary>
    private const float SecondsAtZero = 0.5f;

    private bool bActionOpen;
    /// <summary>
    /// An end time in game time; 0 when no announcement is running.
    /// </summary>
    private float nChangeShowPreCD;
    /// <summary>
    /// Divides the time left, so it is never set to 0.
    /// </summary>
    private float nTotalPreCD = 0.01f;
    private Vector3 tInitPos;
    private Vector3 skill5Pos;

    private static LocalPlayer? Hero => ActorMgr.localPlayer;

    public override void InitUI(SceneObject button, string index)
    {
        base.InitUI(button, index);
        SetEffectType();
        // Stays hidden until it is announced or opened.
        button.SetActive(false);
        // Noted before SetCheckVisible can move the button to the fifth skill's place.
        tInitPos = button.Transform.LocalPosition;
        SetSortLayer();
    }

    /// <summary>Keeps the countdown above the highlight.</summary>
    public void SetSortLayer()
    {
        if (CountdownText.GetComponent<Canvas>() is { } canvas)
            (canvas.OwnSortOrder, canvas.SortOrder) = (true, LogicManager.nMainPanelOrder + CountdownOrder);
    }

    public void SetSkill5Pos(Vector3 position) => skill5Pos = position;

    public void ResetButtonPos() => buttonObject.Transform.LocalPosition = tInitPos;

    public bool Skill5IsOpen() => Hero?.actorController.CheckSkillIsOpenByIndex(FifthButton) ?? false;

    public bool BeShowButton() => bActionOpen || bPreOpen;

    /// <summary>
    /// Once open, it is locked only during the wait, and not while a transformation still runs.
    /// Before that the announcement alone locks it. Without a player an open button counts as
    /// unlocked.
    /// </summary>
    public bool BeLockButton() => bActionOpen ? Hero is { nChangeShowWaitCD: > 0, nChangeShowCD: <= 0 } : bPreOpen;

    public bool BeShowEffect() => bActionOpen ? Hero is { nChangeShowWaitCD: <= 0 } : bPreOpen && nChangeShowPreCD <= GameTime.Now;

    public void CheckLockVisible() => oLock.SetActive(BeLockButton());

    public void SetCheckVisible()
    {
        buttonObject.SetActive(BeShowButton());
        if (BeShowButton())
        {
            // While the fifth skill is closed the button borrows its place; otherwise it stands at
            // its own.
            buttonObject.Transform.LocalPosition = Skill5IsOpen() ? tInitPos : skill5Pos;
            if (BeShowEffect())
                PlaySKillChangeEffect(ReadyHighlight);
        }
        CheckLockVisible();
    }

    /// <summary>Announces the button: so many seconds of the total are left until it opens.</summary>
    public void UpdateChangePreCD(float secondsLeft, float total)
    {
        // A total of 0 means no countdown: the end is now, and the total becomes 1 to keep the
        // division for the mask valid.
        bPreOpen = true;
        (nChangeShowPreCD, nTotalPreCD) = total != 0 ? (GameTime.Now + secondsLeft, total) : (GameTime.Now, 1);
        sUnLock = HudText.Get(8, 6);
        SetGray(true);
        SetCheckVisible();
    }

    public void SetChangeShowOpenState(bool open)
    {
        bActionOpen = open;
        SetCheckVisible();
        txtOpenLv.Value = open ? "" : LockedText;
        // A button opened during a wait stays grey; CountWait lifts that when the wait is over.
        if (open && !BeLockButton())
            SetGray(false);
    }

    public void SetShowState(bool changed)
    {
        PlaySKillChangeEffect(changed ? TransformedHighlight : 0);
        // Grey after the return, because the wait begins; the colour comes back in CountWait.
        SetGray(!changed);
        if (changed)
            PlaySKillCdEffect(TransformFlash, buttonObject.Transform);
        else
            UpdateEndTime(0, 0.01f);
    }

    public void UpdateChangeShowCD(float time)
    {
        if (Hero is not { } hero)
            return;
        // The order decides: the announcement counts only while closed, then the transformation,
        // then the wait. Nothing here clears nChangeShowCD, so the wait has its turn only once
        // that is 0 or less.
        if (!bActionOpen && nChangeShowPreCD > 0)
            CountUntilOpen(time);
        else if (bActionOpen && hero.nChangeShowCD > 0)
            UpdateEndTime(hero.nChangeShowCD, hero.nChangeShowCDConst);
        else if (bActionOpen && hero.nChangeShowWaitCD > 0)
            CountWait(hero, time);
        else
            return;
        CheckLockVisible();
    }

    private void CountUntilOpen(float time)
    {
        UpdateLockTime(nChangeShowPreCD, nTotalPreCD);
        if (time < nChangeShowPreCD + SecondsAtZero)
            return;
        // Ends this branch, so the highlight below starts only once for an announcement.
        nChangeShowPreCD = 0;
        // The end time of 0 makes the lock show its plain text, fills the mask and takes the grey
        // away, past the pause in UpdateLockTime.
        UpdateLockTimeShow(0, nTotalPreCD);
        PlaySKillChangeEffect(ReadyHighlight);
    }

    private void CountWait(LocalPlayer hero, float time)
    {
        if (hero.nChangeShowWaitCD <= time)
        {
            hero.nChangeShowWaitCD = 0;
            PlaySKillChangeEffect(ReadyHighlight);
            SetGray(false);
        }
        // Runs after the reset too: with the end at 0 it empties the mask and the text.
        UpdateWaitEndTime(hero.nChangeShowWaitCD, hero.nChangeShowWaitCDConst);
    }
}
