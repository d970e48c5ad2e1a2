using System.Runtime.CompilerServices;
using Engine;
using static Corelay.Scene.ShaderManager;

namespace Corelay.Scene;

/// <summary>The materials that switch between the same two shaders.</summary>
public sealed class ReplaceMaterial(string shaderOld, string shaderNew)
{
    public readonly string shaderOld = shaderOld;
    public readonly string shaderNew = shaderNew;
    public readonly List<Material> mats = [];

    internal void SwitchTo(string shader)
    {
        foreach (Material material in mats)
            Managers.Shader.SetShader(material, shader);
    }
}

/// <summary>The materials of one piece of scenery whose shader follows the quality level.</summary>
internal sealed class SceneMaterials
{
    private const int SoftCutoutQueue = 2453;

    /// <summary>Ground that shadows may fall on. The old shader is the plain one, the new one receives the shadow.</summary>
    public List<ReplaceMaterial> Receivers { get; } = [];

    /// <summary>All other scenery. The old shader is the full one, the new one is cheaper.</summary>
    public List<ReplaceMaterial> Replaceable { get; } = [];

    public static void SetRenderQueue(Material material)
    {
        if (material.Shader.Name == ShaderSoftCutout)
            material.RenderQueue = SoftCutoutQueue;
    }

    /// <summary>What one can walk on receives shadows. It gets materials of its own, because each holds the shadow map.</summary>
    public void CollectReceivers(SceneObject root)
    {
        foreach (MeshCollider collider in root.GetComponentsInChildren<MeshCollider>())
        {
            if (collider.GetComponent<MeshRenderer>() is not { } renderer)
                continue;
            Material[] shared = renderer.SharedMaterials;
            for (int i = 0; i < shared.Length; i++)
            {
                if (shared[i].IsAlive() && ReceiverShaders(AuthoredShader(shared[i])) is var (plain, receiving))
                    Add(Receivers, plain, receiving, renderer.Materials[i]);
            }
        }
    }

    public void CollectReplaceable(SceneObject root)
    {
        foreach (Material material in root.GetComponentsInChildren<Renderer>().SelectMany(r => r.SharedMaterials).Where(m => m.IsAlive()))
        {
            string full = AuthoredShader(material);
            if (CheaperShader(full) is { } cheaper)
                Add(Replaceable, full, cheaper, material);
            SetRenderQueue(material);
        }
    }

    private static (string Plain, string Receiving)? ReceiverShaders(string shader) => shader switch
    {
        ShaderTerrainFour or ShaderTerrain3 => (ShaderTerrain3, ShaderShadowTerrain),
        ShaderSpecularSimulateTerrain or ShaderBumpedSpecularTerrain => (ShaderTerrain3, shader),
        ShaderPBRTerrain => (ShaderTerrainFour, shader),
        ShaderLegacyDiffuse or ShaderDiffuse => (ShaderDiffuse, ShaderShadowDiffuse),
        ShaderPBR => (ShaderDiffuse, shader),
        ShaderSpecularSimulate or ShaderBumpedSpecular => (ShaderEmissive, shader),
        ShaderLegacyCutout or ShaderCutout => (ShaderCutout, ShaderShadowCutout),
        ShaderPBRCutout => (ShaderCutout, shader),
        ShaderBumpedSpecularCutout => (ShaderEmissiveCutout, shader),
        ShaderBumpedSpecularCutoutFlapDock => (ShaderFlapDock, shader),
        ShaderLegacyTransparent or ShaderTransparent => (ShaderTransparent, ShaderShadowTransparent),
        _ => null,
    };

    private static string? CheaperShader(string shader) => shader switch
    {
        ShaderPBR => ShaderDiffuse,
        ShaderBumpedSpecular => ShaderEmissive,
        ShaderBumpedSpecularCutout => ShaderEmissiveCutout,
        ShaderPBRCutout or ShaderBumpedSpecularTree or ShaderTree or ShaderPBRTree => ShaderCutout,
        _ => null,
    };

    /// <summary>Tiles share materials: one that a new tile brings may have been switched for another tile already.</summary>
    private static string AuthoredShader(Material material) =>
        Runtime.Current.Get<FirstShaders>().Names.GetValue(material, static m => m.Shader.Name);

    private static void Add(List<ReplaceMaterial> entries, string shaderOld, string shaderNew, Material material)
    {
        ReplaceMaterial? entry = entries.Find(e => e.shaderOld == shaderOld && e.shaderNew == shaderNew);
        if (entry == null)
            entries.Add(entry = new ReplaceMaterial(shaderOld, shaderNew));
        if (!entry.mats.Contains(material))
            entry.mats.Add(material);
    }

    private sealed class FirstShaders
    {
        public ConditionalWeakTable<Material, string> Names { get; } = [];
    }
}
