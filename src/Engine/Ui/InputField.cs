/*
 * InputField edits a string with a caret, and TextCaret draws the marks over it. While the field
 * has the focus, OnFrame passes typed text to Insert and editing keys to Edit; both change the
 * string through the Text property, which corrects the caret, calls Show and raises Changed. Show
 * writes the visible part into the text component and tells the caret mark where it stands within
 * that part. BeginEdit and EndEdit enclose the input, whether it starts by a click, a selection or
 * a call. Positions count UTF-16 chars, and the helpers at the end keep them out of surrogate
 * pairs.
 */
using System.Numerics;

namespace Engine;

/// <summary>A text that the player types, with the system's input method for Chinese.</summary>
public sealed class InputField : Control, IPointerClickHandler, ISelectHandler, IDeselectHandler
{
    private const char PasswordCharacter = '•';

    /// <summary>Somebody may have copied a whole book before.</summary>
    private const int MaxPasted = 10_000;

    private string _text = "";
    private Text? _textComponent;
    private Graphic? _placeholder;
    private bool _isPassword;
    /// <summary>
    /// Made when editing first begins with a living text component, then kept and only switched on
    /// and off.
    /// </summary>
    private TextCaret? _caretMark;
    /// <summary>
    /// An index into _text, from 0 to its length. WholePlace restores that range after a change
    /// from outside.
    /// </summary>
    private int _caret;

    /// <summary>The only selection that a field knows. Typing replaces it; moving the caret ends it.</summary>
    private bool _isAllSelected;

    /// <summary>The first character that a line too long for the field still shows.</summary>
    private int _firstShown;
    /// <summary>
    /// What the input method is still putting together. Show displays it at the caret, but it isn't
    /// part of _text until it arrives as typed text.
    /// </summary>
    private string _composition = "";

    public InputField() => (Changed, EditEnded) = (new UiEvent<string> { Owner = this }, new UiEvent<string> { Owner = this });

    public Text? TextComponent
    {
        get => _textComponent;
        set
        {
            _textComponent = value;
            Show();
        }
    }

    /// <summary>Shown while the field is empty.</summary>
    public Graphic? Placeholder
    {
        get => _placeholder;
        set
        {
            _placeholder = value;
            Show();
        }
    }

    public string Text
    {
        get => _text;
        set
        {
            value ??= "";
            if (CharacterLimit > 0)
                value = Start(value, CharacterLimit);
            // An equal text leaves the caret and selection alone and raises no event, so callers
            // that have changed those must call Show themselves.
            if (_text == value)
                return;
            (_text, _isAllSelected) = (value, false);
            // The caret may lie beyond a shorter text: at 5, with three characters left, it goes
            // to 3.
            _caret = WholePlace(_text, _caret);
            Show();
            Changed.Invoke(_text);
        }
    }

    /// <summary>0: no limit.</summary>
    public int CharacterLimit { get; set; }

    public bool IsPassword
    {
        get => _isPassword;
        set
        {
            _isPassword = value;
            Show();
        }
    }

    /// <summary>Enter begins a new line instead of ending the input.</summary>
    public bool IsMultiLine { get; set; }

    public bool IsFocused { get; private set; }

    /// <summary>Where the next character goes.</summary>
    [NotStored]
    public int CaretPosition
    {
        get => _caret;
        set
        {
            (_caret, _isAllSelected) = (WholePlace(_text, value), false);
            Show();
        }
    }

    /// <summary>Gets text, place and character; gives the character to insert, or 0 to refuse it.</summary>
    public Func<string, int, char, char>? Validate { get; set; }

    public UiEvent<string> Changed { get; }

    public UiEvent<string> EditEnded { get; }

    private EventSystem Events => Runtime.Current.Events;

    public void Activate()
    {
        if (!IsInteractable || !IsActiveAndEnabled)
            return;
        Events.Select(SceneObject);
        // Select can already have begun the edit through OnSelect. The direct call serves a field
        // that is selected but not being edited.
        if (!IsFocused)
            BeginEdit();
    }

    public void Deactivate()
    {
        if (Events.Selected == SceneObject)
            Events.Select(null);
        // Clearing the selection may have come here through OnDeselect already. EndEdit then
        // returns at once, so EditEnded is raised once per edit.
        EndEdit();
    }

