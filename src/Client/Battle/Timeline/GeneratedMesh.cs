using Engine;

namespace Corelay.Battle;

/// <summary>Shows a mesh and a material that were made for this one object, and frees both with it.</summary>
internal sealed class GeneratedMesh : Component
{
    private Mesh? _mesh;
    private Material? _material;

    public static MeshRenderer Show(string name, int layer, Mesh mesh, Material material)
    {
        var shown = new SceneObject(name) { Layer = layer };
        GeneratedMesh owner = shown.AddComponent<GeneratedMesh>();
        (owner._mesh, owner._material) = (mesh, material);
        MeshRenderer renderer = shown.AddComponent<MeshRenderer>();
        renderer.Mesh = mesh;
        renderer.SharedMaterials = [.. Enumerable.Repeat(material, mesh.SubMeshes.Length)];
        return renderer;
    }

    protected override void OnDestroyed()
    {
        Destroy(_mesh);
        Destroy(_material);
    }
}
