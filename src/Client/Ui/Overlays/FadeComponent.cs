/*
 * Covers the screen with one shared overlay, built on first use and kept in the state of the
 * current run. FadeIn and FadeOut keep a count of open fade-ins and, through StartFade, record a
 * start time, a duration and a destination. OnFrame then moves the alpha in a straight line, runs
 * the stored actions once the time is up and hides the overlay when no fade-in is open.
 * FadeCaptions parses the caption text and works out from the clock which letters show; OnFrame
 * copies them onto the overlay.
 */
using System.Globalization;
using System.Numerics;
using System.Text;
using Engine;

namespace Corelay.Ui;

/// <summary>
/// Fades the whole screen to black, or to a picture, and back. Fade-ins are counted: the screen clears when the last of them has
/// been matched. Meanwhile captions can be typed out on it.
/// </summary>
public class FadeComponent : Component
{
    private const string Picture = "icons/plot/1.jpg";

    private readonly FadeCaptions _captions = new();

    private Image _black = null!;
    private Image _picture = null!;
    private Text _caption = null!;

    /// <summary>
    /// The alpha at which the running fade began, so it stays fixed until the fade ends and then
    /// takes the destination's value. What is on screen meanwhile is the alpha of _black's colour.
    /// </summary>
    private float _alpha;
    private float _destination = 1;
    private bool _useBlack = true;
    private double _start;
    private float _duration;
    private int _fadeIns;
    private int _fadesStarted;
    private FadeAction? _onFadedIn;
    private FadeAction? _onFadedOut;

    public delegate void FadeAction();

    /// <summary>
    /// An overlay that has been destroyed fails the IsAlive test, so the next call builds a new
    /// one, with its count of fade-ins at 0.
    /// </summary>
    public static FadeComponent GetInstance()
    {
        if (!State.Instance.IsAlive())
        {
            var overlay = new SceneObject("Fade");
            overlay.Transform.MakeRect();
            overlay.Transform.SetParent(SceneObject.Find("TopCanvas/TopLayer")?.Transform);
            overlay.Transform.LocalPosition = Vector3.Zero;
            overlay.Transform.LocalRotation = Quaternion.Identity;
            State.Instance = overlay.AddComponent<FadeComponent>();
        }
        return State.Instance;
    }

    /// <summary>Builds the overlay ahead of the first fade.</summary>
    public static void PreInit() => GetInstance();

    protected override void OnCreated()
    {
        Transform.MatchRect();
        _black = SceneObject.AddComponent<Image>();
        _black.Color = Color.Black;

        _picture = AddChild<Image>("picture");
        _picture.SceneObject.SetActive(false);

        _caption = AddChild<Text>("content");
        _caption.Color = Color.White;
        _caption.Alignment = TextAlignment.MiddleLeft;
        _caption.Transform.SizeDelta = new Vector2(800, 450);
        _caption.FontSize = 60;
        _caption.Font = SceneObject.Find("Canvas")?.GetComponent<Text>()?.Font ?? Font.Default;

        SceneObject.SetActive(false);
    }

    /// <summary>
    /// A fade-out that is cut short has its action run here, within the call, or OnFrame would run
    /// it only once the screen is dark. The new action waits for OnFrame, even with a time of 0 or
    /// on a screen that is already dark.
    /// </summary>
    public void FadeIn(float time, FadeAction? fadeAction)
    {
        _fadeIns++;
        StartFade(time, 1);
        Take(ref _onFadedOut)?.Invoke();
        _onFadedIn += fadeAction;
    }

    /// <summary>Only the one that matches the first fade-in clears the screen. The action of the others is dropped.</summary>
    public void FadeOut(float time, FadeAction? fadeAction)
    {
        // After two fade-ins the first call takes the count from 2 to 1 and returns; the second
        // reaches 0 and clears the screen. A call without an open fade-in changes nothing, so the
        // count can't go below 0.
        if (_fadeIns < 1 || --_fadeIns > 0)
            return;
        ClearContent();
        StartFade(time, 0);
        _onFadedOut += fadeAction;
    }

