/*
 * Drives the running game from its second start through login, the lobby and out again, checking
 * what the screen shows against what the demo server knows. Walk hands the steps to Stations in a
 * fixed order, and each builds on the screen, link and name that the one before left behind. A
 * step acts through the player, waits with Until for a result and throws through Expect when a
 * value is wrong. A failure in a needed step closes the road, so the later ones count as failed
 * without being run.
 */
using System.Globalization;
using System.Numerics;
using Corelay.Demo.Server;
using Engine;
using static Corelay.Tour.Stations;

namespace Corelay.Tour;

/// <summary>The second start, and everything there is to do in the village.</summary>
internal sealed class Road(Tourist player, DemoWorld world, bool isWatched)
{
    /// <summary>In pixels; what is smaller, nobody notices.</summary>
    private const int MinimumSize = 2000;
    /// <summary>
    /// The name is entered as "xiaohe" through TypeChinese, then looked for in the name field, in
    /// the greeting and among the gate's clients, so this text has to match in all three.
    /// </summary>
    private const string Name = "小河";
    /// <summary>
    /// The text by which the error behind the lobby's Error button is known. FailOnPurpose waits
    /// for it in the log and in the report, and ReadLog leaves out entries that contain it; if the
    /// script's text changes, this must change too.
    /// </summary>
    private const string ErrorOnPurpose = "这是一个故意的错误";

    /// <summary>How the login screen came at the start of this road.</summary>
    public SecondStart Start { get; private set; }

    public void Walk(Stations stations)
    {
        // Start is set only when Measure returns; if it throws, Start keeps its default of zero
        // seconds and not crowded.
        stations.Visit("the second start leads to the login screen", () => Start = SecondStart.Measure(player, isWatched));
        stations.Visit("the village lives", () => ExpectMovement("3 login", "River", "Willow", "FishingMan"));
        stations.Visit("a server and a Chinese name are chosen", ChooseServerAndName);
        stations.Visit("the gate lets the player in", Enter);
        stations.Visit("the figure turns", () => ExpectMovement("5 lobby", "River", "Willow", "Stage"));
        stations.Visit("the link tells its time", () => player.Until("an echo comes", HasEcho));
        stations.Visit("a list of a hundred lines scrolls", Scroll);
        stations.Visit("an error in a script is reported, and the game goes on", FailOnPurpose);
        stations.Visit("the link is made anew", Reconnect);
        stations.Visit("a server goes away and comes back", LoseServer);
        stations.Visit("the window changes its size", Resize);
        stations.Visit("the back key leads back, and out", GoBack);
        // Comes last, so that it sees the errors of the whole walk. It isn't needed by anything,
        // so its failure leaves the road open for stations that a caller visits afterwards.
        stations.Visit("nothing else went wrong", ReadLog, isNeeded: false);
    }

    private void ChooseServerAndName()
    {
        player.Tap("Login/Card/Server2");
        // Both marks are looked at, because a choice that marks the second server without clearing
        // the first would be wrong as well.
        Expect(Tourist.Sees("Login/Card/Server2/Mark") && !Tourist.Sees("Login/Card/Server1/Mark"), "the second server isn't marked");
        player.Tap("Login/Card/Name");
        player.TypeChinese("xiaohe", Name);
        Expect(Tourist.Reads("Login/Card/Name/Text") == Name, $"the name field shows \"{Tourist.Reads("Login/Card/Name/Text")}\"");
        player.Look("4 name");
    }

    private void Enter()
    {
        player.Tap("Login/Card/Enter");
        player.Until("the village square is there", () => Tourist.Sees("Lobby"));
        Expect(Tourist.Reads("Lobby/Greeting").Contains(Name, StringComparison.Ordinal), "the greeting doesn't name the player");
        // The greeting comes from the client's screen; this asks the server's side whether the
        // name arrived there too.
        Expect(world.Gate.Clients.Any(c => c.Player == Name), "the gate doesn't know the player");
        player.Until("the villagers are named", () => Tourist.Reads("Lobby/Roster/Title").Contains("100", StringComparison.Ordinal));
        player.Linger(1);
    }

    private void Scroll()
    {
        // The content is found before the swipe and held, so both positions come from the same
        // transform. The swipe is 250 long and more than 200 units must follow: 230 passes, 200
        // doesn't.
        Transform content = Tourist.Find("Lobby/Roster/List/Content")!.Transform;
        Vector2 before = content.AnchoredPosition;
        player.Swipe("Lobby/Roster/List", 250);
        player.Wait(0.5);
        float moved = (content.AnchoredPosition - before).Y;
        Expect(moved > 200, $"the list moved by {moved:0} units");
        player.Look("6 list");
    }

    private void FailOnPurpose()
    {
        player.Tap("Lobby/Buttons/Error");
        player.Until("the log tells the error", () => player.Log.Any(e => e.Kind >= LogKind.Error && e.Text.Contains(ErrorOnPurpose, StringComparison.Ordinal)));
        // The form arrives percent-encoded, so it has to be unescaped before the Chinese text can
        // be found in it.
        player.Until("the report reaches the service",
            () => world.Files.Reports.Any(r => Uri.UnescapeDataString(r.Form).Contains(ErrorOnPurpose, StringComparison.Ordinal)));
        // A fresh echo after the error shows that the link is still at work and the game goes on.
        ExpectNewEcho();
    }

