/*
 * Feeds damaged copies of plots 1 to 4 to the plot player and demands that each is either refused
 * with a PlotFormatException or played without leaving anything behind. Every round damages a
 * file, tries to read it, plays it for a few frames, stops it and checks for logged exceptions and
 * leftovers. One rig serves all rounds, so whatever a round leaves would reach the next; the hero,
 * the log and the sent messages are therefore reset in each.
 */
using System.Text;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Plot;

[Collection("Runtime")]
public sealed class DamagedPlotTests(ITestOutputHelper output)
{
    private const int Id = 900;

    /// <summary>
    /// Values at the edge of what a field can take: empty, negative, huge, tiny, not finite, of
    /// another type, or a path that climbs out of its folder.
    /// </summary>
    private static readonly string[] s_values =
    [
        "", "0", "-1", "1", "2", "3", "999", "-7.5", "1e30", "-1e30", "1e-30", "NaN", "Infinity", "2147483647",
        "True", "False", "x", "0 1 2", "../x",
    ];

    [Fact]
    public void A_damaged_plot_is_refused_or_played_and_gives_everything_back()
    {
        // The ground is 90 by 120 cells, all free.
        string ground = ". 0 free\n\n" + string.Join('\n', Enumerable.Repeat(new string('.', 90), 120));
        // A second per frame lets a few frames reach far into a plot.
        using var rig = new PlotRig(ground: ground, secondsPerFrame: 1);
        TestWorld world = rig.World;
        string[][] plots = [.. Enumerable.Range(1, 4).Select(id => world.Content[PlotScript.PathOf(id)]!.Split('\n'))];
        // The fixed seed makes the same rounds come again, so a failing round number can be
        // repeated.
        var dice = new Random(1);
        int played = 0, rounds = Endurance.Rounds(few: 300, full: 200_000), objectsHalfWay = 0;
        for (int round = 0; round < rounds; round++)
        {
            // An exception other than PlotFormatException isn't caught in IsReadable and fails the
            // test.
            byte[] file = Damaged(plots[dice.Next(plots.Length)], dice);
            if (!IsReadable(file))
                continue;
            world.Content.Add(PlotScript.PathOf(Id), file);
            rig.Start(Id);
            played += rig.Plots.IsPlaying() ? 1 : 0;

            // Stopping fires all events that it hasn't reached.
            for (int frames = dice.Next(round % 10 == 0 ? 30 : 3); frames > 0 && rig.Plots.IsPlaying(); frames--)
                world.Frames(1);
            world.Lua("Export2Lua.StopPlot()");
            world.Frames(1);
            world.Hero.SetPosition(20, 20);

            // The first exception is kept before the log is emptied. Other entries are allowed,
            // since odd values may well be logged as mistakes.
            LogEntry? thrown = world.Entries.Find(entry => entry.Kind == LogKind.Exception);
            world.Entries.Clear();
            world.ForgetSent();
            Exception? left = Record.Exception(() => rig.AssertAllIsBack());
            if (thrown is not null || left is not null)
                Assert.Fail($"Round {round}: {thrown?.Text} {thrown?.Stack} {left}\n{Encoding.UTF8.GetString(file)}");
            world.Entries.Clear();
            // The count is taken once, at the first readable round of the second half, when caches
            // have had time to fill. At the end it may have grown by a fifth at most, which would
            // expose objects left behind round after round.
            if (round >= rounds / 2 && objectsHalfWay == 0)
                objectsHalfWay = CountObjects();
        }
        output.WriteLine($"{rounds} files read, {played} played; {objectsHalfWay} objects, later {CountObjects()}");
        Assert.InRange(CountObjects(), 0, objectsHalfWay * 1.2);

        static int CountObjects() => SceneObject.FindComponents<Transform>(inactiveToo: true).Length;
    }

    private static bool IsReadable(byte[] file)
    {
        try
        {
            PlotScript.Load(new PlotReader(file, "plot", DataManager.plotDataProvider.GetPlotEventDef));
            return true;
        }
        catch (PlotFormatException)
        {
            return false;
        }
    }

    /// <summary>Most changes leave the file readable, so that its events meet the odd values.</summary>
    private static byte[] Damaged(string[] original, Random dice)
    {
        // A copy, because the originals serve later rounds too.
        string[] lines = [.. original];
        for (int changes = dice.Next(1, 6); changes > 0; changes--)
        {
            // Starting at 1 leaves the first line as it is.
            int at = dice.Next(1, lines.Length);
            string name = lines[at].Split(':')[0];
            string[] namesakes = Array.FindAll(original, line => line.StartsWith(name + ':', StringComparison.Ordinal));
            // Type and parameter count take a value found elsewhere in the file, as an arbitrary
            // one would mostly get the file refused. Other lines do so one time in four.
            bool borrows = namesakes.Length > 0 && (name is "type" or "param count" || dice.Next(4) == 0);
            lines[at] = borrows ? dice.GetItems(namesakes, 1)[0] : $"{name}:{dice.GetItems(s_values, 1)[0]}";
        }
        byte[] file = Encoding.UTF8.GetBytes(string.Join('\n', lines));
        // A quarter of the files are also mutated as raw bytes, regardless of their lines.
        return dice.Next(4) == 0 ? Mutation.Of(file, dice) : file;
    }
}
