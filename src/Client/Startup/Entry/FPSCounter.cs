/*
 * Rewrites the text on its own object each time the frame counter, set up in the first frame,
 * closes a half-second window; other frames are only counted.
 */
using System.Numerics;
using Engine;
using Sarvil;

/// <summary>A line with screen size, frame rate and memory, on a text that the scripts choose.</summary>
[CustomLuaClass]
public class FPSCounter : Component
{
    private FrameCounter _counter;
    private int _framesPerSecond;
    private Text? _text;

    protected override void OnFirstFrame()
    {
        _counter = new FrameCounter(Runtime.Current.Clock.RealTime);
        Transform.MakeRect();
        Transform.SizeDelta = new Vector2(480, 40);
        _text = GetComponent<Text>();
        if (_text == null)
            return;
        _text.Color = new Color(1, 0, 0);
        _text.FontSize = 20;
    }

    protected override void OnFrame()
    {
        Runtime runtime = Runtime.Current;
        // Count stands first so that it runs even without a text; 30 frames in a window give 30 /
        // 0.5 = 60.
        if (!_counter.Count(runtime.Clock.RealTime, ref _framesPerSecond) || _text == null)
            return;
        // Without a manager this shows 0; the integer division drops the remainder, so 2047
        // becomes 1.
        long megabytes = (AppFacade.Instance.GetManager<GameManager>(ManagerName.Game)?.GetMemSize() ?? 0) / 1024;
        bool fullScreen = runtime.Window is { IsFullScreen: true };
        _text.Value = $"{runtime.ScreenWidth}x{runtime.ScreenHeight} {fullScreen} {_framesPerSecond} mem:{megabytes}M";
    }
}
