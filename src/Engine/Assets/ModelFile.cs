using System.Numerics;
using SharpGLTF.Schema2;
using GltfMaterial = SharpGLTF.Schema2.Material;
using GltfMesh = SharpGLTF.Schema2.Mesh;

namespace Engine;

/// <summary>
/// A glTF model, decoded on any thread: meshes, pictures and clips. glTF is right-handed, so X is mirrored: a model that looks along +Z
/// in the file does so in the scene.
/// </summary>
internal sealed class ModelFile
{
    /// <summary>Corners, triangles and keys of a whole model. A file of a few lines may claim billions of zeros.</summary>
    private const long MaxValues = 20_000_000;

    private readonly ModelRoot _file;
    private readonly string _name;
    private readonly Dictionary<GltfMesh, Mesh> _meshes = [];
    private readonly Dictionary<GltfMaterial, Texture?> _pictures = [];
    private readonly Dictionary<Node, string> _paths = [];
    private readonly AnimationClip[] _clips;
    private long _valueCount;

    private ModelFile(ModelRoot file, string name)
    {
        (_file, _name) = (file, name);
        foreach (Accessor values in file.LogicalAccessors)
            Count(values.Count);
        foreach (Node node in file.LogicalNodes)
        {
            if (node.Mesh is { } mesh && !_meshes.ContainsKey(mesh))
                _meshes.Add(mesh, ReadMesh(mesh, node.Skin));
        }

        foreach (GltfMaterial material in file.LogicalMaterials)
            _pictures.Add(material, ReadPicture(material));
        foreach (Node root in Roots)
            FindPaths(root, "", 1);
        _clips = [.. file.LogicalAnimations.Select(ReadClip)];
    }

    private IEnumerable<Node> Roots => (_file.DefaultScene ?? _file.LogicalScenes[0]).VisualChildren;

    /// <summary>What matters is checked here as it is read; the library's own checks take minutes for a long row of nodes.</summary>
    public static ModelFile Read(byte[] glb, string name) =>
        new(ModelRoot.ParseGLB(glb, new ReadSettings { Validation = SharpGLTF.Validation.ValidationMode.Skip }), name);

    /// <summary>Reads only the file's JSON chunk, which is quick.</summary>
    public static IEnumerable<string> ReadClipNames(byte[] glb)
    {
        const int LengthOfJsonAt = 12, JsonAt = 20;
        byte[] json = glb.AsSpan(JsonAt, BitConverter.ToInt32(glb, LengthOfJsonAt)).ToArray();
        return (AssetFiles.ParseJson(json)["animations"]?.AsArray() ?? []).Select((clip, i) => (string?)clip?["name"] ?? $"clip{i}");
    }

    /// <summary>A tree with renderers and, where there are clips, an animation. Main thread.</summary>
    /// <param name="material">For the parts that bring no material of their own.</param>
    public SceneObject MakeTemplate(Material? material)
    {
        Scenes scenes = Runtime.Current.Scenes;
        var root = new SceneObject(scenes.Names.Of(_name));
        var made = new Dictionary<Node, SceneObject>();
        foreach (Node node in Roots)
            MakeNode(node, root, made);
        var materials = new Dictionary<GltfMaterial, Material>();
        foreach ((Node node, SceneObject o) in made)
        {
            if (node.Mesh is { } mesh)
                AddRenderer(o, node, mesh, made, [.. mesh.Primitives.Select(p => MaterialOf(p.Material, node.Skin is not null, material, materials))]);
        }

        if (_clips.Length > 0)
        {
            Animation animation = root.AddComponent<Animation>();
            foreach (AnimationClip clip in _clips)
                animation.AddClip(clip, clip.Name);
            animation.DefaultClip = _clips[0];
        }

        return root;
    }

    private static void MakeNode(Node node, SceneObject parent, Dictionary<Node, SceneObject> made)
    {
        var o = new SceneObject(Runtime.Current.Scenes.Names.Of(NameOf(node)));
        o.Transform.JoinNew(parent.Transform);
        SharpGLTF.Transforms.AffineTransform place = node.LocalTransform.GetDecomposed();
        o.Transform.LocalPosition = Mirror(place.Translation);
        o.Transform.LocalRotation = Mirror(place.Rotation);
        o.Transform.LocalScale = place.Scale;
        made.Add(node, o);
        foreach (Node child in node.VisualChildren)
            MakeNode(child, o, made);
    }

