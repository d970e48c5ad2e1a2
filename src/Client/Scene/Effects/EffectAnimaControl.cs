using Engine;

namespace Corelay.Scene;

/// <summary>Marks a part of a model that shows only during certain clips, or only during all others.</summary>
public sealed class EffectAnimaControl : Component
{
    public List<string> animaNames = [];

    /// <summary>Whether the part shows during the listed clips.</summary>
    public bool visibleFlag;

    /// <summary>Shows and hides the marked parts of a tree for the clip that it plays now.</summary>
    public static void Apply(SceneObject root, string clipName)
    {
        foreach (EffectAnimaControl part in root.GetComponentsInChildren<EffectAnimaControl>(inactiveToo: true))
            part.SceneObject.SetActive(part.animaNames.Contains(clipName) == part.visibleFlag);
    }
}
