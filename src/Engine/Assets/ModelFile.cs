using System.Numerics;
using SharpGLTF.Schema2;
using GltfMesh = SharpGLTF.Schema2.Mesh;

namespace Engine;

/// <summary>
/// A glTF model, decoded on any thread: meshes, textures and clips. glTF is right-handed, so X is mirrored: a model that looks along +Z
/// in the file does so in the scene.
/// </summary>
/// <remarks>
/// A model with a skin or with clips is a figure, unless its line in the archive says otherwise with "figure". All parts of a figure get
/// a character shader, so that they flash and dissolve together.
/// </remarks>
internal sealed partial class ModelFile
{
    /// <summary>Vertices, indices and keys of a whole model. A file of a few lines may claim billions of zeros.</summary>
    private const long MaxValues = 20_000_000;

    private readonly ModelRoot _file;
    private readonly string _name;
    private readonly bool _isFigure;
    private readonly Dictionary<(GltfMesh Source, Skin? Skin), Mesh> _meshes = [];
    private readonly Dictionary<Node, string> _paths = [];
    private readonly SortedSet<string> _leftOut = new(StringComparer.Ordinal);
    private readonly AnimationClip[] _clips;
    private long _valueCount;

    /// <param name="readBeside">Reads a file by its path from the model's own.</param>
    public ModelFile(byte[] glb, string name, bool? isFigure, Func<string, byte[]> readBeside)
    {
        (_file, _name) = (Parse(glb, readBeside), name);
        _isFigure = isFigure ?? (_file.LogicalSkins.Count > 0 || _file.LogicalAnimations.Count > 0);
        foreach (Accessor values in _file.LogicalAccessors)
            Count(values.Count);
        foreach (Node node in _file.LogicalNodes)
        {
            // The bind poses are the skin's, so a mesh is read once for each skin that it is used with.
            if (node.Mesh is { } mesh && !_meshes.ContainsKey((mesh, node.Skin)))
                _meshes.Add((mesh, node.Skin), ReadMesh(mesh, node.Skin));
        }

        foreach (SharpGLTF.Schema2.Material material in _file.LogicalMaterials)
            DecodeTextures(material);
        FindPaths(Roots, "", 1);
        _clips = [.. _file.LogicalAnimations.Select(ReadClip)];
    }

    /// <summary>What the file holds or names and the engine doesn't draw.</summary>
    public IReadOnlyCollection<string> LeftOut => _leftOut;

    private IEnumerable<Node> Roots => (_file.DefaultScene ?? _file.LogicalScenes[0]).VisualChildren;

