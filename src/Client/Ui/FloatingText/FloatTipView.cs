/*
 * Builds and drives the objects of one floating tip, which can be shown again and again. Create
 * copies the template under the float layer; then a Show method fills in word and number, Play
 * starts the clip and MoveTo places the frame, which begins hidden. The clip plays on the body
 * inside the frame, so it doesn't fight with MoveTo. Park hides the tip but keeps its objects,
 * while Destroy ends them. Word sprites come from a dictionary shared between views, which
 * LoadWords must fill before a Show method looks one up.
 */
using System.Numerics;
using Engine;

namespace Corelay.Ui;

/// <summary>The objects of one floating tip: a copy of the template in a frame that is moved, with its word or number.</summary>
internal sealed class FloatTipView
{
    private const string WordAtlas = "UI/Textures/Text";
    private const float SecondsWithoutClip = 0.5f;

    /// <summary>The experience sprite ends in a margin, which the number covers.</summary>
    private const int ExpMargin = 15;

    /// <summary>How far from its place a tip may show, in UI units. It is one line, and it rises.</summary>
    private const float MaxReach = 300, MaxReachDown = 120;

    /// <summary>
    /// SetIcon finds only the sprites listed here, so a new word in FloatTipLook.Of, or a new
    /// FrieEffectIcon of a skill, must be added too or its icon stays empty.
    /// </summary>
    private static readonly string[] s_words =
    [
        "jingyan", "baoji", "baoji1", "shanbi0", "shanbi1", "wujiang", "invincible",
        "Passiveskill1", "Passiveskill2", "Passiveskill3", "Passiveskill4",
    ];

    private readonly LayerPiece _piece;
    private readonly SceneObject _body;
    private readonly Image _icon;
    private readonly Text? _caption;
    private readonly Animation? _animation;
    private readonly CanvasGroup? _group;
    private readonly NumText _number = new();

    private FloatTipView(SceneObject layer, SceneObject body, Image icon)
    {
        Frame = new SceneObject("FloatParent") { Layer = layer.Layer }.Transform;
        Frame.SetParent(layer.Transform, keepWorldPlacement: false);
        Frame.Center();
        _piece = new LayerPiece(Frame);
        _piece.MoveTo(null);

        (_body, _icon, _caption) = (body, icon, Util.Get<Text>(icon, "TextDesc"));
        (_animation, _group) = (body.GetComponent<Animation>(), body.GetComponent<CanvasGroup>());
        body.Layer = layer.Layer;
        body.Transform.SetParent(Frame, keepWorldPlacement: false);
        (body.Transform.LocalPosition, body.Transform.LocalScale) = (Vector3.Zero, Vector3.One);
        _number.SetParent(body.Transform, false);
    }

    public Transform Frame { get; }

    public bool IsAlive => _body.IsAlive();

    private static Dictionary<string, Sprite?> Words => Runtime.Current.Get<WordSprites>();

    /// <summary>Null without the canvas or the template.</summary>
    public static FloatTipView? Create()
    {
        // The layer is tested first, so that no copy of the template is made without a place to
        // hang it.
        if (UiRoots.Instance.PanelFloat is not { } layer
            || Managers.Game.GetPrefabObject("UI/Builds/Common", "PanelFloatTip") is not { } body)
            return null;
        if (Util.Get<Image>(body, "ImgIcon") is { } icon)
            return new FloatTipView(layer, body, icon);
        Runtime.Current.Log.WriteOnce(LogKind.Error, "The template PanelFloatTip has no image ImgIcon");
        EngineObject.Destroy(body);
        return null;
    }

    public static void LoadWords()
    {
        foreach (string word in s_words)
            Words[word] = Managers.Game.GetSprite(WordAtlas, word);
    }

    public void ShowNumber(long number, NumTextType style, bool showSign, float scale)
    {
        Prepare(FloatTipLayout.Number);
        SetWidth(LayNumber(number, style, showSign));
        _number.layoutToCenter(0, 0);
        // Must follow LayNumber, whose init sets the scale back to 1. A scale of 0.8 shrinks the
        // number, while 1.5 is cut to 1.
        _number.setScale(Math.Min(scale, 1));
    }

    public void ShowWord(string word)
    {
        Prepare(FloatTipLayout.Word);
        SetWidth(SetIcon(word));
        _icon.Transform.Center();
    }

    public void ShowWordAndNumber(string word, long number, NumTextType style)
    {
        Prepare(FloatTipLayout.WordAndNumber);
        // The frame is only as wide as the word; the number begins at the word's right edge and
        // runs on past the frame.
        SetWidth(LayWordAndNumber(word, number, style, overlap: 0).Word);
    }

