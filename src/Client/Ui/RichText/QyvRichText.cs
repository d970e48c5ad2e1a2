using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Engine;
using Sarvil;

/// <summary>
/// A text with markup: colours and gradients, bold, italic, sizes, lines under and through it, links, emotes and sprites. Every change
/// sets it anew within the call, so that a script can ask for its height at once.
/// </summary>
[CustomLuaClass]
public partial class QyvRichText : Graphic
{
    private static readonly Vector2[] s_outline = [new(1, 1), new(1, -1), new(-1, -1), new(-1, 1)];

    private readonly QyvRichTextParser m_TxtParser = new();
    private readonly RichLayout _layout;
    private string m_ParsedText = "";
    private int[] m_StrMask = [];
    private Dictionary<int, string> m_ParamDict = [];

    public QyvRichText() => _layout = new RichLayout(this);

    [AllowNull]
    public string text { get; set => ChangeText(ref field, value ?? ""); } = "";

    public Color color { get; set => ChangeLayout(ref field, value); } = Color.Black;

    /// <summary>A longer text is cut, tags included.</summary>
    public int maxChars { get; set => ChangeText(ref field, Math.Max(value, 0)); } = 1000;

    public bool enableRichText { get; set => ChangeText(ref field, value); } = true;

    public int fontSize { get; set => ChangeLayout(ref field, Math.Max(value, 1)); } = 28;

    /// <summary>All rich texts share one font. Without one they take the built-in.</summary>
    [NotStored, AllowNull]
    public Font font
    {
        get => Shared.Font is { IsDestroyed: false } chosen ? chosen : Font.Default;
        set => ChangeLayout(ref Shared.Font, value);
    }

    /// <summary>The least height of a line. Scripts use exactly this name.</summary>
    public float lineHeght { get; set => ChangeLayout(ref field, value); } = 40;

    public float lineSpacing { get; set => ChangeLayout(ref field, value); }

    /// <summary>The gap after each character and picture.</summary>
    public float offCharX { get; set => ChangeLayout(ref field, value); } = 8;

    /// <summary>The rectangle follows the text, in the directions in which that may overflow.</summary>
    public bool isAutoAdaptiveWidthHeight { get; set => ChangeLayout(ref field, value); }

    public bool isCustomWidthToNewLine { get; set => ChangeLayout(ref field, value); }

    public float customWidthToNewLine { get; set => ChangeLayout(ref field, value); } = 100;

    public bool isNeedOutLine { get; set => ChangeLayout(ref field, value); }

    public Color outLineColor { get; set => Change(ref field, value); } = Color.Black;

    /// <summary>0 wraps, 1 overflows.</summary>
    public int horizontalOverflow { get; set => ChangeLayout(ref field, value); }

    /// <summary>0 leaves out the lines that don't fit, 1 overflows.</summary>
    public int verticalOverflow { get; set => ChangeLayout(ref field, value); }

    /// <summary>0 to 8: the upper, middle and lower row, each from left to right.</summary>
    public int alignment { get; set => ChangeLayout(ref field, value); }

    public float preferredWidth => _layout.Size.X;

    public float preferredHeight => _layout.Size.Y;

    // What scripts that lay out screens ask of every element.
    public float minWidth => 0;

    public float minHeight => 0;

    public float flexibleWidth => -1;

    public float flexibleHeight => -1;

    public int layoutPriority => 0;

    public Texture mainTexture => font.Texture;

    public override Texture? MainTexture => mainTexture;

    [NotStored]
    public override Color Color { get => color; set => color = value; }

    internal float WrapWidth => isCustomWidthToNewLine ? customWidthToNewLine : Transform.Rect.Width;

    internal RichLayout Layout => _layout;

    private static SharedByAll Shared => Runtime.Current.Get<SharedByAll>();

    /// <summary>Called at the start, so that the first text doesn't pay for it.</summary>
    public static void Init() => QyvRichTextParser.Init();

    /// <summary>The sizes are always up to date; nothing is left to calculate.</summary>
    public void CalculateLayoutInputHorizontal() { }

    public void CalculateLayoutInputVertical() { }

    internal void ParseText()
    {
        m_ParsedText = "";
        if (text.Length == 0)
            return;
        string cut = text[..Math.Min(text.Length, maxChars)];
        m_ParsedText = m_TxtParser.Parse(cut, out m_StrMask, out m_ParamDict, out Dictionary<string, int> needed, enableRichText);
        PreLoadAsset(needed);
    }

