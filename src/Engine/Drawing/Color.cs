/*
 * Colours come as four floats for arithmetic and vectors, and as four bytes in a compact form,
 * with implicit conversions between the two. The floats are not clamped until they become bytes,
 * so values outside 0 to 1 survive until then.
 */
using System.Numerics;

namespace Engine;

/// <summary>Four floats from 0 to 1, alpha not multiplied in.</summary>
public struct Color(float r, float g, float b, float a = 1) : IEquatable<Color>
{
    public float R = r;
    public float G = g;
    public float B = b;
    public float A = a;

    public static Color White => new(1, 1, 1);

    public static Color Black => new(0, 0, 0);

    public static Color Clear => new(0, 0, 0, 0);

    /// <summary>
    /// Alpha becomes 1 and bits above the lowest 24 are ignored: 0xFF8000 gives (1, 0.502, 0).
    /// </summary>
    public static Color FromRgb(int rgb) => new(((rgb >> 16) & 255) / 255f, ((rgb >> 8) & 255) / 255f, (rgb & 255) / 255f);

    /// <summary>
    /// The share is not clamped: from 0.2 to 0.6, a share of 1.5 gives 0.8.
    /// </summary>
    public static Color Lerp(Color a, Color b, float share) =>
        new(a.R + ((b.R - a.R) * share), a.G + ((b.G - a.G) * share), a.B + ((b.B - a.B) * share), a.A + ((b.A - a.A) * share));

    public static bool operator ==(Color a, Color b) => a.Equals(b);

    public static bool operator !=(Color a, Color b) => !a.Equals(b);

    /// <summary>
    /// Compares exactly, so 0.5 differs from its round trip through bytes, 128 / 255.
    /// </summary>
    public readonly bool Equals(Color other) => R == other.R && G == other.G && B == other.B && A == other.A;

    internal static Color FromVector(Vector4 v) => new(v.X, v.Y, v.Z, v.W);

    internal readonly Vector4 ToVector() => new(R, G, B, A);

    public override readonly bool Equals(object? obj) => obj is Color other && Equals(other);

    public override readonly int GetHashCode() => HashCode.Combine(R, G, B, A);
}

/// <summary>Red, green, blue and alpha in one byte each.</summary>
public record struct Color32(byte R, byte G, byte B, byte A)
{
    public static implicit operator Color32(Color c) => new(Byte(c.R), Byte(c.G), Byte(c.B), Byte(c.A));

    public static implicit operator Color(Color32 c) => new(c.R / 255f, c.G / 255f, c.B / 255f, c.A / 255f);

    /// <summary>
    /// The cast cuts off decimals, so adding 0.5 rounds to nearest: 0.5 gives 128, and 1 gives
    /// 255.5, which still fits as 255.
    /// </summary>
    private static byte Byte(float value) => (byte)((Math.Clamp(value, 0, 1) * 255) + 0.5f);
}
