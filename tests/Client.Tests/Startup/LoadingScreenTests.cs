/*
 * Drives the loading screen and the start-up progress bar step by step, without a real download.
 * Each test gets its own engine run and a Canvas object from the constructor, and Dispose ends
 * that run. The first test calls the screen's Update by hand, so that its state can be checked
 * between two steps. The second lets engine frames advance a routine, and a fake load operation
 * decides when that routine may end.
 */
using Corelay.Game.ResourceLoader;
using Engine;

namespace Client.Tests.Startup;

[Collection("Runtime")]
public sealed class LoadingScreenTests : IDisposable
{
    private readonly TestRun _world = new(0.25f);

    public LoadingScreenTests() => new SceneObject("Canvas").AddComponent<Canvas>();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void The_loading_screen_goes_when_it_is_full_and_may_go()
    {
        var screen = new ViewLoader();
        int completed = 0;
        screen.Init();
        screen.SetProgress(-0.5f);
        Assert.Equal(0, screen.GetCurrentProgress());
        screen.StartLoading(() => completed++);
        // The first callback stays in force: had this one replaced or joined it, completed would
        // end at 10 or 11 instead of 1.
        screen.StartLoading(() => completed += 10);
        screen.SetProgress(0.999f);
        screen.Update();
        Assert.Equal(ViewLoader.State.eLoading, screen.state);
        screen.SetProgress(1.7f);
        screen.Update();
        screen.Update();
        Assert.Equal((1f, 0), (screen.GetCurrentProgress(), completed));
        SceneObject panel = SceneObject.Find("oLoadingPanel")!;
        // A full bar alone does not end the loading; the callback waits for this permission. The
        // panel can then no longer be found by name, but its object lives on for some frames.
        screen.SetAutoRemove();
        screen.Update();
        Assert.Equal(1, completed);
        Assert.Null(SceneObject.Find("oLoadingPanel"));
        Assert.True(panel.IsAlive());
        _world.Frames(10);
        Assert.False(panel.IsAlive());

        // Whoever still writes to it does no harm, and a picture that comes late goes at once.
        var late = new Texture(2, 2);
        screen.SetProgress(0.5f);
        screen.SetLoadingText("?");
        screen.StartLoading(() => completed++);
        screen.SetLoadViewBg(late);
        screen.Update();
        Assert.False(late.IsAlive());
        Assert.Equal(ViewLoader.State.eNone, screen.state);
    }

    [Fact]
    public void The_bar_fills_evenly_while_the_catalogue_loads_and_is_emptied_when_it_has_come()
    {
        GameManager game = new SceneObject("GameManager").AddComponent<GameManager>();
        AppFacade.Instance.AddManager<TaskMgr>(ManagerName.Task);
        _world.Frames(1);
        // Stops the routines that the component began in its first frame, so that they do not move
        // the bar as well.
        game.StopAllRoutines();
        Slider bar = SceneObject.Find("oProgress")!.GetComponent<Slider>()!;
        var catalogue = new Load();
        Routine progress = game.StartRoutine(game.LoadVersionProgress(catalogue));
        _world.Frames(10);
        Assert.InRange(bar.Value, 45, 55);
        // Ten frames fill about half, so forty are enough for all of it; the bar then waits at 100
        // until the catalogue has come.
        _world.Frames(30);
        Assert.Equal((100f, false), (bar.Value, progress.IsDone));
        catalogue.HasCome = true;
        _world.Frames(2);
        Assert.Equal((0f, true), (bar.Value, progress.IsDone));
    }

    private sealed class Load : BaseLoadOperation
    {
        public bool HasCome { get; set; }

        public override bool Update() => !HasCome;

        public override bool IsDone() => HasCome;
    }
}
