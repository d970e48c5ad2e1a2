using System.Diagnostics;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>
/// Two real clients in one world. The host walks, rides, fights and speaks; the guest does each when he has seen it, and goes on with it
/// until he sees the next. So neither can miss anything, however slow the other is.
/// </summary>
internal static class Meeting
{
    public const string Option = "--guest", Guest = "Guest";

    private const string Place = "F2", RideButton = "BattlePanel/oJoyPanel/oImgHorseBg";
    private const double Patience = 120;

    [Station("X1", "Two players meet")]
    public static void Host(Trip trip)
    {
        Tourist player = trip.Player;
        trip.StartAt(Place);
        trip.World.Server.Players.StartAt(Guest, Place);
        using var guest = Process.Start(Environment.ProcessPath!, [trip.World.NewGameFolder("guest"), Option, trip.World.Package]);
        try
        {
            // The world follows the host's clock, so both keep the machine's pace.
            player.Haste = 1;
            player.Until("the guest has come", () => Other(Guest) is not null || guest.HasExited, Patience);
            Pace(player, "the guest walks", () => Other(Guest)?.IsMoving() == true);
            player.Click(RideButton);
            player.Until("the guest rides", () => Other(Guest)?.mountShowed == true, Patience);
            player.Hold(Key.Digit1, true);
            player.Until("the guest fights", () => Other(Guest)?.IsAttacking() == true, Patience);
            trip.Keep();
            player.ReleaseKeys();

            player.Click("Hud/Chat");
            Speak(player);
            player.Until("the guest has left", () => guest.HasExited, Patience);
            Expect(guest.ExitCode == 0, "the guest was disappointed, see above");
            Listen(player, Guest);
            player.Press(Key.Escape);
        }
        finally
        {
            player.Haste = Tourist.UsualHaste;
            guest.Kill();
        }
    }

    public static void Visit(Tourist player)
    {
        player.Hurry();
        player.Until("the login screen is there", () => Tourist.Sees("Login") && !Tourist.Sees("oLoadingPanel"));
        player.Type(Guest);
        player.Press(Key.Enter);
        player.Until("he is in the world", () => Trip.IsPlaying);
        player.Haste = 1;

        player.Until("the host walks", () => Other(Trip.Name)?.IsMoving() == true, Patience);
        Pace(player, "the host rides", () => Other(Trip.Name)?.mountShowed == true);
        player.Click(RideButton);
        player.Until("the host fights", () => Other(Trip.Name)?.IsAttacking() == true, Patience);
        player.Hold(Key.Digit1, true);
        player.Until("the host has spoken", () => ChatLine("Hud", VoiceOf(Trip.Name)) is not null, Patience);
        player.ReleaseKeys();

        player.Click("Hud/Chat");
        Listen(player, Trip.Name);
        Speak(player);
    }

    /// <summary>Holds the button of the open chat for a word's length, and sees his voice arrive there.</summary>
    public static void Speak(Tourist player)
    {
        player.PressMouse(player.PlaceOf("ChatPanel/Card/Talk"));

        // The microphone doesn't hurry with the clock.
        (int haste, player.Haste) = (player.Haste, 1);
        player.Until("the recording runs", () => Tourist.Sees("ChatPanel/Card/Talk/Recording"));
        player.Until("the microphone has heard a word", () =>
            Runtime.Current.Microphone.Position > LogicManager.SpeechManager.Speecher.SampleRate / 2);
        player.ReleaseMouse();
        player.Until("his voice stands in the chat", () => ChatLine("ChatPanel", VoiceOf(Trip.Self.realName)) is not null);
        player.Haste = haste;
    }

    /// <summary>Clicks somebody's voice message in the open chat.</summary>
    public static void Listen(Tourist player, string speaker)
    {
        bool hasPlayed = false;
        LogicManager.SpeechManager.VoiceStateChanged += (_, state) => hasPlayed |= state == WWWSpeechManager.VoiceState.Playing;
        ClickLink(player, VoiceOf(speaker), "voice:");
        player.Until($"{speaker}'s voice plays", () => hasPlayed);
    }

    /// <summary>Clicks a link in a line of the open chat, as soon as there is a line with that part and it has come to rest.</summary>
    public static void ClickLink(Tourist player, string part, string link)
    {
        player.Until($"the chat has a line with {part}", () => ChatLine("ChatPanel", part) is not null);
        player.UntilSteady("the line's place", Middle);
        player.Click(Middle());

        System.Numerics.Vector2 Middle()
        {
            LuaRichText line = ChatLine("ChatPanel", part)!;
            return Tourist.OnScreen(line.Transform,
                line.Layout.Links.First(l => l.Argument.StartsWith(link, StringComparison.Ordinal)).Area.Center);
        }
    }

    public static string VoiceOf(string speaker) => $"{speaker}:</color> <url=voice";

    public static LuaRichText? ChatLine(string screen, string part) =>
        Tourist.Find(screen)?.GetComponentsInChildren<LuaRichText>().FirstOrDefault(line =>
            line.text.Contains(part, StringComparison.Ordinal));

    private static Player? Other(string name) => ActorMgr.GetPlayerByName(name) is { model: not null } person ? person : null;

    /// <summary>Walks up and down until something is so, and stops.</summary>
    private static void Pace(Tourist player, string what, Func<bool> isSo)
    {
        float start = Trip.Place.Y;
        bool goesNorth = true;
        player.Until(what, () =>
        {
            goesNorth = Trip.Place.Y < start + (goesNorth ? 2 : 0);
            player.Hold(Key.W, goesNorth);
            player.Hold(Key.S, !goesNorth);
            return isSo();
        }, Patience);
        player.ReleaseKeys();
        player.Until("he stands", () => !Trip.Self.IsMoving());
    }
}
