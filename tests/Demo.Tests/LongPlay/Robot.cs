/*
 * Drives a running demo with key presses, button calls and Lua scripts, and checks that it can
 * still be played. Act is the unit of play: Decide picks one deed for the moment, and then the
 * game runs on for half a second. Play and PlayUntil repeat it, the one by the game's clock, the
 * other until a condition holds. ExpectToPlayOn works without Decide: it clears the screen, checks
 * what must be there, and makes the hero walk and fight. Chance comes from the dice handed in, so
 * the caller's choice of Random settles how it runs.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Engine;
using static Corelay.LocalPlay.Control;
using Monster = Corelay.Demo.Server.Monster;

namespace Demo.Tests.LongPlay;

/// <summary>Plays the demo as a player who follows the goal, and now and then does something for no reason.</summary>
internal sealed class Robot(DemoGame game, Random dice)
{
    /// <summary>
    /// Scene and spot belong together: ExpectToPlayOn takes the hero to this place in this scene
    /// for its fight.
    /// </summary>
    private const int Marsh = 2;

    private static readonly Vector2 s_amongToads = new(14, 18);

    private static readonly string[] s_whims =
    [
        "Events.Emit('Wanted', 'Bag')", "Events.Emit('Wanted', 'Map')", "Events.Emit('Wanted', 'Chat')", "Events.Emit('Wanted', 'Menu')",
        "Events.Emit('TabKey')", "Calls.Chat('{emote:1} Look: {item:1}', '', 0)", "Export2Lua.OnMountOperater()",
    ];

    /// <summary>
    /// Drawn together with s_whims, which makes 22 entries at equal odds. NextTrick stands here
    /// three times and so comes up 3 times in 22.
    /// </summary>
    private static readonly string[] s_whimsAtFair =
    [
        "Booths.Wardrobe.Open()", "Booths.Shop.Open()", "Booths.Weather.Open()", "Booths.Theatre.Open()", "Booths.Photo.Open()",
        "Booths.StrawMan.Open()", "Calls.Duel()", "Calls.NextTrick()", "Calls.NextTrick()", "Calls.NextTrick()", "Calls.SetSky(2, true)",
        "Calls.SetSky(1, false)", "Calls.CallCrowd(true)", "Calls.CallCrowd(false)", "Calls.Buy(13) Calls.Wear(13, true)",
    ];

    private static readonly Key[] s_skillKeys = [Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5];

    /// <summary>
    /// In game.Seconds, not real time. It starts at zero, so the first click needs no waiting.
    /// </summary>
    private double _nextClickOnGoal;

    private InputQueue Keys => game.Client.Runtime.Input.Queue;

    /// <summary>Half a second of play.</summary>
    public void Act()
    {
        // In a cut-scene or outside the world nothing is decided, but time must still pass below,
        // or the loops that call this would never see a change.
        if (game is { IsInWorld: true, Hero: { } hero } && !Managers.Plot.IsPlaying())
            Decide(hero);
        game.Wait(0.5f);
    }

    public void Play(double seconds)
    {
        // The end is fixed once, at the start. Act may take longer than its half second, since key
        // presses run frames too, so play can go somewhat past it.
        for (double end = game.Seconds + seconds; game.Seconds < end;)
            Act();
    }

    public void PlayUntil(string what, Func<bool> isSo, double seconds) => game.Until(what, () =>
    {
        // Asked before acting, so that nothing is done once the condition holds, and again
        // afterwards. The condition can thus run twice in a round and should change nothing
        // itself.
        if (!isSo())
            Act();
        return isSo();
    }, seconds);

    /// <summary>Skips nothing of a cut-scene, and only turns the pages of what is said.</summary>
    public void WatchToTheEnd() => game.Until("the cut-scene is over", () =>
    {
        if (Managers.Plot.IsPlaying())
            Press(Key.Enter);
        return !Managers.Plot.IsPlaying();
    }, seconds: 180);

    public void Press(Key key, int frames = 1)
    {
        Keys.KeyChange(key, true);
        game.Frames(frames);
        Keys.KeyChange(key, false);
        // A frame with the key up lets the game see the release; without it, two presses in a row
        // could look like one long one. A press therefore costs frames + 1.
        game.Frames(1);
    }

    /// <summary>As a finger on a skill's button, which acts only while it is held.</summary>
    public void Press(EControl button, int frames = 1)
    {
        // Self is looked up again for the release, because the hero can be gone or another one
        // after the frames between. With no hero, the call is skipped.
        DemoGame.Self?.actorController.SkillFire(button, true);
        game.Frames(frames);
        DemoGame.Self?.actorController.SkillFire(button, false);
    }

    /// <summary>As a click on a button of the battle panel that is no skill's.</summary>
    public void Click(string button) => game.Script($"""
        local panel = GlobalExport.GetBattlePanel()
        local button = panel and panel:FindInTree('{button}')
        if button and button.IsActiveInHierarchy then Export2Lua.OnPointerClickRayTargetButton(Engine.Vector3(0, 0, 0), button) end
        """);

    /// <summary>Whatever has happened before, the game is whole: one HUD, one camera, the usual pace, and he walks and fights.</summary>
    public void ExpectToPlayOn()
    {
        game.UntilInWorld();
        game.Until("he has the game in his hands", () =>
        {
            CloseWhatIsOpen();
            return game.IsInWorld && !Managers.Plot.IsPlaying() && DemoGame.Shows("Hud") && SceneObject.Find("Fade") is null
                && DemoGame.Self is { model: not null } self && !self.IsDead();
        });
        ExpectOneOfEach();
        ExpectToWalk();

        game.Transport(Marsh, s_amongToads);
        game.UntilInWorld();
        // Full health first, so that a toad below its maximum later on was hurt in this fight and
        // not before.
        foreach (Monster toad in Toads)
            toad.Hp = toad.MaxHp;
        int attacks = game.Attacks;
        game.Until("he has hurt a toad", () =>
        {
            // Repeated in each round, because something may open in the middle of the fight.
            CloseWhatIsOpen();
            // With no toad in reach he would follow the arrow to his goal, and he would gather before he fights.
            game.Script("Export2Lua.SetTargetTip(0, 0, false) Export2Lua.SetFuncType(1, true) Export2Lua.SetAutoFight(true, nil)");
            // Both are needed: the count shows that an attack was made after the start, the health
            // that it told.
            return game.Attacks > attacks && Toads.Any(toad => toad.Hp < toad.MaxHp);
        });
        game.Script("Export2Lua.SetAutoFight(false, nil) Export2Lua.SetFuncType(1, false)");
    }

    /// <summary>
    /// Evaluated anew at each use, so toads that appear later count, and one that has died drops
    /// out.
    /// </summary>
    private IEnumerable<Monster> Toads =>
        game.Server.Actors.OfType<Monster>().Where(toad => toad.Row.Id == Monster.SmallToad && !toad.IsDead);

    private void ExpectOneOfEach()
    {
        Transform[] all = SceneObject.FindComponents<Transform>(inactiveToo: true);
        foreach (string name in (string[])["Hud", "BattlePanel", "CameraRoot", "Main Camera"])
        {
            int count = all.Count(node => node.Name == name && node.SceneObject.IsActiveInHierarchy);
            game.Expect(count == 1, $"{count} of {name} are shown");
        }
        // The loop above counts what is active; this counts hidden panels as well, so one left
        // over and switched off is found too.
        game.Expect(all.Count(node => node.Name == "BattlePanel") == 1, "An old battle panel is left");
        game.Expect(SceneObject.FindComponents<AttachCamera>().Length == 1, "There isn't one follow camera");
        game.Expect(Camera.Main is { Enabled: true } eye && (eye.LayerMask & (1 << 10)) != 0, "The camera doesn't show the hero");
        game.Expect(LogicManager.UiCamera is { Enabled: true } ui && (ui.LayerMask & (1 << UiRoots.UiLayer)) != 0,
            "No camera shows the HUD");
        game.Expect(game.Client.Runtime.Clock.TimeScale == 1, $"The time scale is {game.Client.Runtime.Clock.TimeScale}");
        game.Expect(DemoGame.Self!.IsVisible(), "He is hidden");
    }

    private void ExpectToWalk()
    {
        Vector2 start = game.Hero!.Position;
        game.Until("the server has seen him walk", () =>
        {
            CloseWhatIsOpen();
            // A new direction in each round, so a wall on one side can't hold him up for good.
            // Steps may cancel each other out; the distance is measured from the start, and the
            // rounds go on until it is more than 1.
            Press(dice.GetItems([Key.W, Key.A, Key.S, Key.D], 1)[0], frames: 8);
            return Vector2.Distance(game.Hero!.Position, start) > 1;
        });
    }

    private void CloseWhatIsOpen()
    {
        // Closes one thing per call, the cut-scene before all else. Callers repeat it in their
        // polling, so things that lie on top of each other go one after the other.
        if (Managers.Plot.IsPlaying())
            game.Script("Export2Lua.StopPlot()");
        else if (DemoGame.Shows("Revival"))
            Press(Key.Enter);
        else if (!DemoGame.Shows("Hud") || DemoGame.Shows("ChatPanel"))
            game.Script("Events.Emit('BackKey')");
    }

    private void Decide(Hero hero)
    {
        // These take nothing but Enter, and the turn ends here, before the script below could
        // close them.
        if (DemoGame.Shows("Dialogue") || DemoGame.Shows("Revival") || DemoGame.Shows("Ending"))
        {
            Press(Key.Enter);
            return;
        }

        game.Script("Screen.CloseAll(function(screen) return not screen.stays end)");
        // At the fair he has no goal to follow: each turn is a whim and a blow. Elsewhere a whim
        // comes once in 30 turns on average.
        if (hero.IsAtFair)
        {
            game.Script(dice.GetItems([.. s_whimsAtFair, .. s_whims], 1)[0]);
            Strike();
        }
        else if (dice.Next(30) == 0)
        {
            game.Script(dice.GetItems(s_whims, 1)[0]);
        }
        else
        {
            Pursue(hero, hero.Step);
        }
    }

    private void Pursue(Hero hero, StepRow step)
    {
        // The order of the cases matters. A fishing hero acts at Dip and waits in the other
        // stages; only at None does the step fall through to the click on the goal. A Kill step
        // falls through likewise while he is in another scene, 9 or more away, or jumping.
        switch (step.Kind)
        {
            case StepTask.Wear: game.Script($"Calls.Wear({step.Target}, true)"); break;
            case StepTask.Chat: game.Script("Calls.Chat('Hello, Mei!', '', 0)"); break;
            case StepTask.Script: game.Script("if Story.step then Story.Finish() end"); break;
            case StepTask.Fish when hero.Fishing == FishingStep.Dip: game.Script("Calls.Fish()"); break;
            case StepTask.Fish when hero.Fishing != FishingStep.None: break;
            case StepTask.Kill when hero.SceneId == step.SceneId && hero.DistanceTo(step.Place) < 9 && !DemoGame.Self!.IsJumping():
                game.Script("Export2Lua.SetAutoFight(true, nil)");
                break;
            case var _ when game.Seconds >= _nextClickOnGoal && !hero.IsWalking:
                // At most one click in 3 seconds: after one at 10.0 the next can come at 13.0, and
                // then only if he isn't walking.
                _nextClickOnGoal = game.Seconds + 3;
                game.Script("Goal.Pursue()");
                break;
            default: break;
        }
    }

    private void Strike() => Press(dice.GetItems([.. s_skillKeys, Key.J, Key.W, Key.S], 1)[0], frames: 2);
}