    private void AddRenderer(SceneObject o, Node node, GltfMesh mesh, Dictionary<Node, SceneObject> made, Material[] materials)
    {
        if (node.Skin is not { } skin)
        {
            MeshRenderer plain = o.AddComponent<MeshRenderer>();
            (plain.Mesh, plain.SharedMaterials) = (_meshes[mesh], materials);
            return;
        }

        SkinnedRenderer skinned = o.AddComponent<SkinnedRenderer>();
        (skinned.Mesh, skinned.SharedMaterials) = (_meshes[mesh], materials);
        skinned.Bones = [.. skin.Joints.Select(joint => made.GetValueOrDefault(joint)?.Transform)];
        skinned.RootBone = skinned.Bones.FirstOrDefault();
    }

    private Material MaterialOf(GltfMaterial? source, bool skinned, Material? otherwise, Dictionary<GltfMaterial, Material> made)
    {
        if (source is null)
            return otherwise ?? new Material(DefaultShader(skinned, AlphaMode.OPAQUE));
        if (made.TryGetValue(source, out Material? known))
            return known;
        Vector4 tint = source.FindChannel("BaseColor")?.Color ?? Vector4.One;
        var material = new Material(Shader.Find(source.Name ?? "") ?? DefaultShader(skinned, source.Alpha))
        {
            Name = source.Name ?? _name,
            Color = new Color(tint.X, tint.Y, tint.Z, tint.W),
        };
        if (_pictures[source] is { } picture)
            material.MainTexture = picture;
        made.Add(source, material);
        return material;
    }

    private static Shader DefaultShader(bool skinned, AlphaMode alpha) => Shader.Find((skinned, alpha) switch
    {
        (true, AlphaMode.BLEND) => "Kaldrun/CharacterTransparent",
        (true, _) => "Kaldrun/Character",
        (_, AlphaMode.BLEND) => "Engine/Transparent",
        (_, AlphaMode.MASK) => "Engine/Cutout",
        _ => "Engine/Diffuse",
    })!;

    private void Count(int values)
    {
        _valueCount += values;
        if (_valueCount > MaxValues)
            throw new InvalidDataException($"it has more than {MaxValues} values");
    }

    private Mesh ReadMesh(GltfMesh source, Skin? skin)
    {
        var positions = new List<Vector3>();
        var normals = new List<Vector3>();
        var points = new List<Vector2>();
        var colors = new List<Color32>();
        var weights = new List<BoneWeight>();
        var subMeshes = new List<int[]>();
        foreach (MeshPrimitive part in source.Primitives)
        {
            int first = positions.Count, count = part.GetVertexAccessor("POSITION")?.Count ?? 0;
            Accessor? Values(string what)
            {
                Accessor? values = part.GetVertexAccessor(what);
                return values is null || values.Count == count
                    ? values
                    : throw new InvalidDataException($"mesh {source.Name} has {values.Count} values of {what} for {count} corners");
            }

            Count(count + (part.IndexAccessor?.Count ?? 0));
            positions.AddRange(Values("POSITION")?.AsVector3Array().Select(Mirror) ?? []);
            AddOrFill(normals, Values("NORMAL")?.AsVector3Array().Select(Mirror), count, first);
            AddOrFill(points, Values("TEXCOORD_0")?.AsVector2Array().Select(uv => new Vector2(uv.X, 1 - uv.Y)), count, first);
            AddOrFill(colors, Values("COLOR_0")?.AsColorArray().Select(c => (Color32)new Color(c.X, c.Y, c.Z, c.W)), count, first);
            if (skin is not null)
                weights.AddRange(ReadWeights(part, skin.JointsCount, count));

            // A mirror turns every triangle round.
            int[] corners = [.. part.GetTriangleIndices().SelectMany(t => new[] { t.A + first, t.C + first, t.B + first })];
            if (corners.Any(corner => corner < first || corner >= positions.Count))
                throw new InvalidDataException($"mesh {source.Name} has triangles without corners");
            subMeshes.Add(corners);
        }

        var mesh = new Mesh
        {
            Name = source.Name ?? "",
            Positions = [.. positions],
            TextureCoordinates = [.. points],
            Colors = [.. colors],
            BoneWeights = [.. weights],
            BindPoses = skin is null ? [] : [.. Enumerable.Range(0, skin.JointsCount).Select(i => Mirror(skin.GetJoint(i).InverseBindMatrix))],
            SubMeshes = [.. subMeshes],
        };
        if (normals.Count > 0)
            mesh.Normals = [.. normals];
        else
            mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }

