/*
 * Leads a player through a first start as a chain of checks: the notice, the box about the missing
 * file server, the loading screen, and the closed window. They must run in this order, because
 * each begins on the screen that the one before has left; the box, for one, is answered only in
 * the third check.
 */
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>
/// The first start on a machine: everything is fetched behind the loading screen. Ends as soon as the login screen stands.
/// </summary>
internal static class FirstStart
{
    /// <summary>Downloads don't hurry with the clock, so it runs slower than in the world.</summary>
    private const int Haste = 8;

    /// <summary>When the tour reads this line, its file server comes back.</summary>
    public const string BoxStands = "with the file server away, a box offers to try again";

    public static void Walk(Tourist player, Checks checks)
    {
        player.Haste = Haste;
        player.Hurry();
        checks.Visit("the notice stands for four seconds", () =>
        {
            player.Until("the notice is there", () => Tourist.Sees("PreventTips"));
            double began = player.Clock.Time;
            // Seen isn't yet readable: the notice fades in, and a picture before full alpha would
            // show it faint. The time already runs, so the fade counts towards the four seconds.
            player.Until("the notice can be read", () => Tourist.Find("PreventTips/Tips")!.GetComponent<CanvasGroup>()!.Alpha == 1);
            ExpectPicture(player.Look("00 notice"), "the notice");
            player.Until("the notice goes", () => !Tourist.Sees("PreventTips"));
            double stood = player.Clock.Time - began;
            Expect(stood is > 3.9 and < 4.5, $"it stood for {stood:0.0} s");
        });
        checks.Visit(BoxStands, () =>
        {
            player.Until("the box is there", () => Tourist.Sees("MsgBox"));
            player.Look("00 file server away");
            player.Linger(2);
        });
        checks.Visit("the loading screen tells what it does", () =>
        {
            var lines = new HashSet<string>();
            Picture? picture = null;
            // This condition also acts: each time it is asked it may close a box, collect a line
            // or take the picture.
            player.Until("the login screen is there", () =>
            {
                // Clicks as often as the box returns, for instance when a new try still finds the
                // server away.
                if (Tourist.Sees("MsgBox"))
                    player.Click("MsgBox/Panel/OK");
                if (Tourist.Reads("oLoadingText") is { Length: > 0 } line)
                    lines.Add(line);
                // One picture only, with the bar between 25 and 90 and at least three different
                // lines read.
                if (picture == null && SceneObject.Find("oProgress")?.GetComponent<Slider>() is { Value: > 25 and < 90 } && lines.Count > 2)
                    picture = player.Look("00 loading");
                return Tourist.Sees("Login");
            });
            Expect(picture != null, "its bar never moved");
            ExpectPicture(picture!, "the loading screen");
            Expect(lines.Count >= 3, $"it said only \"{string.Join("\", \"", lines)}\"");
        });
        checks.Visit("closing the window ends the game", () =>
        {
            player.Linger(1);
            player.CloseWindow();
            player.Until("the game ends", () => player.HasLeft);
        });
    }

    public static void ExpectPicture(Picture picture, string name)
    {
        double plain = picture.LargestPlainPart();
        // With 0.62 this fails and says that 62% of the picture has one colour, the sign of a
        // screen that is mostly empty.
        Expect(plain < 0.5, $"{plain:0%} of {name} has one colour");
    }
}
