using Engine;

namespace Corelay.Actors;

/// <summary>A fresh copy of one of the preloaded templates that hang over actors' heads, while its parts are being looked up.</summary>
internal readonly record struct OverheadTemplate(SceneObject Root)
{
    private const string Archive = "UI/Builds/Common";

    /// <summary>Null while there is no canvas, and with a log line when the template is missing or lacks a part.</summary>
    public static T? Build<T>(string name, SceneObject? layer, Func<OverheadTemplate, T> findParts) where T : class
    {
        if (layer == null)
            return null;
        SceneObject? root = Managers.Game.GetPrefabObject(Archive, name);
        try
        {
            if (root == null)
                throw new InvalidDataException("was not preloaded");
            Attach(root.Transform, layer.Transform);
            return findParts(new OverheadTemplate(root));
        }
        catch (InvalidDataException e)
        {
            Runtime.Current.Log.WriteOnce(LogKind.Warning, $"The template {name} of {Archive} {e.Message}");
            EngineObject.Destroy(root);
            return null;
        }
    }

    /// <summary>Anchors a rectangle in the middle of a layer, as <see cref="WorldAnchor"/> needs it, and leaves it off-screen.</summary>
    public static void Attach(Transform rect, Transform? layer)
    {
        rect.SetParent(layer, keepWorldPlacement: false);
        rect.Center();
        rect.SetInvalidPos();
    }

    public T Find<T>(string path) where T : Component =>
        Util.Get<T>(Root, path) ?? throw new InvalidDataException($"has no {typeof(T).Name} at \"{path}\"");
}
