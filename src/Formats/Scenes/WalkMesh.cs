using System.Buffers.Binary;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>
/// The edge of a polygon that runs from this vertex to that of the next edge. Behind it lies another polygon, or −1: a wall.
/// </summary>
[StructLayout(LayoutKind.Sequential)]
public record struct WalkMeshEdge(int Vertex, int Neighbour);

/// <summary>
/// The walkable ground as convex polygons that share whole edges. Its x axis is mirrored; edges run anticlockwise in that
/// view from above. The file is magic and the counts of vertices, polygons and edges, then the vertices, the number of the
/// first edge of each polygon, and the edges, little-endian.
/// </summary>
public sealed class WalkMesh
{
    private const uint Magic = 0x4853454D;
    private const int HeaderLength = 16;
    private const int MaxItems = 1 << 24;
    private const float FarthestVertex = 1e6f;

    public required Vector3[] Vertices { get; init; }

    /// <summary>The first edge of each polygon, and at the end the number of all edges.</summary>
    public required int[] FirstEdges { get; init; }

    public required WalkMeshEdge[] Edges { get; init; }

    public int PolygonCount => FirstEdges.Length - 1;

    public ReadOnlySpan<WalkMeshEdge> EdgesOf(int polygon) => Edges.AsSpan(FirstEdges[polygon]..FirstEdges[polygon + 1]);

    /// <summary>Reads a file that may come from anywhere. What it returns can be used without further checks.</summary>
    public static WalkMesh Read(ReadOnlySpan<byte> file)
    {
        if (file.Length < HeaderLength || BinaryPrimitives.ReadUInt32LittleEndian(file) != Magic)
            throw new FormatException("this is no navigation mesh");
        ReadOnlySpan<uint> counts = MemoryMarshal.Cast<byte, uint>(file[4..HeaderLength]);
        uint vertices = counts[0], polygons = counts[1], edges = counts[2];
        if (Math.Max(vertices, Math.Max(polygons, edges)) > MaxItems ||
            HeaderLength + (12L * vertices) + (4L * (polygons + 1)) + (8L * edges) != file.Length)
            throw new FormatException($"{file.Length} bytes don't hold {vertices} vertices and {polygons} polygons with {edges} edges");

        ReadOnlySpan<byte> rest = file[HeaderLength..];
        var mesh = new WalkMesh
        {
            Vertices = rest.Take<Vector3>((int)vertices),
            FirstEdges = rest.Take<int>((int)polygons + 1),
            Edges = rest.Take<WalkMeshEdge>((int)edges),
        };
        mesh.Check();
        return mesh;
    }

    public byte[] Write()
    {
        using var file = new MemoryStream();
        Span<uint> header = [Magic, (uint)Vertices.Length, (uint)PolygonCount, (uint)Edges.Length];
        file.Write(MemoryMarshal.AsBytes(header));
        file.Write(MemoryMarshal.AsBytes<Vector3>(Vertices));
        file.Write(MemoryMarshal.AsBytes<int>(FirstEdges));
        file.Write(MemoryMarshal.AsBytes<WalkMeshEdge>(Edges));
        return file.ToArray();
    }

    private void Check()
    {
        if (FirstEdges[0] != 0 || FirstEdges[^1] != Edges.Length)
            throw new FormatException("the polygons don't cover the edges");
        for (int i = 0; i < PolygonCount; i++)
        {
            if ((long)FirstEdges[i + 1] - FirstEdges[i] < 3)
                throw new FormatException($"polygon {i} has fewer than 3 edges");
        }
        foreach (WalkMeshEdge edge in Edges)
        {
            if ((uint)edge.Vertex >= Vertices.Length || edge.Neighbour < -1 || edge.Neighbour >= PolygonCount)
                throw new FormatException($"an edge has vertex {edge.Vertex} and neighbour {edge.Neighbour}");
        }
        foreach (Vector3 vertex in Vertices)
        {
            if (!(vertex.Length() < FarthestVertex))
                throw new FormatException($"a vertex lies at {vertex}");
        }
    }
}
