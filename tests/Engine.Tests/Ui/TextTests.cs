/*
 * Checks text layout, glyph metrics and the glyph atlas, from the size a Text reports down to the
 * vertices that reach the draw list. Measuring tests set a value and read PreferredWidth or
 * PreferredHeight at once, and mesh tests call BuildMesh through Quads. Tests of drawn output run
 * frames and project the vertices of Runtime.Drawing.UiLists back to pixels. Font.Default is
 * shared by the texts, and its atlas depends on the screen size, so a test sets the size and calls
 * RaiseResized before it looks at glyphs.
 */
using System.Numerics;
using SkiaSharp;

namespace Engine.Tests.Ui;

public class TextTests : UiTest
{
    /// <summary>A Chinese character is as wide as the font size, so that lines can be counted.</summary>
    [Theory]
    [InlineData("河边的村庄灯火初上", 100, 2)]
    [InlineData("河边的村庄灯火初上", 1000, 1)]
    [InlineData("河边的村庄，灯火初上", 100, 3)]
    [InlineData("一\n二", 100, 2)]
    [InlineData("", 100, 1)]
    public void A_wrapped_text_answers_its_size_at_once(string value, float width, int lines)
    {
        Text text = Add<Text>(Root, 0, 0, width, 20);
        text.FontSize = 20;
        text.Value = "x";
        // One letter gives the height of a single line, so the expected heights need no
        // font-specific number.
        float line = text.PreferredHeight;

        text.Value = value;

        // Five characters of 20 units fill a line of 100, so nine need two lines. Ten with the
        // comma would fit two as well, but the comma would then begin the second line. The
        // expected third line fits a break before the fifth character: 4, 5 and 1. An empty text
        // still has the height of one line.
        Assert.Equal(line * lines, text.PreferredHeight);
        text.Wrap = false;
        // Without wrapping only explicit line breaks count, so the width is that of the longest
        // line: 20 for the two single characters and 0 for the empty text.
        Assert.Equal(value.Split('\n').Max(l => l.Length) * 20, text.PreferredWidth);
    }

    [Fact]
    public void Words_stay_whole_and_long_ones_break()
    {
        Text text = Add<Text>(Root, 0, 0, 100, 300);
        text.Value = "to the riverside";
        float whole = text.PreferredWidth;
        // One unit less than the whole line needs is enough to force a break before the last word.
        text.Transform.SizeDelta = new Vector2(whole - 1, 300);
        text.Value = "to the";
        float first = text.PreferredWidth;
        text.Value = "to the riverside";

        // The last word begins the second line: its first letter stands at the left edge.
        UiVertex[] quads = Quads(text);
        // Each character owns four vertices, and "to the " has seven characters, so the r of the
        // last word begins at vertex 28. The tolerance of 3 allows for the different space that t
        // and r leave at their left side.
        float r = quads[7 * 4].Position.X, t = quads[0].Position.X;
        Assert.Equal(t, r, 3f);
        Assert.True(first < whole);

        // Forty letters without a space offer no place between words, so the line has to be cut
        // inside the word.
        text.Value = "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa";
        Assert.True(text.PreferredHeight > 28);
    }

    [Fact]
    public void Every_character_has_a_quad_and_tags_colour_what_follows()
    {
        Text text = Add<Text>(Root, 0, 0, 400, 100);
        text.Value = "a <color=#FF8000>b</color>\nc<d>";

        UiVertex[] quads = Quads(text);

        // Tags and line breaks get quads too. This keeps the index of a character in the string,
        // times four, equal to the index of its first vertex, which code that edits the mesh can
        // rely on.
        Assert.Equal(text.Value.Length * 4, quads.Length);
        Color32 Of(char c) => quads[text.Value.LastIndexOf(c) * 4].Color;
        // The search finds the bracket before b, and four vertices further on b itself begins.
        Assert.Equal(new Color32(255, 128, 0, 255), quads[text.Value.IndexOf(">b", StringComparison.Ordinal) * 4 + 4].Color);
        Assert.Equal(new Color32(255, 255, 255, 255), Of('a'));
        // This letter stands after the closing tag, so white shows that the colour has ended
        // there.
        Assert.Equal(new Color32(255, 255, 255, 255), Of('d'));
    }

