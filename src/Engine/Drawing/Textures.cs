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

    public static Color FromRgb(int rgb) => new(((rgb >> 16) & 255) / 255f, ((rgb >> 8) & 255) / 255f, (rgb & 255) / 255f);

    public static bool operator ==(Color a, Color b) => a.Equals(b);

    public static bool operator !=(Color a, Color b) => !a.Equals(b);

    public readonly bool Equals(Color other) => R == other.R && G == other.G && B == other.B && A == other.A;

    public override readonly bool Equals(object? obj) => obj is Color other && Equals(other);

    public override readonly int GetHashCode() => HashCode.Combine(R, G, B, A);
}

/// <summary>Red, green, blue and alpha in one byte each.</summary>
public record struct Color32(byte R, byte G, byte B, byte A)
{
    public static implicit operator Color32(Color c) => new(Byte(c.R), Byte(c.G), Byte(c.B), Byte(c.A));

    public static implicit operator Color(Color32 c) => new(c.R / 255f, c.G / 255f, c.B / 255f, c.A / 255f);

    private static byte Byte(float value) => (byte)((Math.Clamp(value, 0, 1) * 255) + 0.5f);
}

public record struct Rect(float X, float Y, float Width, float Height)
{
    public readonly float Right => X + Width;

    public readonly float Top => Y + Height;

    public readonly Vector2 Center => new(X + (Width / 2), Y + (Height / 2));

    public readonly bool Contains(Vector2 p) => p.X >= X && p.X < Right && p.Y >= Y && p.Y < Top;
}

public enum TextureFilter
{
    Linear,
    Point,
}

public enum TextureWrap
{
    Repeat,
    Clamp,
}

/// <summary>A picture. Pixels and texture coordinates count from the bottom left.</summary>
public class Texture : EngineObject
{
    /// <summary>A texture made in code; pixels row by row from the bottom.</summary>
    public Texture(int width, int height, Color32[]? pixels = null, bool readable = false) => throw new NotImplementedException();

    protected Texture() { }

    public int Width { get; protected set; }

    public int Height { get; protected set; }

    public TextureFilter Filter { get; set; }

    public TextureWrap Wrap { get; set; }

    /// <summary>Only for textures marked readable.</summary>
    public Color GetPixel(int x, int y) => throw new NotImplementedException();

    public void SetPixels(ReadOnlySpan<Color32> pixels) => throw new NotImplementedException();

    /// <summary>Replaces a part; its rows follow each other from the bottom.</summary>
    public void SetPixels(int x, int y, int width, int height, ReadOnlySpan<Color32> pixels) => throw new NotImplementedException();

    /// <summary>PNG or JPEG.</summary>
    public static Texture? FromBytes(byte[] file, string name, bool readable = false) => throw new NotImplementedException(name);

    public byte[] ToPng() => throw new NotImplementedException();

    public byte[] ToJpeg(int quality = 75) => throw new NotImplementedException();
}

/// <summary>A texture that cameras draw into. Take one from the pool and give it back.</summary>
public sealed class RenderTexture : Texture
{
    public int DepthBits { get; internal set; }

    public int Samples { get; internal set; } = 1;

    public static RenderTexture Take(int width, int height, int depthBits = 24, int samples = 1, bool withAlpha = true) =>
        throw new NotImplementedException();

    public static void GiveBack(RenderTexture? texture) => throw new NotImplementedException();

    public Texture ReadBack() => throw new NotImplementedException();
}

/// <summary>A rectangle of a texture with a pivot.</summary>
public sealed class Sprite : EngineObject
{
    public Sprite(Texture texture, Rect rect, Vector2 pivot, Vector4 border = default) =>
        (Texture, Rect, Pivot, Border) = (texture, rect, pivot, border);

    public Texture Texture { get; }

    /// <summary>In pixels.</summary>
    public Rect Rect { get; }

    /// <summary>0 to 1 within the rectangle.</summary>
    public Vector2 Pivot { get; }

    /// <summary>Left, bottom, right, top: what a nine-slice keeps unstretched.</summary>
    public Vector4 Border { get; }
}
