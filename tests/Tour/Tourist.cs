using System.Collections;
using System.Diagnostics;
using System.Numerics;
using Engine;

namespace Corelay.Tour;

/// <summary>What a player would have noticed is not so.</summary>
internal sealed class DisappointedException(string message) : Exception(message);

/// <summary>Sits in front of the real client in its real window: looks, touches, types and waits.</summary>
internal sealed class Tourist : IDisposable
{
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(15);

    private readonly string _pictures;
    private readonly Runtime _runtime;
    private readonly FingerMark? _mark;

    /// <param name="folder">Where the client works, as after a "cd".</param>
    /// <param name="package">The resources that ship with the client.</param>
    /// <param name="pictures">Where pictures go.</param>
    /// <param name="isWatched">Somebody looks on: touches are shown and take their time.</param>
    public Tourist(string folder, string package, string pictures, bool isWatched)
    {
        _pictures = pictures;
        Environment.CurrentDirectory = folder;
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
        if (isWatched)
            _mark = new FingerMark();
    }

    public List<LogEntry> Log { get; } = [];

    public bool HasLeft => _runtime.IsQuitting;

    public Clock Clock => _runtime.Clock;

    public Window Window => _runtime.Window!;

    public Vector2 ScreenSize => new(_runtime.ScreenWidth, _runtime.ScreenHeight);

    /// <summary>Lets the game go on until something is so.</summary>
    public void Until(string what, Func<bool> isSo)
    {
        var time = Stopwatch.StartNew();
        while (!isSo())
        {
            if (time.Elapsed > s_patience)
                throw new DisappointedException($"waited {s_patience.TotalSeconds:0} s in vain until {what}");
            Frame();
        }
    }

    public void Wait(double seconds)
    {
        double end = Clock.RealTime + seconds;
        while (Clock.RealTime < end)
            Frame();
    }

    /// <summary>Time for whoever looks on; nobody else waits.</summary>
    public void Linger(double seconds)
    {
        if (_mark != null)
            Wait(seconds);
    }

    public void Tap(string node)
    {
        Vector2 place = PlaceOf(node);
        _mark?.Touch(place);
        Linger(0.3);
        InputQueue queue = _runtime.Input.Queue;
        queue.Touch(0, TouchPhase.Began, place);
        Frames(2);
        queue.Touch(0, TouchPhase.Ended, place);
        Frames(2);
        _mark?.Release();
        Linger(0.5);
    }

    /// <summary>Swipes upwards, over so many pixels.</summary>
    public void Swipe(string node, float pixels)
    {
        const int Steps = 12;
        Vector2 from = PlaceOf(node) - new Vector2(0, pixels / 2);
        InputQueue queue = _runtime.Input.Queue;
        queue.Touch(0, TouchPhase.Began, from);
        for (int step = 1; step <= Steps; step++)
        {
            Vector2 place = from + new Vector2(0, pixels * step / Steps);
            _mark?.Touch(place);
            queue.Touch(0, TouchPhase.Moved, place);
            Frame();
        }
        queue.Touch(0, TouchPhase.Ended, from + new Vector2(0, pixels));
        Frames(2);
        _mark?.Release();
    }

    /// <summary>Types with an input method: the letters first, then the word that they become.</summary>
    public void TypeChinese(string letters, string word)
    {
        InputQueue queue = _runtime.Input.Queue;
        for (int i = 1; i <= letters.Length; i++)
        {
            queue.Compose(letters[..i]);
            Frame();
            Linger(0.1);
        }
        queue.Compose("");
        queue.Text(word);
        Frames(2);
        Linger(0.5);
    }

    public void Press(Key key)
    {
        _runtime.Input.Queue.KeyChange(key, down: true);
        Frame();
        _runtime.Input.Queue.KeyChange(key, down: false);
        Frame();
    }

    /// <summary>A node of the screen by its path, the first name of which may stand anywhere.</summary>
    public static SceneObject? Find(string node)
    {
        int slash = node.IndexOf('/', StringComparison.Ordinal);
        return slash < 0 ? SceneObject.Find(node) : SceneObject.Find(node[..slash])?.FindChild(node[(slash + 1)..]);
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
        var close = new SDL.SDL_Event { type = (uint)SDL.SDL_EventType.SDL_EVENT_QUIT };
        SDL.SDL3.SDL_PushEvent(&close);
    }

    /// <summary>The screen as it is drawn at the end of the next frame.</summary>
    public Picture Look()
    {
        Picture? picture = null;
        SceneObject.Find("TopCanvas")!.GetComponent<Canvas>()!.StartRoutine(Take());
        Until("a picture is taken", () => picture != null);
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
        picture.Save(Path.Combine(_pictures, name + ".png"));
        return picture;
    }

    public void Frame()
    {
        _mark?.Follow();
        _runtime.Frame();
    }

    public void Dispose() => _runtime.Dispose();

    private void Frames(int count)
    {
        for (; count > 0; count--)
            Frame();
    }

    /// <summary>The middle of a node. A touch there has to reach it, or the player would touch something else.</summary>
    private Vector2 PlaceOf(string node)
    {
        SceneObject target = Find(node) ?? throw new DisappointedException($"there is no {node}");
        Camera camera = SceneObject.Find("UICamera")!.GetComponent<Camera>()!;
        var corners = new Vector3[4];
        target.Transform.GetWorldCorners(corners);
        Vector3 place = camera.WorldToScreen((corners[0] + corners[2]) / 2);
        var hits = new List<UiHit>();
        _runtime.Events.HitTest(new Vector2(place.X, place.Y), hits);
        if (hits.Count == 0 || !IsWithin(hits[0].Object.Transform, target.Transform))
            throw new DisappointedException($"a touch on {node} reaches {(hits.Count == 0 ? "nothing" : hits[0].Object.Name)}");
        return new Vector2(place.X, place.Y);
    }

    private static bool IsWithin(Transform? node, Transform tree)
    {
        while (node != null && node != tree)
            node = node.Parent;
        return node != null;
    }
}
