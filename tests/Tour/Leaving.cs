/*
 * Tries the disturbances first and the exits last: new window sizes, a stopped server, logging out
 * and in again, and finally leaving the game from the login screen. The last step ends the client,
 * so nothing that needs the player can follow it.
 */
using System.Numerics;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>What may happen at any time: another window size, a server that goes away; and the way out.</summary>
internal static class Leaving
{
    [Station("X2", "Leaving")]
    public static void Play(Trip trip)
    {
        Tourist player = trip.Player;
        // Waits for both sides: the server must have him off the fair and loaded, and the client
        // must be playing.
        if (trip.Hero(hero => hero.IsAtFair))
            trip.UseMenu("Fair", () => trip.Hero(hero => !hero.IsAtFair && !hero.IsLoading) && Trip.IsPlaying);
        Resize(trip);
        LoseServer(trip);

        player.Press(Key.Escape);
        player.Click("Menu/Window/LogOut");
        player.Until("the login screen is back", () => Tourist.Sees("Login") && !Tourist.Sees("Fade"));
        // The login screen can stand before the server has dropped the link; entering again waits
        // for that.
        player.Until("the link ends", () => trip.World.Gate.Clients.Length == 0);
        player.Press(Key.Enter);
        player.Until("he is back in the world", () => Trip.IsPlaying && ActorMgr.localPlayer?.model is not null);
        trip.Keep("entered again");
        trip.UseMenu("LogOut", () => Tourist.Sees("Login") && !Tourist.Sees("Fade"));

        player.Press(Key.Escape);
        // The first press may only bring up a message. The second, a second later, must end the
        // game.
        Expect(!player.HasLeft && Tourist.Reads("Login/Card/Message").Length > 0, "the game doesn't ask for another press");
        player.Linger(1);
        player.Press(Key.Escape);
        player.Until("the game ends", () => player.HasLeft);
    }

    private static void Resize(Trip trip)
    {
        // Kept to restore the window, so that the later steps run at the size the tour began with.
        Vector2 before = trip.Player.ScreenSize;
        foreach ((int width, int height) in ((int, int)[])[(1000, 740), (1600, 700)])
        {
            trip.Player.Resize(width, height);
            trip.Keep($"size {width}x{height}");
            trip.Player.Linger(1);
        }
        trip.Player.Resize((int)before.X, (int)before.Y);
    }

    private static void LoseServer(Trip trip)
    {
        (Vector2 place, int step, uint before) = (Trip.Place, trip.Step, Trip.Self.globalId);
        trip.World.StopGate();
        // The gate may return only after the client has noticed the loss; otherwise the notice
        // might never show.
        trip.UntilSeen("Notices/Reconnecting");
        trip.Keep("server away");
        trip.World.StartGate();
        trip.UntilEnteredAnew(before);
        Expect(!Tourist.Sees("Notices/Reconnecting"), "the screen still says that the link is broken");
        // Entering anew must bring back the same story step and, to within half a unit, the same
        // place.
        Expect(trip.Step == step && Vector2.Distance(Trip.Place, place) < 0.5f, "he isn't where he was");
    }
}
