/*
 * Combine gathers the body's skin, the animated parts and the rigid ones, and CombineMeshs merges
 * copies of their meshes. Animated parts go through CombineAnim first, because the merge reads the
 * bones that each renderer holds at that moment. While the meshes are taken, AddMat sorts their
 * materials into at most two texture sets. Meshes and bones have to be gathered in the same order,
 * or vertices would follow the wrong bones.
 */
using System.Numerics;
using Engine;

namespace Corelay.Actors;

/// <summary>Merges a body and its parts into a single skinned mesh with a single material: one draw call for the whole figure.</summary>
/// <remarks>The red of each vertex colour tells the combine shader which of two texture sets to sample.</remarks>
public static class AnimCombiner
{
    private const string CombinedName = "combined";
    /// <summary>
    /// Goes with the two-material case in CombineMeshs and the textures with the suffix 2; a higher
    /// number needs both extended.
    /// </summary>
    private const int MaxTextureSets = 2;

    private static readonly string[] s_mainTextures = ["_MainTex", "sam_diffuse"];

    /// <summary>By character shader: its variant for two texture sets, and the textures of a set.</summary>
    private static readonly Dictionary<string, (string Shader, string[] Textures)> s_combineShaders = new()
    {
        ["KPX/Charactors/Char-BRDF"] = ("KPX/Charactors/Char-BRDF-Combine", ["sam_diffuse", "sam_normal", "sam_control"]),
        ["Kaldrun/Character"] = ("Kaldrun/CharacterCombine", ["_MainTex", "_Bump", "_RefMap"]),
        ["Kaldrun/CharacterPBR"] = ("Kaldrun/CharacterPBRCombine", ["_MainTex", "_Normal", "_SpecRefSmoothnessEmissive"]),
    };

    /// <summary>Does nothing at low quality. The source renderers stay, switched off.</summary>
    public static void Combine(SceneObject body, IEnumerable<SceneObject> parts)
    {
        if (Util.Get<SkinnedRenderer>(body, "body")?.SharedMaterial is { } material && ShaderManager.IsLowerShader(material.Shader.Name))
            return;

        SceneObject[] pieces = [.. parts.Select(part => part.FindChild("mesh") ?? part)];
        if (body.GetComponentInChildren<SkinnedRenderer>() is { } skin && body.GetComponent<Animation>() is { } animation)
        {
            // Root and animated parts stand unrotated at the origin during the merge, so that a
            // part's skin changes parent from the same placement as the body's.
            Transform root = animation.Transform;
            (Vector3 position, Quaternion rotation) = (root.Position, root.Rotation);
            (root.Position, root.Rotation) = (Vector3.Zero, Quaternion.Identity);

            List<MeshRenderer> rigid = [.. pieces.Select(piece => piece.GetComponent<MeshRenderer>()).OfType<MeshRenderer>()];
            List<SkinnedRenderer> skins = [skin];
            foreach (Animation part in pieces.Select(piece => piece.GetComponent<Animation>()).OfType<Animation>())
            {
                (part.Transform.Position, part.Transform.Rotation) = (Vector3.Zero, Quaternion.Identity);
                if (CombineAnim(animation, part) is { } partSkin)
                    skins.Add(partSkin);
            }

            CombineMeshs(skins, rigid, animation);
            (root.Position, root.Rotation) = (position, rotation);
        }

        // The animation starts over on the merged skeleton.
        body.SetActive(false);
        body.SetActive(true);
    }

    /// <summary>Binds an animated part to the body's bones of the same paths, and drops the part's own skeleton.</summary>
    public static SkinnedRenderer? CombineAnim(Animation body, Animation part)
    {
        SkinnedRenderer? skin = part.SceneObject.GetComponentInChildren<SkinnedRenderer>();
        if (skin == null || body.SceneObject.GetComponentInChildren<SkinnedRenderer>() == null)
            return null;

        // Each bone keeps its index, since the mesh's weights refer to bones by index. The
        // renderer sees the changes only when the array is assigned below.
        Transform?[] bones = [.. skin.Bones];
        for (int i = 0; i < bones.Length; i++)
        {
            if (bones[i] is not { } bone || FindBonePath(part.Transform, bone) is not { Length: > 0 } path)
                continue;
            if (body.Transform.Find(path) is not { } bodyBone)
            {
                Log.Error("can not find bone in body");
                continue;
            }

            bones[i] = bodyBone;
            if (skin.RootBone == bone)
                skin.RootBone = bodyBone;
        }

        skin.Bones = bones;
        skin.Transform.SetParent(body.Transform);
        // The skin hangs on the body by now and outlives the part. If it sits on the part's own
        // object, destroying that would take the skin along.
        if (skin.SceneObject != part.SceneObject)
            EngineObject.Destroy(part.SceneObject);
        return skin;
    }

