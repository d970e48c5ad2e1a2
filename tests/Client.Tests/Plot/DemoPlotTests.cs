/*
 * Plays the demo's plots and stops them after 0, 1, 2 and more tenths of a second, until a run
 * ends before it is stopped. After each stop it waits for the fade and checks that the plot
 * finished exactly once and gave everything back. The test itself plays the server's part for
 * walks, and one rig and one npc serve all runs of a plot.
 */
using Corelay.Formats;

namespace Client.Tests.Plot;

[Collection("Runtime")]
public sealed class DemoPlotTests
{
    private const ushort ElderOnStage = 19;

    /// <summary>
    /// The ids come from the file names: plot_12.txt gives 12.
    /// </summary>
    public static TheoryData<int> Plots =>
    [
        .. Directory.GetFiles(Path.Combine(Repository.DemoContent, "configs", "plot"), "plot_*.txt")
            .Select(file => int.Parse(Path.GetFileNameWithoutExtension(file)["plot_".Length..], provider: null)),
    ];

    [Theory]
    [MemberData(nameof(Plots))]
    public void A_plot_of_the_demo_can_be_stopped_at_every_tenth_of_a_second(int id)
    {
        string ground = ". 0 free\n\n" + string.Join('\n', Enumerable.Repeat(new string('.', 90), 120));
        using var rig = new PlotRig(content => content.UsesDemoArt = true, ground, secondsPerFrame: 0.1f);
        TestWorld world = rig.World;
        CustomActor elder = world.Spawn(ActorType.eFunNpc, 30.5f, 10.5f, ElderOnStage);
        // Requested walks are answered by placing the elder at their goal right away, so that
        // plots don't wait for a server. Forgetting the messages keeps a walk from being answered
        // again at the next step.
        world.Stepped += () =>
        {
            foreach (C2S.Move walk in world.Sent<C2S.Move>())
                elder.SetPosition(walk.X, walk.Z);
            world.ForgetSent();
        };

        int tenths = 0;
        // At 0.1 seconds per frame, the number of frames is the time of the stop in tenths.
        for (bool wasPlaying = true; wasPlaying; tenths++)
        {
            rig.Start(id);
            world.Frames(tenths);
            wasPlaying = rig.Plots.IsPlaying();
            world.Lua("Export2Lua.StopPlot()");
            world.Advance(PlotManager.FadeSeconds);
            Assert.Single(rig.Calls.Split(' '), "finished");
            rig.AssertAllIsBack();
            Assert.Equal([11], PlotRig.Layers(elder));
            // Ends the loop with a failure if a plot is still going after 30 seconds.
            Assert.InRange(tenths, 0, 300);
        }
        Assert.True(tenths > 60, "It ended early.");
    }
}
