/*
 * Drives scroll views, sliders, text fields, buttons and copied panels through their public
 * properties and the input queue, then reads back what they hold or show. VerticalList and Field
 * build the two controls used most, under the canvas root from UiTest. Type and Press queue input
 * and run one frame, because queued input has no effect until a frame handles it. Properties such
 * as a scroll position or slider value, in contrast, are checked within the same call, without a
 * frame in between.
 */
using System.Numerics;

namespace Engine.Tests.Ui;

public class ControlTests : UiTest
{
    /// <summary>Lists read their position straight back after they changed the content.</summary>
    [Fact]
    public void A_scroll_position_is_right_within_the_call()
    {
        // The view is 200 high, so a content of 1000 can move by 800. Position 1 is the top and 0
        // the bottom.
        ScrollView view = VerticalList(1000);
        Assert.Equal(1, view.VerticalPosition);

        view.Content!.AnchoredPosition = new Vector2(0, 200);
        // 200 of 800 are scrolled away, which leaves 1 - 0.25 = 0.75.
        Assert.Equal(0.75f, view.VerticalPosition, 0.0001f);
        view.Content.SizeDelta = new Vector2(200, 600);
        // The range shrinks to 600 - 200 = 400 while the content stays at 200, so the position
        // becomes 0.5 without a frame.
        Assert.Equal(0.5f, view.VerticalPosition, 0.0001f);
        view.VerticalPosition = 0;
        Assert.Equal(400, view.Content.AnchoredPosition.Y, 0.001f);
        view.VerticalPosition = 1;
        Assert.Equal(0, view.Content.AnchoredPosition.Y, 0.001f);

        // A content shorter than the view has no range to divide by. Setting the position must
        // still put it back to its top edge.
        view.Content.SizeDelta = new Vector2(200, 50);
        view.Content.AnchoredPosition = new Vector2(0, 30);
        view.VerticalPosition = 1;
        Assert.Equal(0, view.Content.AnchoredPosition.Y, 0.001f);
    }

    [Fact]
    public void A_content_that_left_its_edge_comes_back_without_passing_it()
    {
        ScrollView view = VerticalList(1000);
        Runtime.Frame();
        // A negative offset pulls the content 60 below its top edge.
        view.Content!.AnchoredPosition = new Vector2(0, -60);
        float before = -60;
        for (int i = 0; i < 20; i++)
        {
            Runtime.Frame();
            float now = view.Content.AnchoredPosition.Y;
            // Each frame must end between the last offset and the edge, so the content neither
            // turns back nor swings past 0.
            Assert.InRange(now, before, 0.001f);
            before = now;
        }

        Assert.Equal(0, before, 0.001f);

        // A shorter content is corrected at once.
        view.VerticalPosition = 0;
        Runtime.Frame();
        // The content stood at its bottom, 800. With a height of 500 only 300 are left, and one
        // frame must take it there with no glide.
        view.Content.SizeDelta = new Vector2(200, 500);
        Runtime.Frame();
        Assert.Equal(300, view.Content.AnchoredPosition.Y, 0.001f);
    }

    /// <summary>Texts and images must reach the next pixel together, however slowly the list moves.</summary>
    [Fact]
    public void A_list_glides_on_by_whole_pixels()
    {
        (Runtime.ScreenWidth, Runtime.ScreenHeight) = (1000, 700);
        ScrollView view = VerticalList(1000);
        Runtime.Frame();
        // Nine units a second is at most 0.9 units a frame, so the movement consists mostly of
        // fractions.
        view.Velocity = new Vector2(0, 9);
        for (int i = 0; i < 30; i++)
        {
            Runtime.Frame();
            float pixels = view.Content!.AnchoredPosition.Y * Canvas.ScaleFactor;
            Assert.Equal(MathF.Round(pixels), pixels, 0.01f);
        }

        // Rounding may not swallow the movement: a list that dropped its fractions in each frame
        // would stay near 0 and miss the range from 1.5 to 4.5.
        Assert.Equal(3, view.Content!.AnchoredPosition.Y, 1.5f);
    }

    /// <summary>
    /// Values beyond an end are moved to that end, and NaN becomes the minimum. The fill is the
    /// share of the range, for example 25 of 0 to 100 gives 0.25.
    /// </summary>
    [Theory]
    [InlineData(0, 100, 25f, 25f, 0.25f)]
    [InlineData(0, 100, 250f, 100f, 1f)]
    [InlineData(10, 20, 5f, 10f, 0f)]
    [InlineData(0, 100, float.NaN, 0f, 0f)]
    public void A_slider_keeps_its_value_between_the_ends(float min, float max, float given, float value, float fill)
    {
        Slider slider = Add<Slider>(Root, 0, 0, 200, 10);
        slider.Fill = Add<Image>(slider.Transform, 0, 0, 0, 0).Transform;
        (slider.Min, slider.Max, slider.Value) = (min, max, given);
        // The slider shows its value by moving the right anchor of the fill, so that anchor is the
        // fraction itself.
        Assert.Equal((value, fill), (slider.Value, slider.Fill.AnchorMax.X));
    }

