using System.Numerics;

namespace Engine;

public record struct Bounds(Vector3 Center, Vector3 Size);

public record struct BoneWeight(int Bone0, int Bone1, int Bone2, int Bone3, Vector4 Weights);

public sealed class Mesh : EngineObject
{
    public Vector3[] Positions { get; set; } = [];

    public Vector3[] Normals { get; set; } = [];

    public Vector2[] TextureCoordinates { get; set; } = [];

    public Color32[] Colors { get; set; } = [];

    public BoneWeight[] BoneWeights { get; set; } = [];

    public Matrix4x4[] BindPoses { get; set; } = [];

    /// <summary>Corner numbers of the triangles, one list for each sub-mesh.</summary>
    public int[][] SubMeshes { get; set; } = [];

    public Bounds Bounds { get; set; }

    public void RecalculateBounds() => throw new NotImplementedException();

    public void RecalculateNormals() => throw new NotImplementedException();

    /// <summary>Call it after changing an array in place.</summary>
    public void MarkChanged() => throw new NotImplementedException();
}

/// <summary>What a camera draws. Base of mesh, skinned, sprite, line, trail and particle renderers.</summary>
public abstract class Renderer : Component
{
    /// <summary>The materials as they are; others may use the same ones.</summary>
    public Material[] SharedMaterials { get; set; } = [];

    public Material? SharedMaterial
    {
        get => SharedMaterials.Length > 0 ? SharedMaterials[0] : null;
        set => SharedMaterials = value is null ? [] : [value];
    }

    /// <summary>Own copies, made at the first call.</summary>
    public Material[] Materials => throw new NotImplementedException();

    public Material? Material => Materials.FirstOrDefault();

    public int SortingOrder { get; set; }

    public virtual Bounds Bounds => default;

    public void SetVector(string name, Vector4 value) => throw new NotImplementedException();

    public void SetFloat(string name, float value) => throw new NotImplementedException();
}

public sealed class MeshRenderer : Renderer
{
    public Mesh? Mesh { get; set; }
}

public sealed class SkinnedRenderer : Renderer
{
    public Mesh? Mesh { get; set; }

    public Transform?[] Bones { get; set; } = [];

    public Transform? RootBone { get; set; }

    /// <summary>The present pose in the renderer's own, unscaled space.</summary>
    public void Bake(Mesh target) => throw new NotImplementedException();
}

public sealed class SpriteRenderer : Renderer
{
    public Sprite? Sprite { get; set; }

    public Color Color { get; set; } = Color.White;
}

public enum LightKind
{
    Directional,
}

public sealed class Light : Component
{
    public LightKind Kind { get; set; }

    public Color Color { get; set; } = Color.White;

    public float Strength { get; set; } = 1;

    public uint LayerMask { get; set; } = uint.MaxValue;
}
