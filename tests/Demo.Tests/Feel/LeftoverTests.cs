/*
 * Checks that a borrowed shape and a worn rank leave nothing behind on the hero's screen. Each
 * test enters a fairground station, starts the loan through a script call, waits until it shows,
 * and then waits until it has gone.
 */
using Engine;
using static Corelay.LocalPlay.Control;

namespace Demo.Tests.Feel;

/// <summary>What the fairground lends leaves no trace.</summary>
public sealed class LeftoverTests() : FeelTest(1 / 20f)
{
    [Fact]
    public void The_toad_has_none_of_the_wardens_powers_and_leaves_his_button_bright()
    {
        const int ToadTrick = 5, WardensOpening = 210;
        Enter("F2");
        Image button = SceneObject.Find("BattlePanel")!.FindInTree("oSkillIconNormal")!.GetComponent<Image>()!;
        // Remembered before the trick, as the material that the button must get back.
        Material? bright = button.Material;
        Hero.Fair.TricksShown = ToadTrick;
        Game.Script("Calls.NextTrick()");
        Game.Until("he is a toad", () => Self.bChangeModel);
        Game.Until("he is himself", () => !Self.bChangeModel);
        // Game.Attacks is still 0, so nothing was struck while he was a toad.
        Assert.Equal(0, Game.Attacks);
        Game.Until("the button is bright", () => button.Material == bright, seconds: 2);
        new LongPlay.Robot(Game, new Random(1)).Press(EControl.eSkillChangeShow);
        // The cooldown proves that the real change still casts the warden's opening skill.
        Game.Until("the warden opens with his blow", () => Hero.Cooldowns.ContainsKey(WardensOpening));
    }

    [Fact]
    public void A_rank_that_is_taken_off_takes_its_icon_along()
    {
        Enter("F3");
        Game.Script("Calls.Wear(19, true)");
        Game.Until("the icon shows", ShowsIcon);
        Game.Script("Calls.Wear(19, false)");
        Game.Until("the icon is gone", () => !ShowsIcon());

        static bool ShowsIcon() => SceneObject.Find("Canvas/BackLayer")!.GetComponentsInChildren<Image>()
            .Any(image => image.Sprite?.Texture is { Name: "icons/touxian/2.png" });
    }
}