    /// <summary>Plain black, or a picture over it.</summary>
    public void SetUseBlack(bool useBlack)
    {
        _useBlack = useBlack;
        if (!_picture.IsAlive())
            return;
        // SetAlpha leaves the picture alone while black is in use, so the picture takes over the
        // current alpha here, after _useBlack has changed.
        SetAlpha(_black.Color.A);
        bool ready = _picture.Sprite != null;
        _picture.SceneObject.SetActive(!useBlack && ready);
        if (!useBlack && !ready)
            AppFacade.Instance.GetManager<ResourceManager>(ManagerName.Resource)?.LoadIcon(Picture, ShowPicture);
    }

    /// <summary>Types captions, one after the other. See <see cref="FadeCaptions"/> for the text's form.</summary>
    public void SetContent(string content)
    {
        if (_captions.Read(content))
            SetContent(0);
    }

    public void SetContent(int index) => _captions.Start(index, Runtime.Current.Clock.Time);

    public void ClearContent()
    {
        // Has to come before Stop, which resets IsTyping. The parsed captions are kept, so
        // SetContent with an index can start them again.
        if (_captions.IsTyping)
            _caption.Value = "";
        _captions.Stop();
    }

    public string ElementsToString() => _captions.ToString();

    protected override void OnFrame()
    {
        double now = Runtime.Current.Clock.Time;
        if (_captions.IsTyping)
            _caption.Value = _captions.Text(now);

        // With a duration of 2, half a second gives 0.25: a fade-in then shows alpha 0.25, a
        // fade-out 0.75. A duration of 0 counts as finished and avoids the division.
        float progress = _duration > 0 ? (float)((now - _start) / _duration) : 1;
        if (progress < 1)
        {
            SetAlpha(_alpha + ((_destination - _alpha) * progress));
            return;
        }
        if (_alpha != _destination)
            SetAlpha(_alpha = _destination);
        // A callback may start the next fade, which gets its full time.
        int fade = _fadesStarted;
        // Both actions are pending when a fade-out began before the fade-in had ended; they run in
        // this order. If the first starts another fade, the second stays stored until that one
        // ends, and the overlay stays up.
        Take(ref _onFadedIn)?.Invoke();
        if (fade == _fadesStarted)
            Take(ref _onFadedOut)?.Invoke();
        if (fade == _fadesStarted && _fadeIns == 0)
            SceneObject.SetActive(false);
    }

    /// <summary>
    /// A second call towards the same destination leaves the running fade its start and duration,
    /// and its own time is ignored. A change of direction starts from the opposite end, 0 or 1,
    /// whatever alpha is on screen.
    /// </summary>
    private void StartFade(float time, float destination)
    {
        bool underWay = SceneObject.IsActive && _destination == destination;
        _destination = destination;
        if (underWay)
            return;
        _fadesStarted++;
        _alpha = time == 0 ? destination : 1 - destination;
        SceneObject.SetActive(true);
        SetAlpha(_alpha);
        _start = Runtime.Current.Clock.Time;
        _duration = time;
    }

    private void SetAlpha(float alpha)
    {
        _black.Color = new Color(0, 0, 0, alpha);
        if (!_useBlack)
            _picture.Color = new Color(1, 1, 1, alpha);
    }

    /// <summary>
    /// Runs when the icon has loaded. _useBlack is read only now, because the caller may have gone
    /// back to black in the meantime.
    /// </summary>
    private void ShowPicture(EngineObject? loaded)
    {
        if (loaded is not Texture texture || !_picture.IsAlive())
            return;
        _picture.Sprite = new Sprite(texture, new Rect(0, 0, texture.Width, texture.Height), new Vector2(0.5f));
        _picture.SetNativeSize();
        _picture.SceneObject.SetActive(!_useBlack);
    }

    private T AddChild<T>(string name) where T : Graphic, new()
    {
        var child = new SceneObject(name);
        child.Transform.MakeRect();
        child.Transform.SetParent(Transform, false);
        child.Transform.Center();
        T graphic = child.AddComponent<T>();
        graphic.TakesHits = false;
        return graphic;
    }

