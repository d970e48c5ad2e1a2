using System.Globalization;

namespace Corelay.Ui;

/// <summary>
/// Finds the tags of a rich text. They stay in the text; a mask tells where one begins and of what kind it is. Other players write
/// such texts, so whatever isn't a tag is plain text, and nothing fails.
/// </summary>
public sealed class QyvRichTextParser
{
    /// <summary>A mask entry is a code, which is a multiple of this, plus the tag's length as far as that stays below.</summary>
    public const int RICHTEXT_MULL_BASE = 100;

    public const int RICHTEXT_EMOTE_BASE = 10000;
    public const int RICHTEXT_ANIM_EMOTE_BASE = 10100;
    public const int RICHTEXT_RES_PATH_BASE = 10200;
    public const int RICHTEXT_COLOR_BASE = 20000;
    public const int RICHTEXT_LINK_BASE = 20100;
    public const int RICHTEXT_UNDER_LINE_BASE = 20200;
    public const int RICHTEXT_LINK_END = 20300;
    public const int RICHTEXT_COLOR_END = 20400;
    public const int RICHTEXT_UNDER_LINE_END = 20600;
    public const int RICHTEXT_BOLD_BASE = 20700;
    public const int RICHTEXT_BOLD_END = 20800;
    public const int RICHTEXT_ITALIC_BASE = 20900;
    public const int RICHTEXT_ITALIC_END = 21000;
    public const int RICHTEXT_SIZE_BASE = 21100;
    public const int RICHTEXT_SIZE_END = 21200;
    public const int RICHTEXT_DELETE_LINE_BASE = 21300;
    public const int RICHTEXT_DELETE_LINE_END = 21400;
    public const int RICHTEXT_COLOR_BASE2 = 21500;
    public const int RICHTEXT_UNKNOWN = -9999;

    private static readonly (string Name, int Code)[] s_tags =
    [
        ("emote=", RICHTEXT_EMOTE_BASE), ("res=", RICHTEXT_RES_PATH_BASE),
        ("color=", RICHTEXT_COLOR_BASE), ("color=#", RICHTEXT_COLOR_BASE2), ("/color", RICHTEXT_COLOR_END),
        ("url=", RICHTEXT_LINK_BASE), ("/url", RICHTEXT_LINK_END),
        ("u", RICHTEXT_UNDER_LINE_BASE), ("/u", RICHTEXT_UNDER_LINE_END),
        ("b", RICHTEXT_BOLD_BASE), ("/b", RICHTEXT_BOLD_END),
        ("i", RICHTEXT_ITALIC_BASE), ("/i", RICHTEXT_ITALIC_END),
        ("size=", RICHTEXT_SIZE_BASE), ("/size", RICHTEXT_SIZE_END),
        ("d", RICHTEXT_DELETE_LINE_BASE), ("/d", RICHTEXT_DELETE_LINE_END),
    ];

    private static readonly Node<int> s_matchTestNode = BuildTrie();

    private readonly Dictionary<int, string> _parms = [];
    private readonly Dictionary<string, int> _preLoadAsset = [];
    private int[] _mask = [];
    private string _parsed = "";
    private bool _knewTags;
    private TimeSpan _took;

    /// <summary>Builds the tree of tag names, if no text has needed it yet.</summary>
    public static void Init() => _ = s_matchTestNode.IsEnd;

    public static int GetEmoteType(int n) => n switch
    {
        >= 1 and <= 499 => RICHTEXT_EMOTE_BASE,
        >= 500 and <= 999 => RICHTEXT_ANIM_EMOTE_BASE,
        _ => RICHTEXT_UNKNOWN,
    };

    /// <summary>Where the asset callback finds an emote.</summary>
    public static string EmotePath(int n, string written) =>
        (GetEmoteType(n) == RICHTEXT_ANIM_EMOTE_BASE ? QyvRichText.animEmotePrefabPathFormat : QyvRichText.emotePngPathFormat)
        .Replace("{0}", written, StringComparison.Ordinal);

    /// <summary>
    /// Gives the text with a line feed at its end, the mask, each tag's parameter by its index, and the kinds of the assets that it
    /// needs. The two maps are the parser's own, and change with the next text.
    /// </summary>
    public string Parse(
        string text, out int[] mask, out Dictionary<int, string> parameters, out Dictionary<string, int> preload, bool richText)
    {
        long start = TimeProvider.System.GetTimestamp();
        _parsed = (richText ? text.Replace("<r>", "\n", StringComparison.Ordinal) : text) + "\n";
        (_mask, _knewTags) = (new int[_parsed.Length], richText);
        _parms.Clear();
        _preLoadAsset.Clear();
        if (richText)
            FindTags();
        (mask, parameters, preload, _took) = (_mask, _parms, _preLoadAsset, TimeProvider.System.GetElapsedTime(start));
        return _parsed;
    }

    public string GetLog() =>
        $"===============QyvRichTextParser：{(_knewTags ? "" : "Parse text ")}分析串: \n{_parsed}\n\nParse text use time 用时：{_took}";

    /// <summary>Records one tag of the present text.</summary>
    public void parseSingle(int code, string parameter, int index, int length)
    {
        _mask[index] = code + Math.Min(length, RICHTEXT_MULL_BASE - 1);
        _parms[index] = parameter;
        if (code == RICHTEXT_RES_PATH_BASE)
            _preLoadAsset.TryAdd(parameter, code);
        else if (code == RICHTEXT_EMOTE_BASE && int.TryParse(parameter, CultureInfo.InvariantCulture, out int n))
            _preLoadAsset.TryAdd(EmotePath(n, parameter), Math.Max(GetEmoteType(n), RICHTEXT_EMOTE_BASE));
    }

    private static Node<int> BuildTrie()
    {
        var root = new Node<int>();
        foreach ((string name, int code) in s_tags)
            root.AddChild(name, 0).Value = code;
        return root;
    }

    /// <summary>A tag runs from a known name to the next closing bracket, whatever stands between.</summary>
    private void FindTags()
    {
        for (int start = _parsed.IndexOf('<'); start >= 0; start = _parsed.IndexOf('<', start + 1))
        {
            if (s_matchTestNode.Match(_parsed, start + 1) is not { } name)
                continue;
            int end = _parsed.IndexOf('>', start);
            if (end < 0)
                return;
            parseSingle(name.Value, _parsed[(start + name.Deep)..end], start, end - start + 1);
            start = end;
        }
    }

    /// <summary>A letter of the tag names.</summary>
    private sealed class Node<T>
    {
        private readonly Dictionary<char, Node<T>> _children = [];

        public T? Value { get; set; }

        /// <summary>The length of the bracket and the name up to here.</summary>
        public int Deep { get; private init; } = 1;

        public bool IsEnd { get; private set; }

        public Node<T> AddChild(string text, int start)
        {
            if (start == text.Length)
            {
                IsEnd = true;
                return this;
            }
            _children.TryAdd(text[start], new Node<T> { Deep = Deep + 1 });
            return _children[text[start]].AddChild(text, start + 1);
        }

        /// <summary>The longest name that begins there.</summary>
        public Node<T>? Match(string text, int index) =>
            index < text.Length && _children.TryGetValue(text[index], out Node<T>? child)
                ? child.Match(text, index + 1) ?? (child.IsEnd ? child : null)
                : null;
    }
}