    public void OnPointerClick(PointerEventData data)
    {
        // Has to come before the caret is placed, because BeginEdit puts it at the end of the
        // text.
        Activate();
        if (!IsFocused || !_textComponent.IsAlive())
            return;
        Camera? camera = SceneObject.GetComponentInParent<Canvas>()?.Root.WorldCamera;
        // The text component holds only the visible part, so its index 3 means 13 when the first
        // 10 characters are scrolled away.
        if (_textComponent.Transform.ScreenToLocal(data.Position, camera, out Vector2 local))
            CaretPosition = _firstShown + _textComponent.IndexAt(local);
    }

    public void OnSelect(BaseEventData data)
    {
        if (IsInteractable)
            BeginEdit();
    }

    public void OnDeselect(BaseEventData data) => EndEdit();

    protected internal override void OnDisabled() => Deactivate();

    protected internal override void OnFrame()
    {
        if (!IsFocused)
            return;
        Input input = Runtime.Current.Input;

        // The input method has the editing keys while it is at work, also in the frame in which it ends.
        bool composing = _composition.Length > 0 || input.Composition.Length > 0;
        // Enter can end the input in the middle of the list; the keystrokes after it are then
        // dropped.
        for (int i = 0; i < input.Keystrokes.Count && IsFocused; i++)
        {
            Keystroke stroke = input.Keystrokes[i];
            // Text is taken even during a composition, since the finished characters arrive this
            // way.
            if (stroke.Text is not null)
                Insert(stroke.Text);
            else if (!composing)
                Edit(stroke);
        }

        // Runs after the keystrokes, so finished text is in place before the composition changes.
        // The focus is asked again because EndEdit has just cleared _composition.
        if (IsFocused && input.Composition != _composition)
        {
            _composition = input.Composition;
            Show();
        }

        if (_caretMark.IsAlive())
            _caretMark.Blink();
    }

    protected override void ForgetListeners()
    {
        Changed.RemoveAllListeners();
        EditEnded.RemoveAllListeners();
        Validate = null;
    }

    private void BeginEdit()
    {
        if (IsFocused)
            return;
        IsFocused = true;
        _caret = _text.Length;
        if (_textComponent.IsAlive() && !_caretMark.IsAlive())
            _caretMark = TextCaret.Over(_textComponent);
        Show();
    }

    private void EndEdit()
    {
        if (!IsFocused)
            return;
        // The focus goes first, so that Show hides the caret, scrolls the line back to its start
        // and doesn't start text input again. Listeners of EditEnded come last and find the field
        // at rest.
        IsFocused = _isAllSelected = false;
        _composition = "";
        Runtime.Current.Window?.StopTextInput();
        Show();
        EditEnded.Invoke(_text);
    }

    /// <summary>Copying and cutting take the whole text, but never a password.</summary>
    private void Edit(Keystroke stroke)
    {
        switch (stroke.Key)
        {
            case Key.A when stroke.WithControl:
                (_caret, _isAllSelected) = (_text.Length, _text.Length > 0);
                Show();
                break;
            // Must stand before the two single-character cases, which would otherwise take the
            // key. At either end of the text no case matches, and the key does nothing.
            case Key.Backspace or Key.Delete when _isAllSelected:
                Remove(0, _text.Length);
                break;
            case Key.Backspace when _caret > 0:
                Remove(PreviousPlace(), _caret);
                break;
            case Key.Delete when _caret < _text.Length:
                Remove(_caret, NextPlace());
                break;
            case Key.Left:
                // PreviousPlace gives -1 at the start of the text; the property's setter brings
                // that back to 0.
                CaretPosition = _isAllSelected ? 0 : PreviousPlace();
                break;
            case Key.Right:
                CaretPosition = NextPlace();
                break;
            case Key.Home:
                CaretPosition = 0;
                break;
            case Key.End:
                CaretPosition = _text.Length;
                break;
            case Key.Enter when IsMultiLine:
                Insert("\n");
                break;
            case Key.Enter:
                Deactivate();
                break;
            case Key.V when stroke.WithControl:
                // Pasted text goes through the same limit, validation and control character check
                // as typed text.
                Insert(Start(Runtime.Current.Clipboard, MaxPasted));
                break;
            case Key.C or Key.X when stroke.WithControl && !_isPassword:
                Runtime.Current.Clipboard = _text;
                if (stroke.Key == Key.X)
                    Text = "";
                break;
        }
    }

