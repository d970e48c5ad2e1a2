using Engine;
using Sarvil;

/// <summary>Shows a row of sprites, one after the other, on the image of its object.</summary>
[CustomLuaClass]
public class UISpriteAnimation : Component
{
    [NotForScripts]
    public List<Sprite>? spriteFrames;

    private Image? _image;
    private int _frame;
    private float _secondsOnFrame;

    public float FPS { get; set; } = 10;

    public bool forward { get; set; } = true;

    public bool autoPlay { get; set; }

    /// <summary>The image takes the size of each frame.</summary>
    public bool nativeSize { get; set; } = true;

    public bool loop { get; set; } = true;

    public bool isPlaying { get; private set; }

    public int frameCount => spriteFrames?.Count ?? 0;

    public void Play() => (isPlaying, forward) = (true, true);

    public void PlayReverse() => (isPlaying, forward) = (true, false);

    public void Pause() => isPlaying = false;

    public void Resume() => isPlaying = true;

    /// <summary>Back to the first frame, and there it stays.</summary>
    public void Stop()
    {
        Show(0);
        Pause();
    }

    /// <summary>Plays from the first frame.</summary>
    public void Rewind()
    {
        Show(0);
        Play();
    }

    /// <summary>Replaces the frames. With a prefix, only sprites whose names begin with it count.</summary>
    public void SetAtlas(List<Sprite> sprites, string? prefix = null) =>
        spriteFrames = [.. sprites.Where(sprite => sprite != null && sprite.Name.StartsWith(prefix ?? "", StringComparison.Ordinal))];

    protected override void OnCreated() => _image = GetComponent<Image>();

    protected override void OnFirstFrame()
    {
        if (autoPlay)
            Play();
    }

    protected override void OnFrame()
    {
        if (!isPlaying || frameCount == 0)
            return;
        _secondsOnFrame += Runtime.Current.Clock.DeltaTime;
        if (_secondsOnFrame <= 1 / FPS)
            return;
        _secondsOnFrame = 0;

        int next = forward ? _frame + 1 : Math.Min(_frame, frameCount) - 1;
        if (next >= 0 && next < frameCount)
            Show(next);
        else if (loop)
            Show(forward ? 0 : frameCount - 1);
        else
            Pause();
    }

    private void Show(int frame)
    {
        _frame = frame;
        if (_image == null || frame >= frameCount)
            return;
        _image.Sprite = spriteFrames![frame];
        if (nativeSize)
            _image.SetNativeSize();
    }
}
