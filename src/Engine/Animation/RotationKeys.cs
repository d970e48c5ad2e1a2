using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Engine;

/// <summary>The rotation keys of a clip, x, y, z and w in separate arrays, so that SIMD blends eight bones at once.</summary>
internal sealed class RotationKeys(int rows, int channels)
{
    private readonly int _width = (channels + 7) & ~7;
    private readonly float[] _keys = new float[rows * 4 * ((channels + 7) & ~7)];

    public void Set(int row, int channel, Vector4 rotation)
    {
        for (int i = 0; i < 4; i++)
            _keys[(((row * 4) + i) * _width) + channel] = rotation[i];
    }

    /// <summary>Mixes two rows. Neighbouring keys lie close together, so that a normalised lerp is exact enough.</summary>
    public void Mix(int row, int next, float blend, Rotations result)
    {
        result.SetWidth(_width);
        ref float from = ref Unsafe.Add(ref MemoryMarshal.GetArrayDataReference(_keys), row * 4 * _width);
        ref float to = ref Unsafe.Add(ref MemoryMarshal.GetArrayDataReference(_keys), next * 4 * _width);
        Vector256<float> t = Vector256.Create(blend);
        for (int i = 0; i < _width; i += 8)
        {
            Vector256<float> x = Lerp(ref from, ref to, t, i);
            Vector256<float> y = Lerp(ref from, ref to, t, i + _width);
            Vector256<float> z = Lerp(ref from, ref to, t, i + (2 * _width));
            Vector256<float> w = Lerp(ref from, ref to, t, i + (3 * _width));
            Vector256<float> length = Vector256.Sqrt((x * x) + (y * y) + (z * z) + (w * w));
            Vector256<float> factor = Vector256<float>.One / Vector256.Max(length, Vector256.Create(1e-6f));
            result.Set(i, x * factor, y * factor, z * factor, w * factor);
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector256<float> Lerp(ref float from, ref float to, Vector256<float> t, int at)
    {
        Vector256<float> a = Vector256.LoadUnsafe(ref from, (nuint)at);
        return Vector256.MultiplyAddEstimate(Vector256.LoadUnsafe(ref to, (nuint)at) - a, t, a);
    }
}

/// <summary>
/// Rotations of many bones, as quaternions and as the nine numbers of their matrices. One is enough: it is used again for each pose.
/// </summary>
internal sealed class Rotations
{
    private Quaternion[] _quaternions = new Quaternion[64];

    /// <summary>Nine rows: the numbers of the matrices from their first row on.</summary>
    private float[] _matrices = new float[9 * 64];

    /// <summary>The stride between the numbers of one bone.</summary>
    public int Width { get; private set; }

    public ref Quaternion Quaternions => ref MemoryMarshal.GetArrayDataReference(_quaternions);

    public ref float Matrices => ref MemoryMarshal.GetArrayDataReference(_matrices);

    public void SetWidth(int bones)
    {
        Width = bones;
        if (_quaternions.Length < bones)
            (_quaternions, _matrices) = (new Quaternion[bones], new float[9 * bones]);
    }

    public void Set(int at, Vector256<float> x, Vector256<float> y, Vector256<float> z, Vector256<float> w)
    {
        ref Quaternion first = ref Unsafe.Add(ref Quaternions, at);
        Transpose(x.GetLower(), y.GetLower(), z.GetLower(), w.GetLower(), ref first);
        Transpose(x.GetUpper(), y.GetUpper(), z.GetUpper(), w.GetUpper(), ref Unsafe.Add(ref first, 4));

        (Vector256<float> x2, Vector256<float> y2, Vector256<float> z2) = (x + x, y + y, z + z);
        Vector256<float> one = Vector256<float>.One;
        ref float m = ref Unsafe.Add(ref Matrices, at);
        Store(ref m, 0, one - (y * y2) - (z * z2));
        Store(ref m, 1, (x * y2) + (w * z2));
        Store(ref m, 2, (x * z2) - (w * y2));
        Store(ref m, 3, (x * y2) - (w * z2));
        Store(ref m, 4, one - (x * x2) - (z * z2));
        Store(ref m, 5, (y * z2) + (w * x2));
        Store(ref m, 6, (x * z2) + (w * y2));
        Store(ref m, 7, (y * z2) - (w * x2));
        Store(ref m, 8, one - (x * x2) - (y * y2));
    }

    /// <summary>Transposes the x, y, z and w of four bones into four quaternions.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static void Transpose(Vector128<float> x, Vector128<float> y, Vector128<float> z, Vector128<float> w, ref Quaternion target)
    {
        Matrix4x4 bones = Matrix4x4.Transpose(Matrix4x4.Create(x.AsVector4(), y.AsVector4(), z.AsVector4(), w.AsVector4()));
        Unsafe.As<Quaternion, Matrix4x4>(ref target) = bones;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private void Store(ref float first, int row, Vector256<float> value) => value.StoreUnsafe(ref first, (nuint)(row * Width));
}
