/*
 * Plays the demo without a window and checks what reaches the screen: the fishing float, long
 * texts, the black cover after the login, and the cards that keep panels shut. Each test enters at
 * a station, acts through script or the client's input queue, and then waits with Game.Until,
 * which steps frames until the condition holds. The fishing test compares the server's Hero with
 * the client's Self, because the server decides the state and the client draws it. ClickRipples
 * and OnScreen turn a place in the world into mouse input.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Demo.Tests.LongPlay;
using Engine;

namespace Demo.Tests.Feel;

/// <summary>What a player must see isn't covered, and nothing covers more than its place.</summary>
public sealed class SightTests() : FeelTest(1 / 20f)
{
    private const float RadiusOfRipples = 1.2f;

    private static Vector3 Ripples => Effects("ripples").Single().Children().First().Position;

    [Fact]
    public void The_float_dips_among_the_ripples_in_full_view_and_the_stick_ends_the_fishing()
    {
        Enter("6");
        // Brings the story to its talk step on the server alone. The fishing step after it must
        // then come from the dialogue in the client.
        while (Hero.Step.Kind != StepTask.Talk)
            Game.Server.Story.Advance(Hero);
        Game.Frames(2);
        Game.Script("Goal.Pursue()");
        // The condition also acts: it taps Enter while the dialogue shows, and holds once the
        // server's step is Fish and the HUD is back.
        Game.Until("the fisher has told him how", () =>
        {
            if (DemoGame.Shows("Dialogue"))
                Tap(Key.Enter);
            return Hero.Step.Kind == StepTask.Fish && DemoGame.Shows("Hud");
        });
        ClickRipples();
        // Both sides must say Dip, since the float is looked up next in the client's model.
        Game.Until("the float dips", () => Hero.Fishing == FishingStep.Dip && Self.stateValue == (byte)FishingStep.Dip);
        Game.Frames(2);
        Vector3 bob = Self.model!.FindInTree("float")!.Transform.Position;
        // Height is left out: X and Z alone tell whether the float lies among the ripples.
        Assert.InRange(Vector2.Distance(new(bob.X, bob.Z), new(Ripples.X, Ripples.Z)), 0, RadiusOfRipples);
        Assert.False(Game.Client.Runtime.Events.IsOverUi(OnScreen(bob)));

        Vector2 place = Place;
        InputQueue input = Game.Client.Runtime.Input.Queue;
        // The stick belongs to the UI, so the UI camera gives its place on the screen, not the
        // main camera that OnScreen uses.
        Vector3 stick = LogicManager.UiCamera!.WorldToScreen(ActorController.joyPanel!.FindChild("oJoyBorder")!.Transform.Position);
        input.MouseMove(new(stick.X, stick.Y));
        input.MouseButton(down: true);
        Game.Frames(2);
        input.MouseMove(new(stick.X, stick.Y + 40));
        Game.Until("the stick has walked him north", () => Place.Y > place.Y + 1, seconds: 2);
        input.MouseButton(down: false);

        Game.Frames(2);
        ClickRipples();
        // Walking has ended the fishing, so the click before this wait casts again, and the one
        // after it lands the carp while the float dips.
        Game.Until("the float dips again", () => Hero.Fishing == FishingStep.Dip && Self.stateValue == (byte)FishingStep.Dip);
        ClickRipples();
        Game.Until("the carp is caught", () => Hero.Step.Kind != StepTask.Fish);
    }

    [Theory]
    [InlineData('W')]
    [InlineData('宴')]
    public void A_long_line_and_a_long_name_keep_to_their_places(char wide)
    {
        const float WidestBubble = 600;
        Enter("F2");
        Game.Script($"require('game/Chat').Bubble({Self.globalId}, ('{wide}'):rep(120))");
        Game.Frames(2);
        Text line = UiRoots.Instance.TalkPanel!.GetComponentsInChildren<Text>().Single(HoldsIt);
        // The lower bound of 1 fails a text that measures nothing and would otherwise pass as
        // short enough.
        Assert.InRange(line.PreferredWidth, 1, WidestBubble);

        Game.Script($"Session.name = ('{wide}'):rep(12) Events.Emit('Wanted', 'Bag') Calls.Duel()");
        foreach ((string screen, string node) in ((string, string)[])[("Bag", "Window/Title"), ("Duel", "Bars/oGrpSrc/Name")])
        {
            Game.Until($"{screen} shows his name", () => Find(screen, node) is { } found && HoldsIt(found.GetComponent<Text>()!));
            Text name = Find(screen, node)!.GetComponent<Text>()!;
            Assert.InRange(name.PreferredWidth, 1, name.Transform.Rect.Width);
        }

        bool HoldsIt(Text text) => text.Value.Contains(wide, StringComparison.Ordinal);
    }

    [Fact]
    public void It_is_black_before_the_hero_could_be_seen_in_the_picture_of_the_login()
    {
        // He and the call to load his scene may arrive in different frames.
        Game.Client.Runtime.Clock.BudgetClock = () => Game.Client.BudgetMilliseconds += 10;
        Game.StartAt("5");
        Game.Until("he has a body", () => DemoGame.Self is { model: not null });
        // A missing Fade gives null, which isn't 1, so this fails too when the cover has gone
        // early.
        Assert.Equal(1, SceneObject.Find("Fade")?.GetComponent<Image>()!.Color.A);

        // As when his name enters elsewhere at this very moment.
        Game.Script("Session.End()");
        Game.Until("the login's view is back", () => SceneObject.Find("Fade") is null);
    }

    [Theory]
    [InlineData("Revival", "Events.Emit('Fell')")]
    [InlineData("Ending", "Events.Emit('StepBegan', require('core/Tables').Step(27))")]
    public void No_panel_opens_over_the_card_that_lets_him_rise_or_ends_the_story(string card, string opening)
    {
        Enter("8");
        // The bag is asked for before the card and the map after it, in one script call, so both
        // orders are tried.
        Game.Script($"Events.Emit('Wanted', 'Bag') {opening} Events.Emit('Wanted', 'Map')");
        Game.Until("the card is there", () => DemoGame.Shows(card));
        // Gives a panel that opens late a second to appear before the check.
        Game.Wait(1);
        Assert.False(DemoGame.Shows("Bag") || DemoGame.Shows("Map"));
    }

    private static Vector2 OnScreen(Vector3 place)
    {
        Vector3 seen = Camera.Main!.WorldToScreen(place);
        return new(seen.X, seen.Y);
    }

    private void ClickRipples()
    {
        // Two frames pass between press and release, so the client meets them in different frames.
        InputQueue input = Game.Client.Runtime.Input.Queue;
        input.MouseMove(OnScreen(Ripples));
        input.MouseButton(down: true);
        Game.Frames(2);
        input.MouseButton(down: false);
        Game.Frames(2);
    }
}
