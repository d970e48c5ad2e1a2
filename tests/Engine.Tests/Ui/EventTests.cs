/*
 * Sends touches and mouse events through the input queue and checks which objects hear of them,
 * and in what order. Touch queues one event and runs a frame, and Tap is a touch that begins and
 * ends in one place. Hearing puts a listener on an object, and these listeners write to the shared
 * list _heard, so the order of events is visible across objects. The listener classes differ in
 * the handler interfaces they implement, which is what decides where an event goes.
 */
using System.Numerics;

namespace Engine.Tests.Ui;

public class EventTests : UiTest
{
    /// <summary>
    /// Shared by the listeners of a test. It is cleared between two steps that are judged
    /// separately.
    /// </summary>
    private readonly List<string> _heard = [];

    /// <summary>An item in a chat list: its rich text hears begin and end of a drag, but the list is what moves.</summary>
    [Fact]
    public void A_drag_on_an_item_moves_the_list_and_clicks_nothing()
    {
        (ScrollView list, Image item) = ListWithItem();
        Hearing<ClickListener>(item.SceneObject, "item");
        Hearing<DragEndsListener>(item.SceneObject, "text");

        Touch(TouchPhase.Began, 0, 0);
        // Nine units are still too little to count as a drag, so the list doesn't move. This lets
        // a slightly unsteady tap remain a tap.
        Touch(TouchPhase.Moved, 0, 9);
        Assert.Equal(0, list.Content!.AnchoredPosition.Y);
        Touch(TouchPhase.Moved, 0, 60);
        Touch(TouchPhase.Ended, 0, 60);

        // Some of the 60 units may be lost before the drag starts, hence more than 40 and not
        // exactly 60.
        Assert.True(list.Content.AnchoredPosition.Y > 40);
        // DragEndsListener doesn't handle the drag itself, so the list receives all of it, begin
        // and end included. As another object than the pressed one is dragged, the item's click is
        // dropped.
        Assert.Empty(_heard);
    }

    /// <summary>An item without click listener passes the click to the list's content, and all components there hear it.</summary>
    [Fact]
    public void A_click_goes_to_the_nearest_object_that_handles_it_and_no_further()
    {
        (ScrollView list, Image item) = ListWithItem();
        Hearing<ClickListener>(list.Content!.SceneObject, "content");
        Hearing<ClickListener>(list.Content.SceneObject, "content again");
        Hearing<ClickListener>(list.SceneObject, "list");

        // The tap hits the item, which has no listener yet, and goes up to its parent. Both
        // listeners there hear it, and the list above them doesn't.
        Tap(0, 0);
        Assert.Equal(["click content", "click content again"], _heard);

        _heard.Clear();
        Hearing<ClickListener>(item.SceneObject, "item");
        Tap(0, 0);
        Assert.Equal(["click item"], _heard);
    }

    [Fact]
    public void Up_goes_where_down_went_and_comes_before_click_and_end_of_drag()
    {
        Image button = Add<Image>(Root, 0, 0, 100, 100), other = Add<Image>(Root, 200, 0, 100, 100);
        Hearing<AllListener>(button.SceneObject, "a");
        Hearing<AllListener>(other.SceneObject, "b");

        Touch(TouchPhase.Began, 0, 0);
        // 30 units start a drag but stay on the button, which reaches to 50. The dragged object is
        // also the pressed one, so it still gets its click.
        Touch(TouchPhase.Moved, 30, 0);
        Touch(TouchPhase.Ended, 30, 0);
        Assert.Equal(["down a", "begin a", "up a", "click a", "end a"], _heard);

        _heard.Clear();
        Touch(TouchPhase.Began, 0, 0);
        // The finger is lifted over the other image. Up and end of drag still go to the first, no
        // click is raised, and b hears nothing at all.
        Touch(TouchPhase.Moved, 200, 0);
        Touch(TouchPhase.Ended, 200, 0);
        Assert.Equal(["down a", "begin a", "up a", "end a"], _heard);
    }