    private void Reconnect()
    {
        GateClient[] before = world.Gate.Clients;
        player.Tap("Lobby/Buttons/Reconnect");
        // Waits for exactly one client that wasn't there before the tap. While the old link is
        // still listed beside the new one, or none is listed, it goes on waiting.
        player.Until("the gate has a new link", () => world.Gate.Clients.Length == 1 && !before.Contains(world.Gate.Clients[0]));
        ExpectNewEcho();
    }

    private void LoseServer()
    {
        world.StopGate();
        // The gate stays away until the echo has gone from the screen. Because that was seen, the
        // wait for HasEcho below can't be met by an old text, and nothing has to be cleared as in
        // ExpectNewEcho. Nobody taps Reconnect here, so the client must find its way back alone.
        player.Until("the screen tells that the link is gone", () => !HasEcho());
        player.Look("7 server away");
        world.StartGate();
        player.Until("the link stands again", HasEcho);
    }

    private void Resize()
    {
        // Remembered so that the window gets its old size back before the next stations.
        Vector2 before = player.ScreenSize;
        foreach ((int width, int height) in ((int, int)[])[(1000, 740), (1600, 700)])
        {
            player.Window.SetSize(width, height);
            player.Until("the window has its new size", () => player.ScreenSize == new Vector2(width, height));
            player.Wait(0.2);
            string name = $"8 size {width}x{height}";
            FirstStart.ExpectPicture(player.Look(name), name);
            player.Linger(1);
        }
        player.Window.SetSize((int)before.X, (int)before.Y);
        player.Until("the window has its old size", () => player.ScreenSize == before);
        // Logs the deliberate error once more, which ReadLog leaves out.
        player.Tap("Lobby/Buttons/Error");
    }

    private void GoBack()
    {
        player.Press(Key.Escape);
        player.Until("the login screen is back", () => Tourist.Sees("Login") && !Tourist.Sees("Lobby"));
        // Leaving the village must also end the link on the server, not just change the screen.
        player.Until("the link ends", () => world.Gate.Clients.Length == 0);
        player.Press(Key.Escape);
        // The first press led to the login screen, the second must only bring up a message, and
        // the third ends the game. HasLeft is checked after a pause, so that an exit that comes a
        // little late is still noticed.
        player.Until("the game asks for another press", () => Tourist.Reads("Login/Card/Message").Length > 0);
        player.Look("9 back");
        player.Linger(1);
        Expect(!player.HasLeft, "one press ended the game");
        player.Press(Key.Escape);
        player.Until("the game ends", () => player.HasLeft);
    }

    private void ReadLog()
    {
        // Takes the first line of each message and drops repeats, so one error logged five times
        // with different stack traces counts once.
        string[] errors = [.. player.Log
            .Where(e => e.Kind >= LogKind.Error && !e.Text.Contains(ErrorOnPurpose, StringComparison.Ordinal))
            .Select(e => e.Text.Split('\n')[0])
            .Distinct()];
        Expect(errors.Length == 0, $"the log has {errors.Length} more errors:\n     {string.Join("\n     ", errors)}");
    }

    /// <summary>For how long, since the machine started, some program had to wait for a processor. Systems that don't tell count as quiet.</summary>
    private static bool HasEcho() => Tourist.Reads("Lobby/Link/Time").EndsWith("ms", StringComparison.Ordinal);

    private void ExpectNewEcho()
    {
        // The old time would satisfy HasEcho at once. With the text emptied, only a value written
        // afterwards can end the wait.
        Tourist.Find("Lobby/Link/Time")!.GetComponent<Text>()!.Value = "";
        player.Until("another echo comes", HasEcho);
    }

    /// <summary>Two pictures, one second apart, differ where each of these things is.</summary>
    private void ExpectMovement(string picture, params string[] things)
    {
        // These two pictures are taken while time runs and show what moved. The ones below are
        // taken with time at a stop and show where each thing is, so that hiding a thing is the
        // sole reason for a difference.
        Picture first = player.Look(picture);
        FirstStart.ExpectPicture(first, picture);
        player.Wait(1);
        Picture second = player.Look(picture + " one second later");
        if (isWatched)
            return; // Whoever looks on has seen it, and won't see things vanish.

        player.Clock.TimeScale = 0;
        Picture still = player.Look();
        foreach (string thing in things)
        {
            // True for each pixel that changes when the thing is hidden, which is its outline as
            // far as it isn't covered.
            bool[] where = still.ChangesTo(player.LookWithout(thing));
            int size = where.Count(isThere => isThere);
            Expect(size > MinimumSize, $"{thing} isn't in the picture");
            // Counts changes inside that outline only, so a moving neighbour doesn't help. With a
            // size of 4000, more than 200 pixels must have changed. The size check above also
            // keeps the division below from meeting zero.
            int moved = first.ChangesTo(second).Where((isChanged, at) => isChanged && where[at]).Count();
            Console.WriteLine($"     {thing}: {moved / (double)size:0%} of it changed in one second");
            Expect(moved > size * 0.05, $"{thing} stands still");
        }
        player.Clock.TimeScale = 1;
    }
}