    [Fact]
    public void A_text_field_takes_typed_text_and_compositions()
    {
        InputField field = Field();
        var ended = new List<string>();
        field.EditEnded.AddListener(ended.Add);
        // Returning a zero character drops what was typed. Here x is refused and the rest becomes
        // upper case.
        field.Validate = (_, _, c) => c == 'x' ? '\0' : char.ToUpperInvariant(c);
        field.CharacterLimit = 6;
        field.Activate();
        Assert.Same(field.SceneObject, Runtime.Events.Selected);

        Type("axb");
        Runtime.Input.Queue.Compose("ni");
        Runtime.Frame();
        // An unfinished composition is shown in the text component but is not part of Text yet,
        // and it isn't passed through Validate, so it stays lower case.
        Assert.Equal(("AB", "ABni"), (field.Text, field.TextComponent!.Value));
        Runtime.Input.Queue.Compose("");
        Type("你好");
        Assert.Equal("AB你好", field.Text);

        // The caret moves between the two Chinese characters, so Backspace removes the first of
        // them.
        Press(Key.Left);
        Press(Key.Backspace);
        Assert.Equal("AB好", field.Text);
        // Three characters are there and the limit is six, so only 1, 2 and 3 fit. They go in at
        // the caret, not at the end.
        Type("12345");
        Assert.Equal("AB123好", field.Text);
        // Enter reports the text once and takes the focus away, after which typing has no effect.
        Press(Key.Enter);

        Assert.Equal(["AB123好"], ended);
        Assert.False(field.IsFocused);
        Type("late");
        Assert.Equal("AB123好", field.Text);
    }

    [Fact]
    public void A_click_puts_the_caret_into_the_text_and_delete_takes_the_whole_character_behind_it()
    {
        InputField field = Field();
        // The emoji takes two chars, so the caret positions are 0, 2, 3 and 4; position 1 would
        // split it.
        field.Text = "😀ab";
        Runtime.Frame();
        // The field is 100 wide around x = 0, so its text begins at -50 and 49 lies behind the
        // last letter.
        field.OnPointerClick(new PointerEventData { Position = Screen(49, 0) });
        Assert.Equal(4, field.CaretPosition);
        float width = Font.Default.GetGlyph(Font.CharacterAt(field.Text, 0), 20, TextStyle.Normal).Advance;
        // Three quarters into the emoji is nearer to its right side, so the caret goes behind both
        // of its chars.
        field.OnPointerClick(new PointerEventData { Position = Screen((width * 0.75f) - 50, 0) });
        Assert.Equal(2, field.CaretPosition);
        field.OnPointerClick(new PointerEventData { Position = Screen(-49, 0) });
        Press(Key.Delete);
        Assert.Equal("ab", field.Text);
    }

    /// <summary>
    /// The limit counts chars, and an emoji needs two. After "ab" only one is left, so the emoji is
    /// dropped whole; after "a" it fits exactly and the b is dropped.
    /// </summary>
    [Theory]
    [InlineData("ab😀", "ab")]
    [InlineData("a😀b", "a😀")]
    public void The_length_limit_cuts_no_character_in_half(string text, string kept)
    {
        InputField set = Field(), typed = Field();
        set.CharacterLimit = typed.CharacterLimit = 3;

        // The limit has to hold on both ways in, by assignment and by typing.
        set.Text = text;
        typed.Activate();
        Type(text);

        Assert.Equal((kept, kept), (set.Text, typed.Text));
    }

    [Fact]
    public void A_long_line_shows_the_part_around_the_caret()
    {
        InputField field = Field();
        field.Activate();
        Type("一二三四五六七八九十");
        // At font size 20 five of these characters fill the width of 100. The caret is at the end,
        // so the last five are shown.
        Assert.Equal("六七八九十", field.TextComponent!.Value);
        field.CaretPosition = 0;
        Assert.Equal("一二三四五", field.TextComponent.Value);
        field.CaretPosition = 10;
        field.Deactivate();
        // Without focus the caret no longer counts and the text is shown from its beginning.
        Assert.Equal("一二三四五", field.TextComponent.Value);

        field.Activate();
        field.Text = "😀😀😀😀😀😀😀😀😀😀";
        field.CaretPosition = 20;
        // The visible part has to begin with a whole emoji, not with the second half of one.
        Assert.StartsWith("😀", field.TextComponent.Value, StringComparison.Ordinal);
    }

    /// <summary>
    /// Ctrl+A selects everything before the key in question. Releasing Control keeps the selection,
    /// Backspace deletes it, and Left or Right drops it and leaves the caret at that end of the
    /// text.
    /// </summary>
    [Theory]
    [InlineData(Key.Control, "x")]
    [InlineData(Key.Backspace, "x")]
    [InlineData(Key.Left, "xold")]
    [InlineData(Key.Right, "oldx")]
    public void What_is_typed_replaces_the_selected_text_unless_the_caret_has_moved(Key between, string expected)
    {
        InputField field = Field();
        (field.Text, field.CharacterLimit) = ("old", expected.Length < 3 ? 3 : 4);
        field.Activate();
        InputQueue queue = Runtime.Input.Queue;
        queue.KeyChange(Key.Control, down: true);
        queue.KeyChange(Key.A, down: true);
        queue.KeyChange(Key.Control, down: false);
        queue.KeyChange(between, down: true);
        queue.Text("x");

        // Several frames give the queue time to hand out its events, should it spread them.
        Frames(4);

        Assert.Equal(expected, field.Text);
    }

