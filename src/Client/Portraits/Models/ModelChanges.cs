using Engine;
using static Corelay.Scene.ShaderManager;

namespace Corelay.Portraits;

/// <summary>What a screen has done to an object that it borrowed. The next borrower, often an actor, must find it as it was.</summary>
internal sealed class ModelChanges
{
    /// <summary>These light a figure the same, whatever the hour in the world.</summary>
    private static readonly Dictionary<string, string> s_displayShaders = new()
    {
        [ShaderCharacterCombine] = ShaderCharacterCombineShow,
        [ShaderCharacterPBRCombine] = ShaderCharacterPBRCombineShow,
        [ShaderCharacter] = ShaderCharacterShow,
        [ShaderCharacterLow] = ShaderCharacterLowShow,
        [ShaderCharacterPBR] = ShaderCharacterPBRShow,
    };

    private readonly Stack<Action> _undo = [];

    public void OnUndo(Action undo) => _undo.Push(undo);

    public void Undo()
    {
        while (_undo.TryPop(out Action? undo))
            undo();
    }

    public void MoveToLayer(SceneObject root, int layer)
    {
        (SceneObject Node, int Layer)[] before =
            [.. root.GetComponentsInChildren<Transform>(inactiveToo: true).Select(node => (node.SceneObject, node.SceneObject.Layer))];
        root.SetLayerOfTree(layer);
        OnUndo(() => Array.ForEach(before, old => old.Node.Layer = old.Layer));
    }

    public void UseDisplayShaders(SceneObject model)
    {
        Renderer[] renderers = model.FindChild("combined")?.GetComponent<SkinnedRenderer>() is { } combined
            ? [combined]
            : model.GetComponentsInChildren<Renderer>(inactiveToo: true);
        foreach (Material copy in CopyMaterials(renderers, material => s_displayShaders.ContainsKey(material.Shader.Name)))
            Managers.Shader.SetShader(copy, s_displayShaders[copy.Shader.Name]);
    }

    /// <summary>Puts copies in the place of the chosen materials, and gives them.</summary>
    public List<Material> CopyMaterials(Renderer[] renderers, Func<Material, bool> isChosen)
    {
        List<Material> copies = [];
        foreach (Renderer renderer in renderers)
        {
            Material[] shared = renderer.SharedMaterials;
            renderer.SharedMaterials = Array.ConvertAll(shared, own => own.IsAlive() && isChosen(own) ? Copy(own) : own!);
            OnUndo(() => renderer.SharedMaterials = shared);
        }
        OnUndo(() => copies.ForEach(static copy => EngineObject.Destroy(copy)));
        return copies;

        Material Copy(Material material)
        {
            copies.Add(new Material(material));
            return copies[^1];
        }
    }
}
