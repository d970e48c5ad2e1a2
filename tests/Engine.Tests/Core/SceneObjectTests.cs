/*
 * Tests the tree of scene objects: search by name and path, copying, order of children,
 * destruction, levels and messages by name. Child hangs a new object under a parent, so a test
 * builds its tree with it and then queries that tree. Destruction is checked from two sides: by
 * what a dead object still answers, and by weak references that show whether something still holds
 * it.
 */
using System.Numerics;

namespace Engine.Tests.Core;

public sealed class SceneObjectTests : RuntimeTest
{
    [Fact]
    public void Search_finds_the_oldest_active_object_paths_and_descendants()
    {
        var hidden = new SceneObject("Canvas");
        var first = new SceneObject("Canvas");
        var second = new SceneObject("Canvas");
        SceneObject panel = Child(second, "Panel");
        SceneObject label = Child(Child(panel, "Row"), "Label");
        label.SetActive(false);
        hidden.SetActive(false);

        Assert.Equal(first, SceneObject.Find("Canvas"));
        // The path is tried on more than the first active Canvas: that one has no Panel, so the
        // second answers.
        Assert.Equal(panel, SceneObject.Find("Canvas/Panel"));
        Assert.Equal(panel, SceneObject.Find("/Canvas/Panel"));
        // Find leaves out the inactive label, while the searches from an object do find it.
        // FindChild needs the whole path; FindInTree looks at any depth and includes the object
        // itself.
        Assert.Null(SceneObject.Find("Canvas/Panel/Row/Label"));
        Assert.Equal(label, second.FindChild("Panel/Row/Label"));
        Assert.Null(second.FindChild("Label"));
        Assert.Equal(label, second.FindInTree("Label"));
        Assert.Same(second, second.FindInTree(second.Name));

        // Age counts from creation, not from activation, so this one comes first again.
        hidden.SetActive(true);
        Assert.Equal(hidden, SceneObject.Find("Canvas"));
        hidden.Name = "Other";
        Assert.Equal(first, SceneObject.Find("Canvas"));
        first.Transform.SetParent(panel.Transform);
        // The tree, which now contains first, is out of the search at once, with no frame in
        // between.
        EngineObject.Destroy(second);
        Assert.Null(SceneObject.Find("Canvas"));
    }

    [Fact]
    public void A_copy_links_to_its_own_tree_and_shares_what_lies_outside()
    {
        var outside = new SceneObject("outside");
        var template = new SceneObject("door") { Layer = 5 };
        SceneObject wing = Child(template, "wing");
        Links links = template.AddComponent<Links>();
        (links.Inside, links.Outside, links.Parts) = (wing, outside.Transform, [wing.Transform, outside.Transform, null]);
        links.Names.Add("left");
        links.Number = 3;

        SceneObject parent = new("parent");
        parent.Transform.Position = new Vector3(1, 0, 0);
        template.Transform.Position = new Vector3(0, 2, 0);
        SceneObject copy = SceneObject.Copy(template, parent.Transform);
        Links copied = copy.GetComponent<Links>()!;

        Assert.Equal(("door", 5, 3), (copy.Name, copy.Layer, copied.Number));
        // A reference into the copied tree leads to its counterpart in the copy; one to the
        // outside stays as it is, and null stays null.
        Assert.Equal(copy.FindChild("wing"), copied.Inside);
        Assert.Equal([copied.Inside!.Transform, outside.Transform, null], copied.Parts);
        Assert.Equal(outside.Transform, copied.Outside);
        // The list itself is copied, so an entry added here must not show up in the template.
        copied.Names.Add("right");
        Assert.Single(links.Names);
        // By default the local placement is kept: (1, 0, 0) + (0, 2, 0) = (1, 2, 0). With
        // keepWorldPlacement the copy stays at (0, 2, 0).
        Assert.Equal(new Vector3(1, 2, 0), copy.Transform.Position);
        Assert.Equal(new Vector3(0, 2, 0), SceneObject.Copy(template, parent.Transform, keepWorldPlacement: true).Transform.Position);
    }

    [Fact]
    public void Children_keep_their_order_and_answer_by_number()
    {
        var parent = new SceneObject("p");
        SceneObject[] all = [.. Enumerable.Range(0, 6).Select(i => Child(parent, $"{i}"))];
        // The order goes from 0 1 2 3 4 5 to 0 5 1 2 3 4, then to 5 1 2 3 4 0, and finally loses
        // 2.
        all[5].Transform.SiblingIndex = 1;
        all[0].Transform.SetAsLastSibling();
        EngineObject.DestroyNow(all[2]);
        Assert.Equal("5 1 3 4 0", Order(parent));
        Assert.Equal([4, 1, 2, 3, 0], new[] { 0, 1, 3, 4, 5 }.Select(i => all[i].Transform.SiblingIndex));
        Assert.Throws<ArgumentOutOfRangeException>(() => parent.Transform.GetChild(5));
    }

