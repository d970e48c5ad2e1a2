using Engine;

namespace Corelay.LocalPlay;

/// <summary>Finds the parts that a template must have, and says which one is missing.</summary>
internal static class TemplateParts
{
    public static SceneObject Part(this SceneObject node, string path) =>
        node.FindChild(path) ?? throw new InvalidDataException($"{node.Path} has no child {path}.");

    public static T Part<T>(this SceneObject node, string? path = null) where T : Component
    {
        SceneObject part = path == null ? node : node.Part(path);
        return part.GetComponent<T>() ?? throw new InvalidDataException($"{part.Path} has no {typeof(T).Name}.");
    }

    /// <summary>A slider that only shows a share.</summary>
    public static Slider Bar(this SceneObject node, string path)
    {
        Slider bar = node.Part<Slider>(path);
        (bar.Min, bar.Interactable) = (0, false);
        return bar;
    }

    public static void On(this SceneObject node, UiEventKind kind, Action<PointerEventData> listener) =>
        EventTriggerListener.Get(node, kind)!.AddEventListener(data => listener((PointerEventData)data));

    public static void OnClick(this SceneObject node, Action listener) => node.On(UiEventKind.PointerClick, _ => listener());
}