    internal void UpdateLines()
    {
        _layout.Run(m_ParsedText, m_StrMask, m_ParamDict, m_AssetDataDict);
        _arePicturesStale = true;
        SetMeshDirty();
    }

    /// <summary>A template gives the children, and among them the one that sizes the pictures, only after the text.</summary>
    protected override void OnFirstFrame()
    {
        ParseText();
        UpdateLines();
    }

    protected override void OnFrame() => WatchLongPress();

    protected override void OnLateFrame()
    {
        FitRectangle();
        if (_arePicturesStale)
            ShowPictures();
    }

    protected override void OnDestroyed() => ClearAssetGo();

    protected override void ForgetListeners() => (onLinkClick, onClick, onLongPress) = (null, null, null);

    protected override void OnShapeChanged() => UpdateLines();

    protected override void BuildMesh(UiMeshBuilder mesh)
    {
        // All glyphs are drawn before the first is placed: drawing one may move the others in the atlas.
        Font face = font;
        Glyph thin = face.GetGlyph('_', fontSize);
        face.GetGlyph('▇', fontSize);
        foreach (RichLayout.Letter letter in _layout.Letters)
            face.GetGlyph(letter.Character, letter.Size, letter.Style);

        foreach (RichLayout.Letter letter in _layout.Letters)
        {
            Glyph glyph = face.GetGlyph(letter.Character, letter.Size, letter.Style);
            Vector2 low = letter.Foot + new Vector2(glyph.MinX, glyph.MinY), high = letter.Foot + new Vector2(glyph.MaxX, glyph.MaxY);
            AddOutlined(mesh, low, high, (glyph.UvMin, glyph.UvMax), letter.Top, letter.Bottom);
        }

        Glyph block = face.GetGlyph('▇', fontSize);
        Vector2 rim = (block.UvMax - block.UvMin) / 4;
        float thickness = Math.Max(1, ((int)thin.MaxY / 2) - ((int)thin.MinY / 2));
        foreach (RichLayout.Stroke stroke in _layout.Strokes)
        {
            Vector2 low = new(stroke.Left, stroke.Y), high = new(stroke.Right, stroke.Y + thickness);
            AddOutlined(mesh, low, high, (block.UvMin + rim, block.UvMax - rim), stroke.Color, stroke.Color);
        }
    }

    private static void AddQuad(UiMeshBuilder mesh, Vector2 low, Vector2 high, (Vector2 Low, Vector2 High) uv, Color32 top, Color32 bottom)
    {
        mesh.AddQuad([Vertex(low.X, high.Y, uv.Low.X, uv.High.Y, top), Vertex(high.X, high.Y, uv.High.X, uv.High.Y, top),
            Vertex(high.X, low.Y, uv.High.X, uv.Low.Y, bottom), Vertex(low.X, low.Y, uv.Low.X, uv.Low.Y, bottom)]);

        static UiVertex Vertex(float x, float y, float u, float v, Color32 color) =>
            new() { Position = new Vector3(x, y, 0), TextureCoordinate = new Vector2(u, v), Color = color };
    }

    private void AddOutlined(UiMeshBuilder mesh, Vector2 low, Vector2 high, (Vector2, Vector2) uv, Color32 top, Color32 bottom)
    {
        foreach (Vector2 shift in isNeedOutLine ? s_outline : [])
            AddQuad(mesh, low + shift, high + shift, uv, outLineColor, outLineColor);
        AddQuad(mesh, low, high, uv, top, bottom);
    }

    private void FitRectangle()
    {
        if (!isAutoAdaptiveWidthHeight)
            return;
        Vector2 size = new(Transform.Rect.Width, Transform.Rect.Height);
        Vector2 wanted = new(horizontalOverflow != 0 ? preferredWidth : size.X, verticalOverflow != 0 ? preferredHeight : size.Y);
        if (!wanted.IsCloseTo(size))
            Transform.SetSize(wanted);
    }

    private void ChangeText<T>(ref T stored, T value)
    {
        stored = value;
        ParseText();
        UpdateLines();
    }

    private void ChangeLayout<T>(ref T stored, T value)
    {
        stored = value;
        UpdateLines();
    }

    private sealed class SharedByAll
    {
        public Font? Font;
        public Func<string, Type, EngineObject?>? AssetDelegate;
    }
}
