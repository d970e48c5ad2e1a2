using System.Buffers.Binary;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>
/// A corner of a polygon with the edge that runs from it to the next corner. Behind the edge lies another polygon, or −1: a wall.
/// </summary>
[StructLayout(LayoutKind.Sequential)]
public record struct WalkMeshCorner(int Vertex, int Neighbour);

/// <summary>
/// The walkable ground as convex polygons that share whole edges. Its x axis is mirrored; corners run anticlockwise in that
/// view from above. The file is magic and the counts of vertices, polygons and corners, then the vertices, the number of the
/// first corner of each polygon, and the corners, little-endian.
/// </summary>
public sealed class WalkMesh
{
    private const uint Magic = 0x4853454D;
    private const int HeaderLength = 16;
    private const int MaxItems = 1 << 24;
    private const float FarthestVertex = 1e6f;

    public required Vector3[] Vertices { get; init; }

    /// <summary>The first corner of each polygon, and at the end the number of all corners.</summary>
    public required int[] FirstCorners { get; init; }

    public required WalkMeshCorner[] Corners { get; init; }

    public int PolygonCount => FirstCorners.Length - 1;

    public ReadOnlySpan<WalkMeshCorner> CornersOf(int polygon) => Corners.AsSpan(FirstCorners[polygon]..FirstCorners[polygon + 1]);

    /// <summary>Reads a file that may come from anywhere. What it returns can be used without further checks.</summary>
    public static WalkMesh Read(ReadOnlySpan<byte> file)
    {
        if (file.Length < HeaderLength || BinaryPrimitives.ReadUInt32LittleEndian(file) != Magic)
            throw new FormatException("this is no navigation mesh");
        ReadOnlySpan<uint> counts = MemoryMarshal.Cast<byte, uint>(file[4..HeaderLength]);
        uint vertices = counts[0], polygons = counts[1], corners = counts[2];
        if (Math.Max(vertices, Math.Max(polygons, corners)) > MaxItems ||
            HeaderLength + (12L * vertices) + (4L * (polygons + 1)) + (8L * corners) != file.Length)
            throw new FormatException($"{file.Length} bytes don't hold {vertices} vertices and {polygons} polygons with {corners} corners");

        ReadOnlySpan<byte> rest = file[HeaderLength..];
        var mesh = new WalkMesh
        {
            Vertices = rest.Take<Vector3>((int)vertices),
            FirstCorners = rest.Take<int>((int)polygons + 1),
            Corners = rest.Take<WalkMeshCorner>((int)corners),
        };
        mesh.Check();
        return mesh;
    }

    public byte[] Write()
    {
        using var file = new MemoryStream();
        Span<uint> header = [Magic, (uint)Vertices.Length, (uint)PolygonCount, (uint)Corners.Length];
        file.Write(MemoryMarshal.AsBytes(header));
        file.Write(MemoryMarshal.AsBytes<Vector3>(Vertices));
        file.Write(MemoryMarshal.AsBytes<int>(FirstCorners));
        file.Write(MemoryMarshal.AsBytes<WalkMeshCorner>(Corners));
        return file.ToArray();
    }

    private void Check()
    {
        if (FirstCorners[0] != 0 || FirstCorners[^1] != Corners.Length)
            throw new FormatException("the polygons don't cover the corners");
        for (int i = 0; i < PolygonCount; i++)
        {
            if ((long)FirstCorners[i + 1] - FirstCorners[i] < 3)
                throw new FormatException($"polygon {i} has fewer than 3 corners");
        }
        foreach (WalkMeshCorner corner in Corners)
        {
            if ((uint)corner.Vertex >= Vertices.Length || corner.Neighbour < -1 || corner.Neighbour >= PolygonCount)
                throw new FormatException($"a corner has vertex {corner.Vertex} and neighbour {corner.Neighbour}");
        }
        foreach (Vector3 vertex in Vertices)
        {
            if (!(vertex.Length() < FarthestVertex))
                throw new FormatException($"a vertex lies at {vertex}");
        }
    }
}