    private static IEnumerable<BoneWeight> ReadWeights(MeshPrimitive part, int bones, int count)
    {
        IList<Vector4>? joints = part.GetVertexAccessor("JOINTS_0")?.AsVector4Array();
        IList<Vector4>? shares = part.GetVertexAccessor("WEIGHTS_0")?.AsVector4Array();
        for (int i = 0; i < count; i++)
        {
            Vector4 joint = joints?[i] ?? Vector4.Zero;
            (int Bone, float Share)[] pulls = [((int)joint.X, shares?[i].X ?? 1), ((int)joint.Y, shares?[i].Y ?? 0), ((int)joint.Z, shares?[i].Z ?? 0), ((int)joint.W, shares?[i].W ?? 0)];
            Array.Sort(pulls, (a, b) => b.Share.CompareTo(a.Share));
            if (pulls.Any(p => p.Share > 0 && (p.Bone < 0 || p.Bone >= bones)))
                throw new InvalidDataException("a corner hangs on a bone that isn't there");
            float sum = pulls.Sum(p => p.Share);
            float scale = sum > 0 ? 1 / sum : 1;
            int Bone(int n) => pulls[n].Share > 0 ? pulls[n].Bone : 0;
            yield return new BoneWeight(Bone(0), Bone(1), Bone(2), Bone(3), new Vector4(pulls[0].Share, pulls[1].Share, pulls[2].Share, pulls[3].Share) * scale);
        }
    }

    // Parts may differ in what they bring; then the others get an empty value for each corner.
    private static void AddOrFill<T>(List<T> all, IEnumerable<T>? values, int count, int before) where T : struct
    {
        if (values is null)
        {
            if (all.Count > 0)
                all.AddRange(Enumerable.Repeat(default(T), count));
            return;
        }

        all.AddRange(Enumerable.Repeat(default(T), before - all.Count));
        all.AddRange(values);
    }

    private static Texture? ReadPicture(GltfMaterial material)
    {
        SharpGLTF.Memory.MemoryImage? image = material.FindChannel("BaseColor")?.Texture?.PrimaryImage?.Content;
        return image is { IsEmpty: false } content ? Texture.FromBytes(content.Content.ToArray(), material.Name ?? "") : null;
    }

    private void FindPaths(Node node, string above, int depth)
    {
        string path = above + NameOf(node);
        if (depth > TemplateReader.MaxDepth || !_paths.TryAdd(node, path))
            throw new InvalidDataException($"node {NameOf(node)} lies too deep, or in two places");
        foreach (Node child in node.VisualChildren)
            FindPaths(child, $"{path}/", depth + 1);
    }

    private AnimationClip ReadClip(SharpGLTF.Schema2.Animation source)
    {
        var builder = new ClipBuilder(source.Name ?? $"clip{source.LogicalIndex}");
        foreach (AnimationChannel channel in source.Channels)
        {
            if (channel.TargetNode is not { } node || !_paths.TryGetValue(node, out string? path))
                continue;
            if (channel.GetTranslationSampler() is { } moves)
                builder.AddPosition(path, Times(moves), Keys(moves).Select(Mirror), moves.InterpolationMode == AnimationInterpolationMode.STEP);
            if (channel.GetRotationSampler() is { } turns)
                builder.AddRotation(path, Times(turns), Keys(turns).Select(Mirror), turns.InterpolationMode == AnimationInterpolationMode.STEP);
            if (channel.GetScaleSampler() is { } sizes)
                builder.AddScale(path, Times(sizes), Keys(sizes), sizes.InterpolationMode == AnimationInterpolationMode.STEP);
        }

        AnimationClip clip = builder.Build(source.Duration);
        clip.End = ClipEnd.Loop;
        return clip;
    }

    private float[] Times<T>(IAnimationSampler<T> sampler)
    {
        float[] times = sampler.InterpolationMode == AnimationInterpolationMode.CUBICSPLINE
            ? [.. sampler.GetCubicKeys().Select(key => key.Key)]
            : [.. sampler.GetLinearKeys().Select(key => key.Key)];
        Count(times.Length);
        return times;
    }

    private static IEnumerable<T> Keys<T>(IAnimationSampler<T> sampler) => sampler.InterpolationMode == AnimationInterpolationMode.CUBICSPLINE
        ? sampler.GetCubicKeys().Select(key => key.Value.Value)
        : sampler.GetLinearKeys().Select(key => key.Value);

    private static string NameOf(Node node) => string.IsNullOrEmpty(node.Name) ? $"node{node.LogicalIndex}" : node.Name;

    private static Vector3 Mirror(Vector3 v) => v with { X = -v.X };

    private static Quaternion Mirror(Quaternion q) => new(q.X, -q.Y, -q.Z, q.W);

    private static Matrix4x4 Mirror(Matrix4x4 m) => Matrix4x4.CreateScale(-1, 1, 1) * m * Matrix4x4.CreateScale(-1, 1, 1);
}
