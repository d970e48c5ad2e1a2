using Engine;

namespace Corelay.LocalPlay;

/// <summary>Takes the game's window off the desktop and the task bar, and brings it back. Without a window it does nothing.</summary>
public static class ToolControlTaskBar
{
    public static void ShowTaskBar() => GetProcessWnd()?.Show();

    public static void HideTaskBar() => GetProcessWnd()?.Hide();

    public static Window? GetProcessWnd() => Runtime.Current.Window;
}
