using System.Collections;
using System.Diagnostics;
using System.Numerics;
using Engine;
using SDL;
using static SDL.SDL_EventType;

namespace Corelay.Tour;

/// <summary>What a player would have noticed is not so.</summary>
internal sealed class DisappointedException(string message) : Exception(message);

/// <summary>Sits in front of the real client in its real window: looks, clicks, types and waits.</summary>
internal sealed class Tourist : IDisposable
{
    /// <summary>Seconds of game time after which waiting is in vain.</summary>
    public const double Patience = 40;
    public const int UsualHaste = 30;

    /// <summary>Downloads and other processes don't hurry with the clock, so waiting is never given up sooner than this.</summary>
    private const double MinRealPatience = 30;
    private const int FramesPerSecond = 30, FramesBetweenPictures = 150;

    /// <summary>The real mouse and keyboard, or a window that opens and takes the focus, would break into the tour's clicks.</summary>
    private static readonly SDL_EventType[] s_disturbances =
    [
        SDL_EVENT_WINDOW_FOCUS_LOST, SDL_EVENT_MOUSE_MOTION, SDL_EVENT_MOUSE_BUTTON_DOWN, SDL_EVENT_MOUSE_BUTTON_UP, SDL_EVENT_MOUSE_WHEEL,
        SDL_EVENT_KEY_DOWN, SDL_EVENT_KEY_UP, SDL_EVENT_TEXT_INPUT,
    ];

    private readonly HashSet<Key> _held = [];
    private readonly List<Task> _saving = [];
    private readonly string _pictures;
    private readonly Runtime _runtime;
    private readonly FingerMark? _mark;
    private long _nextFrame;
    private bool _isLooking;