    [Fact]
    public void Lost_focus_lifts_the_finger_without_a_click()
    {
        Hearing<AllListener>(Add<Image>(Root, 0, 0, 100, 100).SceneObject, "a");
        Runtime.Input.Queue.MouseMove(Screen(0, 0));
        Runtime.Input.Queue.MouseButton(true);
        Runtime.Frame();

        // The button is never released in the queue. Losing the focus has to send the up itself,
        // and although the mouse is still over the image this may not count as a click.
        Runtime.Input.Queue.FocusLost();
        Frames(3);

        Assert.Equal(["down a", "up a"], _heard);
    }

    [Fact]
    public void A_finger_on_the_joystick_makes_no_garbage()
    {
        Hearing<AllListener>(Add<Image>(Root, 0, 0, 100, 100).SceneObject, "stick");
        Touch(TouchPhase.Began, 0, 0);
        long before = 0;
        for (int i = 0; i < 100; i++)
        {
            // The first 50 moves start the drag and let one-time allocations happen. Only the
            // second half is measured.
            if (i == 50)
                before = GC.GetAllocatedBytesForCurrentThread();
            Touch(TouchPhase.Moved, i % 30, 0);
        }

        // The listener's OnDrag is empty, so any byte counted here would come from handling the
        // input.
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void Pressing_elsewhere_deselects()
    {
        Image a = Add<Image>(Root, 0, 0, 100, 100);
        Hearing<ClickListener>(a.SceneObject, "a");
        Runtime.Events.Select(a.SceneObject);

        // Pressing the selected object itself keeps the selection; pressing empty space at (300,
        // 300) clears it and tells the object.
        Tap(0, 0);
        Assert.Same(a.SceneObject, Runtime.Events.Selected);
        Tap(300, 300);

        Assert.Null(Runtime.Events.Selected);
        Assert.Equal(["click a", "deselect a"], _heard);
    }

    /// <summary>Name plates and bubbles lie over the world and must let touches through.</summary>
    [Fact]
    public void Only_canvases_that_take_hits_and_are_drawn_block_touches()
    {
        Canvas plates = Add<Canvas>(Root, 0, 0, 0, 0);
        // A canvas doesn't take hits until told to, so this image lets the touch through at first.
        Add<Image>(plates.Transform, 0, 0, 100, 100);
        Assert.False(Runtime.Events.IsOverUi(Screen(0, 0)));

        plates.TakesHits = true;
        Assert.True(Runtime.Events.IsOverUi(Screen(0, 0)));
        // The image ends at 50, so 51 is just outside.
        Assert.False(Runtime.Events.IsOverUi(Screen(51, 0)));

        // With its camera off the canvas isn't drawn, and what can't be seen may not block a
        // touch.
        Camera.Enabled = false;
        Assert.False(Runtime.Events.IsOverUi(Screen(0, 0)));
    }

    [Fact]
    public void A_click_falls_on_the_corner_pixel_of_a_button_on_a_dense_screen()
    {
        (Runtime.ScreenWidth, Runtime.ScreenHeight) = (2668, 1500);
        // The canvas has to hear of the new size before positions are converted.
        Runtime.RaiseResized();
        Add<Image>(Root, 0, 0, 100, 40);

        // A unit is two pixels here, so the button is 200 by 80 pixels around (1334, 750) and its
        // lower left corner is at (1234, 710). The centre of that corner pixel hits, while one
        // pixel further left or down misses.
        Assert.True(Runtime.Events.IsOverUi(new Vector2(1234.5f, 710.5f)));
        Assert.False(Runtime.Events.IsOverUi(new Vector2(1233.5f, 710.5f)));
        Assert.False(Runtime.Events.IsOverUi(new Vector2(1234.5f, 709.5f)));
    }

    [Fact]
    public void A_slider_follows_the_finger_to_its_ends_and_a_toggle_turns_with_each_tap()
    {
        Slider slider = Add<Image>(Root, 0, 0, 200, 40).SceneObject.AddComponent<Slider>();
        // The slider reaches from -100 to 100, so -50 is a quarter of the way.
        Touch(TouchPhase.Began, -50, 0);
        Assert.Equal(0.25f, slider.Value, 0.01f);
        // The finger has left the slider, which still follows it and stops at its maximum.
        Touch(TouchPhase.Moved, 300, 0);
        Touch(TouchPhase.Ended, 300, 0);
        Assert.Equal(1, slider.Value);

        Toggle toggle = Add<Image>(Root, 0, 200, 40, 40).SceneObject.AddComponent<Toggle>();
        Tap(0, 200);
        Assert.True(toggle.IsOn);
        Tap(0, 200);
        Assert.False(toggle.IsOn);
    }

    [Fact]
    public void A_button_that_is_hidden_under_the_finger_comes_back_bright()
    {
        Image face = Add<Image>(Root, 0, 0, 100, 100);
        face.SceneObject.AddComponent<Button>();
        Touch(TouchPhase.Began, 0, 0);
        Assert.True(face.Brightness < 1);

        // The object goes inactive while it's pressed, so it can't rely on the up event to restore
        // its brightness.
        face.SceneObject.SetActive(false);
        Touch(TouchPhase.Ended, 0, 0);
        face.SceneObject.SetActive(true);

        Assert.Equal(1, face.Brightness);
    }

    /// <summary>
    /// One event per frame, with the same finger throughout, so each phase is handled before the
    /// next is queued.
    /// </summary>
    private void Touch(TouchPhase phase, float x, float y)
    {
        Runtime.Input.Queue.Touch(1, phase, Screen(x, y));
        Runtime.Frame();
    }

    private void Tap(float x, float y)
    {
        Touch(TouchPhase.Began, x, y);
        Touch(TouchPhase.Ended, x, y);
    }

    /// <summary>
    /// Replaces the listener's own list with the shared one. The label tells in the list who heard
    /// the event.
    /// </summary>
    private void Hearing<T>(SceneObject target, string name) where T : Listener, new()
    {
        T listener = target.AddComponent<T>();
        (listener.Heard, listener.Label) = (_heard, name);
    }

    /// <summary>
    /// The content's top is at the view's top, 100, and its centre at -400. The item lies 400 above
    /// that centre, at y = 0, so a touch at (0, 0) lands on it.
    /// </summary>
    private (ScrollView List, Image Item) ListWithItem()
    {
        ScrollView list = Add<ScrollView>(Root, 0, 0, 200, 200);
        list.Horizontal = false;
        list.Content = Add<Image>(list.Transform, 0, 0, 200, 1000).Transform;
        (list.Content.AnchorMin, list.Content.AnchorMax, list.Content.Pivot) = (new(0.5f, 1), new(0.5f, 1), new(0.5f, 1));
        Image item = Add<Image>(list.Content, 0, 400, 200, 200, "item");
        return (list, item);
    }

    private abstract class Listener : Component
    {
        public List<string> Heard { get; set; } = [];

        public string Label { get; set; } = "";

        protected void Hear(string what) => Heard.Add($"{what} {Label}");
    }

    private sealed class ClickListener : Listener, IPointerClickHandler, IDeselectHandler
    {
        public void OnPointerClick(PointerEventData data) => Hear("click");

        public void OnDeselect(BaseEventData data) => Hear("deselect");
    }

    /// <summary>
    /// Leaves out IDragHandler on purpose of the drag test: it hears the ends of a drag but can't
    /// be what is dragged.
    /// </summary>
    private sealed class DragEndsListener : Listener, IBeginDragHandler, IEndDragHandler
    {
        public void OnBeginDrag(PointerEventData data) => Hear("begin");

        public void OnEndDrag(PointerEventData data) => Hear("end");
    }

    private sealed class AllListener : Listener,
        IPointerDownHandler, IPointerUpHandler, IPointerClickHandler, IBeginDragHandler, IDragHandler, IEndDragHandler
    {
        public void OnPointerDown(PointerEventData data) => Hear("down");

        public void OnPointerUp(PointerEventData data) => Hear("up");

        public void OnPointerClick(PointerEventData data) => Hear("click");

        public void OnBeginDrag(PointerEventData data) => Hear("begin");

        /// <summary>
        /// Needed so that the object counts as draggable. It records nothing, which keeps moves out
        /// of the expected lists and out of the memory measurement.
        /// </summary>
        public void OnDrag(PointerEventData data) { }

        public void OnEndDrag(PointerEventData data) => Hear("end");
    }
}
