using System.Numerics;
using Engine;
using Sarvil;

/// <summary>A number drawn from sprites, one image for each character.</summary>
[CustomLuaClass]
public class NumText
{
    private const string Atlas = "UI/Textures/Nums";
    private const string Characters = "0123456789+-.";
    private static readonly Vector2 s_topLeft = new(0, 1);

    /// <summary>By style, then by character.</summary>
    private static readonly string[] s_spriteNames =
        [.. Enumerable.Range(0, (int)NumTextType.Count).SelectMany(style => Characters.Select(character => $"{style}_{character}"))];

    /// <summary>Only grows; the glyphs that a shorter number doesn't need are parked.</summary>
    private readonly List<Image> _glyphs = [];

    private readonly List<Tween> _fades = [];

    private Transform? _root;
    private NumTextType _style;
    private Shown? _shown;
    private int _spacing;
    private int _width;
    private bool _isVisible = true;

    public NumText()
    {
        _root = (Spares.Roots.Take() ?? new SceneObject("NumText") { Layer = UiRoots.UiLayer }).Transform;
        _root.MakeRect();
    }

    /// <summary>Holds the idle roots.</summary>
    public static Transform PanelNumRoot => Spares.Roots.Holder;

    /// <summary>Holds the idle glyphs.</summary>
    public static Transform GameObjRoot => Spares.Glyphs.Holder;

    internal bool IsAlive => _root.IsAlive();

    private static SpareParts Spares => Runtime.Current.Get<SpareParts>();

    public static NumText Show(NumTextType type, Transform? parent, float x, float y, int number) =>
        ShowWithSpace(type, parent, x, y, number, 0);

    /// <summary>The spacing counts from the next number on.</summary>
    public static NumText ShowWithSpace(NumTextType type, Transform? parent, float x, float y, int number, int nSpacing)
    {
        NumText text = NumTextPool.Get();
        text.init(type, parent, x, y);
        text.setNumber(number);
        text.setSpacing(nSpacing);
        return text;
    }

    /// <summary>Hangs the number by its top left corner into that of the parent.</summary>
    public void init(NumTextType type, Transform? parent, float x, float y)
    {
        _style = type;
        SetParent(parent, false);
        setScale(1);
        Anchor(s_topLeft, x, y);
    }

    /// <summary>Answers the width in pixels.</summary>
    public int setNumber(long number) => setNumber(number, false);

    public int setNumber(long number, bool showSign) =>
        Lay(new Shown(number, 0, (int)_style, showSign),
            NumberFormat.Integer(number, showSign, stackalloc char[NumberFormat.MaxLength]));

    /// <summary>With up to two decimals. Answers the width in pixels.</summary>
    public float setFloatNumber(float number) => setFloatNumber(number, false);

    public float setFloatNumber(float number, bool showSign) =>
        Lay(new Shown(0, number, (int)_style, showSign, IsFraction: true),
            NumberFormat.Fraction(number, showSign, stackalloc char[NumberFormat.MaxLength]));

    public void SetParent(Transform? parent, bool bStayWorldPos) => _root?.SetParent(parent, bStayWorldPos);

    /// <summary>Pixels after every glyph, from the next number on.</summary>
    public void setSpacing(int spacing) => _spacing = spacing;

    public void SetPivot(float x, float y) => _root?.Pivot = new Vector2(x, y);

    public void layoutToLeftCenter(int nToLeft) => Anchor(new Vector2(0, 0.5f), nToLeft, 0);

    public void layoutToCenter(int posX, int posY) => Anchor(new Vector2(0.5f), posX, posY);

    public void layoutToRightCenter(int nRight) => Anchor(new Vector2(1, 0.5f), nRight, 0);

    public void setScale(float scale) => _root?.LocalScale = new Vector3(scale);

    public Vector2 getSize() => _root?.SizeDelta ?? Vector2.Zero;

    /// <summary>A number that is shown again stands at its parent's origin.</summary>
    public void setVisible(bool visible)
    {
        if (!_root.IsAlive() || visible == _isVisible)
            return;
        _isVisible = visible;
        if (visible)
            _root.LocalPosition = Vector3.Zero;
        else
            _root.SetInvalidLocalPos();
    }

