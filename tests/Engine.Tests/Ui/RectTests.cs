/*
 * Checks how a Transform places a rectangle from its anchors, pivot, anchored position and size,
 * and how that layout holds up under a resized parent, a new parent, a world position or another
 * window size. The tests build elements under Root with the inherited Add, which centres each one
 * in its parent. They then change a property and read the derived values back in the same call,
 * without running a frame. Tests that change the screen size must call Runtime.RaiseResized before
 * they read the canvas.
 */
using System.Numerics;

namespace Engine.Tests.Ui;

public class RectTests : UiTest
{
    /// <summary>
    /// Anchors and pivot of a child in a parent of 200 × 100, set in x and y alike: its offsets and where its lower edges lie.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 0.5f, 0.5f, 10, 40, -10, 30, 90, 40)]
    [InlineData(0f, 0f, 0f, 10, 40, 10, 50, 10, 10)]
    [InlineData(1f, 1f, 1f, -10, 40, -50, -10, 150, 50)]
    [InlineData(0f, 1f, 0.5f, 0, -20, 10, -10, 10, 10)]
    [InlineData(0f, 1f, 0f, 5, 0, 5, 5, 5, 5)]
    public void Anchors_pivot_and_offsets_agree(
        float anchorMin, float anchorMax, float pivot, float position, float difference, float offsetMin, float offsetMax, float left,
            float bottom)
    {
        // In the first row the centred anchors lie at 100 and 50 in the parent. With position 10,
        // size 40 and pivot 0.5 the lower offset is 10 - 0.5 × 40 = -10 and the upper one 30, so
        // the lower left corner is at (100 - 10, 50 - 10) = (90, 40).
        Image parent = Add<Image>(Root, 0, 0, 200, 100);
        Transform child = Add<Image>(parent.Transform, 0, 0, 0, 0).Transform;
        (child.AnchorMin, child.AnchorMax, child.Pivot) = (new Vector2(anchorMin), new Vector2(anchorMax), new Vector2(pivot));
        child.AnchoredPosition = new Vector2(position);
        // For stretched anchors this is a difference from the parent's size, not a size. With
        // anchors 0 and 1, the value -20 leaves 180 of 200 units, which gives offsets of 10 and
        // -10 around a pivot of 0.5.
        child.SizeDelta = new Vector2(difference);

        Assert.Equal((new Vector2(offsetMin), new Vector2(offsetMax)), (child.OffsetMin, child.OffsetMax));
        Assert.Equal((new Vector2(left, bottom), true), (LowerLeft(child, parent.Transform), child.IsRect));

        // The same rectangle described by its offsets is the same rectangle.
        (child.SizeDelta, child.AnchoredPosition) = (new Vector2(7), new Vector2(9));
        (child.OffsetMin, child.OffsetMax) = (new Vector2(offsetMin), new Vector2(offsetMax));
        // Size and position were overwritten with 7 and 9 beforehand, so only the two offset
        // setters can have brought the expected values back.
        Assert.Equal((new Vector2(position), new Vector2(difference)), (child.AnchoredPosition, child.SizeDelta));
    }

    [Fact]
    public void A_new_size_reaches_stretched_children_within_the_call()
    {
        Transform panel = Add<Image>(Root, 0, 0, 200, 100).Transform;
        Transform stretched = Add<Image>(panel, 0, 0, -20, -20).Transform;
        (stretched.AnchorMin, stretched.AnchorMax) = (Vector2.Zero, Vector2.One);
        Transform corner = Add<Image>(stretched, 0, 0, 10, 10).Transform;
        (corner.AnchorMin, corner.AnchorMax) = (Vector2.One, Vector2.One);
        // The stretched panel is 200 - 20 by 100 - 20 units, and its upper right corner lies half
        // of that, (90, 40), from its middle.
        Assert.Equal(new Vector3(90, 40, 0), corner.LocalPosition);

        panel.SizeDelta = new Vector2(400, 300);

        // No frame runs between the new size and these reads, so the change must have passed
        // through both levels already: 400 - 20 = 380 wide, and the corner at 380 / 2 = 190.
        Assert.Equal((380, 280), (stretched.Rect.Width, stretched.Rect.Height));
        Assert.Equal(new Vector3(190, 140, 0), corner.LocalPosition);
    }

    [Fact]
    public void A_plain_object_becomes_a_rectangle_in_place()
    {
        var node = new SceneObject("plain");
        Transform before = node.Transform;
        before.SetParent(Root, keepWorldPlacement: false);
        before.LocalPosition = new Vector3(30, 20, 5);
        var child = new SceneObject("child");
        child.Transform.SetParent(before, keepWorldPlacement: false);

        // The image needs a rectangle, yet the node already has a plain Transform with a parent
        // and a child. It must be converted and not replaced, or references such as the child's
        // Parent would point to a stale object.
        node.AddComponent<Image>();

        Assert.Same(before, node.Transform);
        Assert.Same(before, child.Transform.Parent);
        // Depth 5 survives in the local position, while the anchored position takes over x and y
        // only.
        Assert.Equal((new Vector3(30, 20, 5), new Vector2(30, 20)), (before.LocalPosition, before.AnchoredPosition));
        Assert.Equal((new Vector2(0.5f), new Rect(0, 0, 0, 0)), (before.Pivot, before.Rect));
    }