    private void Insert(string typed)
    {
        (string changed, int at) = _isAllSelected ? ("", 0) : (_text, _caret);
        foreach (char c in typed)
        {
            // The first half of a pair counts as two, so a pair fits whole or not at all: at
            // length 4 with a limit of 5 it is refused, along with everything behind it.
            if (CharacterLimit > 0 && changed.Length + (char.IsHighSurrogate(c) ? 2 : 1) > CharacterLimit)
                break;
            char accepted = Validate is null ? c : Validate(changed, at, c);
            // Checks what Validate gave back, not what was typed. A refused character is skipped
            // and the rest goes on.
            if (accepted == 0 || (char.IsControl(accepted) && !(accepted == '\n' && IsMultiLine)))
                continue;
            changed = changed.Insert(at++, accepted.ToString());
        }

        // What the field refuses doesn't cost the selected text.
        if (changed.Length == 0)
            return;
        (_caret, _isAllSelected) = (at, false);
        // The caret is set beforehand, because the setter checks it against the new text.
        Text = changed;
        // Needed when the text comes out equal, as when a selected "a" is replaced by "a": the
        // setter then returns early, yet caret and selection have changed.
        Show();
    }

    private void Remove(int from, int to)
    {
        _caret = from;
        Text = _text.Remove(from, to - from);
    }

    /// <summary>
    /// Behind a pair the step is two: in a text of one letter and one pair, the caret goes from 3
    /// to 1, as 2 would split the pair.
    /// </summary>
    private int PreviousPlace() => _caret - (SplitsPair(_text, _caret - 1) ? 2 : 1);

    private int NextPlace() => WholePlace(_text, _caret + 1);

    /// <summary>Characters beyond the first 65,536 are pairs and stay together.</summary>
    private static bool SplitsPair(string text, int place) =>
        place > 0 && place < text.Length && char.IsSurrogatePair(text[place - 1], text[place]);

    /// <summary>The given place between two characters, or if it splits a pair, the one behind that.</summary>
    private static int WholePlace(string text, int place) =>
        SplitsPair(text, place) ? place + 1 : Math.Clamp(place, 0, text.Length);

    /// <summary>The beginning of a text, without a character that fits only by half.</summary>
    private static string Start(string text, int length) =>
        text.Length <= length ? text : text[..(SplitsPair(text, length) ? length - 1 : length)];

    private void Show()
    {
        // One mark per char and not per visible character, so that _caret is valid in both
        // strings.
        string shown = _isPassword ? new string(PasswordCharacter, _text.Length) : _text;
        shown = shown.Insert(_caret, _composition);
        if (_placeholder.IsAlive())
            _placeholder.Enabled = shown.Length == 0;
        if (!_textComponent.IsAlive())
            return;

        _textComponent.KnowsTags = false;
        int end = shown.Length;
        // Without focus the place is 0, which brings the beginning of the line back into view.
        if (!_textComponent.Wrap)
            FitLine(shown, IsFocused ? _caret + _composition.Length : 0, ref _firstShown, out end);
        else
            _firstShown = 0;
        _textComponent.Value = shown[_firstShown..end];
        if (!_caretMark.IsAlive())
            return;
        _caretMark.Enabled = IsFocused;
        // Indexes within the visible part: a caret at 12 with 10 scrolled away and a composition
        // of 3 gives 2 and 5. This comes before OnScreen, which reads the new place.
        _caretMark.Set(_caret - _firstShown, _caret + _composition.Length - _firstShown, _isAllSelected);
        if (IsFocused)
            Runtime.Current.Window?.StartTextInput(_caretMark.OnScreen());
    }

    /// <summary>The part of a long line that fits, with the caret in it and no room wasted at its end.</summary>
    private void FitLine(string line, int place, ref int first, out int end)
    {
        float room = _textComponent!.Transform.Rect.Width;
        // Scrolls only as far as the caret demands. With room for 5 equal characters and the caret
        // at 12, first becomes 7; moving the caret to 3 then makes it 3.
        first = Math.Max(Math.Min(first, place), StartOfFit(line, place, room));
        // Scrolls back when the end has room to spare: if the line shrinks to 8 characters while
        // first is 7, it becomes 3.
        first = WholePlace(line, Math.Min(first, StartOfFit(line, line.Length, room)));
        end = first;
        for (float left = room; end < line.Length && (left -= WidthAt(line, end)) >= 0;)
            end++;
        // Keeps the caret inside the slice, even if rounding made the forward sum stop before it.
        end = Math.Max(end, place);
    }

    /// <summary>The first character from which on everything before <paramref name="end"/> fits.</summary>
    private int StartOfFit(string line, int end, float room)
    {
        int start = end;
        // Goes backwards from the end until the next character would make the room negative; one
        // that fills it exactly still fits.
        for (float left = room; start > 0 && (left -= WidthAt(line, start - 1)) >= 0;)
            start--;
        return start;
    }

