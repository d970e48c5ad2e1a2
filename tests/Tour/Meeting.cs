using System.Diagnostics;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>
/// Two real clients in one world. Each walks, rides and fights until he has seen the other do so; then they trade voices.
/// </summary>
internal static class Meeting
{
    public const string Option = "--guest";

    private const string Guest = "Guest", Place = "F2";
    private const double Patience = 120;

    [Station("X1", "Two players meet")]
    public static void Host(Trip trip)
    {
        trip.StartAt(Place);
        trip.World.Ask(game =>
        {
            game.Players.StartAt(Guest, Place);
            return true;
        });
        using var guest = Process.Start(Environment.ProcessPath!, [trip.World.NewGameFolder("guest"), Option, trip.World.Package]);
        try
        {
            // The world follows the host's clock, so both keep the machine's pace.
            trip.Player.Haste = 1;
            Meet(trip.Player, Guest, () => trip.Keep());
            trip.Player.Until("the guest has left", () => guest.HasExited, Patience);
            Expect(guest.ExitCode == 0, "the guest was disappointed, see above");
        }
        finally
        {
            trip.Player.Haste = Tourist.UsualHaste;
            guest.Kill();
        }
    }

    public static void Visit(Tourist player)
    {
        player.Until("the login screen is there", () => Tourist.Sees("Login") && !Tourist.Sees("oLoadingPanel"));
        player.Haste = 1;
        player.Hurry();
        player.Type(Guest);
        player.Press(Key.Enter);
        player.Until("he is in the world", () => Trip.IsPlaying);
        Meet(player, Trip.Name, () => { });
    }

    /// <summary>Holds the button of the open chat, and speaks.</summary>
    public static void Speak(Tourist player)
    {
        player.PressMouse(player.PlaceOf("ChatPanel/Card/Talk"));
        player.Until("the recording runs", () => Tourist.Sees("ChatPanel/Card/Talk/Recording"));

        // The microphone doesn't hurry with the clock.
        (int haste, player.Haste) = (player.Haste, 1);
        player.Wait(1.5);
        player.Haste = haste;
        player.ReleaseMouse();
    }

    /// <summary>Clicks somebody's voice message in the open chat.</summary>
    public static void Listen(Tourist player, string speaker)
    {
        bool hasPlayed = false;
        LogicManager.SpeechManager.VoiceStateChanged += (_, state) => hasPlayed |= state == WWWSpeechManager.VoiceState.Playing;
        ClickLink(player, VoiceOf(speaker), "voice:");
        player.Until($"{speaker}'s voice plays", () => hasPlayed);
    }

    /// <summary>Clicks a link in a line of the open chat, as soon as there is a line with that part.</summary>
    public static void ClickLink(Tourist player, string part, string link)
    {
        LuaRichText? line = null;
        player.Until($"the chat has a line with {part}", () => (line = ChatLine("ChatPanel", part)) is not null);
        player.Click(Tourist.OnScreen(line!.Transform,
            line.Layout.Links.First(l => l.Argument.StartsWith(link, StringComparison.Ordinal)).Area.Center));
    }

    public static string VoiceOf(string speaker) => $"{speaker}:</color> <url=voice";

    public static LuaRichText? ChatLine(string screen, string part) =>
        Tourist.Find(screen)?.GetComponentsInChildren<LuaRichText>().FirstOrDefault(line =>
            line.text.Contains(part, StringComparison.Ordinal));

    private static void Meet(Tourist player, string other, Action keep)
    {
        HashSet<string> seen = [];
        player.Until($"{other} was seen to walk, ride and fight", () => Act() && seen.Count == 3, Patience);
        keep();
        player.Click("Hud/Chat");
        Speak(player);
        player.Press(Key.Escape);

        // His voice tells that he has seen enough.
        player.Until($"{other} has spoken", () => ChatLine("Hud", VoiceOf(other)) is not null || !Act(), Patience);
        player.Click("Hud/Chat");
        Listen(player, other);
        player.Until("his own voice is on its way", () => ChatLine("ChatPanel", VoiceOf(Trip.Self.realName)) is not null);
        player.Press(Key.Escape);

        bool Act()
        {
            player.Click("BattlePanel/oJoyPanel/oImgHorseBg");
            foreach ((Key key, double seconds) in ((Key, double)[])[(Key.W, 0.5), (Key.S, 0.5), (Key.Digit1, 2)])
            {
                player.Hold(key, true);
                double end = player.Clock.Time + seconds;
                player.Until("he has done so", () => Watch() && player.Clock.Time > end);
                player.Hold(key, false);
            }
            player.Wait(0.8);
            return true;
        }

        bool Watch()
        {
            if (ActorMgr.GetPlayerByName(other) is not { model: not null } person)
                return true;
            foreach ((string what, bool isSo) in
                ((string, bool)[])[("walk", person.IsMoving()), ("ride", person.mountShowed), ("fight", person.IsAttacking())])
            {
                if (isSo)
                    seen.Add(what);
            }
            return true;
        }
    }
}