    public void ShowExperience(string word, long number)
    {
        // With a word 60 wide the number starts at 60 - 15 = 45.
        Prepare(FloatTipLayout.WordAndNumber);
        (float wordWidth, int numberWidth) = LayWordAndNumber(word, number, NumTextType.eExp, ExpMargin);
        SetWidth(wordWidth + numberWidth);
    }

    public void ShowBanner(PassiveSkill skill)
    {
        Prepare(FloatTipLayout.Banner);
        SetIcon(skill.FrieEffectIcon);
        _icon.Transform.Center();
        _caption?.Value = skill.Name;
        _caption?.GetComponent<UIGradient>()?.SetNewColor(ColorOf($"{skill.FrieEffectIcon}top"), ColorOf($"{skill.FrieEffectIcon}buttom"));
    }

    /// <summary>Answers the clip's length in seconds.</summary>
    public float Play(string clip)
    {
        // Without an Animation, or with a clip that is missing or has no length, the caller still
        // gets a time above zero.
        if (_animation?[clip] is not { Length: > 0 } state)
            return SecondsWithoutClip;
        (_animation.Enabled, state.Speed, state.Time) = (true, 1, 0);
        _animation.Play(clip);
        // Applies the clip's first pose at once, so that the pose left by an earlier clip doesn't
        // show.
        _animation.Sample();
        return state.Length;
    }

    /// <summary>Null, or a place far off the screen, hides it.</summary>
    public void MoveTo(Vector2? anchored)
    {
        Rect screen = UiRoots.Instance.Canvas?.Transform.Rect ?? default;
        (float right, float top) = (screen.Width / 2, screen.Height / 2);
        // On a canvas of 1280 by 720 a tip is hidden when x is beyond 940 to either side, or y is
        // below -660 or above 480. The limit above is tighter because a tip that starts there only
        // rises further away.
        if (anchored is { } place && (Math.Abs(place.X) > right + MaxReach || place.Y < -top - MaxReach || place.Y > top + MaxReachDown))
            anchored = null;
        _piece.MoveTo(anchored);

        // A tip has no renderers, so this only lets its clip's time run.
        _animation?.OnlyWhileRendered = anchored is null;
    }

    public void Park()
    {
        _animation?.Stop();
        _piece.MoveTo(null);
    }

    public void Destroy()
    {
        // Comes before the frame is destroyed: it moves the number's root and glyphs to the spare
        // holders, and they would otherwise end with the frame as its children.
        _number.onDestory();
        EngineObject.Destroy(Frame.SceneObject);
    }

    /// <summary>
    /// White when the key is missing or its text has fewer than six characters.
    /// </summary>
    private static Color ColorOf(string globalKey) =>
        DataManager.globalDataProvider.GetGlobalInfo(globalKey) is { StringValue.Length: >= 6 } info
            ? Util.HexToColor(info.StringValue)
            : Color.White;

    /// <summary>
    /// Undoes what an earlier showing may have left in alpha, scale and tint. It must run before
    /// the number is laid out, because setVisible moves a number that reappears to its parent's
    /// origin and would undo its placement.
    /// </summary>
    private void Prepare(FloatTipLayout layout)
    {
        _group?.Alpha = 1;
        _body.Transform.LocalScale = Vector3.One;
        _icon.Color = Color.White;
        _icon.SceneObject.SetActive(layout != FloatTipLayout.Number);
        _caption?.SceneObject.SetActive(layout == FloatTipLayout.Banner);
        _number.setVisible(layout is FloatTipLayout.Number or FloatTipLayout.WordAndNumber);
    }

    private (float Word, int Number) LayWordAndNumber(string word, long number, NumTextType style, int overlap)
    {
        (float Word, int Number) widths = (SetIcon(word), LayNumber(number, style, showSign: false));
        _number.layoutToLeftCenter((int)widths.Word - overlap);
        _icon.Transform.LeftCenter(0);
        return widths;
    }

    private int LayNumber(long number, NumTextType style, bool showSign)
    {
        // Sets the style, which setNumber needs to choose its sprites, and anchors the number at
        // the top left; callers therefore place it afterwards.
        _number.init(style, _body.Transform, 0, 0);
        return _number.setNumber(number, showSign);
    }

    /// <summary>Answers the icon's width.</summary>
    private float SetIcon(string word)
    {
        Sprite? sprite = Words.GetValueOrDefault(word);
        _icon.Sprite = sprite;
        // With both anchors at one point, SizeDelta is the icon's real size and not a difference
        // from its parent's.
        _icon.Transform.AnchorMax = _icon.Transform.AnchorMin;
        _icon.Transform.SizeDelta = sprite == null ? Vector2.Zero : new Vector2(sprite.Rect.Width, sprite.Rect.Height);
        return _icon.Transform.SizeDelta.X;
    }

    private void SetWidth(float width) => Frame.SizeDelta = Frame.SizeDelta with { X = width };

    private sealed class WordSprites : Dictionary<string, Sprite?>;
}