    /// <param name="folder">Where the client works, as after a "cd".</param>
    /// <param name="package">The resources that ship with the client.</param>
    /// <param name="pictures">Where pictures go.</param>
    /// <param name="isWatched">Somebody looks on: touches are shown and take their time.</param>
    public Tourist(string folder, string package, string pictures, bool isWatched)
    {
        _pictures = pictures;
        Environment.CurrentDirectory = folder;
        // A microphone that is always there and hears nothing.
        if (!isWatched)
            SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, "dummy"u8);
        _runtime = GameClient.Start(new RuntimeOptions
        {
            Window = true,
            Title = "Corelay",
            DataFolder = "data",
            CacheFolder = "cache",
            ReadOnlyDataFolder = package,
            ComponentAssemblies = [typeof(GameClient).Assembly],
        });
        _runtime.Log.Written += Log.Add;
        foreach (SDL_EventType type in s_disturbances)
            SDL3.SDL_SetEventEnabled((uint)type, false);
        if (isWatched)
            _mark = new FingerMark();
    }

    public List<LogEntry> Log { get; } = [];

    /// <summary>Hears how many seconds each frame took, without the time scale of a cut-scene.</summary>
    public event Action<double>? FrameEnded;

    /// <summary>A thread that keeps a frame waiting for longer than this hangs.</summary>
    public static TimeSpan LongestStall => TimeSpan.FromSeconds(60);

    /// <summary>After <see cref="Hurry"/>, the clock runs at most so many times as fast as the machine's.</summary>
    public int Haste { get; set; } = UsualHaste;

    public bool IsWatched => _mark is not null;

    public bool HoldsKeys => _held.Count > 0;

    public bool HasLeft => _runtime.IsQuitting;

    public Clock Clock => _runtime.Clock;

    public Window Window => _runtime.Window!;

    public Vector2 ScreenSize => new(_runtime.ScreenWidth, _runtime.ScreenHeight);

    private InputQueue Queue => _runtime.Input.Queue;

    /// <summary>
    /// From now on the clock runs in even steps, many times as fast, and few frames are drawn. It stands while files load, and no
    /// budget is ever spent, so a busy machine plays the same game as a quiet one. Not for one who watches.
    /// </summary>
    public void Hurry()
    {
        if (!IsWatched)
            (Clock.ManualStep, Clock.BudgetClock) = (1f / FramesPerSecond, () => 0);
    }

    /// <summary>Lets the game go on until something is so. The question is asked once in each frame, and may also act.</summary>
    public void Until(string what, Func<bool> isSo, double seconds = Patience)
    {
        var time = Stopwatch.StartNew();
        for (double end = Clock.RealTime + seconds; !isSo(); Frame())
        {
            if (Clock.RealTime > end && time.Elapsed.TotalSeconds > MinRealPatience)
                throw new DisappointedException($"waited {seconds:0} s in vain until {what}");
        }
    }

    /// <summary>Until something that moves or changes has come to rest: it is the same in several frames in a row.</summary>
    public void UntilSteady<T>(string what, Func<T> look)
    {
        const int Looks = 4;
        (T last, int same) = (look(), 0);
        Until($"{what} is at rest", () =>
        {
            T now = look();
            (same, last) = (EqualityComparer<T>.Default.Equals(now, last) ? same + 1 : 0, now);
            return same > Looks;
        });
    }

    /// <summary>Until nothing on the screens fades or counts any more, and the camera rests.</summary>
    public void UntilCalm()
    {
        UntilSteady("the camera", () => Vector3.Round(Camera.Main!.Transform.Position * 100));
        Until("the screens are at rest", () => _runtime.Tweens.Count == 0);
    }

    /// <summary>Time for whoever looks on; nobody else waits.</summary>
    public void Linger(double seconds)
    {
        for (double end = Clock.RealTime + seconds; IsWatched && Clock.RealTime < end;)
            Frame();
    }

    /// <summary>Clicks the middle of a node, as soon as it is there and a click would reach it.</summary>
    public void Click(string node) => Click(PlaceOf(node));

    public void Click(Vector2 place)
    {
        PressMouse(place);
        Frame();
        ReleaseMouse();
        Linger(0.5);
    }

    public void PressMouse(Vector2 place)
    {
        _mark?.Touch(place);
        Queue.MouseMove(place);
        Queue.MouseButton(down: true);
        Frame();
    }

    /// <param name="by">In pixels; y is up.</param>
    public void MoveMouse(Vector2 by)
    {
        Vector2 place = _runtime.Input.MousePosition + by;
        _mark?.Touch(place);
        Queue.MouseMove(place);
        Frame();
    }

    public void ReleaseMouse()
    {
        Queue.MouseButton(down: false);
        Frames(2);
        _mark?.Release();
    }

    public void Drag(Vector2 from, Vector2 by)
    {
        const int Steps = 12;
        PressMouse(from);
        for (int step = 0; step < Steps; step++)
            MoveMouse(by / Steps);
        ReleaseMouse();
    }

    public void TurnWheel(Vector2 place, float notches)
    {
        Queue.MouseMove(place);
        Queue.MouseWheel(notches);
        Frames(2);
    }

    public void Type(string text)
    {
        Queue.Text(text);
        Frames(2);
        Linger(0.5);
    }

    /// <summary>Types with an input method: the letters first, then the word that they become.</summary>
    public void TypeChinese(string letters, string word)
    {
        for (int i = 1; i <= letters.Length; i++)
        {
            Queue.Compose(letters[..i]);
            Frame();
            Linger(0.1);
        }
        Queue.Compose("");
        Queue.Text(word);
        Frames(2);
        Linger(0.5);
    }

    public void Press(Key key)
    {
        Hold(key, true);
        Frame();
        Hold(key, false);
        Frame();
    }

    /// <summary>From the next frame on.</summary>
    public void Hold(Key key, bool isHeld)
    {
        if (isHeld ? _held.Add(key) : _held.Remove(key))
            Queue.KeyChange(key, isHeld);
    }

    public void ReleaseKeys()
    {
        foreach (Key key in _held.ToArray())
            Hold(key, false);
    }

    public void Resize(int width, int height)
    {
        Window.SetSize(width, height);
        Until("the window has its new size", () => ScreenSize == new Vector2(width, height));
        UntilSteady("the canvas", () => SceneObject.Find("Canvas")!.Transform.Rect);
    }

    /// <summary>A node by its path. That begins with the name of a screen, or else of anything that is shown.</summary>
    public static SceneObject? Find(string node) =>
        SceneObject.Find("Canvas/Screens")?.FindChild(node) ?? (node.Split('/', 2) is [var first, var rest]
            ? SceneObject.Find(first)?.FindChild(rest)
            : SceneObject.Find(node));

    /// <summary>The middle of a node on the screen, as soon as it is shown and nothing lies over it.</summary>
    public Vector2 PlaceOf(string node)
    {
        Until($"{node} is there", () => Sees(node));
        Until($"a click would reach {node}", () =>
            Find(node) is { } target && IsWithin(HitAt(MiddleOf(target))?.Transform, target.Transform));
        return MiddleOf(Find(node)!);
    }

    public static Vector2 MiddleOf(SceneObject node) => OnScreen(node.Transform, node.Transform.Rect.Center);

    /// <summary>Where a point of a UI node lies in the window.</summary>
    public static Vector2 OnScreen(Transform node, Vector2 point)
    {
        Camera camera = node.SceneObject.GetComponentInParent<Canvas>()?.Root.WorldCamera ?? LogicManager.UiCamera!;
        Vector3 place = camera.WorldToScreen(node.TransformPoint(new Vector3(point, 0)));
        return new Vector2(place.X, place.Y);
    }

    public static bool Sees(string node) => Find(node) is { IsActiveInHierarchy: true };

    public static string Reads(string node) => Find(node)?.GetComponent<Text>()?.Value ?? "";

    /// <summary>How the screen looks without a thing of the world, at this very moment.</summary>
    public Picture LookWithout(string thing)
    {
        SceneObject target = Find(thing) ?? throw new DisappointedException($"there is no {thing}");
        target.SetActive(false);
        Picture picture = Look();
        target.SetActive(true);
        return picture;
    }

    /// <summary>As with the button in its frame.</summary>
    public unsafe void CloseWindow()
    {
        var close = new SDL_Event { type = (uint)SDL_EVENT_QUIT };
        SDL3.SDL_PushEvent(&close);
    }

    /// <summary>The screen as it is drawn at the end of the next frame.</summary>
    public Picture Look()
    {
        Picture? picture = null;
        SceneObject.Find("TopCanvas")!.GetComponent<Canvas>()!.StartRoutine(Take());
        _isLooking = true;
        Until("a picture is taken", () => picture != null);
        _isLooking = false;
        return picture!;

        IEnumerator Take()
        {
            yield return WaitEndOfFrame.Instance;
            picture = new Picture(_runtime.Drawing.Screenshot()!);
        }
    }

    /// <summary>The same, and keeps it under a name.</summary>
    public Picture Look(string name)
    {
        Picture picture = Look();
        _saving.Add(picture.SaveAsync(Path.Combine(_pictures, name + ".png")));
        return picture;
    }

    /// <summary>Draws a few frames, and gives the counters of the last and the median of their times.</summary>
    public (FrameCounters Counters, double Milliseconds) MeasureFrame()
    {
        double[] times = new double[3];
        _isLooking = true;
        for (int i = 0; i < times.Length; i++)
        {
            long start = Stopwatch.GetTimestamp();
            Frame();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
        _isLooking = false;
        return (_runtime.Drawing.Counters, times.Order().ElementAt(times.Length / 2));
    }

    public void Frame()
    {
        bool hurries = Clock.ManualStep is not null;
        _runtime.Drawing.SkipsFrames = hurries && !_isLooking && Clock.FrameCount % FramesBetweenPictures != 0;
        _mark?.Follow();
        _runtime.Frame();
        FrameEnded?.Invoke(Clock.UnscaledDeltaTime);
        if (!hurries)
            return;
        FinishLoads();
        LeaveTimeForOtherThreads();
    }

    public void Dispose()
    {
        Task.WaitAll(_saving);
        _runtime.Dispose();
    }

    private void Frames(int count)
    {
        for (; count > 0; count--)
            Frame();
    }

    private void FinishLoads() => Checks.Expect(_runtime.FinishLoads(LongestStall), "a load doesn't end");

    private void LeaveTimeForOtherThreads()
    {
        TimeSpan early = -Stopwatch.GetElapsedTime(_nextFrame);
        if (early > TimeSpan.Zero)
            Thread.Sleep(early);
        _nextFrame = Stopwatch.GetTimestamp() + (Stopwatch.Frequency / (FramesPerSecond * Haste));
    }

    /// <summary>What a click there would reach of the UI.</summary>
    private SceneObject? HitAt(Vector2 place)
    {
        var hits = new List<UiHit>();
        _runtime.Events.HitTest(place, hits);
        return hits.Count > 0 ? hits[0].Object : null;
    }

    private static bool IsWithin(Transform? node, Transform tree)
    {
        while (node != null && node != tree)
            node = node.Parent;
        return node != null;
    }
}
