using System.Buffers.Binary;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>A triangle of the ground.</summary>
[StructLayout(LayoutKind.Sequential)]
public record struct NavTriangle(Vector3 v0, Vector3 v1, Vector3 v2)
{
    private const float Parallel = 0.0001f;

    /// <summary>Where a ray meets the triangle, from either side, in lengths of its direction.</summary>
    public readonly bool IntersectTriangle(Vector3 origin, Vector3 direction, out float t)
    {
        t = 0;
        Vector3 e1 = v1 - v0, e2 = v2 - v0, p = Vector3.Cross(direction, e2);
        float det = Vector3.Dot(e1, p);
        Vector3 fromVertex = det > 0 ? origin - v0 : v0 - origin;
        det = MathF.Abs(det);
        if (det < Parallel)
            return false;
        float u = Vector3.Dot(fromVertex, p);
        if (u < 0 || u > det)
            return false;
        Vector3 q = Vector3.Cross(fromVertex, e1);
        float w = Vector3.Dot(direction, q);
        if (w < 0 || u + w > det)
            return false;
        t = Vector3.Dot(e2, q) / det;
        return true;
    }
}

/// <summary>The triangles under a cell: a range of <see cref="WalkGrid.TriangleNumbers"/>. An end below 0 means none.</summary>
[StructLayout(LayoutKind.Sequential)]
public record struct NavRect(int StartOffset, int EndOffset);

/// <summary>
/// The ground of a scene, one cell for each square metre: where one can walk and how high it is. Cell (x, y) is number
/// x + y × width. The file is a header of 140 bytes (magic, width, height and the counts of heights, triangles, cells and
/// triangle numbers), then walk bytes, heights, triangles, the cells' triangle ranges and the triangle numbers, little-endian.
/// </summary>
public sealed class WalkGrid
{
    public const byte Blocked = 1;

    private const uint Magic = 0x4D415053;
    private const int HeaderLength = 140;
    private const int MaxCells = 1 << 26;

    public required int Width { get; init; }

    public required int Height { get; init; }

    /// <summary><see cref="Blocked"/>, or anything else for free ground.</summary>
    public required byte[] Walk { get; init; }

    /// <summary>The height to take where no triangle is near.</summary>
    public required float[] Heights { get; init; }

    public required NavTriangle[] Triangles { get; init; }

    public required NavRect[] Rects { get; init; }

    public required ushort[] TriangleNumbers { get; init; }

    /// <summary>Reads a file that may come from anywhere. What it returns can be used without further checks.</summary>
    public static WalkGrid Read(ReadOnlySpan<byte> file)
    {
        if (file.Length < HeaderLength || BinaryPrimitives.ReadUInt32LittleEndian(file) != Magic)
            throw new FormatException("this is no walk grid");
        ReadOnlySpan<uint> header = MemoryMarshal.Cast<byte, uint>(file[..(7 * sizeof(uint))]);
        ulong cells = (ulong)header[1] * header[2];
        uint triangles = header[4], numbers = header[6];
        if (cells is 0 or > MaxCells || HeaderLength + (13 * cells) + (36UL * triangles) + (2UL * numbers) != (ulong)file.Length)
        {
            throw new FormatException(
                $"{file.Length} bytes don't hold {header[1]} × {header[2]} cells with {triangles} triangles and {numbers} numbers");
        }

        ReadOnlySpan<byte> rest = file[HeaderLength..];
        var grid = new WalkGrid
        {
            Width = (int)header[1],
            Height = (int)header[2],
            Walk = rest.Take<byte>((int)cells),
            Heights = rest.Take<float>((int)cells),
            Triangles = rest.Take<NavTriangle>((int)triangles),
            Rects = rest.Take<NavRect>((int)cells),
            TriangleNumbers = rest.Take<ushort>((int)numbers),
        };
        foreach (NavRect range in grid.Rects)
        {
            if (range.EndOffset >= 0 && (range.StartOffset < 0 || range.StartOffset > range.EndOffset || range.EndOffset > numbers))
                throw new FormatException($"a cell has the triangles {range.StartOffset} to {range.EndOffset} of {numbers}");
        }
        foreach (ushort number in grid.TriangleNumbers)
        {
            if (number >= triangles)
                throw new FormatException($"a cell has triangle {number} of {triangles}");
        }
        if (!grid.Heights.All(float.IsFinite) || !grid.Triangles.All(t => float.IsFinite(t.v0.Length() + t.v1.Length() + t.v2.Length())))
            throw new FormatException("a height or a vertex is no finite number");
        return grid;
    }

    public byte[] Write()
    {
        using var file = new MemoryStream();
        Span<uint> header = [Magic, (uint)Width, (uint)Height, (uint)Heights.Length, (uint)Triangles.Length, (uint)Rects.Length,
            (uint)TriangleNumbers.Length];
        file.Write(MemoryMarshal.AsBytes(header));
        file.SetLength(HeaderLength);
        file.Position = HeaderLength;
        file.Write(Walk);
        file.Write(MemoryMarshal.AsBytes<float>(Heights));
        file.Write(MemoryMarshal.AsBytes<NavTriangle>(Triangles));
        file.Write(MemoryMarshal.AsBytes<NavRect>(Rects));
        file.Write(MemoryMarshal.AsBytes<ushort>(TriangleNumbers));
        return file.ToArray();
    }
}