    [Fact]
    public void A_destroyed_object_can_be_read_and_written_without_effect()
    {
        var o = new SceneObject("lamp");
        o.Transform.Position = Vector3.One;
        // The delay of 0.15 s is not over after one frame of 0.1 s, but it is after the second.
        EngineObject.Destroy(o, 0.15f);
        Frames(1);
        Assert.True(o.IsAlive());
        Frames(1);
        Assert.False(o.IsAlive());

        o.Name = "x";
        o.Transform.Position = Vector3.Zero;
        o.SetActive(false);
        o.Transform.SetParent(new SceneObject("p").Transform);
        // A dead object hands back a component that is not alive, rather than null.
        Assert.False(o.AddComponent<Links>().IsAlive());
        Assert.Equal(("lamp", Vector3.One), (o.Name, o.Transform.Position));
    }

    [Fact]
    public void Replacing_a_level_ends_all_but_kept_objects()
    {
        var kept = new SceneObject("UICamera");
        kept.KeepAcrossLevels();
        var lost = new SceneObject("lost");
        Assert.True(Runtime.Scenes.LoadNow("EmptyScene"));
        Assert.Equal((true, false), (kept.IsAlive(), lost.IsAlive()));
        Assert.Equal(kept, SceneObject.Find("UICamera"));

        Assert.True(Runtime.Scenes.LoadNow("EmptyScene", added: true));
        Assert.Equal(2, Runtime.Scenes.Levels.Count);
        Runtime.Scenes.Unload("EmptyScene");
        Assert.Single(Runtime.Scenes.Levels);
        Assert.False(Runtime.Scenes.SetActive("nowhere"));
    }

    /// <summary>With everything that keeps lists: names, hooks, routines, animation, sound, UI and drawing.</summary>
    [Fact]
    public void Nothing_holds_on_to_a_destroyed_tree()
    {
        WeakReference[] gone = LiveAndDie();
        Frames(2);
        GC.Collect();
        GC.WaitForPendingFinalizers();
        // Objects with finalizers can outlast the first collection; the second takes them and what
        // they kept reachable.
        GC.Collect();
        // This IsAlive is the one of WeakReference: it tells whether the object is still in
        // memory, not whether the engine counts it as living.
        Assert.DoesNotContain(gone, o => o.IsAlive);
    }

    /// <summary>
    /// Must not be inlined, or local variables of this method could live on in the caller's stack
    /// frame and keep the tree reachable.
    /// </summary>
    [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
    private WeakReference[] LiveAndDie()
    {
        Camera camera = new SceneObject("camera").AddComponent<Camera>();
        var root = new SceneObject("canvas");
        Canvas canvas = root.AddComponent<Canvas>();
        (canvas.WorldCamera, canvas.TakesHits) = (camera, true);
        SceneObject child = Child(root, "child");
        Component[] parts =
        [
            child.AddComponent<Image>(), child.AddComponent<Button>(), child.AddComponent<BoxCollider>(), child.AddComponent<AudioSource>(),
            child.AddComponent<Animation>(), child.AddComponent<MeshRenderer>(), child.AddComponent<Light>(), child.AddComponent<Links>(),
        ];
        // The last part is the Links component, whose Clear is called by name. Neither the routine
        // nor the repeated call has ended when the tree is destroyed, so the destruction has to
        // end them.
        parts[^1].StartRoutine(Endless());
        parts[^1].RepeatCall("Clear", 0, 0.1f);
        Tween.Float(() => 0, _ => { }, 1, 10, child);
        Frames(3);
        EngineObject.Destroy(root);
        EngineObject.Destroy(camera.SceneObject);
        return [new(root), new(child), new(camera), .. parts.Select(p => new WeakReference(p))];
    }

    private static System.Collections.IEnumerator Endless()
    {
        while (true)
            yield return null;
    }

    [Fact]
    public void Messages_reach_methods_with_and_without_text()
    {
        Links links = new SceneObject("a").AddComponent<Links>();
        links.SceneObject.SendMessage("Take", "seven");
        // Clear takes no argument and is called all the same; the text is dropped.
        links.SceneObject.SendMessage("Clear", "ignored");
        Assert.Equal(["seven", "clear"], links.Names);
        Assert.False(links.SceneObject.SendMessage("Unknown"));
    }

    private static SceneObject Child(SceneObject parent, string name)
    {
        var child = new SceneObject(name);
        child.Transform.SetParent(parent.Transform);
        return child;
    }

    private static string Order(SceneObject parent) =>
        string.Join(' ', Enumerable.Range(0, parent.Transform.ChildCount).Select(i => parent.Transform.GetChild(i).Name));

    /// <summary>
    /// Offers the kinds of members a copy has to treat differently: a number, links to an object
    /// and to transforms, and a list. Take and Clear are reached by their names as text, so they
    /// can't be renamed alone.
    /// </summary>
    private sealed class Links : Component
    {
        public int Number;

        public SceneObject? Inside { get; set; }

        public Transform? Outside { get; set; }

        public Transform?[] Parts { get; set; } = [];

        public List<string> Names { get; set; } = [];

        public void Take(string text) => Names.Add(text);

        public void Clear() => Names.Add("clear");
    }
}
