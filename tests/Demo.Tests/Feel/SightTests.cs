using System.Numerics;
using Corelay.Demo.Server;
using Engine;

namespace Demo.Tests.Feel;

/// <summary>What a player must see isn't covered, and nothing covers more than its place.</summary>
public sealed class SightTests() : FeelTest(1 / 20f)
{
    private const float RadiusOfRipples = 1.2f;

    [Fact]
    public void The_float_dips_among_the_ripples_in_full_view_and_the_stick_ends_the_fishing()
    {
        Enter("6");
        while (Hero.Step.Kind != StepTask.Fish)
            Game.Server.Story.Advance(Hero);
        Hero.Place(new Vector2(67, 30));
        Game.Frames(2);
        Game.Script("OnFishObjClick()");
        Game.Until("the float dips", () => Hero.Fishing == FishingStep.Dip && Self.stateValue == (byte)FishingStep.Dip);
        Game.Frames(2);
        Vector3 bob = Self.model!.FindInTree("float")!.Transform.Position, seen = Camera.Main!.WorldToScreen(bob);
        Assert.InRange(Vector2.Distance(new(bob.X, bob.Z), Game.Server.Data.Places["FishingSpot"].Place), 0, RadiusOfRipples);
        Assert.False(Game.Client.Runtime.Events.IsOverUi(new(seen.X, seen.Y)));

        Vector2 place = Place;
        InputQueue input = Game.Client.Runtime.Input.Queue;
        Vector3 stick = LogicManager.UiCamera!.WorldToScreen(ActorController.joyPanel!.FindChild("oJoyBorder")!.Transform.Position);
        input.MouseMove(new(stick.X, stick.Y));
        input.MouseButton(down: true);
        Game.Frames(2);
        input.MouseMove(new(stick.X, stick.Y + 40));
        Game.Until("the stick has walked him north", () => Place.Y > place.Y + 1, seconds: 2);
        input.MouseButton(down: false);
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
}
