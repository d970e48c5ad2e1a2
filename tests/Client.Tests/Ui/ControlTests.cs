/*
 * Tests single controls by sending them input directly: a message box, a scroll circle, click
 * listeners and two kinds of text. Each test builds its controls under the top layer or through
 * the control's own set-up, acts on them and reads the result from the scene. Node supplies the
 * plain box of 50 by 50 in the middle of the screen on which the expected positions rest. The
 * world is made anew for each test and disposed after it.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.Ui;

[Collection("Runtime")]
public sealed class ControlTests : IDisposable
{
    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void The_message_box_answers_once_and_ends_the_wait()
    {
        int answers = 0;
        var box = new MsgBox();
        box.Setup("Title", "Text", "Yes", "No", () => answers++, cancelAction: null);
        SceneObject shown = SceneObject.Find("Canvas/MsgBox")!;
        Assert.Equal((shown.Transform.Parent!.Rect, "No"), (shown.Transform.Rect, Util.Get<Text>(shown, "Panel/Cancel/Text")!.Value));
        Assert.True(box.Update().MoveNext());

        // The first press answers. The second OK and the Cancel, which has no action, must change
        // nothing, and the box's nodes must still be there to be pressed.
        foreach (string button in (string[])["OK", "OK", "Cancel"])
            EventTriggerListener.Press(shown.FindChild($"Panel/{button}")!);
        Assert.Equal((1, false), (answers, box.Update().MoveNext()));
        box.Discard();
        // A second discard must be harmless.
        box.Discard();
        Assert.True(shown.IsDestroyed);
    }

    [Fact]
    public void The_knob_of_a_scroll_circle_stays_inside_it()
    {
        ScrollCircle circle = Node(UiRoots.Instance.TopLayer!.Transform).SceneObject.AddComponent<ScrollCircle>();
        circle.Content = Node(circle.Transform);
        _world.Frames(1);

        var finger = new PointerEventData { Position = new Vector2(667, 375) };
        circle.OnBeginDrag(finger);
        finger.Position += new Vector2(120, 120);
        circle.OnDrag(finger);
        // The finger went 120 along both axes, but the circle's radius is 50 / 2 = 25. The knob
        // keeps the direction and stops at the rim, at 25 / √2 = 17.68 on each axis.
        Assert.True(Vector2.Distance(new Vector2(17.68f), circle.Content.AnchoredPosition) < 0.1f, $"{circle.Content.AnchoredPosition}");
    }

    [Fact]
    public void A_click_without_a_finger_lands_in_the_middle_of_the_control()
    {
        Transform button = Node(UiRoots.Instance.TopLayer!.Transform);
        button.AnchoredPosition = new Vector2(100, -50);
        Vector2? heard = null;
        UIEventTriggerListener sound = UIEventTriggerListener.Get(button.SceneObject)!;
        sound.OnClick += (_, position) => heard = Vector2.Round(position);
        PointerClickEventTriggerListener click = button.SceneObject.AddComponent<PointerClickEventTriggerListener>();
        // Passes the made-up click on to the second listener, whose event reveals the position
        // that it carried.
        click.AddEventListener(data => sound.OnPointerClick((PointerEventData)data));

        click.OnPointerClickAuto();
        // The middle of the screen is (667, 375), so the button's offset of (100, -50) gives (767,
        // 325). The click also selects the button.
        Assert.Equal((new Vector2(767, 325), button.SceneObject), (heard, _world.Runtime.Events.Selected));
    }

    [Fact]
    public void Plain_and_rich_texts_are_built_anew_when_the_atlas_has_grown_and_then_rest()
    {
        Text plain = Node(UiRoots.Instance.TopLayer!.Transform).SceneObject.AddComponent<Text>();
        QyvRichText rich = Node(UiRoots.Instance.TopLayer.Transform).SceneObject.AddComponent<QyvRichText>();
        (plain.Value, rich.text) = ("a", "a");
        plain.SceneObject.AddComponent<UIFontDirty>();
        MeshCounter[] counters = [plain.SceneObject.AddComponent<MeshCounter>(), rich.SceneObject.AddComponent<MeshCounter>()];
        int[] before = BuildsAfterSomeFrames();

        Texture atlas = Font.Default.Texture;
        // Each size needs a glyph of its own, so the atlas fills until the font changes to another
        // texture. The loop gives up after 200 sizes.
        for (int size = 200; size > 0 && Font.Default.Texture == atlas; size--)
            Font.Default.GetGlyph('W', size);
        int[] after = BuildsAfterSomeFrames();
        Assert.All(before.Zip(after), builds => Assert.True(builds.Second > builds.First));
        // Three more frames without a build show that the texts do not go on rebuilding themselves
        // after the change.
        Assert.Equal(after, BuildsAfterSomeFrames());

        int[] BuildsAfterSomeFrames()
        {
            _world.Frames(3);
            return [.. counters.Select(counter => counter.Builds)];
        }
    }

    private static Transform Node(Transform parent)
    {
        Transform node = new SceneObject("Node").Transform;
        node.SetParent(parent, keepWorldPlacement: false);
        node.Center();
        node.SizeDelta = new Vector2(50);
        return node;
    }
}
