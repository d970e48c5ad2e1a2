/*
 * Feeds raw mouse, key, touch and wheel events into the input queue and checks what the game sees
 * frame by frame. Events wait in the queue until a frame takes them, and a press and its release
 * are spread over two frames, so the tests count frames exactly.
 */
using System.Numerics;

namespace Engine.Tests;

public class InputTests : RuntimeTest
{
    private Input Input => Runtime.Input;

    /// <summary>Whoever only looks once a frame must still see a short tap begin and end.</summary>
    [Fact]
    public void A_short_right_click_is_seen_to_begin_and_to_end_and_is_no_touch()
    {
        Input input = Runtime.Input;
        input.Queue.RightMouseButton(down: true);
        input.Queue.RightMouseButton(down: false);
        (bool, bool, bool, int) Next()
        {
            Frames(1);
            return (input.RightMousePressed, input.RightMouseHeld, input.RightMouseReleased, input.TouchCount);
        }

        // The three calls run in order, one frame each. The release was queued together with the
        // press but shows only in the second frame.
        Assert.Equal([(true, true, false, 0), (false, false, true, 0), (false, false, false, 0)], new[] { Next(), Next(), Next() });
    }

    [Fact]
    public void A_tap_within_one_frame_takes_two()
    {
        Input.Queue.MouseMove(new Vector2(10, 20));
        Input.Queue.MouseButton(true);
        Input.Queue.MouseButton(false);
        // The second press has to wait until the first tap has ended, so it begins in the third
        // frame.
        Input.Queue.MouseButton(true);
        Input.Queue.KeyChange(Key.J, true);
        Input.Queue.KeyChange(Key.J, false);

        Runtime.Frame();
        Assert.Equal(
            (new Touch(0, TouchPhase.Began, new Vector2(10, 20)), true, true), (Input.GetTouch(0), Input.MouseHeld, Input.IsHeld(Key.J)));
        Runtime.Frame();
        Assert.Equal((TouchPhase.Ended, true, false), (Input.GetTouch(0).Phase, Input.MouseReleased, Input.IsHeld(Key.J)));
        Runtime.Frame();
        Assert.Equal(TouchPhase.Began, Input.GetTouch(0).Phase);

        // A finger that stands still goes on reporting "moved": the joystick relies on it.
        Runtime.Frame();
        Assert.Equal(TouchPhase.Moved, Input.GetTouch(0).Phase);
    }

    [Fact]
    public void Lost_focus_lets_everything_go()
    {
        Input.Queue.Touch(3, TouchPhase.Began, Vector2.One);
        Input.Queue.KeyChange(Key.W, true);
        Input.Queue.KeyChange(Key.D, true);
        Runtime.Frame();
        Assert.Equal((1, 1), (Input.GetAxis("Horizontal"), Input.GetAxis("Vertical")));

        // No release was queued for the finger or the keys, so losing focus alone must end them.
        // The touch still shows as ended for one frame before it is gone.
        Input.Queue.FocusLost();
        Runtime.Frame();

        Assert.Equal(TouchPhase.Ended, Input.GetTouch(0).Phase);
        Assert.Equal((0, 0, false), (Input.GetAxis("Horizontal"), Input.GetAxis("Vertical"), Input.IsHeld(Key.W)));
        Runtime.Frame();
        Assert.Equal(0, Input.TouchCount);
    }

    [Fact]
    public void The_wheel_pinches_with_two_fingers()
    {
        float Distance() => Vector2.Distance(Input.GetTouch(0).Position, Input.GetTouch(1).Position);
        Input.Queue.MouseWheel(1);
        Runtime.Frame();
        Assert.Equal((2, TouchPhase.Began), (Input.TouchCount, Input.GetTouch(1).Phase));
        // Must be read before the next frame, since Distance looks at the touches as they are now.
        float before = Distance();
        Input.Queue.MouseWheel(-3);
        Runtime.Frame();
        Assert.Equal(before - 160, Distance(), 0.1f);
        // The two fingers are far below the screen, so they pinch without touching anything on it.
        Assert.True(Input.GetTouch(0).Position.Y < -50_000);

        // Without further wheel events the fingers lift by themselves.
        Frames(2);
        Assert.Equal(TouchPhase.Ended, Input.GetTouch(0).Phase);
        Runtime.Frame();
        Assert.Equal(0, Input.TouchCount);
    }
}
