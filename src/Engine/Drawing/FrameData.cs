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

    public Instance(in Matrix4x4 place, Vector4 color, Vector4 values)
    {
        X = new Vector4(place.M11, place.M21, place.M31, place.M41);
        Y = new Vector4(place.M12, place.M22, place.M32, place.M42);
        Z = new Vector4(place.M13, place.M23, place.M33, place.M43);
        (Color, Values) = (color, values);
    }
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

    public void Add(in T item) => Take(1)[0] = item;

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

    public void Clear()
    {
        Version++;
        Instances.Clear();
        Bones.Clear();
        Vertices.Clear();
        Indices.Clear();
    }

    /// <summary>Gives the number of the first bone.</summary>
    public int AddBones(ReadOnlySpan<Matrix4x4> pose)
    {
        int first = Bones.Count / 3;
        Span<Vector4> to = Bones.Take(pose.Length * 3);
        for (int i = 0; i < pose.Length; i++)
        {
            ref readonly Matrix4x4 m = ref pose[i];
            to[i * 3] = new Vector4(m.M11, m.M21, m.M31, m.M41);
            to[(i * 3) + 1] = new Vector4(m.M12, m.M22, m.M32, m.M42);
            to[(i * 3) + 2] = new Vector4(m.M13, m.M23, m.M33, m.M43);
        }

        return first;
    }
}
