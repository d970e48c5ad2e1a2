/*
 * Checks rich text from markup to screen. One theory calls the parser directly and looks at its
 * mask and parameters. The others set the text of a component in the top layer of a test world and
 * read its Layout, which holds the letters, links, strokes and pictures. Some run frames first, so
 * that child objects, clicks and the font atlas can follow the layout.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.Ui;

[Collection("Runtime")]
public sealed class RichTextTests : IDisposable
{
    private readonly TestWorld _world = new();
    private readonly LuaRichText _text;

    public RichTextTests()
    {
        var sprite = new Sprite(new Texture(64, 32), new Rect(0, 0, 64, 32), default, default);
        // Just two kinds of path load. A null answer is how the tests provoke a picture that does
        // not exist, such as emote 13.
        QyvRichText.assetDelegate = (path, _) =>
            path.StartsWith("icons,gem,", StringComparison.Ordinal) || path.EndsWith("i12.png", StringComparison.Ordinal) ? sprite : null;
        _text = new SceneObject("Line").AddComponent<LuaRichText>();
        _text.Transform.SetParent(UiRoots.Instance.TopLayer!.Transform, keepWorldPlacement: false);
        _text.Transform.Center();
        // The height decides how many lines fit: at 40 a line, two fit into 100 and a third would
        // need 120.
        _text.Transform.SizeDelta = new Vector2(300, 100);
    }

    public void Dispose() => _world.Dispose();

    private string Letters => string.Concat(_text.Layout.Letters.Select(letter => letter.Character));

    [Theory]
    [InlineData("a<b>c", 1, 20703, "")]
    [InlineData("<color=#12ab34>", 0, 21515, "12ab34")]
    [InlineData("<color=12ab34ff>", 0, 20016, "12ab34ff")]
    [InlineData("<<url=x<y>", 1, 20109, "x<y")]
    public void A_tag_is_the_longest_name_up_to_the_next_bracket(string text, int index, int entry, string parameter)
    {
        new QyvRichTextParser().Parse(text, out int[] mask, out Dictionary<int, string> parameters, out _, richText: true);
        // The mask holds the tag's entry number at the index of its opening bracket. In the last
        // row the first bracket opens no tag, so the tag starts at 1, and its parameter runs to
        // the closing bracket even across another "<".
        Assert.Equal((entry, parameter), (mask[index], parameters.Single().Value));
    }

    /// <summary>
    /// Closing tags without an opening one and a size that is no number stay visible as typed. In
    /// the last row the unreadable sizes "x" and "NaN" do not stop the picture from loading, but
    /// the path without its last comma does.
    /// </summary>
    [Theory]
    [InlineData("a<i>b</i><size=30>c</size><r>d", "abcd", 0)]
    [InlineData("</u></url><size=x>", "</u></url><size=x>", 0)]
    [InlineData("<emote=12><emote=13>", "<emote=13>", 1)]
    [InlineData("<res=icons,gem,><res=icons,gem,x,NaN><res=icons,gem>", "<res=icons,gem>", 2)]
    public void What_is_no_tag_and_what_does_not_load_shows_as_text(string text, string letters, int pictures)
    {
        (_text.horizontalOverflow, _text.text) = (1, text);
        _world.Frames(2);
        Assert.Equal((letters, pictures), (Letters, _text.Transform.ChildCount));
    }

    [Fact]
    public void Lines_wrap_at_the_width_and_those_that_do_not_fit_are_left_out()
    {
        (_text.horizontalOverflow, _text.text) = (1, "mmm");
        (_text.customWidthToNewLine, _text.isCustomWidthToNewLine, _text.horizontalOverflow) = (_text.preferredWidth, true, 0);
        // The limit is the width measured for three letters, yet the third wraps, so a line holds
        // two.
        Assert.Equal([0, 0, 1], _text.Layout.Letters.Select(letter => letter.Line));

        _text.text = "<u><url=7>mm<color=#ff0000>m</color></url></u>mmmm";
        // Seven letters need four lines, of which two fit, so four letters show and the preferred
        // height is 2 × 40 = 80.
        Assert.Equal(("mmmm", 80f), (Letters, _text.preferredHeight));
        // The link covers three letters and is broken by the line end, so it has one area on each
        // line. The underline is split there too, and its second part takes the red of its letter.
        Assert.Equal(["7", "7"], _text.Layout.Links.Select(link => link.Argument));
        Assert.Equal([0, 255], _text.Layout.Strokes.Where(s => s.Right > s.Left).Select(stroke => (int)stroke.Color.R));

        (_text.verticalOverflow, _text.isAutoAdaptiveWidthHeight) = (1, true);
        _world.Frames(1);
        // With vertical overflow all four lines count, and the object grows to 4 × 40 = 160.
        Assert.Equal(160, _text.Transform.Rect.Height);
    }

    [Fact]
    public void Scripts_hear_of_links_of_clicks_beside_them_and_of_long_presses()
    {
        _world.Lua("""
            heard = ""
            local line = Engine.SceneObject.Find("Line"):GetComponent(LuaRichText)
            line.text = "<url=sword>see</url> this"
            line:SetLinkHandle(function(link) heard = heard .. link .. " " end)
            line:SetClickHandle(function() heard = heard .. "beside " end)
            line:SetLongPressHandle(function() heard = heard .. "long " end)
            """);
        _world.Frames(1);
        Rect link = _text.Layout.Links[0].Area;
        // Each entry is a place and a holding time: a short press on the link, a short one just
        // right of it, and a long one on the link. The click that follows the long press must not
        // report the link as well, so "sword" is heard once.
        foreach ((float x, float seconds) in ((float, float)[])[(link.X + 5, 0.1f), (link.Right + 5, 0.1f), (link.X + 5, 1.2f)])
        {
            // Link areas are in the text's own space but pointer events carry screen positions, so
            // the point goes through the world and the UI camera.
            Vector3 screen = UiRoots.Instance.UiCamera!.WorldToScreen(_text.Transform.TransformPoint(new Vector3(x, link.Y + 5, 0)));
            var finger = new PointerEventData { Position = new Vector2(screen.X, screen.Y) };
            _text.OnPointerDown(finger);
            _world.Advance(seconds);
            _text.OnPointerUp(finger);
            _text.OnPointerClick(finger);
        }
        Assert.Equal("sword beside long ", _world.Lua("return heard"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_finger_that_drags_the_list_or_loses_the_text_makes_no_long_press(bool drags)
    {
        _text.onLongPress = () => Assert.Fail("a long press");
        var finger = new PointerEventData();
        _text.OnPointerDown(finger);
        finger.IsDragging = drags;
        // In the dragging case this changes nothing. In the other it switches the object off and
        // on again under the finger, which has to cancel the press.
        _text.SceneObject.SetActive(drags);
        _text.SceneObject.SetActive(true);
        _world.Advance(1.2f);
    }

    [Fact]
    public void A_text_of_many_huge_letters_does_not_flood_the_font()
    {
        // These are 224 different characters in four styles, 896 large glyphs to ask of the font
        // atlas.
        string letters = string.Concat(Enumerable.Range('À', 224).Select(code => (char)code));
        (_text.verticalOverflow, _text.text) = (1, $"<size=200>{letters}<b>{letters}<i>{letters}</b>{letters}");
        _world.Frames(3);
        int rebuilds = 0;
        // Counting starts after three frames, since rebuilds are expected while the glyphs are
        // first loaded. Later ones would mean that glyphs keep pushing each other out.
        _text.font.AtlasRebuilt += _ => rebuilds++;
        _world.Frames(3);
        Assert.Equal((0, RichLayout.MaxSize), (rebuilds, _text.Layout.Letters[0].Size));
    }

    [Fact]
    public void No_markup_hangs_throws_or_grows_beyond_the_limit()
    {
        string[] pieces =
        [
            "<", ">", "a", "字", "\ud83d", "\n", "<r>", "<u>", "</u>", "<d>", "</d>", "<b>", "</url>", "</color>", "<color=", "#",
            "ff00zz", "12ab34ff", "<size=100000>", "<size=-4>", "<url=" + new string('x', 94) + ">", "<res=icons,gem,1e9,-3>",
            "<res=icons,gem,", "<emote=12>", "<emote=",
        ];
        // The fixed seed makes a failing round repeatable. A round joins 0 to 39 pieces, so the
        // empty text occurs too.
        var dice = new Random(1);
        _text.verticalOverflow = 1;
        Endurance.WithoutGrowth(few: 500, full: 200_000, round =>
        {
            _text.text = string.Concat(dice.GetItems(pieces, dice.Next(40)));
            _world.Frames(round % 10 == 0 ? 1 : 0);
            Assert.All(_text.Layout.Letters, letter => Assert.InRange(letter.Size, 1, RichLayout.MaxSize));
            // A square picture with sides of MaxSize has a diagonal of about 1.41 times MaxSize,
            // just under this bound.
            Assert.All(_text.Layout.Pictures, picture => Assert.InRange(picture.Shown.Size.Length(), 0, RichLayout.MaxSize * 1.5f));
        });
    }
}
