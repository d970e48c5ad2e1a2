using Corelay.Formats;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>From the login screen into the world.</summary>
internal static class Arriving
{
    /// <summary>In pixels; what is smaller, nobody notices.</summary>
    private const int MinimumSize = 2000;

    [Station("1", "Login")]
    public static void Login(Trip trip)
    {
        Tourist player = trip.Player;
        player.Hurry();
        ExpectMovement(trip, "River", "Willow", "FishingMan");

        // The field has the focus from the start.
        trip.TypeName();
        Expect(Tourist.Reads("Login/Card/Name/Text") == Trip.Name, $"the name field shows \"{Tourist.Reads("Login/Card/Name/Text")}\"");
        player.Click("Login/Card/Server2");
        player.Press(Key.Enter);
        Expect(Tourist.Reads("Login/Card/Message").Contains("closed", StringComparison.Ordinal), "the closed server doesn't say so");
        player.Click("Login/Card/Server1");
        trip.Keep();

        // A double click makes one link, and that one lives.
        System.Numerics.Vector2 button = player.PlaceOf("Login/Card/Enter");
        player.Click(button);
        player.Click(button);
        player.Until("the village is loaded", () => Tourist.Find("Hud") is not null && !Tourist.Sees("Login"));
        Expect(trip.World.Gate.Clients is [{ Player: Trip.Name }], "the gate doesn't have exactly the player's link");
        player.Until("the platform has heard of login, server and entry", () =>
            Trip.PlatformCalls("login") == 1 && Trip.PlatformCalls("submitExtraData") >= 2);
    }

    [Station("2", "The theft")]
    public static void TheTheft(Trip trip)
    {
        Tourist player = trip.Player;
        player.Until("the cut-scene runs", Managers.Plot.IsPlaying);
        trip.UntilFired(PlotEventType.CharacterRotate);
        trip.Keep("the river");
        player.Until("somebody speaks", () => Tourist.Sees("Subtitle"));
        trip.UntilFired(PlotEventType.CharacterDelete);
        trip.Keep();
        player.Until("the cut-scene is over", () => !Managers.Plot.IsPlaying());
        trip.UntilStep(2);
        player.Until("the view is his again", () => Trip.IsPlaying);
    }

    /// <summary>Each of these things is in the picture, and the picture changes where it is.</summary>
    private static void ExpectMovement(Trip trip, params string[] things)
    {
        Tourist player = trip.Player;
        if (player.IsWatched)
            return; // Whoever looks on has seen it, and won't see things vanish.
        player.Clock.TimeScale = 0;
        Picture first = player.Look();
        bool[][] places = [.. things.Select(thing => first.ChangesTo(player.LookWithout(thing)))];

        // A drawn frame is dear, so each one takes a long step.
        player.Clock.TimeScale = 10;
        foreach ((string thing, bool[] where) in things.Zip(places))
        {
            int size = where.Count(isThere => isThere);
            Expect(size > MinimumSize, $"{thing} isn't in the picture");
            player.Until($"{thing} moves", () =>
                first.ChangesTo(player.Look()).Where((isChanged, at) => isChanged && where[at]).Count() > size * 0.05);
        }
        player.Clock.TimeScale = 1;
    }
}
