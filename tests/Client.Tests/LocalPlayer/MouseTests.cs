/*
 * Steps the mouse, wheel and joystick controls by hand and checks what they report and how the
 * hero moves. The constructor switches the TouchControl off, and a test then hooks the update
 * method it is about to World.Stepped, so that each frame runs it once. Input is set through Hands
 * and takes effect with the next frames. The reports of the control's callbacks gather as words in
 * one list, whose order is part of what is checked.
 */
using System.Numerics;
using Engine;
using static Client.Tests.LocalPlay.Playing;
using static Corelay.LocalPlay.Control;

namespace Client.Tests.LocalPlay;

/// <summary>The controls of editions whose mouse doesn't act as a finger. The frame doesn't step them, so the tests do.</summary>
[Collection("Runtime")]
public sealed class MouseTests : IDisposable
{
    private static readonly Vector2 s_middle = new(667, 375);

    private readonly TestWorld _world = new();
    private readonly TouchControl _control;
    private readonly List<string> _reports = [];

    public MouseTests()
    {
        _control = _world.Play().TF.GetComponent<TouchControl>()!;
        _control.Enabled = false;
        // The pointer starts from a known place, so that the distances in the tests hold.
        _world.Hands.MouseMove(s_middle);
    }

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// The rows fix the limits of a click from both sides: 2 frames and 5 pixels still count, 11
    /// pixels or 9 frames don't. The right button has no stop report.
    /// </summary>
    [Theory]
    [InlineData(false, 2, 5, "down move click stop up")]
    [InlineData(false, 2, 11, "down move stop up")]
    [InlineData(false, 9, 0, "down move stop up")]
    [InlineData(true, 2, 5, "rightDown rightMove rightClick rightUp")]
    public void Only_a_short_press_that_stays_in_its_place_is_a_click(bool isRight, int frames, float pixels, string expected)
    {
        (_control.OnTouchDown, _control.OnTouchMove, _control.OnTouchUp) = (Note("down"), Note("move"), Note("up"));
        (_control.OnClick, _control.OnTouchStop) = (Note("click"), () => _reports.Add("stop"));
        (_control.OnTouchRightDown, _control.OnTouchRightMove) = (Note("rightDown"), Note("rightMove"));
        (_control.OnTouchRightUp, _control.OnRightClick) = (Note("rightUp"), Note("rightClick"));
        _world.Stepped += _control.UpdatePCControl;
        Action<bool> button = isRight ? _world.Hands.RightMouseButton : _world.Hands.MouseButton;

        button(true);
        _world.Frames(frames);
        // The pointer moves just before the release, so the shift and the release fall into the
        // same frame.
        _world.Hands.MouseMove(s_middle + new Vector2(pixels, 0));
        button(false);
        _world.Frames(2);

        Assert.Equal(expected, string.Join(' ', _reports.Distinct()));
        // Distinct keeps the first of each report and so their order. Just the move repeats, once
        // for each further frame: a press of 9 frames leaves 8 repeats.
        Assert.Equal(frames - 1, _reports.Count - _reports.Distinct().Count());

        Action<float, float> Note(string report) => (_, _) => _reports.Add(report);
    }

    [Fact]
    public void A_turning_wheel_zooms_once_and_says_when_it_stops()
    {
        (_control.OnTouchZoom, _control.OnTouchZoomCancel) = (step => _reports.Add($"{step}"), () => _reports.Add("stop"));
        _world.Stepped += _control.UpdatePCControl;

        // The wheel turns in two frames in a row, yet a single zoom step is expected, and one stop
        // after it rests.
        for (int frame = 0; frame < 2; frame++)
        {
            _world.Hands.MouseWheel(1);
            _world.Frames(1);
        }
        _world.Frames(2);

        Assert.Equal(["8", "stop"], _reports);
    }

    [Fact]
    public void In_the_game_hall_a_press_brings_the_pointer_back()
    {
        _world.Runtime.IsCursorShown = false;
        _world.Stepped += _control.UpdateDovraControl;
        // Frames without a press must leave the pointer hidden, which shows that the press below
        // is what brings it back.
        _world.Frames(2);
        Assert.False(_world.Runtime.IsCursorShown);

        _world.Hands.MouseButton(true);
        _world.Frames(1);

        Assert.True(_world.Runtime.IsCursorShown);
    }

    [Fact]
    public void The_held_button_pulls_the_stick_towards_the_pointer()
    {
        ActorController hands = _world.Hero.actorController;
        _world.Stepped += _world.Hero.TF.GetComponent<JoyControl>()!.UpdatePCControl;
        // The pointer lies 500 pixels to the right of the stick, so he is pulled along x from 20.
        _world.Hands.MouseMove(OnScreen("oJoyPanel/oJoyBorder") + new Vector2(500, 0));

        _world.Hands.MouseButton(true);
        _world.Advance(0.5f);
        _world.Hands.MouseButton(false);
        _world.Frames(1);

        Assert.InRange(_world.Hero.Place().X, 21, 23);
        Assert.False(hands.IsKeyDown(EControl.eJoyMove));
    }

    [Fact]
    public void A_point_on_the_ground_steers_from_the_middle_of_the_screen_and_one_in_the_sky_does_not()
    {
        ActorController hands = _world.Hero.actorController;
        // There is no ground to hit yet, so the touch finds no point to steer to and the stick
        // stays untouched.
        hands.TouchMove(s_middle.X + 200, s_middle.Y);
        Assert.False(hands.IsKeyDown(EControl.eJoyMove));

        // The box is 1 high around -0.5, so its top lies at height 0, and it covers the scene from
        // 0 to 40 both ways.
        var ground = new SceneObject("Ground").AddComponent<BoxCollider>();
        (ground.Center, ground.Size) = (new Vector3(20, -0.5f, 20), new Vector3(40, 1, 40));
        hands.TouchMove(s_middle.X + 200, s_middle.Y);
        _world.Advance(0.5f);
        hands.TouchStop();

        Assert.InRange(_world.Hero.Place().X, 21, 23);
    }
}