    /// <summary>Layout must not depend on the window: the same text takes the same room on every screen.</summary>
    [Theory]
    [InlineData(1280)]
    [InlineData(3840)]
    public void Metrics_are_whole_units_at_every_scale(int screenWidth)
    {
        Glyph before = Font.Default.GetGlyph('灯', 24);
        (Runtime.ScreenWidth, Runtime.ScreenHeight) = (screenWidth, screenWidth * 9 / 16);
        bool told = false;
        // The handler must be in place before RaiseResized, which is where the rebuild is
        // announced.
        Font.Default.AtlasRebuilt += _ => told = true;
        Runtime.RaiseResized();

        Glyph after = Font.Default.GetGlyph('灯', 24);

        Assert.True(told);
        // Texture coordinates are left out because the rebuilt atlas holds the glyph at another
        // resolution. The metrics must match exactly.
        Assert.Equal(before with { UvMin = default, UvMax = default }, after with { UvMin = default, UvMax = default });
        Assert.Equal((24, after.MinX), (after.Advance, MathF.Round(after.MinX)));
        float texels = (after.UvMax.X - after.UvMin.X) * Font.Default.Texture.Width;
        // The glyph is stored with one texel for each screen pixel: 20 units would take 20 × 3840
        // / 1334, about 58 texels, on the wide screen.
        Assert.Equal((after.MaxX - after.MinX) * screenWidth / 1334, texels, 3f);
    }

    /// <summary>Blurred text comes from corners between pixels. Shadows and moved plates must not bring them back.</summary>
    [Theory]
    [InlineData(1334, 0f)]
    [InlineData(1920, 0.37f)]
    [InlineData(1280, 13.71f)]
    public void Glyph_corners_meet_whole_pixels(int screenWidth, float shift)
    {
        (Runtime.ScreenWidth, Runtime.ScreenHeight) = (screenWidth, 771);
        Runtime.RaiseResized();
        // Odd sizes put the middle on half units, and the shift adds a further fraction, so
        // unrounded corners would miss the pixel grid.
        Text text = Add<Text>(Root, shift, shift, 301, 51);
        text.Alignment = TextAlignment.MiddleCenter;
        text.Value = "灯火 Lamp 35";
        text.SceneObject.AddComponent<Shadow>();

        Runtime.Frame();

        UiDrawList list = Assert.Single(Runtime.Drawing.UiLists);
        // Without this lower limit an empty list would pass the loop below unnoticed.
        Assert.True(list.IndexCount > 40);
        // Only the first IndexCount entries are read, since the array can be longer than its used
        // part.
        foreach (int index in list.Indices.AsSpan(0, list.IndexCount))
        {
            Vector3 pixel = Camera.WorldToScreen(list.Vertices[index].Position);
            Assert.Equal(MathF.Round(pixel.X), pixel.X, 0.02f);
            Assert.Equal(MathF.Round(pixel.Y), pixel.Y, 0.02f);
        }
    }

    /// <summary>Another player's words may need more room than the atlas has. Drawn anew in each frame they would stall all.</summary>
    [Theory]
    [InlineData(1920, 1, 100, 500)]
    [InlineData(2560, 12, 14, 200)]
    public void Huge_letters_that_overflow_the_atlas_are_coarser_until_the_next_level(int screenWidth, int count, int letters, int size)
    {
        (Runtime.ScreenWidth, Runtime.ScreenHeight) = (screenWidth, screenWidth * 9 / 16);
        Runtime.RaiseResized();
        Text[] texts = [.. Enumerable.Range(0, count).Select(_ => Add<Text>(Root, 0, 0, 1300, 700))];
        // Each text takes its own range of characters, so no glyph is shared and the demand adds
        // up. A letter of size 500 is about 500 × 1920 / 1334 = 720 pixels wide, and a hundred of
        // them want some 52 million texels.
        for (int i = 0; i < count; i++)
            texts[i].Value = $"<size={size}>{string.Concat(Enumerable.Range(i * letters, letters).Select(n => (char)('一' + n)))}</size>";
        // The atlas may start again while it finds a resolution that fits, so counting begins only
        // after these frames.
        Frames(5);
        int startedAgain = 0;
        Font.Default.AtlasRebuilt += _ => startedAgain++;
        Frames(5);
        Assert.Equal(0, startedAgain);

        // It still covers the same pixels.
        UiDrawList list = Assert.Single(Runtime.Drawing.UiLists);
        // Six indices make one quad, here the first letter. Its width on the screen must still be
        // that of the glyph, however coarse its picture is.
        float[] columns = [.. list.Indices.Take(6).Select(i => Camera.WorldToScreen(list.Vertices[i].Position).X)];
        Assert.Equal(1, (columns.Max() - columns.Min()) / Pixels(Font.Default.GetGlyph('一', size)), 0.02f);
        // Half a texel for each pixel is left for the huge letters, while ordinary text keeps its
        // full resolution.
        Assert.Equal((0.5f, 1f), (Sharpness('一', size), Sharpness('一', 24)));

        // The texts are emptied before the scene loads, so that they ask for no huge letters when
        // full resolution returns.
        Array.ForEach(texts, text => text.Value = "");
        Runtime.Scenes.LoadNow("EmptyScene");
        Assert.Equal(1, Sharpness('一', size));

        float Pixels(in Glyph glyph) => (glyph.MaxX - glyph.MinX) * screenWidth / 1334;
        float Sharpness(char c, int fontSize)
        {
            Glyph glyph = Font.Default.GetGlyph(c, fontSize);
            return MathF.Round((glyph.UvMax.X - glyph.UvMin.X) * Font.Default.Texture.Width / Pixels(glyph), 1);
        }
    }

