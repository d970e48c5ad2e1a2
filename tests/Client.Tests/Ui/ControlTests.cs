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

        foreach (string button in (string[])["OK", "OK", "Cancel"])
            EventTriggerListener.Press(shown.FindChild($"Panel/{button}")!);
        Assert.Equal((1, false), (answers, box.Update().MoveNext()));
        box.Discard();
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
        Assert.True(Vector2.Distance(new Vector2(17.68f), circle.Content.AnchoredPosition) < 0.1f, $"{circle.Content.AnchoredPosition}");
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