    /// <summary>Makes the object "combined" under the root. Its mesh and its material end with it.</summary>
    public static void CombineMeshs(IReadOnlyList<SkinnedRenderer> skinned, IReadOnlyList<MeshRenderer> statics, Animation root)
    {
        List<Mesh> meshes = [];
        List<Transform?> bones = [];
        List<Material> materials = [];
        List<int> textureSets = [];
        Transform? rootBone = null;

        foreach (SkinnedRenderer skin in skinned.Where(skin => skin.Mesh != null))
        {
            Mesh mesh = Take(skin, skin.Mesh!);
            // Adds one bone per bind pose: a skin with 30 bind poses and 28 bones gets two nulls,
            // so that the bones of the next mesh don't shift.
            bones.AddRange(mesh.BindPoses.Select((_, i) => skin.Bones.ElementAtOrDefault(i)));
            // Climbs to the highest root bone along one line of ancestors; one from an unrelated
            // branch doesn't replace the first.
            if (rootBone == null || (skin.RootBone != null && rootBone.IsChildOf(skin.RootBone)))
                rootBone = skin.RootBone;
        }

        foreach (MeshRenderer rigid in statics.Where(rigid => rigid.Mesh != null))
        {
            Mesh mesh = Take(rigid, rigid.Mesh!);
            // A rigid mesh hangs on one bone with full weight. The identity bind pose takes its
            // vertices as lying in the parent's space, so an offset of the piece itself doesn't
            // count.
            mesh.BindPoses = [Matrix4x4.Identity];
            mesh.BoneWeights = [.. Enumerable.Repeat(new BoneWeight(0, 0, 0, 0, Vector4.UnitX), mesh.Positions.Length)];
            bones.Add(rigid.Transform.Parent);
        }

        var combined = new SceneObject(CombinedName);
        combined.Transform.SetParent(root.Transform, keepWorldPlacement: false);
        SkinnedRenderer renderer = combined.AddComponent<SkinnedRenderer>();
        (renderer.Mesh, renderer.Bones, renderer.RootBone) = (Mesh.Merge(meshes), [.. bones], rootBone);
        renderer.Mesh.Name = CombinedName;
        meshes.ForEach(mesh => EngineObject.Destroy(mesh));

        OwnedAssets owned = combined.AddComponent<OwnedAssets>();
        owned.Add(renderer.Mesh);
        // A lone material is the source's shared one, so it isn't handed to the owner; the blend
        // of two is new, and is.
        if (materials is [Material only])
            renderer.SharedMaterial = only;
        else if (materials is [Material first, Material second])
            owned.Add(renderer.SharedMaterial = WithSecondTextureSet(first, second));
        else
            Log.Error("mats count > 2");

        // Works on a copy: every character of the kind shares the source.
        Mesh Take(Renderer source, Mesh shared)
        {
            Mesh copy = shared.Copy();
            copy.Colors = NewColors(copy.Positions.Length, source.SharedMaterial is { } used ? AddMat(materials, textureSets, used) : 0);
            meshes.Add(copy);
            source.SceneObject.SetActive(false);
            return copy;
        }
    }

    /// <summary>The texture set of a material. A third one has to make do with the second's.</summary>
    public static int AddMat(List<Material> mats, List<int> indexes, Material material)
    {
        // The same main texture under the same property name makes the same set. Other textures
        // aren't compared, so materials that differ only there share the earlier one's.
        int index = mats.FindIndex(known => s_mainTextures.Any(name =>
            known.HasProperty(name) && material.HasProperty(name) && known.GetTexture(name) == material.GetTexture(name)));
        if (index < 0)
        {
            if (mats.Count < MaxTextureSets)
                mats.Add(material);
            // Fits both cases: the place of the material just added, or 1 when the list was full.
            index = mats.Count - 1;
        }

        indexes.Add(index);
        return index;
    }

    /// <summary>
    /// The red is the plain set number, so the second set has 1 out of 255, not full red.
    /// </summary>
    public static Color32[] NewColors(int count, int textureSet) => [.. Enumerable.Repeat(new Color32((byte)textureSet, 0, 0, 0), count)];

    public static string FindBonePath(Transform root, Transform bone)
    {
        string path = bone.Name;
        // Spine below Hips below root gives Hips/Spine, without root's name. If root isn't among
        // the ancestors, the path starts at the top of the hierarchy.
        for (Transform? parent = bone.Parent; parent != null && parent != root; parent = parent.Parent)
            path = $"{parent.Name}/{path}";
        return path;
    }

    private static Material WithSecondTextureSet(Material first, Material second)
    {
        // A copy, because others use the first material too; it brings the first set's textures
        // along under their plain names.
        var combined = new Material(first);
        if (!s_combineShaders.TryGetValue(first.Shader.Name, out (string Shader, string[] Textures) variant))
        {
            Log.Error("anim combine not support this shader ");
            return combined;
        }

        combined.Shader = Managers.Shader.FindShader(variant.Shader) ?? combined.Shader;
        // The second material's sam_normal becomes sam_normal2, for example. The names come from
        // the first one's shader, so both materials need the same properties.
        foreach (string texture in variant.Textures)
            combined.SetTexture($"{texture}2", second.GetTexture(texture));
        return combined;
    }
}
