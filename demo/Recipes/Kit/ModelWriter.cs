using System.Numerics;
using System.Runtime.InteropServices;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;

namespace Corelay.Demo.Recipes;

/// <summary>Texture coordinates count from the bottom left.</summary>
internal record struct Vertex(Vector3 Position, Vector3 Normal, Vector2 Uv, Vector4 Color, Skin Skin = default);

/// <summary>A vertex's bones: the first has the weight that the others leave.</summary>
internal readonly record struct Skin(int Bone, int Second = 0, float SecondWeight = 0, int Third = 0, float ThirdWeight = 0);

/// <summary>A bone by its position in the bind pose. The parent comes earlier in the list; -1 is none.</summary>
internal sealed record Bone(string Name, int Parent, Vector3 Position);

internal sealed record Geometry(IReadOnlyList<Vertex> Vertices, IReadOnlyList<int> Indices);

/// <summary>
/// Writes a model that is built in the game's axes (x right, y up, z ahead, fronts clockwise) as glTF, whose x is mirrored.
/// </summary>
internal sealed class ModelWriter
{
    private readonly ModelRoot _file = ModelRoot.CreateModel();
    private readonly Node[] _bones;

    public ModelWriter(IReadOnlyList<Bone>? bones = null)
    {
        Scene scene = _file.UseScene(0);
        _bones = new Node[bones?.Count ?? 0];
        for (int i = 0; i < _bones.Length; i++)
        {
            (string bone, int parent, Vector3 position) = bones![i];
            _bones[i] = parent < 0 ? scene.CreateNode(bone) : _bones[parent].CreateNode(bone);
            _bones[i].LocalTransform = Matrix4x4.CreateTranslation(Mirror(parent < 0 ? position : position - bones[parent].Position));
        }
    }

    /// <summary>Adds a node with a mesh, unless there is nothing to draw.</summary>
    /// <param name="shader">Without one, the archive names the material.</param>
    /// <param name="texture">A PNG file.</param>
    public ModelWriter AddMesh(string name, Geometry geometry, string? shader = null, byte[]? texture = null, bool skinned = false)
    {
        if (geometry.Indices.Count == 0)
            return this;
        IReadOnlyList<Vertex> vertices = geometry.Vertices;
        Mesh mesh = _file.CreateMesh(name);
        MeshPrimitive part = mesh.CreatePrimitive();
        Set(part, "POSITION", DimensionType.VEC3, vertices.Select(v => Mirror(v.Position)));
        Set(part, "NORMAL", DimensionType.VEC3, vertices.Select(v => Mirror(v.Normal)));
        Set(part, "TEXCOORD_0", DimensionType.VEC2, vertices.Select(v => new Vector2(v.Uv.X, 1 - v.Uv.Y)));
        if (vertices.Any(v => v.Color != Vector4.One))
            Set(part, "COLOR_0", DimensionType.VEC4, vertices.Select(v => ToLinear(Vector4.Clamp(v.Color, Vector4.Zero, Vector4.One))));
        // Mirroring flips the winding of every triangle.
        int[] indices = [.. geometry.Indices.Chunk(3).SelectMany(t => new[] { t[0], t[2], t[1] })];
        Accessor accessor = _file.CreateAccessor();
        accessor.SetIndexData(View(indices, BufferMode.ELEMENT_ARRAY_BUFFER), 0, indices.Length, IndexEncodingType.UNSIGNED_INT);
        part.SetIndexAccessor(accessor);
        if (shader is not null)
            part.Material = MakeMaterial(shader, texture);

        Node node = _file.UseScene(0).CreateNode(name);
        node.Mesh = mesh;
        if (skinned)
            Bind(node, part, [.. vertices.Select(v => v.Skin)]);
        return this;
    }

    public void AddClip(string name, IEnumerable<Track> tracks)
    {
        Animation clip = _file.CreateAnimation(name);
        foreach (Track track in tracks)
        {
            Node bone = _bones[track.Bone];
            if (track.Channel == Channel.Position)
                clip.CreateTranslationChannel(bone, track.Keys.ToDictionary(key => key.Time, key => Mirror(key.Value)));
            else if (track.Channel == Channel.Rotation)
                clip.CreateRotationChannel(bone, track.Keys.ToDictionary(key => key.Time, key => MirroredRotation(key.Value)));
            else
                clip.CreateScaleChannel(bone, track.Keys.ToDictionary(key => key.Time, key => key.Value));
        }
    }

    public byte[] ToGlb() => [.. _file.WriteGLB(new WriteSettings { Validation = SharpGLTF.Validation.ValidationMode.Skip })];

    /// <summary>The engine takes a material's name for that of its shader.</summary>
    private Material MakeMaterial(string shader, byte[]? texture)
    {
        Material material = _file.CreateMaterial(shader);
        material.InitializePBRMetallicRoughness();
        if (texture is not null)
            material.FindChannel("BaseColor")!.Value.SetTexture(0, _file.UseImage(new MemoryImage(texture)));
        return material;
    }

    private void Bind(Node node, MeshPrimitive part, Skin[] skins)
    {
        Set(part, "WEIGHTS_0", DimensionType.VEC4, skins.Select(s =>
            new Vector4(Math.Max(0, 1 - s.SecondWeight - s.ThirdWeight), s.SecondWeight, s.ThirdWeight, 0)));
        Set(part, "JOINTS_0", DimensionType.VEC4, skins.Select(s =>
            ((ushort)s.Bone, (ushort)s.Second, (ushort)s.Third, (ushort)0)), EncodingType.UNSIGNED_SHORT);
        // Sockets come last in a skeleton, and cost nothing in a frame as long as they are no joints.
        int joints = skins.Max(s => Math.Max(s.Bone, Math.Max(s.Second, s.Third))) + 1;
        node.Skin = _file.CreateSkin(node.Name);
        node.Skin.BindJoints(Matrix4x4.Identity, _bones[..joints]);
    }

    private void Set<T>(MeshPrimitive part, string name, DimensionType size, IEnumerable<T> values, EncodingType type = EncodingType.FLOAT)
        where T : unmanaged
    {
        T[] array = [.. values];
        Accessor accessor = _file.CreateAccessor();
        accessor.SetVertexData(View(array, BufferMode.ARRAY_BUFFER), 0, array.Length, new AttributeFormat(size, type));
        part.SetVertexAccessor(name, accessor);
    }

    private BufferView View<T>(T[] values, BufferMode use) where T : unmanaged =>
        _file.UseBufferView(MemoryMarshal.AsBytes<T>(values).ToArray(), 0, null, 0, use);

    /// <summary>Recipes paint colours as the screen shows them; glTF stores them linear.</summary>
    private static Vector4 ToLinear(Vector4 color)
    {
        return new Vector4(Linear(color.X), Linear(color.Y), Linear(color.Z), color.W);

        static float Linear(float value) => value <= 0.04045f ? value / 12.92f : MathF.Pow((value + 0.055f) / 1.055f, 2.4f);
    }

    private static Vector3 Mirror(Vector3 v) => v with { X = -v.X };

    private static Quaternion MirroredRotation(Vector3 degrees)
    {
        Vector3 radians = Vector3.DegreesToRadians(degrees);
        return Quaternion.CreateFromYawPitchRoll(-radians.Y, radians.X, -radians.Z);
    }
}

internal enum Channel
{
    Position,
    Rotation,
    Scale,
}

/// <summary>Keys of one bone: local positions, Euler angles in degrees, or scales.</summary>
internal sealed record Track(int Bone, Channel Channel, IReadOnlyList<(float Time, Vector3 Value)> Keys);
