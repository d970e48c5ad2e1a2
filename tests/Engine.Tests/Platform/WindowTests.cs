using System.Numerics;
using SDL;
using static SDL.SDL3;

namespace Engine.Tests.Platform;

[Collection("Runtime")]
public sealed unsafe class WindowTests : IDisposable
{
    public void Dispose() => HearOfOtherWindows(true);

    /// <summary>The tour and all other tests begin at the queue behind the window, so they would pass with a dead keyboard.</summary>
    [Fact]
    public void A_key_a_click_and_the_wheel_get_from_the_system_to_the_game()
    {
        Display.SkipWithout();
        using var runtime = new Runtime(new RuntimeOptions { Window = true, Title = "test", Width = 64, Height = 48, ManualStep = 0.1f });
        Input input = runtime.Input;
        HearOfOtherWindows(false);
        runtime.Frame();

        Happens(new() { key = new() { type = SDL_EventType.SDL_EVENT_KEY_DOWN, scancode = SDL_Scancode.SDL_SCANCODE_W, down = true } });
        Happens(new() { button = new() { type = SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, button = 1, down = true, x = 10, y = 8 } });
        Happens(new() { wheel = new() { type = SDL_EventType.SDL_EVENT_MOUSE_WHEEL, y = 2 } });
        runtime.Frame();
        Assert.Equal((true, true, 2f), (input.WasPressed(Key.W), input.MousePressed, input.Wheel));
        Assert.Equal(new Vector2(10, 40), input.GetTouch(0).Position);

        Happens(new() { key = new() { type = SDL_EventType.SDL_EVENT_KEY_UP, scancode = SDL_Scancode.SDL_SCANCODE_W } });
        Happens(new() { button = new() { type = SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP, button = 1, x = 10, y = 8 } });
        runtime.Frame();
        Assert.Equal((false, true, 0f), (input.IsHeld(Key.W), input.MouseReleased, input.Wheel));
    }

    /// <summary>A game that asks for 60 frames must have vertical sync on a display of 59.94.</summary>
    [Theory]
    [InlineData(0, 144, 144)]
    [InlineData(60, 59.94f, 59.94f)]
    [InlineData(60, 60.05f, 60.05f)]
    [InlineData(30, 59.94f, 30)]
    [InlineData(60, 50, 60)]
    public void A_frame_rate_close_to_the_displays_is_the_displays(int wanted, float display, float rate) =>
        Assert.Equal(rate, FramePacer.RateOn(display, wanted));

    /// <summary>Those of other tests take the focus and the pointer, and then everything is let go.</summary>
    private static void HearOfOtherWindows(bool on)
    {
        SDL_SetEventEnabled((uint)SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST, on);
        SDL_SetEventEnabled((uint)SDL_EventType.SDL_EVENT_MOUSE_MOTION, on);
    }

    private static void Happens(SDL_Event e) => Assert.True(SDL_PushEvent(&e));
}
