/*
 * Keeps a copy of every mipmap in a layout that makes bilinear reads cheap. The constructor takes
 * the levels of the texture or makes them, and each Level repeats its first column and row at the
 * far edges. A caller picks a level with LevelFor and reads it with Sample, which wraps
 * coordinates by masking bits. That works only for sides that are powers of two, which CanHold
 * checks beforehand.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Engine;

/// <summary>The mipmaps of a texture as <see cref="CrowdRasterizer"/> reads them.</summary>
internal sealed class CrowdTexture
{
    private const int MaxSide = 1024;

    /// <summary>
    /// Largest first. LevelFor halves a base-2 logarithm because it is given an area: 16 texels for
    /// a pixel give Log2(32) / 2 = 2, the level with a quarter of the side.
    /// </summary>
    private readonly Level[] _levels;

    public CrowdTexture(Texture texture)
    {
        Size = new Vector2(texture.Width, texture.Height);
        _levels =
        [
            .. (texture.Levels ?? Mipmaps.Make(texture.Pixels(), texture.Width, texture.Height, isData: false))
                .Select((texels, i) => new Level(texels, Math.Max(1, texture.Width >> i), Math.Max(1, texture.Height >> i))),
        ];
    }

    public Vector2 Size { get; }

    public static bool CanHold(Texture texture) =>
        texture is { HasMipmaps: true, Filter: TextureFilter.Linear, Width: <= MaxSide, Height: <= MaxSide }
        && Repeats(texture.Wrap, texture.Width) && Repeats(texture.VerticalWrap ?? texture.Wrap, texture.Height);

    /// <summary>The level whose texels are nearest to a pixel in size.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public Level LevelFor(float texelsPerPixelSquared) =>
        _levels[Math.Min(BitOperations.Log2(float.ConvertToIntegerNative<uint>(2 * texelsPerPixelSquared)) / 2, _levels.Length - 1)];

    /// <summary>
    /// With a side of 64, masking with 63 equals the remainder, even for negative numbers: -1
    /// becomes 63.
    /// </summary>
    private static bool Repeats(TextureWrap wrap, int side) => wrap is TextureWrap.Automatic or TextureWrap.Repeat && int.IsPow2(side);

    internal readonly struct Level
    {
        /// <summary>The first column and the first row stand again after the last, so that every texel has its neighbours.</summary>
        private readonly Color32[] _texels;

        public Level(Color32[] texels, int width, int height)
        {
            (Width, Height, _texels) = (width, height, new Color32[(width + 1) * (height + 1)]);
            for (int y = 0; y <= height; y++)
            {
                // At y = height the remainder is 0, which copies the first row once more below the
                // last.
                texels.AsSpan(y % height * width, width).CopyTo(_texels.AsSpan(y * (width + 1)));
                _texels[(y * (width + 1)) + width] = texels[y % height * width];
            }
        }

        public int Width { get; }

        public int Height { get; }

        /// <summary>Bilinear, from 0 to 255. X and Y count 256ths of a texel from the middle of the first.</summary>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        public Vector4 Sample(Vector128<int> at)
        {
            (int x, int y) = (at.ToScalar(), at.GetElement(1));
            // The shift drops the fraction and rounds down, also below zero. The masks leave at
            // most the last real column and row, so the neighbours read next are still inside the
            // array.
            ref Color32 first = ref Unsafe.Add(
                ref MemoryMarshal.GetArrayDataReference(_texels), (((y >> 8) & (Height - 1)) * (Width + 1)) + ((x >> 8) & (Width - 1)));
            Vector128<ushort> below = Pair(ref first), above = Pair(ref Unsafe.Add(ref first, Width + 1));
            // Fixed point with 8 bits of fraction. A negative difference wraps around in 16 bits,
            // yet the sum comes out right: from 200 to 100 at 128 gives 51200 - 12800 = 38400,
            // which is 150 × 256.
            Vector128<ushort> pair = (below << 8) + ((above - below) * (ushort)(y & 255));
            Vector4 left = Vector128.ConvertToSingle(Vector128.WidenLower(pair).AsInt32()).AsVector4();
            Vector4 right = Vector128.ConvertToSingle(Vector128.WidenUpper(pair).AsInt32()).AsVector4();
            // One factor of 1/256 undoes the fixed point, the other turns the fraction of x into a
            // share.
            return (left * (1 / 256f)) + ((right - left) * ((x & 255) * (1 / 65536f)));
        }

        /// <summary>
        /// Reads two neighbouring texels as eight bytes and widens each channel to 16 bits, which
        /// leaves room for the multiplication by the fraction.
        /// </summary>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private static Vector128<ushort> Pair(ref Color32 first) => Vector128.WidenLower(
            Vector128.CreateScalarUnsafe(Unsafe.ReadUnaligned<ulong>(ref Unsafe.As<Color32, byte>(ref first))).AsByte());
    }
}
