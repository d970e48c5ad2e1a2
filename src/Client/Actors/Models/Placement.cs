using System.Numerics;
using Engine;

namespace Corelay.Actors;

internal static class Placement
{
    /// <summary>Hangs an object on a node, at its origin and facing as it does. The object keeps its own size.</summary>
    public static void AttachTo(this SceneObject part, Transform parent)
    {
        part.Transform.SetParent(parent, keepWorldPlacement: false);
        part.Transform.LocalPosition = Vector3.Zero;
        part.Transform.LocalRotation = Quaternion.Identity;
    }

    /// <summary>Shows an object on a node, at its origin and with its facing and size.</summary>
    public static void HangOn(this SceneObject part, Transform parent)
    {
        part.AttachTo(parent);
        part.Transform.LocalScale = Vector3.One;
        part.SetActive(true);
    }
}

internal static class KeptObject
{
    /// <summary>A new root that outlives changes of scene.</summary>
    public static SceneObject Named(string name)
    {
        var root = new SceneObject(name);
        root.KeepAcrossLevels();
        return root;
    }
}