    /// <summary>Plates and tips are placed by world position and then laid out by whole units.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_world_position_reads_back_as_an_exact_anchored_one(bool shown)
    {
        Canvas layer = Add<Canvas>(Root, 0, 0, 0, 0);
        (layer.Transform.AnchorMin, layer.Transform.AnchorMax) = (Vector2.Zero, Vector2.One);
        // Placement must work out the same on an inactive layer, because an element may be
        // positioned before it is shown.
        layer.SceneObject.SetActive(shown);
        Transform plate = Add<Image>(layer.Transform, 0, 0, 10, 10).Transform;

        // Screen(123, -45) is pixel (790, 330), counted from the middle of the window at (667,
        // 375). One pixel is one unit here, so the anchored position must be the same pair again.
        plate.Position = Camera.ScreenToWorld(new Vector3(Screen(123, -45), 1));

        Assert.Equal(123, plate.AnchoredPosition.X, 0.001f);
        Assert.Equal(-45, plate.AnchoredPosition.Y, 0.001f);
    }

    [Fact]
    public void Parenting_keeps_the_world_placement_or_the_layout()
    {
        Transform left = Add<Image>(Root, -200, 0, 100, 100).Transform, right = Add<Image>(Root, 200, 0, 50, 50).Transform;
        right.LocalScale = new Vector3(2, 2, 1);
        Transform moved = Add<Image>(left, 10, 0, 20, 20).Transform;
        Vector3 place = moved.Position;

        moved.SetParent(right);
        Assert.Equal(0, Vector3.Distance(place, moved.Position), 0.0001f);
        // The element stood at -200 + 10 = -190, which is 390 to the left of the new parent at
        // 200. That parent's scale of 2 halves the distance to -195 and the element's own scale to
        // 0.5.
        Assert.Equal(-195, moved.AnchoredPosition.X, 0.001f);
        Assert.Equal(0.5f, moved.LocalScale.X, 0.0001f);

        moved.AnchoredPosition = new Vector2(3, 4);
        moved.SetParent(left, keepWorldPlacement: false);
        // Without keeping the world placement the anchored position stays as it is, and the
        // element moves along with its new parent.
        Assert.Equal((new Vector2(3, 4), new Vector3(3, 4, 0)), (moved.AnchoredPosition, moved.LocalPosition));
    }

    [Theory]
    [InlineData(1334, 750, true, 1f, 750f)]
    [InlineData(3840, 2160, true, 2.8785607f, 750.375f)]
    [InlineData(800, 1000, false, 0.5997f, 1667.5f)]
    public void The_canvas_is_as_wide_as_its_design_and_fills_the_window(int width, int height, bool orthographic, float scale, float units)
    {
        (Camera.Orthographic, Canvas.PlaneDistance) = (orthographic, 1.5f);
        // A turned camera shows that the canvas follows the camera's own axes and not those of the
        // world.
        Camera.Transform.EulerAngles = new Vector3(10, 130, 0);
        (Runtime.ScreenWidth, Runtime.ScreenHeight) = (width, height);
        Runtime.RaiseResized();

        Assert.Equal(scale, Canvas.ScaleFactor, 0.0001f);
        // The width stays at 1334 units and the height follows the window: 2160 × 1334 / 3840 =
        // 750.375, or 1000 × 1334 / 800 = 1667.5 in a tall one.
        Assert.Equal((1334, units), (Root.Rect.Width, MathF.Round(Root.Rect.Height, 3)));
        var corners = new Vector3[4];
        Root.GetWorldCorners(corners);
        // Corner 0 is the lower left and corner 2 the upper right one. Projected, they must hit
        // the window's own corners at the plane distance.
        Vector3 low = Camera.WorldToScreen(corners[0]), high = Camera.WorldToScreen(corners[2]);
        Assert.Equal(0, low.X, 0.01f);
        Assert.Equal(0, low.Y, 0.01f);
        Assert.Equal(width, high.X, 0.01f);
        Assert.Equal(height, high.Y, 0.01f);
        Assert.Equal(1.5f, high.Z, 0.001f);
    }

    /// <summary>
    /// Local positions run from pivot to pivot. Adding the child's lower edge and subtracting the
    /// parent's measures from the parent's lower left corner instead: 10 - 20 + 100 = 90 in the
    /// first row.
    /// </summary>
    private static Vector2 LowerLeft(Transform child, Transform parent) =>
        new(child.LocalPosition.X + child.Rect.X - parent.Rect.X, child.LocalPosition.Y + child.Rect.Y - parent.Rect.Y);
}