    /// <summary>Fonts of archives hold few characters; the rest of a line comes from the installed ones.</summary>
    [Fact]
    public void A_loaded_font_falls_back_and_gives_its_place_back()
    {
        using SKStreamAsset file = SKTypeface.Default.OpenStream();
        var bytes = new byte[file.Length];
        file.Read(bytes, bytes.Length);
        Font font = Font.FromBytes(bytes, "headline")!;
        Text text = Add<Text>(Root, 0, 0, 300, 40);
        (text.Font, text.Value) = (font, "Lamp 灯");
        Runtime.Frame();
        Assert.Same(font.Texture, Runtime.Drawing.UiLists[0].Batches[0].Texture);
        // The left side is measured first, because Width replaces the text's value. What remains
        // is the advance of the Chinese character, equal to the font size of 24.
        Assert.Equal(24, text.PreferredWidth - Width("Lamp "));

        EngineObject.DestroyNow(font, assetsToo: true);
        Runtime.Frame();
        // The text outlives its font and is drawn with the default one from the next frame on.
        Assert.Same(Font.Default.Texture, Runtime.Drawing.UiLists[0].Batches[0].Texture);
        Assert.Same(Font.Default, Runtime.Assets.BuiltIn<Font>("Arial.ttf"));
        Assert.Null(Font.FromBytes([1, 2, 3], "broken"));

        float Width(string value)
        {
            text.Value = value;
            return text.PreferredWidth;
        }
    }

    /// <summary>Rich texts draw their lines with the inside of a solid glyph.</summary>
    [Fact]
    public void An_underline_does_not_vanish_in_a_small_window()
    {
        (Runtime.ScreenWidth, Runtime.ScreenHeight) = (800, 450);
        Runtime.RaiseResized();
        Underlines lines = Add<Underlines>(Root, 0, 0, 100, 100);

        Runtime.Frame();

        UiDrawList list = Assert.Single(Runtime.Drawing.UiLists);
        // Six indices for each line prove that none was dropped.
        Assert.Equal(lines.Count * 6, list.IndexCount);
        for (int i = 0; i < list.VertexCount; i += 4)
        {
            float low = Camera.WorldToScreen(list.Vertices[i].Position).Y, high = Camera.WorldToScreen(list.Vertices[i + 1].Position).Y;
            // At 800 / 1334 a line of one unit would be only 0.6 pixels high, yet it must cover a
            // whole pixel.
            Assert.Equal(1, high - low, 0.01f);
        }
    }

    /// <summary>
    /// Draws ten thin lines as quads textured from the font atlas, in the way rich text does.
    /// </summary>
    private sealed class Underlines : Graphic
    {
        public int Count => 10;

        public override Texture? MainTexture => Font.Default.Texture;

        protected internal override void BuildMesh(UiMeshBuilder mesh)
        {
            Glyph solid = Font.Default.GetGlyph('▇', 20);
            // A quarter is cut off at each side, so the quad samples the middle half of the glyph
            // and stays clear of its soft edge.
            Vector2 quarter = (solid.UvMax - solid.UvMin) / 4, start = solid.UvMin + quarter;
            for (int i = 0; i < Count; i++)
                mesh.AddQuad(new Rect(0, i * 3, 50, 1), new Rect(start.X, start.Y, quarter.X * 2, quarter.Y * 2), Color);
        }
    }

    /// <summary>
    /// Builds the mesh directly, without a frame or a canvas pass, and returns its vertices in the
    /// order of the characters.
    /// </summary>
    private static UiVertex[] Quads(Text text)
    {
        var mesh = new UiMeshBuilder();
        text.BuildMesh(mesh);
        return [.. Enumerable.Range(0, mesh.VertexCount).Select(mesh.GetVertex)];
    }
}
