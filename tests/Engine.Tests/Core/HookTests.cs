/*
 * Pins down when the hooks of a component run, in which order, and what happens if one of them
 * throws, destroys objects or loads a level. Witness components write their object's name and the
 * hook to one static list, and AssertSeen compares that list with the expected calls and empties
 * it, so a check covers what happened since the last time the list was emptied. Actions placed in
 * DuringFrame and AtEnd let a test interfere from within a running hook.
 */
namespace Engine.Tests.Core;

public sealed class HookTests : RuntimeTest
{
    /// <summary>
    /// Static, so that witnesses reach it without knowing the test. xUnit runs the tests of one
    /// class one after another and builds the class anew for each, so clearing it in the
    /// constructor is enough.
    /// </summary>
    private static readonly List<string> s_seen = [];

    public HookTests() => s_seen.Clear();

    [Fact]
    public void A_step_of_the_frame_that_fails_is_logged_once_and_the_next_ones_run()
    {
        var doomed = new SceneObject("doomed");
        _ = new SceneObject("camera").AddComponent<Camera>();
        // The null font makes the canvas step fail in all three frames. One draw list and the
        // destroyed object then show that drawing and destruction were still carried out.
        Runtime.Canvases.Fonts.Add(null!);
        EngineObject.Destroy(doomed);

        Assert.Contains("canvases", Assert.Single(Logged(() => Frames(3))), StringComparison.Ordinal);
        Assert.Equal(1, Runtime.Drawing.Lists.Length);
        Assert.True(doomed.IsDestroyed);
    }

    [Fact]
    public void Hooks_run_in_order_when_added_switched_and_destroyed()
    {
        var parent = new SceneObject("parent");
        var child = new SceneObject("child");
        child.Transform.SetParent(parent.Transform);
        child.AddComponent<Witness>();
        parent.AddComponent<Witness>();
        // Created and Enabled run during AddComponent, before any frame. The child comes first
        // because it got its component first.
        AssertSeen("child Created", "child Enabled", "parent Created", "parent Enabled");

        Frames(1);
        // A pass goes through all the components before the next pass begins, in the order in
        // which they were added and not from parent to child.
        AssertSeen("child FirstFrame", "parent FirstFrame", "child Frame", "parent Frame", "child Late", "parent Late");

        parent.SetActive(false);
        // Switching a branch goes down from the parent, unlike the passes of a frame. Switching it
        // on again does not repeat Created.
        AssertSeen("parent Disabled", "child Disabled");
        Frames(1);
        AssertSeen();
        parent.SetActive(true);
        AssertSeen("parent Enabled", "child Enabled");

        EngineObject.Destroy(parent);
        // Destroy takes effect in two stages. At once the whole branch counts as dead and can no
        // longer be found by name, but it stays linked together. The hooks and the removal from
        // the level wait for the next frame, in which Frame and Late no longer run for it.
        Assert.False(child.IsAlive());
        Assert.Equal(child.Transform, parent.Transform.GetChild(0));
        Assert.Null(SceneObject.Find("child"));
        Frames(1);
        AssertSeen("parent Disabled", "parent Destroyed", "child Disabled", "child Destroyed");
        Assert.Empty(Runtime.Scenes.ActiveLevel.Roots);
    }

    [Fact]
    public void An_inactive_copy_wakes_at_its_first_activation()
    {
        var template = new SceneObject("item");
        template.SetActive(false);
        template.AddComponent<Witness>().Number = 7;
        SceneObject copy = SceneObject.Copy(template);
        // Neither adding a component to an inactive object nor copying that object runs a hook.
        // Created is made up for when the copy is first switched on.
        AssertSeen();
        Assert.False(copy.IsActive);
        copy.SetActive(true);
        AssertSeen("item Created", "item Enabled");
        Assert.Equal(7, copy.GetComponent<Witness>()!.Number);
    }

    [Fact]
    public void What_a_pass_destroys_or_switches_off_runs_no_more_and_what_it_adds_waits()
    {
        var first = new SceneObject("first").AddComponent<Witness>();
        var second = new SceneObject("second").AddComponent<Witness>();
        var third = new SceneObject("third").AddComponent<Witness>();
        Frames(1);
        s_seen.Clear();

        // The action runs in the middle of the Frame pass, with second and third still to come;
        // neither may get its Frame any more.
        first.DuringFrame = () =>
        {
            EngineObject.Destroy(second);
            third.Enabled = false;
            new SceneObject("new").AddComponent<Witness>();
        };
        Frames(1);
        // Switching off is noted at once, while the destruction of second waits until after Late.
        // The new component gets FirstFrame and Late in this same frame, but its first Frame only
        // in the next.
        AssertSeen("first Frame", "third Disabled", "new Created", "new Enabled", "new FirstFrame", "first Late", "new Late",
            "second Disabled", "second Destroyed");
    }

