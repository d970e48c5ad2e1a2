using System.Collections;
using Engine;

namespace Corelay.Ui;

/// <summary>
/// The one dialog of the host itself: a title, a text and two buttons. It is built into the program, so that it can speak
/// before anything has been downloaded. A box is used once.
/// </summary>
public class MsgBox
{
    // The notice of the start stands on "TopCanvas", and makes way by itself.
    private const int AboveAllScreens = 30_000;

    private SceneObject? _box;
    private bool _clicked;

    public void Setup(string title, string context, string okText, string cancelText, Action? okAction, Action? cancelAction)
    {
        SceneObject? template = Runtime.Current.Assets.BuiltIn<SceneObject>("MsgBox");
        SceneObject? canvas = SceneObject.Find("Canvas");
        if (template == null || canvas == null)
        {
            Log.Error($"Nobody can be asked \"{title}: {context}\": there is no {(canvas == null ? "canvas" : "message box")}.");
            return;
        }

        _box = SceneObject.Copy(template, canvas.Transform);
        _box.Name = "MsgBox";
        _box.Transform.MatchRect();
        _box.Layer = canvas.Layer;
        Canvas own = _box.AddComponent<Canvas>();
        (own.OwnSortOrder, own.SortOrder, own.TakesHits) = (true, AboveAllScreens, true);
        Write("Panel/Title", title);
        Write("Panel/Context", context);
        Write("Panel/OK/Text", okText);
        Write("Panel/Cancel/Text", cancelText);
        OnClick("Panel/OK", okAction);
        OnClick("Panel/Cancel", cancelAction);
    }

    /// <summary>A routine that waits until somebody has clicked.</summary>
    public IEnumerator Update()
    {
        while (!_clicked)
            yield return null;
    }

    public void Discard()
    {
        EngineObject.Destroy(_box);
        _box = null;
    }

    private void Write(string path, string text)
    {
        if (Util.Get<Text>(_box, path) is { } widget)
            widget.Value = text;
    }

    private void OnClick(string path, Action? action)
    {
        if (_box!.FindChild(path) is not { } button)
            return;
        EventTriggerListener.Get(button, UiEventKind.PointerClick)!.AddEventListener(_ =>
        {
            Action? once = action;
            action = null;
            _clicked = true;
            once?.Invoke();
        });
    }
}