    /// <summary>Joins a fade of every glyph to the sequence.</summary>
    public void DOFade(TweenSequence sequence, float nAphlaFrom, float nAphlaTo, float nTime)
    {
        if (!IsAlive)
            return;
        _fades.RemoveAll(static fade => fade.IsDone);
        foreach (Image glyph in _glyphs)
        {
            glyph.Color = Color.White with { A = nAphlaFrom };
            _fades.Add(Tween.Alpha(glyph, nAphlaTo, nTime));
            sequence.Join(_fades[^1]);
        }
    }

    /// <summary>Gives the root and the glyphs to other numbers. This one shows nothing from then on.</summary>
    public void onDestory()
    {
        foreach (Tween fade in _fades)
            fade.Kill();
        foreach (Image glyph in _glyphs)
            Spares.Glyphs.Put(glyph.SceneObject);
        _glyphs.Clear();
        Spares.Roots.Put(_root?.SceneObject);
        _root = null;
    }

    private static Image TakeGlyph(Transform root)
    {
        Image? glyph = Spares.Glyphs.Take()?.GetComponent<Image>();
        if (glyph == null)
        {
            var made = new SceneObject("initNum");
            made.Transform.MakeRect();
            made.Transform.AnchorMin = made.Transform.AnchorMax = made.Transform.Pivot = s_topLeft;
            glyph = made.AddComponent<Image>();
            glyph.TakesHits = false;
        }
        glyph.Transform.SetParent(root, keepWorldPlacement: false);
        return glyph;
    }

    private void Anchor(Vector2 corner, float x, float y)
    {
        if (_root == null)
            return;
        _root.AnchorMin = _root.AnchorMax = _root.Pivot = corner;
        _root.AnchoredPosition = new Vector2(x, y);
    }

    private int Lay(Shown number, ReadOnlySpan<char> text)
    {
        if (number == _shown || !_root.IsAlive())
            return _width;
        _shown = number;
        while (_glyphs.Count < text.Length)
            _glyphs.Add(TakeGlyph(_root));
        for (int i = text.Length; i < _glyphs.Count; i++)
            _glyphs[i].Transform.SetInvalidPos();

        _width = 0;
        float height = 0;
        for (int i = 0; i < text.Length; i++)
        {
            Image glyph = _glyphs[i];
            Sprite? sprite = SpriteOf(text[i]);
            (glyph.Sprite, glyph.Enabled, glyph.Color) = (sprite, sprite != null, Color.White);
            glyph.Transform.AnchoredPosition = new Vector2(_width, 0);
            if (sprite == null)
                continue;
            glyph.Transform.SizeDelta = new Vector2(sprite.Rect.Width, sprite.Rect.Height);
            _width += (int)MathF.Ceiling(sprite.Rect.Width) + _spacing;
            height = MathF.Ceiling(sprite.Rect.Height);
        }
        _root.SizeDelta = new Vector2(_width, height);
        return _width;
    }

    private Sprite? SpriteOf(char character) => _style is >= 0 and < NumTextType.Count
        ? Managers.Game.GetSprite(Atlas, s_spriteNames[((int)_style * Characters.Length) + Characters.IndexOf(character)])
        : null;

    /// <summary>What the glyphs stand for; they are laid out again only when this changes.</summary>
    // Plain numbers only: comparers of other types would be compiled at the first blow.
    private readonly record struct Shown(long Integer, float Fraction, int Style, bool HasSign, bool IsFraction = false);

    private sealed class SpareParts
    {
        public SpareObjects Roots { get; } = new("NumTextPoolPanelNum");

        public SpareObjects Glyphs { get; } = new("NumTextGameObjRoot");
    }

    /// <summary>Idle objects are the children of a holder that lies on no canvas.</summary>
    private sealed class SpareObjects(string holderName)
    {
        private SceneObject? _holder;

        public Transform Holder
        {
            get
            {
                if (!_holder.IsAlive())
                {
                    _holder = new SceneObject(holderName);
                    _holder.KeepAcrossLevels();
                }
                return _holder.Transform;
            }
        }

        public SceneObject? Take()
        {
            Transform? idle = Holder.ChildCount > 0 ? Holder.GetChild(Holder.ChildCount - 1) : null;
            idle?.SetParent(null, keepWorldPlacement: false);
            return idle?.SceneObject;
        }

        public void Put(SceneObject? idle)
        {
            if (idle.IsAlive())
                idle.Transform.SetParent(Holder, keepWorldPlacement: false);
        }
    }
}
