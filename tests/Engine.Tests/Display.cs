/*
 * Skips the calling test when the variables for X11 and Wayland are both unset or empty.
 */
namespace Engine.Tests;

internal static class Display
{
    /// <summary>For tests that open a window.</summary>
    public static void SkipWithout() => Assert.SkipWhen(
        Environment.GetEnvironmentVariable("DISPLAY") is null or "" && Environment.GetEnvironmentVariable("WAYLAND_DISPLAY") is null or "",
        "There is no display");
}
