using System.Numerics;
using Engine;

namespace Corelay.Actors;

/// <summary>A speech bubble, above an actor's name plate or head. Bubbles are pooled, and each serves one actor at a time.</summary>
/// <remarks>Without a canvas or a template, only the voice is left of a line.</remarks>
public sealed class TalkController : IPoolExObject
{
    /// <summary>What a count of 0 stands for.</summary>
    private const uint EndlessShowings = 100_000;

    private static readonly Vector2 s_measuringBox = new(130, 27);
    private static readonly Vector2 s_padding = new(30, 18);
    private static readonly Vector2 s_fromPlateTop = new(53, -20);

    private CustomActor? _actor;
    private BubbleView? _view;

    /// <summary>From the actor's feet to the point where the bubble stands, in world units.</summary>
    private Vector3 _offset;

    /// <summary>Of the present showing; null while nothing is said.</summary>
    private double? _startTime;
    private float _showSeconds;
    private float _pauseSeconds;
    private uint _repeatsLeft;

    internal BubbleView? View => _view is { Root.IsDestroyed: false } ? _view : null;

    private static double Now => Runtime.Current.Clock.Time;

    public void OnCreateFromPool() => _view = BubbleView.Build();

    public void OnDestroyFromPool()
    {
        EngineObject.Destroy(_view?.Root);
        _view = null;
    }

    public void Init(CustomActor actor)
    {
        _actor = actor;
        _view = View ?? BubbleView.Build();
        _view?.Panel.AnchoredPosition = _view.PanelPosition;
        RefreshPos(null);
        ShowSayPanel(false);
    }

    /// <summary>Unbinds the bubble before it goes back to the pool.</summary>
    public void OnDestroy()
    {
        (_actor, _startTime) = (null, null);
        View?.Text.Value = "";
        ShowSayPanel(false);
    }

    /// <summary>
    /// Shows a line <paramref name="count"/> times with pauses between, or without end for 0. It replaces the line before.
    /// </summary>
    public void Say(string text, float time, float interval, uint count, uint soundId)
    {
        SetSayContent(text);
        ShowSayPanel(true);
        (_startTime, _showSeconds, _pauseSeconds) = (Now, time, interval);
        _repeatsLeft = (count == 0 ? EndlessShowings : count) - 1;
        PlaySound((ushort)soundId);
    }

    public void SetSayContent(string text)
    {
        if (View is not { } view)
            return;
        view.Text.Transform.SizeDelta = s_measuringBox;
        view.Text.Value = text;
        var size = new Vector2(view.Text.PreferredWidth, view.Text.PreferredHeight);
        view.Text.Transform.SizeDelta = size;
        view.Balloon.SizeDelta = size + s_padding;
    }

    public void PlaySound(ushort soundId)
    {
        if (soundId != 0 && _actor != null)
            Managers.Sound.PlaySound(SoundType.Other, $"{soundId:00000}.ogg", false, _actor.TF);
    }

    /// <summary>A bubble that is shown again stays off-screen until it is next placed.</summary>
    public void ShowSayPanel(bool show)
    {
        View?.Root.SetActive(show);
        if (!show)
            View?.Root.Transform.SetInvalidPos();
    }

    public Transform? GetUITransform() => View?.Root.Transform;

    public void HeadTopChange(HeadTitleController plate) => RefreshPos(plate);

    /// <summary>Stands on the plate while that is visible, else at the actor's body height.</summary>
    public void RefreshPos(HeadTitleController? plate)
    {
        if (plate != null && plate.Visible())
        {
            _offset = plate.GetOffset();
            View?.Panel.AnchoredPosition = s_fromPlateTop + new Vector2(0, plate.GetHeight());
        }
        else
        {
            _offset = new Vector3(0, _actor?.GetBodyHeight() ?? 0, 0);
        }
    }

    /// <summary>Runs late in the frame, after the plate.</summary>
    public void onUpdate()
    {
        if (_actor == null || View is not { } view)
            return;
        RunTimer();
        if (!view.Root.IsActive)
            return;
        bool isInFront = WorldAnchor.TryGet(_actor.GetPositon() + _offset, out Vector2 anchor);
        PlateView.Place(view.Root.Transform, isInFront, new Vector2(MathF.Floor(anchor.X), MathF.Floor(anchor.Y)));
    }

    private void RunTimer()
    {
        if (_startTime is not { } start || Now < start + _showSeconds)
            return;
        bool isDue = _repeatsLeft > 0 && Now > start + _showSeconds + _pauseSeconds;
        if (isDue)
            (_startTime, _repeatsLeft) = (Now, _repeatsLeft - 1);
        else if (_repeatsLeft == 0)
            _startTime = null;
        ShowSayPanel(isDue);
    }

    internal sealed class BubbleView
    {
        private BubbleView(OverheadTemplate template)
        {
            Root = template.Root;
            Panel = template.Find<Transform>("oCenterPanel");
            PanelPosition = Panel.AnchoredPosition;
            Balloon = template.Find<Transform>("oCenterPanel/oImgSay");
            Text = template.Find<Text>("oCenterPanel/oImgSay/oTextSay");
            EngineObject.Destroy(Root.GetComponent<UiRenderer>());
            Root.SetActive(false);
        }

        public SceneObject Root { get; }

        public Transform Panel { get; }

        public Vector2 PanelPosition { get; }

        public Transform Balloon { get; }

        public Text Text { get; }

        public static BubbleView? Build() =>
            OverheadTemplate.Build("TalkComponent", UiRoots.Instance.TalkPanel, template => new BubbleView(template));
    }
}
