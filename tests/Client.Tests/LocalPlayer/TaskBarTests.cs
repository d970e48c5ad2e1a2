/*
 * Hides and shows the runtime's window through ToolControlTaskBar, once with a real window and
 * once without one, where both calls must pass without effect.
 */
using Engine;

namespace Client.Tests.LocalPlay;

[Collection("Runtime")]
public sealed class TaskBarTests
{
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_window_goes_and_comes_back_and_without_one_nothing_happens(bool hasWindow)
    {
        Assert.SkipWhen(hasWindow && Environment.GetEnvironmentVariable("DISPLAY") is null or "", "There is no display");
        using var run =
            new TestRun(() => new Runtime(new RuntimeOptions { Window = hasWindow, Width = 64, Height = 64, ManualStep = 0.1f }));
        ToolControlTaskBar.HideTaskBar();
        run.Frames(1);
        // With no window the pattern meets null and yields false, which is just what hasWindow
        // expects then.
        Assert.Equal(hasWindow, run.Runtime.Window is { IsHidden: true });
        ToolControlTaskBar.ShowTaskBar();
        run.Frames(1);
        Assert.Equal(hasWindow, run.Runtime.Window is { IsHidden: false });
    }
}