    /// <summary>A tree with renderers and, where there are clips, an animation. Main thread.</summary>
    /// <param name="material">For the parts that bring no material of their own.</param>
    public SceneObject MakeTemplate(Material? material)
    {
        Scenes scenes = Runtime.Current.Scenes;
        var root = new SceneObject(scenes.Names.Of(_name));
        var made = new Dictionary<Node, SceneObject>();
        foreach (Node node in Roots)
            MakeNode(node, root, made);
        foreach ((Node node, SceneObject o) in made)
        {
            if (node.Mesh is { } mesh)
                AddRenderer(o, node, mesh, made, [.. mesh.Primitives.Select(p => MaterialOf(p, material))]);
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

    /// <summary>What matters is checked here as it is read; the library's own checks take minutes for a long row of nodes.</summary>
    private ModelRoot Parse(byte[] glb, Func<string, byte[]> readBeside)
    {
        var header = new GltfHeader(glb);
        if (header.RequiredCompression is { } compression)
            throw new InvalidDataException($"compressed meshes ({compression}) are not supported");
        _leftOut.UnionWith(header.UnsupportedExtensions);
        if (header.HasMetalness)
            _leftOut.Add("metalness");
        var context = ReadContext.Create(uri =>
        {
            try
            {
                return readBeside(Uri.UnescapeDataString(uri));
            }
            catch (InvalidDataException) when (header.IsImage(uri))
            {
                _leftOut.Add($"the image \"{uri}\", which is not in the archive");
                return StandIns.MakeTexture().ToPng();
            }
        });
        context.Validation = SharpGLTF.Validation.ValidationMode.Skip;
        using var stream = new MemoryStream(glb);
        return context.ReadBinarySchema2(stream);
    }

    private void MakeNode(Node node, SceneObject parent, Dictionary<Node, SceneObject> made)
    {
        var o = new SceneObject(Runtime.Current.Scenes.Names.Of(_paths[node][(_paths[node].LastIndexOf('/') + 1)..]));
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
            (plain.Mesh, plain.SharedMaterials) = (_meshes[(mesh, null)], materials);
            return;
        }

        SkinnedRenderer skinned = o.AddComponent<SkinnedRenderer>();
        (skinned.Mesh, skinned.SharedMaterials) = (_meshes[(mesh, skin)], materials);
        skinned.Bones = [.. skin.Joints.Select(joint => made.GetValueOrDefault(joint)?.Transform)];
        skinned.RootBone = skinned.Bones.FirstOrDefault();
    }

    private void Count(int values)
    {
        _valueCount += values;
        if (_valueCount > MaxValues)
            throw new InvalidDataException($"it has more than {MaxValues} values");
    }

    /// <summary>Clips find their nodes by path, so siblings of one name are told apart: "bone", "bone_1", "bone_2".</summary>
    private void FindPaths(IEnumerable<Node> siblings, string above, int depth)
    {
        var taken = new HashSet<string>();
        int number = 0;
        foreach (Node node in siblings)
        {
            string name = NameOf(node);
            while (!taken.Add(name))
                name = $"{NameOf(node)}_{++number}";
            if (depth > TemplateReader.MaxDepth || !_paths.TryAdd(node, above + name))
                throw new InvalidDataException($"node {NameOf(node)} lies too deep, or in two places");
            FindPaths(node.VisualChildren, $"{above}{name}/", depth + 1);
        }
    }

    private AnimationClip ReadClip(SharpGLTF.Schema2.Animation source)
    {
        var builder = new ClipBuilder(GltfHeader.ClipName(source.Name, source.LogicalIndex));
        foreach (AnimationChannel channel in source.Channels)
        {
            if (channel.TargetNode is not { } node || !_paths.TryGetValue(node, out string? path))
                continue;
            if (channel.GetTranslationSampler() is { } positions)
                builder.AddPosition(path, Times(positions), Keys(positions).Select(Mirror), IsStepped(positions));
            if (channel.GetRotationSampler() is { } rotations)
                builder.AddRotation(path, Times(rotations), Keys(rotations).Select(Mirror), IsStepped(rotations));
            if (channel.GetScaleSampler() is { } scales)
                builder.AddScale(path, Times(scales), Keys(scales), IsStepped(scales));
        }

        AnimationClip clip = builder.Build(source.Duration);
        clip.End = ClipEnd.Loop;
        return clip;
    }

    private static bool IsStepped<T>(IAnimationSampler<T> sampler) => sampler.InterpolationMode == AnimationInterpolationMode.STEP;

    private float[] Times<T>(IAnimationSampler<T> sampler)
    {
        if (sampler.InterpolationMode == AnimationInterpolationMode.CUBICSPLINE)
            _leftOut.Add("the curves of cubic-spline clips");
        float[] times = sampler.InterpolationMode == AnimationInterpolationMode.CUBICSPLINE
            ? [.. sampler.GetCubicKeys().Select(key => key.Key)]
            : [.. sampler.GetLinearKeys().Select(key => key.Key)];
        Count(times.Length);
        return times;
    }

    private static IEnumerable<T> Keys<T>(IAnimationSampler<T> sampler) =>
        sampler.InterpolationMode == AnimationInterpolationMode.CUBICSPLINE
            ? sampler.GetCubicKeys().Select(key => key.Value.Value)
            : sampler.GetLinearKeys().Select(key => key.Value);

    private static string NameOf(Node node) => string.IsNullOrEmpty(node.Name) ? $"node{node.LogicalIndex}" : node.Name.Replace('/', '_');

    private static Vector3 Mirror(Vector3 v) => v with { X = -v.X };

    private static Quaternion Mirror(Quaternion q) => new(q.X, -q.Y, -q.Z, q.W);

    private static Matrix4x4 Mirror(Matrix4x4 m) => Matrix4x4.CreateScale(-1, 1, 1) * m * Matrix4x4.CreateScale(-1, 1, 1);
}
