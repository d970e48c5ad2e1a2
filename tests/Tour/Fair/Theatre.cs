/*
 * Watches the same play twice from the theatre's card: once to its end, with an answer to the
 * elder, and once skipped by a button. Both runs go through UntilBegun and UntilOver, which share
 * the elder's place from before the first play, so he must return there each time.
 */
using System.Numerics;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

internal static class Theatre
{
    private const uint Elder = 19;

    [Station("F7", "Theatre")]
    public static void WatchOnceAndSkipOnce(Trip trip)
    {
        Tourist player = trip.Player;
        trip.TalkTo(Booths.Theatre);
        Vector3 stand = UntilBegun(trip);
        player.Until("the elder waits for an answer", () => Tourist.Sees("Subtitle/Next"));
        Expect(Tourist.Reads("Subtitle/Name") == "Elder Liu", $"the line is spoken by \"{Tourist.Reads("Subtitle/Name")}\"");
        player.Linger(2);
        // The play waits at this line until it is answered; the call for help comes only
        // afterwards.
        player.Press(Key.Enter);
        player.Until("he calls for help", () => Tourist.Reads("Subtitle/Line") == "Help!");
        trip.Keep();
        UntilOver(trip, stand, seconds: 15);
        trip.Keep("curtain");

        player.Click("BoothCard/Card/Buttons/Gold");
        // The returned place is ignored on purpose: the second run is measured against the first
        // one's.
        UntilBegun(trip);
        player.Click("plot_main/right_top");
        UntilOver(trip, stand, seconds: 2);
        player.Click("BoothCard/Card/Close");
    }

    /// <returns>Where the elder stands before the play.</returns>
    private static Vector3 UntilBegun(Trip trip)
    {
        trip.Player.Until("the play begins", Managers.Plot.IsPlaying);
        return ActorMgr.GetNpc(Elder)!.GetPositon();
    }

    private static void UntilOver(Trip trip, Vector3 stand, double seconds)
    {
        // The deadline covers only the end of the play. The elder's return and the calm are
        // awaited after it has been checked.
        double latest = trip.Player.Clock.Time + seconds;
        trip.Player.Until("the play is over", () => !Managers.Plot.IsPlaying() && Trip.IsPlaying);
        Expect(trip.Player.Clock.Time <= latest, "the play ends too late");
        trip.Player.Until("the elder stands at his place", () => Vector3.Distance(ActorMgr.GetNpc(Elder)!.GetPositon(), stand) < 0.8f);
        trip.Player.UntilCalm();
        // Compares the server's position of the hero with the client's, as a play could leave the
        // two apart.
        Expect(Vector2.Distance(trip.Hero(hero => hero.Position), Trip.Place) < 1.5f, "the server has the hero elsewhere");
    }
}