    /// <summary>
    /// Requires a living text component, which Show checks before it calls FitLine.
    /// </summary>
    private float WidthAt(string line, int index) =>
        _textComponent!.Font.GetGlyph(Font.CharacterAt(line, index), _textComponent.FontSize, _textComponent.Style).Advance;
}

/// <summary>The blinking line, the one below what the input method is putting together, and the tint of a selected text.</summary>
internal sealed class TextCaret : Graphic
{
    private const float Thickness = 2;
    private const double BlinkSeconds = 0.5;

    private double _shownSince;
    private int _compositionStart;
    private int _place;
    private bool _isAllSelected;

    /// <summary>
    /// Relies on Over, which hangs the caret directly below the text it belongs to.
    /// </summary>
    private Text Text => Transform.Parent!.GetComponent<Text>()!;

    public static TextCaret Over(Text text)
    {
        var node = new SceneObject("Caret");
        node.Transform.SetParent(text.Transform, keepWorldPlacement: false);
        TextCaret caret = node.AddComponent<TextCaret>();
        // Otherwise the caret, drawn over the text, would itself be hit by clicks.
        caret.TakesHits = false;
        // Stretched over the whole text with the same pivot, the caret shares its local
        // coordinates, so places from PlaceOf can be drawn unchanged.
        Transform t = node.Transform;
        (t.AnchorMin, t.AnchorMax, t.Pivot) = (Vector2.Zero, Vector2.One, text.Transform.Pivot);
        (t.SizeDelta, t.AnchoredPosition) = (Vector2.Zero, Vector2.Zero);
        return caret;
    }

    public void Set(int compositionStart, int place, bool isAllSelected)
    {
        (_compositionStart, _place, _isAllSelected) = (compositionStart, place, isAllSelected);
        _shownSince = Runtime.Current.Clock.RealTime;
        Color = Text.Color;
        SetMeshDirty();
    }

    /// <summary>Stays on for a while after each change.</summary>
    public void Blink()
    {
        // Even half seconds are on: 0.3 seconds after a change gives 0 and shows it, 0.7 gives 1
        // and hides it, 1.1 gives 2 and shows it again.
        bool on = (int)((Runtime.Current.Clock.RealTime - _shownSince) / BlinkSeconds) % 2 == 0;
        Color = Text.Color with { A = on ? Text.Color.A : 0 };
    }

    /// <summary>In pixels, for the input method's list of characters.</summary>
    public Rect OnScreen()
    {
        Vector2 foot = Text.PlaceOf(_place, out float height);
        if (Canvas?.Root.WorldCamera is not { } camera)
            return default;
        // Foot and top of the line are converted separately, so the height follows the scale on
        // the screen.
        Vector3 low = camera.WorldToScreen(Transform.TransformPoint(new Vector3(foot, 0)));
        Vector3 high = camera.WorldToScreen(Transform.TransformPoint(new Vector3(foot.X, foot.Y + height, 0)));
        return new Rect(low.X, low.Y, 1, high.Y - low.Y);
    }

    protected internal override void BuildMesh(UiMeshBuilder mesh)
    {
        Vector2 foot = Text.PlaceOf(_place, out float height);
        // Only this quad uses Color, which Blink changes; tint and underline take the text's
        // colour and stay steady.
        mesh.AddQuad(new Rect(foot.X, foot.Y, Thickness, height), default, Color);
        if (_isAllSelected)
            Tint(mesh, Text.PlaceOf(0, out _), foot, height);
        if (_compositionStart == _place)
            return;
        Vector2 start = Text.PlaceOf(_compositionStart, out _);
        // A composition that began on an earlier line is underlined only on the caret's line, from
        // the left edge.
        float left = start.Y == foot.Y ? start.X : Transform.Rect.X;
        mesh.AddQuad(new Rect(left, foot.Y, foot.X - left, 1), default, Text.Color);
    }

    private void Tint(UiMeshBuilder mesh, Vector2 start, Vector2 end, float lineHeight)
    {
        Rect area = start.Y == end.Y
            ? new Rect(start.X, end.Y, end.X - start.X, lineHeight)
            : new Rect(Transform.Rect.X, end.Y, Transform.Rect.Width, start.Y - end.Y + lineHeight);
        mesh.AddQuad(area, default, Text.Color with { A = 0.3f });
    }
}