    /// <summary>
    /// Empties the field before the action runs, so that it runs once and anything it stores there
    /// itself is kept for later.
    /// </summary>
    private static FadeAction? Take(ref FadeAction? action)
    {
        FadeAction? taken = action;
        action = null;
        return taken;
    }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public FadeComponent? Instance;
    }
}

/// <summary>
/// The captions of a faded screen. In their text, "||||" stands between two captions and "|||" between a caption's seconds,
/// its words and the seconds over which they are typed; "\n" begins a new line.
/// </summary>
internal sealed class FadeCaptions
{
    private const string BetweenCaptions = "||||";
    private const string BetweenFields = "|||";

    /// <summary>
    /// Seconds counts from the first letter and includes the typing: with 3 and 2, the words are
    /// typed for two seconds and stand complete for one.
    /// </summary>
    private readonly record struct Caption(float Seconds, string Words, float TypingSeconds);

    private readonly List<Caption> _captions = [];
    private int _index;
    private double _start;

    public bool IsTyping { get; private set; }

    /// <summary>False when the text holds no caption.</summary>
    public bool Read(string text)
    {
        _captions.Clear();
        foreach (string element in text.Split(BetweenCaptions, StringSplitOptions.RemoveEmptyEntries))
        {
            // "2|||Hello|||1||||3|||Bye|||0" gives Hello for 2 seconds, typed over 1, then Bye for
            // 3, there at once. Missing words become an empty string.
            string[] fields = element.Split(BetweenFields, StringSplitOptions.RemoveEmptyEntries);
            string words = fields.ElementAtOrDefault(1) ?? "";
            _captions.Add(new Caption(Seconds(fields, 0), words.Replace("\\n", "\n", StringComparison.Ordinal), Seconds(fields, 2)));
        }
        return _captions.Count > 0;
    }

    /// <summary>
    /// An index outside the captions ends the typing; Text relies on this to stop after the last
    /// one.
    /// </summary>
    public void Start(int index, double now)
    {
        _index = index;
        _start = now;
        IsTyping = index >= 0 && index < _captions.Count;
    }

    public void Stop() => IsTyping = false;

    /// <summary>What is to be read at this time. After the last caption's time, typing stops.</summary>
    public string Text(double now)
    {
        // An empty text may have replaced the captions meanwhile.
        if (_index >= _captions.Count || now - _start >= _captions[_index].Seconds)
            Start(_index + 1, now);
        // Each call moves on by one caption at most, and the next one's time starts at this call,
        // so a long frame doesn't swallow captions.
        if (!IsTyping)
            return "";
        Caption caption = _captions[_index];
        // "Hello" typed over 2 seconds gives 0.5 after one second; 2.5 letters are cut to 2, so
        // "He" shows. The cap at 1 keeps the range within the words.
        double part = caption.TypingSeconds > 0 ? Math.Min((now - _start) / caption.TypingSeconds, 1) : 1;
        return caption.Words[..(int)(part * caption.Words.Length)];
    }

    /// <summary>
    /// Writes the form that Read takes, with line breaks turned back into "\n". The separator after
    /// the last caption does no harm, as Read drops empty pieces.
    /// </summary>
    public override string ToString()
    {
        var text = new StringBuilder();
        foreach (Caption caption in _captions)
        {
            text.Append(CultureInfo.InvariantCulture, $"{caption.Seconds}{BetweenFields}")
                .Append(caption.Words.Replace("\n", "\\n", StringComparison.Ordinal))
                .Append(CultureInfo.InvariantCulture, $"{BetweenFields}{caption.TypingSeconds}{BetweenCaptions}");
        }
        return text.ToString();
    }

    /// <summary>
    /// A missing or unreadable number counts as 0. The invariant culture matches ToString, so 1.5
    /// reads the same under any regional setting.
    /// </summary>
    private static float Seconds(string[] fields, int index) =>
        float.TryParse(fields.ElementAtOrDefault(index), CultureInfo.InvariantCulture, out float seconds) ? seconds : 0;
}
