/*
 * Plays two fairground stations by clicking booth rows as a player does, then comparing what the
 * panel says with the state behind it. The weather house steps through quality, weather, volume
 * and crowd size; the notice board goes through news, a long list, a reminder, an error report and
 * a cut link. Changes that take time are awaited with Until, while Expect tests at once and fails
 * on the spot. Each station runs in a fixed order, since a click relies on the panel and the
 * values that the step before has left.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>The booths that show settings, the web and the device.</summary>
internal static class Services
{
    [Station("F6", "Weather house")]
    public static void WeatherHouse(Trip trip)
    {
        Tourist player = trip.Player;
        trip.TalkTo(Booths.WeatherHouse);
        // Taken while he stands at the booth, because the look at the water leads him away and the
        // rows below need him back here.
        Vector2 booth = Trip.Place;
        trip.WalkTo(new Vector2(32.5f, 17));
        Switch("Quality", "high");
        player.Until("shadows are cast", () => ShadowCamera.instance is { SceneObject.IsActive: true });
        player.Until("the water mirrors", () => Tourist.Sees("Water Mirror"));

        // The mirror needs some drawn frames.
        player.MeasureFrame();
        trip.Keep("high quality");
        Switch("Quality", "low");
        // No waiting here: once the row says "low", shadows and mirror must already be gone. Only
        // their arrival is given time.
        Expect(ShadowCamera.instance is not { SceneObject.IsActive: true }, "the shadows stay");
        Expect(!Tourist.Sees("Water Mirror"), "the mirror stays");
        player.UntilCalm();
        trip.Keep("low quality");
        Switch("Quality", "medium");
        trip.WalkTo(booth);

        Switch("Rain", "on");
        Switch("Night", "on");
        // Night needs less than 0.3 and day more than 0.45, so a brightness of 0.4 halfway through
        // the change satisfies neither wait.
        player.Until("it is night", () => Export2Lua.GetSceneBrightness().R < 0.3f);
        player.Until("the ground is soaked", () => Trip.Shows("rain") && SceneLightingParam.WeatherIntensity is { X: > 0.5f, Y: > 0.5f });
        trip.Keep("rainy night");
        Switch("Rain", "off");
        Switch("Night", "off");
        player.Until("it is dry and bright again", () => !Trip.Shows("rain") && Export2Lua.GetSceneBrightness().R > 0.45f);

        foreach (int volume in (int[])[0, 30, 60, 90])
        {
            Switch("Volume", $"{volume} %");
            Expect(Managers.Settings.effect_amount == volume, "the volume isn't what the panel says");
        }

        Switch("Forty people", "on");
        foreach (int limit in (int[])[40, 10, 20])
        {
            Switch("People shown", $"the nearest {limit}");
            // Counts only people whose model is active. With a limit of 10, ten others must be
            // visible, besides the hero and Mei.
            player.Until($"{limit} people are shown", () => People(person => person.model is { IsActiveInHierarchy: true }) == limit);
            if (limit == 10)
                trip.Keep();
        }
        Switch("Forty people", "off");
        // Counts people with or without a visible model, so hiding them isn't enough: they must be
        // gone from the actor list.
        player.Until("the people have left", () => People(_ => true) == 0);
        player.Click(Booths.Gold);

        // Clicks once and waits for the value, so callers must name the values in the order in
        // which the row steps through them.
        void Switch(string name, string value)
        {
            trip.ClickRow(name);
            trip.UntilRowSays(name, value);
        }
    }

    [Station("F8", "Notice board")]
    public static void NoticeBoard(Trip trip)
    {
        const string Error = "this error is made on purpose";
        Tourist player = trip.Player;
        trip.TalkTo(Booths.NoticeBoard);
        trip.UntilReads(Booths.Note, "Battery 100 %");
        trip.UntilReads(Booths.Note, " ms.");

        // The second time, a local file knows that he has read them.
        foreach (string mark in (string[])["new", ""])
        {
            trip.ClickRow("The news");
            trip.UntilRowSays("Duck missing", mark);
            trip.ClickRow("Gao wins");
            trip.UntilReads(Booths.Note, "Champion Gao");
            if (mark == "new")
                trip.Keep("news");
            player.Click(Booths.Gold);
        }

        trip.ClickRow("The villagers");
        trip.UntilReads(Booths.Note, "100 people");
        trip.ScrollTo("100.", notches: 10);
        // At the far end of a list of 100 people, fewer than 20 images may exist, so rows can't be
        // made for everybody.
        Expect(Tourist.Find($"{Booths.Rows}/Content")!.GetComponentsInChildren<RawImage>(true).Length < 20,
            "the list makes rows that aren't in view");
        trip.Keep("villagers");
        player.Click(Booths.Gold);

        trip.ClickRow("Remind me");
        trip.UntilNotice("Handed to the phone");
        Expect(Booths.DeviceCalls.Any(call => call.Method == "addLocalNotification"), "the phone wasn't asked for the reminder");
        // Announced before the click, so that the error is already expected when it comes.
        trip.ExpectError(Error);
        trip.ClickRow("Make an error");
        // The report's form is URL-encoded; the spaces in the text would not match without
        // decoding.
        player.Until("the error is reported", () =>
            trip.World.Files.Reports.Any(report => System.Net.WebUtility.UrlDecode(report.Form).Contains(Error, StringComparison.Ordinal)));
        trip.Keep();

        (Vector2 place, uint before) = (Trip.Place, Trip.Self.globalId);
        // Place and id are noted before the cut: the id is what the new entry is held against, the
        // place is where he must stand again.
        trip.ClickRow("Cut the link");
        trip.UntilSeen("Notices/Reconnecting");
        trip.UntilEnteredAnew(before);
        Expect(trip.Hero(hero => hero.IsAtFair) && Vector2.Distance(Trip.Place, place) < 0.5f, "he isn't where he was");
        player.UntilCalm();
        trip.Keep("back");
    }

    /// <summary>Mei doesn't count: team mates are always shown.</summary>
    private static int People(Func<Player, bool> counts)
    {
        int count = 0;
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (actor is Player { actorType: ActorType.ePlayer, actorName: not Mei.HerName } person
                && person != Trip.Self && counts(person))
            {
                count++;
            }
        }
        return count;
    }
}
