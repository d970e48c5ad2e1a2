using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>One drawn copy of a mesh: the columns of its place in the world, colour, and flash, dissolve and first bone.</summary>
/// <remarks>Particles use <see cref="Values"/> for their texture rectangle, light-mapped meshes for their scale and offset.</remarks>
[StructLayout(LayoutKind.Sequential)]
internal struct Instance
{
    public Vector4 X;
    public Vector4 Y;
    public Vector4 Z;
    public Vector4 Color;
    public Vector4 Values;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public Instance(in Matrix4x4 place, Vector4 color, Vector4 values)
    {
        Matrix4x4 columns = Matrix4x4.Transpose(place);
        (X, Y, Z, Color, Values) = (columns.X, columns.Y, columns.Z, color, values);
    }

    /// <summary>Whether a matrix with these three rows or columns reverses the winding of triangles.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static bool IsMirrored(Vector4 x, Vector4 y, Vector4 z) =>
        Vector3.Dot(Vector3.Cross(x.AsVector3(), y.AsVector3()), z.AsVector3()) < 0;
}

/// <summary>An array that keeps its memory from frame to frame.</summary>
internal struct GrowingArray<T>()
{
    private T[] _items = new T[64];

    public int Count { get; private set; }

    public readonly Span<T> All => _items.AsSpan(0, Count);

    public readonly ref T this[int index] => ref _items[index];

    public void Clear()
    {
        // What was drawn before may be gone by now; nothing here keeps it alive.
        if (RuntimeHelpers.IsReferenceOrContainsReferences<T>())
            All.Clear();
        Count = 0;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public void Add(in T item) => Take(1)[0] = item;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public Span<T> Take(int count)
    {
        if (Count + count > _items.Length)
            Array.Resize(ref _items, Math.Max(_items.Length * 2, Count + count));
        Count += count;
        return _items.AsSpan(Count - count, count);
    }
}

/// <summary>What all cameras of a frame share on its way to the GPU, each sent in one go.</summary>
internal sealed class FrameData
{
    /// <summary>Bones in a row of the bone texture; three of its pixels make one bone.</summary>
    public const int BonesInRow = 256;

    public GrowingArray<Instance> Instances = new();
    public GrowingArray<Vector4> Bones = new();

    /// <summary>Lines and trails, in world space.</summary>
    public GrowingArray<UiVertex> Vertices = new();
    public GrowingArray<int> Indices = new();

    /// <summary>Counts the times that the lists were built.</summary>
    public long Version { get; private set; }

    public int BoneCount => Bones.Count / 3;

    public void Clear()
    {
        Version++;
        Instances.Clear();
        Bones.Clear();
        Vertices.Clear();
        Indices.Clear();
    }

    /// <summary>The first three columns of bind pose × place.</summary>
    /// <param name="bind">The bind pose, transposed.</param>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static void WriteBone(in Matrix4x4 bind, in Matrix4x4 place, Span<Vector4> columns)
    {
        (Vector4 x, Vector4 y, Vector4 z, Vector4 w) = (bind.X, bind.Y, bind.Z, bind.W);
        columns[2] = (x * place.M13) + (y * place.M23) + ((z * place.M33) + (w * place.M43));
        columns[1] = (x * place.M12) + (y * place.M22) + ((z * place.M32) + (w * place.M42));
        columns[0] = (x * place.M11) + (y * place.M21) + ((z * place.M31) + (w * place.M41));
    }

    public bool IsMirrored(int bone) => Instance.IsMirrored(Bones[3 * bone], Bones[(3 * bone) + 1], Bones[(3 * bone) + 2]);
}