    [Fact]
    public void A_last_hook_may_load_another_level()
    {
        SceneObject[] objects = [new("plot"), new("prop"), new("friend"), new("pet")];
        foreach (SceneObject o in objects)
            o.AddComponent<Witness>();
        // This loads a level while the destruction of marked objects is under way. It sweeps away
        // "prop", which nobody destroyed, so that one ends between "plot" and the two kept
        // objects. No object may end twice or be forgotten.
        objects[0].GetComponent<Witness>()!.AtEnd = () => Runtime.Scenes.LoadNow("EmptyScene");
        objects[2].KeepAcrossLevels();
        objects[3].KeepAcrossLevels();
        s_seen.Clear();
        foreach (SceneObject o in (SceneObject[])[objects[0], objects[2], objects[3]])
            EngineObject.Destroy(o);
        Frames(1);
        Assert.Equal(["plot Destroyed", "prop Destroyed", "friend Destroyed", "pet Destroyed"],
            s_seen.Where(s => s.EndsWith("Destroyed", StringComparison.Ordinal)));
        // Being kept across levels does not save "friend" and "pet" from their own destruction.
        Assert.Empty(Runtime.Scenes.AllLevels.SelectMany(level => level.Roots));
    }

    [Fact]
    public void A_failing_hook_is_logged_once_with_its_object_and_runs_again()
    {
        int calls = 0;
        var parent = new SceneObject("inn");
        var bad = new SceneObject("door");
        bad.Transform.SetParent(parent.Transform);
        bad.AddComponent<Witness>().DuringFrame = () =>
        {
            calls++;
            throw new InvalidOperationException("stuck");
        };
        new SceneObject("good").AddComponent<Witness>();

        // The exception stops neither the other component nor later calls of the same hook. Ten
        // equal failures shrink to two lines: the first with path, component, hook and message,
        // the second with the count.
        List<string> lines = Logged(() => Frames(10));
        Assert.Equal(10, calls);
        Assert.Equal(10, s_seen.Count(s => s == "good Frame"));
        Assert.Equal(2, lines.Count);
        Assert.Contains("inn/door (Witness), Frame: InvalidOperationException: stuck", lines[0], StringComparison.Ordinal);
        Assert.Contains("10 times", lines[1], StringComparison.Ordinal);
    }

    [Fact]
    public void Quit_runs_quit_disabled_and_destroyed_and_lets_nobody_come_back_for_ever()
    {
        // Each destroyed witness creates a successor that would do the same, so an ending that
        // also destroyed newcomers would never finish. The expected list stops after the first
        // "again" is enabled: it gets neither Quit nor Destroyed.
        static void ComeBack() => new SceneObject("again").AddComponent<Witness>().AtEnd = ComeBack;
        new SceneObject("a").AddComponent<Witness>().AtEnd = ComeBack;
        s_seen.Clear();
        Runtime.Dispose();
        AssertSeen("a Quit", "a Disabled", "a Destroyed", "again Created", "again Enabled");
    }

    private static void AssertSeen(params string[] expected)
    {
        // The comparison is exact in order and number; without arguments it demands that no hook
        // has run.
        Assert.Equal(expected, s_seen);
        s_seen.Clear();
    }

    private sealed class Witness : Component
    {
        /// <summary>
        /// Has no effect on the hooks; it only shows that a copy takes over the values of its
        /// template.
        /// </summary>
        public int Number { get; set; }

        public Action? DuringFrame { get; set; }

        public Action? AtEnd { get; set; }

        protected internal override void OnCreated() => Note("Created");

        protected internal override void OnEnabled() => Note("Enabled");

        protected internal override void OnDisabled() => Note("Disabled");

        protected internal override void OnFirstFrame() => Note("FirstFrame");

        protected internal override void OnFrame()
        {
            Note("Frame");
            DuringFrame?.Invoke();
        }

        protected internal override void OnLateFrame() => Note("Late");

        protected internal override void OnDestroyed()
        {
            // The note comes before the action, so whatever the action sets off appears after
            // "Destroyed" in the list.
            Note("Destroyed");
            AtEnd?.Invoke();
        }

        protected internal override void OnQuit() => Note("Quit");

        private void Note(string hook) => s_seen.Add($"{Name} {hook}");
    }
}
