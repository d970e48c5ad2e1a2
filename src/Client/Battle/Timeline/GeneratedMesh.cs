using Engine;

namespace Corelay.Battle;

internal static class GeneratedMesh
{
    /// <summary>Makes an object that shows the mesh, and that frees mesh and material when it ends.</summary>
    public static MeshRenderer Show(string name, int layer, Mesh mesh, Material material)
    {
        var shown = new SceneObject(name) { Layer = layer };
        OwnedAssets owned = shown.AddComponent<OwnedAssets>();
        owned.Add(mesh);
        owned.Add(material);
        MeshRenderer renderer = shown.AddComponent<MeshRenderer>();
        renderer.Mesh = mesh;
        renderer.SharedMaterials = [.. Enumerable.Repeat(material, mesh.SubMeshes.Length)];
        return renderer;
    }
}
