/*
 * Sets up a world in which tests can play plots, and the means to steer and check them. Write
 * turns short lines into the text of a plot, Start stores that text under a new id and plays it
 * through the Lua export, and Play also waits until the plot's clock is at 0. Lua stubs note in
 * the table calls what the plot tells them, and a test may put its own functions into the table
 * on. AssertAllIsBack compares the world with the state the constructor left, so it belongs after
 * the end of a plot.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Plot;

/// <summary>A world with a hero at (20, 20), scripts that note what the plot tells them, and events of one line each.</summary>
internal sealed class PlotRig : IDisposable
{
    public const string Film = "Props/Prefabs/Other/PlotAnim/film.prefab";

    /// <summary>
    /// Hook looks into the table on at the time of the call, so a test can set a function there
    /// after the world is built. An event whose text is nil adds no entry to calls.
    /// </summary>
    private const string Scripts = """
        calls, on = {}, {}
        local function Hook(name) return function(...) if on[name] then on[name](...) end end end
        PlotLua = { Update = Hook("Update"), Ready = Hook("Ready"), OnEndPlot = function() calls[#calls + 1] = "end" Hook("End")() end }
        function PlotLua.OnFirePlotEvent(kind, manager, event)
          calls[#calls + 1] = event:GetString(kind == "AudioPlay" and "name" or "content")
          Hook("Event")(manager, event)
        end
        DupModule = { CompletePlot = function() calls[#calls + 1] = "complete" Hook("Complete")() end }
        function Finished() calls[#calls + 1] = "finished" Hook("Finished")() end
        """;

    /// <summary>
    /// Taken at the end of the constructor, before a plot has run, as the number of children the
    /// manager must return to.
    /// </summary>
    private readonly int _childrenOfManager;
    /// <summary>
    /// Raised before use, so the first plot gets 901 and a later one never shares its path.
    /// </summary>
    private int _lastId = 900;

    /// <summary>
    /// The test's own content is added after the effect and the film. At 0.05 seconds a frame, one
    /// second of play takes 20 frames.
    /// </summary>
    public PlotRig(Action<TestContent>? prepare = null, string? ground = null, float secondsPerFrame = 0.05f)
    {
        World = new TestWorld(
            content =>
            {
                content.AddRows("configs/effect/effect.csv", "Id=900;AssetBundleName=Props/puff;AssetName=puff;AttachPositon=1");
                content.AddArchive(
                    Film,
                    ("glide.clip.json", """
                        {"length": 2, "tracks": [{"path": "eye", "of": "position", "times": [0, 2], "keys": [[0, 5, 0], [8, 5, 0]]}]}
                        """),
                    ("film.json", """
                        {"components": [{"type": "Animation", "DefaultClip": "glide", "PlaysByItself": true}],
                         "children": [{"name": "eye", "components": [{"type": "Camera", "FieldOfView": 25}]}]}
                        """));
                prepare?.Invoke(content);
            },
            ground,
            secondsPerFrame);
        World.SpawnHero();
        World.Lua(Scripts);
        _childrenOfManager = PlotObjects;
    }

    public TestWorld World { get; }

    public PlotManager Plots => World.Manager<PlotManager>();

    public LocalPlayer Hero => World.Hero;

    public Transform View => Plots.GetCamera()!.Transform;

    public string Calls => (string)World.Lua("return table.concat(calls, ' ')")!;

    /// <summary>
    /// Without an active overlay the screen counts as clear, whatever colour the image still has.
    /// </summary>
    public static float Darkness =>
        FadeComponent.GetInstance() is { SceneObject.IsActive: true } fade ? fade.GetComponent<Image>()!.Color.A : 0;

    /// <summary>
    /// Inactive buttons are included, so a hidden leftover is found as well.
    /// </summary>
    private static Button[] ButtonsOnOverlay => [.. FadeComponent.GetInstance().SceneObject.GetComponentsInChildren<Button>(true)];

    private int PlotObjects => Plots.Transform.ChildCount;

    /// <summary>An event is "time Type value,value,..." and a setting "name:value".</summary>
    public static string Write(params string[] lines)
    {
        // The first character decides: an event begins with its time, a digit or a minus sign, and
        // a setting with a letter. An empty line would throw here. At most three pieces are made,
        // so values may hold spaces.
        string[][] events = [.. lines.Where(line => !char.IsLetter(line[0])).Select(line => line.Split(' ', 3))];
        // "0 TimeScale 0.5,2" becomes type:TimeScale, time:0, param count:2, p:0.5 and p:2. The
        // settings have to stand before the event count. A comma always parts two values, so no
        // value can contain one.
        return string.Join('\n', [
            "1\r", .. lines.Where(line => char.IsLetter(line[0])), $"event count:{events.Length}",
            .. from e in events
               let values = e.Length == 3 ? e[2].Split(',') : []
               from line in (string[])[$"type:{e[1]}", $"time:{e[0]}", $"param count:{values.Length}", .. values.Select(v => $"p:{v}")]
               select line]);
    }

    public static int[] Layers(CustomActor actor) =>
        [.. actor.gameObject.GetComponentsInChildren<Renderer>(true).Select(renderer => renderer.SceneObject.Layer).Distinct()];

    public void Start(params string[] lines)
    {
        World.Content[PlotScript.PathOf(++_lastId)] = Write(lines);
        Start(_lastId);
    }

    /// <summary>
    /// The table is replaced first, so Calls tells of the latest plot alone.
    /// </summary>
    public void Start(int id) => World.Lua($"calls = {{}} Export2Lua.PlayPlot({id}, Finished)");

    /// <summary>Starts a plot and runs up to the frame in which its clock stands at 0.</summary>
    public void Play(params string[] lines)
    {
        Start(lines);
        UntilReady();
    }

    public void UntilReady()
    {
        // The line of an earlier plot would end the wait at once. It also means that this must be
        // called before the awaited plot has logged its own.
        World.Entries.RemoveAll(IsReadyLine);
        World.Until(() => World.Entries.Exists(IsReadyLine));

        static bool IsReadyLine(LogEntry entry) =>
            entry.Text.StartsWith("plot ", StringComparison.Ordinal) && entry.Text.Contains(" last ");
    }

    public void UntilEnd() => World.Until(() => !Plots.IsPlaying());

    public CustomActor Actor(int charId) => Plots.GetChar(charId)!.GetActor()!;

    /// <summary>A real click on the skip button that is shown.</summary>
    public void ClickSkip()
    {
        // Fails unless there is exactly one button, counting the visible ones of the manager and
        // all on the overlay.
        Button skip = Assert.Single([.. Plots.SceneObject.GetComponentsInChildren<Button>(), .. ButtonsOnOverlay]);
        // The centre goes from the button's own space to the world and then through the canvas
        // camera to the screen, where the mouse works.
        Vector3 centre = skip.Transform.TransformPoint(new Vector3(skip.Transform.Rect.Center, 0));
        Vector3 screen = skip.SceneObject.GetComponentInParent<Canvas>()!.WorldCamera!.WorldToScreen(centre);
        World.Runtime.Input.Queue.MouseMove(new Vector2(screen.X, screen.Y));
        // Press and release get a frame each, so that the input sees them one after the other.
        foreach (bool isDown in (bool[])[true, false])
        {
            World.Runtime.Input.Queue.MouseButton(isDown);
            World.Frames(1);
        }
    }

    /// <summary>
    /// A test that changed the time scale itself passes the value it expects to find again.
    /// </summary>
    public void AssertAllIsBack(float timeScale = 1)
    {
        Assert.False(Plots.IsPlaying());
        // Two frames are granted for the clearing up before the state is compared.
        World.Frames(2);
        Assert.Equal(0, ActorMgr.localPlayer?.GetActorController().EnableControlRefer ?? 0);
        Assert.Equal((uint.MaxValue, true), (Camera.Main?.LayerMask ?? uint.MaxValue, LogicManager.UiCamera!.Enabled));
        Assert.Equal((timeScale, 0f), (World.Runtime.Clock.TimeScale, Darkness));
        Assert.Equal(_childrenOfManager, PlotObjects);
        Assert.Empty(ButtonsOnOverlay);
        Assert.DoesNotContain("UI/Builds/Task", World.Content.Users.Where(user => user.Value > 0).Select(user => user.Key));
        // What follows concerns the hero, and a world may have none by now.
        if (ActorMgr.localPlayer is not { } hero)
            return;
        Assert.True(hero.IsVisible());
        Assert.Equal([10], Layers(hero));
        Assert.Equal((5f, false), (hero.Speed, hero.UnderPathing));
        // One more object is tagged Actor than the manager counts; a higher number would be an
        // actor left behind.
        Assert.Equal(ActorMgr.Instance.Count + 1, CountActorObjects());
    }

    public void Dispose() => World.Dispose();

    private static int CountActorObjects() => ActorMgr.Root.Transform.Children().Count(child => child.SceneObject.Tag == "Actor");
}
