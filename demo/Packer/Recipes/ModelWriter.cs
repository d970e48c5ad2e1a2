using System.Numerics;
using System.Runtime.InteropServices;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;

namespace Corelay.Demo.Packer;

/// <summary>A corner of a model: place, direction of the surface, point of the picture (from the bottom left), what it hangs on, colour; none is white.</summary>
internal record struct Corner(Vector3 Position, Vector3 Normal, Vector2 Picture, Hold Hold = default, Vector4? Color = null);

/// <summary>What a corner hangs on: a bone, and up to three others by their shares of the whole.</summary>
internal readonly record struct Hold(int Bone, int Second = 0, float SecondShare = 0, int Third = 0, float ThirdShare = 0, int Fourth = 0, float FourthShare = 0);

/// <summary>A bone by its place in the resting model. The parent comes earlier in the list; -1 has none.</summary>
internal sealed record Bone(string Name, int Parent, Vector3 Place);

/// <summary>
/// Writes a model that is built in the game's own axes (x right, y up, z ahead, fronts clockwise) as a glTF file, whose
/// axes are mirrored.
/// </summary>
internal sealed class ModelWriter
{
    private readonly ModelRoot _file = ModelRoot.CreateModel();
    private readonly List<Corner> _corners = [];
    private readonly List<int> _triangles = [];
    private readonly Node[] _bones;
    private readonly string _name;

    public ModelWriter(string name, IReadOnlyList<Bone>? bones = null)
    {
        _name = name;
        Scene scene = _file.UseScene(0);
        _bones = new Node[bones?.Count ?? 0];
        for (int i = 0; i < _bones.Length; i++)
        {
            (string bone, int parent, Vector3 place) = bones![i];
            _bones[i] = parent < 0 ? scene.CreateNode(bone) : _bones[parent].CreateNode(bone);
            _bones[i].LocalTransform = Matrix4x4.CreateTranslation(Mirror(parent < 0 ? place : place - bones[parent].Place));
        }
    }

    /// <summary>Gives the corner's number.</summary>
    public int Add(Corner corner)
    {
        _corners.Add(corner);
        return _corners.Count - 1;
    }

    public void Triangle(int a, int b, int c) => _triangles.AddRange([a, b, c]);

    /// <summary>A flat four-sided face: bottom left, top left, top right, bottom right as seen from the front.</summary>
    public void Quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector2 pictureFrom, Vector2 pictureTo, int bone = 0)
    {
        Vector3 normal = Vector3.Normalize(Vector3.Cross(b - a, c - a));
        int first = Add(new Corner(a, normal, pictureFrom, new Hold(bone)));
        Add(new Corner(b, normal, new Vector2(pictureFrom.X, pictureTo.Y), new Hold(bone)));
        Add(new Corner(c, normal, pictureTo, new Hold(bone)));
        Add(new Corner(d, normal, new Vector2(pictureTo.X, pictureFrom.Y), new Hold(bone)));
        Triangle(first, first + 1, first + 2);
        Triangle(first, first + 2, first + 3);
    }

    /// <summary>Adds a clip that turns bones, by Euler angles in degrees at each time, and moves some, by their way from where they rest.</summary>
    public void Clip(
        string name,
        IReadOnlyDictionary<string, IReadOnlyList<(float Time, Vector3 Angles)>> turns,
        IReadOnlyDictionary<string, IReadOnlyList<(float Time, Vector3 Way)>>? moves = null)
    {
        Animation clip = _file.CreateAnimation(name);
        foreach ((string bone, IReadOnlyList<(float Time, Vector3 Way)> keys) in moves ?? new Dictionary<string, IReadOnlyList<(float, Vector3)>>())
        {
            Node node = _bones.First(b => b.Name == bone);
            Vector3 rest = node.LocalTransform.Translation;
            clip.CreateTranslationChannel(node, keys.ToDictionary(k => k.Time, k => rest + Mirror(k.Way)));
        }
        foreach ((string bone, IReadOnlyList<(float Time, Vector3 Angles)> keys) in turns)
        {
            Node node = _bones.First(b => b.Name == bone);
            clip.CreateRotationChannel(node, keys.ToDictionary(k => k.Time, k => Mirror(Turn(k.Angles))));
        }
    }

    public byte[] ToGlb()
    {
        Mesh mesh = _file.CreateMesh(_name);
        MeshPrimitive shape = mesh.CreatePrimitive();
        Set(shape, "POSITION", DimensionType.VEC3, _corners.Select(c => Mirror(c.Position)));
        Set(shape, "NORMAL", DimensionType.VEC3, _corners.Select(c => Mirror(c.Normal)));
        Set(shape, "TEXCOORD_0", DimensionType.VEC2, _corners.Select(c => new Vector2(c.Picture.X, 1 - c.Picture.Y)));
        if (_corners.Exists(c => c.Color is not null))
            Set(shape, "COLOR_0", DimensionType.VEC4, _corners.Select(c => Vector4.Clamp(c.Color ?? Vector4.One, Vector4.Zero, Vector4.One)));
        // A mirror turns every triangle round.
        int[] corners = [.. _triangles.Chunk(3).SelectMany(t => new[] { t[0], t[2], t[1] })];
        Accessor indices = _file.CreateAccessor();
        indices.SetIndexData(View(corners, BufferMode.ELEMENT_ARRAY_BUFFER), 0, corners.Length, IndexEncodingType.UNSIGNED_INT);
        shape.SetIndexAccessor(indices);

        Node body = _file.UseScene(0).CreateNode(_name);
        body.Mesh = mesh;
        if (_bones.Length > 0)
        {
            Set(shape, "WEIGHTS_0", DimensionType.VEC4, _corners.Select(c => new Vector4(1 - c.Hold.SecondShare - c.Hold.ThirdShare - c.Hold.FourthShare, c.Hold.SecondShare, c.Hold.ThirdShare, c.Hold.FourthShare)));
            Set(shape, "JOINTS_0", DimensionType.VEC4, _corners.Select(c => ((ushort)c.Hold.Bone, (ushort)c.Hold.Second, (ushort)c.Hold.Third, (ushort)c.Hold.Fourth)), EncodingType.UNSIGNED_SHORT);
            body.Skin = _file.CreateSkin(_name);
            body.Skin.BindJoints(Matrix4x4.Identity, _bones);
        }
        return [.. _file.WriteGLB()];
    }

    private void Set<T>(MeshPrimitive shape, string attribute, DimensionType dimensions, IEnumerable<T> values, EncodingType encoding = EncodingType.FLOAT)
        where T : unmanaged
    {
        T[] array = [.. values];
        Accessor accessor = _file.CreateAccessor();
        accessor.SetVertexData(View(array, BufferMode.ARRAY_BUFFER), 0, array.Length, new AttributeFormat(dimensions, encoding));
        shape.SetVertexAccessor(attribute, accessor);
    }

    private BufferView View<T>(T[] values, BufferMode use) where T : unmanaged =>
        _file.UseBufferView(MemoryMarshal.AsBytes<T>(values).ToArray(), 0, null, 0, use);

    private static Vector3 Mirror(Vector3 v) => v with { X = -v.X };

    private static Quaternion Mirror(Quaternion q) => new(q.X, -q.Y, -q.Z, q.W);

    private static Quaternion Turn(Vector3 degrees)
    {
        Vector3 half = degrees * (MathF.PI / 180);
        return Quaternion.CreateFromYawPitchRoll(half.Y, half.X, half.Z);
    }
}
