/*
 * Builds meshes for the scenes in two ways. Box goes through MeshBuilder, which gives each face
 * its own corners so that edges stay hard, and then copies its lists into one mesh. Ground fills
 * the arrays itself and lets neighbouring squares share corners. Both wind their triangles so that
 * Cross(b - a, c - a) points out of the visible side, and both set positions and indices before
 * they call a Recalculate method.
 */
using System.Numerics;
using Engine;

namespace Corelay.Gallery;

/// <summary>
/// Simple meshes for the scenes. Each box side and each slice of a tube has the texture laid on by size, never stretched.
/// </summary>
internal static class Shapes
{
    /// <summary>
    /// With 2 units per tile, a box of size (4, 2, 6) shows 2 by 1 tiles on its Z sides.
    /// unitsPerTile must not be zero.
    /// </summary>
    public static Mesh Box(Vector3 size, float unitsPerTile = 1)
    {
        var builder = new MeshBuilder();
        Vector3 h = size / 2;
        // `right` is meant for a viewer who looks at the side from outside, hence -X for the +Z
        // side. Negating it negates `up` too: the side would still face outward, but with its
        // texture upside down.
        foreach ((Vector3 outward, Vector3 right) in new[]
        {
            (Vector3.UnitZ, -Vector3.UnitX), (-Vector3.UnitZ, Vector3.UnitX), (Vector3.UnitX, Vector3.UnitZ),
            (-Vector3.UnitX, -Vector3.UnitZ), (Vector3.UnitY, Vector3.UnitX), (-Vector3.UnitY, Vector3.UnitX),
        })
        {
            Vector3 up = Vector3.Cross(right, outward);
            // The directions are unit axes, so the dot product with the absolute vector picks one
            // component of the size: -UnitX gives size.X.
            float width = Vector3.Dot(Vector3.Abs(right), size), height = Vector3.Dot(Vector3.Abs(up), size);
            Vector3 center = outward * h, x = right * width / 2, y = up * height / 2;
            builder.Quad(center - x - y, center - x + y, center + x + y, center + x - y, new Vector2(width, height) / unitsPerTile);
        }

        return builder.Build("box");
    }

    /// <summary>A flat ground in squares, with one texture across it.</summary>
    public static Mesh Ground(float size, int squares, Func<float, float, float> height)
    {
        var mesh = new Mesh { Name = "ground" };
        // Corners per row, one more than squares: 2 squares need 3 corners, 9 in the whole grid.
        int side = squares + 1;
        mesh.Positions = new Vector3[side * side];
        mesh.TextureCoordinates = new Vector2[side * side];
        for (int z = 0; z < side; z++)
        {
            for (int x = 0; x < side; x++)
            {
                var at = new Vector2(x, z) / squares;
                // Centres the ground on the origin: size 10 runs from -5 to 5. `height` receives
                // these coordinates, not grid indices.
                Vector2 place = (at - new Vector2(0.5f)) * size;
                mesh.Positions[(z * side) + x] = new Vector3(place.X, height(place.X, place.Y), place.Y);
                mesh.TextureCoordinates[(z * side) + x] = at;
            }
        }

        var indices = new List<int>();
        for (int z = 0; z < squares; z++)
        {
            for (int x = 0; x < squares; x++)
            {
                // `a + side` is the same corner one row further along Z. With 2 squares per row,
                // the first square becomes 0, 3, 4 and 0, 4, 1.
                int a = (z * side) + x;
                indices.AddRange([a, a + side, a + side + 1, a, a + side + 1, a + 1]);
            }
        }

        mesh.SubMeshes = [[.. indices]];
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }
}

internal sealed class MeshBuilder
{
    /// <summary>
    /// Entries with the same index in these three lists describe one corner, so the lists must grow
    /// together.
    /// </summary>
    private readonly List<Vector3> _positions = [];
    private readonly List<Vector3> _normals = [];
    private readonly List<Vector2> _coordinates = [];
    private readonly List<int> _indices = [];

    /// <summary>Bottom left, top left, top right, bottom right, as seen from the front.</summary>
    public void Quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector2 tiles)
    {
        int first = _positions.Count;
        // Only three corners decide the normal, so `d` has to lie in their plane.
        Vector3 normal = Vector3.Normalize(Vector3.Cross(b - a, c - a));
        _positions.AddRange([a, b, c, d]);
        _normals.AddRange([normal, normal, normal, normal]);
        _coordinates.AddRange([Vector2.Zero, new(0, tiles.Y), tiles, new(tiles.X, 0)]);
        _indices.AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
    }

    public void Triangle(Vector3 a, Vector3 b, Vector3 c, Vector2 uvA, Vector2 uvB, Vector2 uvC)
    {
        int first = _positions.Count;
        Vector3 normal = Vector3.Normalize(Vector3.Cross(b - a, c - a));
        _positions.AddRange([a, b, c]);
        _normals.AddRange([normal, normal, normal]);
        _coordinates.AddRange([uvA, uvB, uvC]);
        _indices.AddRange([first, first + 1, first + 2]);
    }

    /// <summary>
    /// Copies the lists, so faces added later do not change a mesh already built.
    /// </summary>
    public Mesh Build(string name)
    {
        var mesh = new Mesh
        {
            Name = name,
            Positions = [.. _positions],
            Normals = [.. _normals],
            TextureCoordinates = [.. _coordinates],
            SubMeshes = [[.. _indices]],
        };
        mesh.RecalculateBounds();
        return mesh;
    }
}