    [Fact]
    public void Keys_typed_within_one_frame_keep_their_order()
    {
        InputField field = Field();
        field.Activate();
        InputQueue queue = Runtime.Input.Queue;
        // Each \b takes back the letter just before it, x and then y, which leaves abcd. The \n
        // ends the edit, so "late" must be ignored. Handling all text before all keys would give
        // another result.
        foreach (char typed in "abx\bcy\bd\nlate")
        {
            if (!char.IsControl(typed))
            {
                queue.Text(typed.ToString());
                continue;
            }

            queue.KeyChange(typed == '\b' ? Key.Backspace : Key.Enter, down: true);
            queue.KeyChange(typed == '\b' ? Key.Backspace : Key.Enter, down: false);
        }

        Frames(4);

        Assert.Equal("abcd", field.Text);
    }

    /// <summary>Every panel is a copy of a template: sizes, values and links must come along.</summary>
    [Fact]
    public void A_copied_panel_looks_and_works_like_its_template()
    {
        Transform panel = Add<Image>(Root, 30, 40, 300, 200, "panel").Transform;
        Slider slider = Add<Slider>(panel, 0, 0, 100, 10, "slider");
        slider.Fill = Add<Image>(slider.Transform, 0, 0, 0, 0, "fill").Transform;
        (slider.Min, slider.Max, slider.Value) = (10, 50, 30);
        Text text = Add<Text>(panel, 0, 0, 100, 30, "text");
        (text.Value, text.FontSize, text.Alignment, text.Color) = ("灯火", 30, TextAlignment.BottomRight, Color.Black);
        (text.Transform.AnchorMin, text.Transform.AnchorMax) = (Vector2.Zero, Vector2.One);

        SceneObject copy = SceneObject.Copy(panel.SceneObject, Root);

        Text copiedText = copy.GetComponentInChildren<Text>()!;
        Slider copiedSlider = copy.GetComponentInChildren<Slider>()!;
        Assert.Equal((panel.AnchoredPosition, panel.Rect), (copy.Transform.AnchoredPosition, copy.Transform.Rect));
        Assert.Equal((text.Value, 30, text.Alignment, text.Color, text.Transform.Rect),
            (copiedText.Value, copiedText.FontSize, copiedText.Alignment, copiedText.Color, copiedText.Transform.Rect));
        Assert.Equal(30, copiedSlider.Value);
        copiedSlider.Value = 50;
        // Setting the copy to its maximum fills its own bar and leaves the template at 0.5. This
        // fails if the copied slider still points to the template's fill.
        Assert.Equal((1, 0.5f), (copiedSlider.Fill!.AnchorMax.X, slider.Fill.AnchorMax.X));
    }

    [Fact]
    public void A_group_switches_its_controls_off()
    {
        Image face = Add<Image>(Root, 0, 0, 50, 50);
        Button button = face.SceneObject.AddComponent<Button>();
        CanvasGroup group = Root.SceneObject.AddComponent<CanvasGroup>();
        int clicks = 0;
        button.Clicked.AddListener(() => clicks++);

        // The handler is called directly, so it's the button itself that has to ask the group
        // whether it may react.
        button.OnPointerClick(new PointerEventData());
        group.Interactable = false;
        button.OnPointerClick(new PointerEventData());

        Assert.Equal(1, clicks);
    }

    /// <summary>
    /// Anchors and pivot are at the top centre, so AnchoredPosition.Y is 0 at the top of the list
    /// and grows by the distance scrolled.
    /// </summary>
    private ScrollView VerticalList(float height)
    {
        ScrollView view = Add<ScrollView>(Root, 0, 0, 200, 200);
        view.Horizontal = false;
        view.Content = Add<Image>(view.Transform, 0, 0, 200, height).Transform;
        (view.Content.AnchorMin, view.Content.AnchorMax, view.Content.Pivot) = (new(0.5f, 1), new(0.5f, 1), new(0.5f, 1));
        return view;
    }

    /// <summary>
    /// A one-line field whose text is as wide as itself. Wrapping is off, so a long text has to be
    /// cut to the part that fits.
    /// </summary>
    private InputField Field()
    {
        InputField field = Add<InputField>(Root, 0, 0, 100, 30);
        field.TextComponent = Add<Text>(field.Transform, 0, 0, 100, 30);
        (field.TextComponent.FontSize, field.TextComponent.Wrap) = (20, false);
        return field;
    }

    private void Type(string text)
    {
        Runtime.Input.Queue.Text(text);
        Runtime.Frame();
    }

    /// <summary>
    /// Queues down and up together, so one frame sees a complete key stroke.
    /// </summary>
    private void Press(Key key)
    {
        Runtime.Input.Queue.KeyChange(key, true);
        Runtime.Input.Queue.KeyChange(key, false);
        Runtime.Frame();
    }
}
