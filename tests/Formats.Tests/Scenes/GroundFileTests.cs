/*
 * Tests the files for ground data: small maps drawn as text become a walk grid, area masks or a
 * walk mesh, and what Write produces is read back and compared. Damaged files have to end in a
 * FormatException or in data whose indexes still hold. The two drawings are shared by the tests:
 * s_bank has a step, water and areas, and s_flat is a plain case whose file offsets are easy to
 * count.
 */
using System.Buffers.Binary;
using System.Numerics;
using Corelay.Formats;

namespace Formats.Tests.Scenes;

public class GroundFileTests
{
    /// <summary>
    /// A legend line has a sign, a height, free or blocked, and then area numbers, if any. A blank
    /// line separates the legend from the map.
    /// </summary>
    private static readonly GroundDrawing s_bank = GroundDrawing.Parse(
        """
        // A bank with a step, and water behind it.
        . 0 free 1
        = 1 free 1 3
        ~ -2 blocked

        ..~
        ..~
        =.~
        """);

    [Fact]
    public void A_walk_grid_survives_its_file()
    {
        WalkGrid drawn = s_bank.ToWalkGrid(), read = WalkGrid.Read(drawn.Write());
        Assert.Equal((3, 3), (read.Width, read.Height));
        // Row 0 is the last line of the drawing, so the first cell is the = with height 1. Blocked
        // cells are 1.
        Assert.Equal([0, 0, 1, 0, 0, 1, 0, 0, 1], read.Walk);
        Assert.Equal([1f, 0, -2, 0, 0, -2, 0, 0, -2], read.Heights);
        Assert.Equal(drawn.Triangles, read.Triangles);
        Assert.Equal(drawn.Rects, read.Rects);
        Assert.Equal(drawn.TriangleNumbers, read.TriangleNumbers);
        // After 140 bytes of header each cell takes 1 byte for walking, 4 for its height and 8 for
        // its range of triangles.
        Assert.Equal(140 + (13 * 9) + (36 * drawn.Triangles.Length) + (2 * drawn.TriangleNumbers.Length), drawn.Write().Length);
    }

    [Fact]
    public void Area_masks_and_mesh_survive_their_files()
    {
        (uint magic, AreaMasks areas) = AreaMasks.Read(s_bank.ToAreaMasks().Write());
        Assert.Equal(AreaMasks.Magic, magic);
        // Area n sets bit n - 1, so the areas 1 and 3 of the = give 0b101.
        Assert.Equal([0b101u, 1, 0, 1, 1, 0, 1, 1, 0], areas.Masks);

        WalkMesh drawn = s_bank.ToWalkMesh(), read = WalkMesh.Read(drawn.Write());
        Assert.Equal(drawn.FirstEdges, read.FirstEdges);
        Assert.Equal(drawn.Edges, read.Edges);
        Assert.Equal(drawn.Vertices, read.Vertices);
        // X is negated in the mesh: the corner two cells across and three up lies at -2.
        Assert.Contains(new Vector3(-2, 0, 3), read.Vertices);
    }

    // Each damage is a number written at a place of the file.
    [Theory]
    [InlineData(0, 1, "no walk grid")]
    [InlineData(4, 4, "don't hold 4 × 3 cells")]
    [InlineData(4, int.MaxValue, "don't hold")]
    [InlineData(16, -1, "don't hold")]
    [InlineData(140 + 9, -1, "no finite number")]
    [InlineData(140 + 9 + 36 + 4, -1, "no finite number")]
    [InlineData(140 + 9 + 36 + (36 * 2) + 4, 9999, "a cell has the triangles 0 to 9999")]
    public void A_damaged_grid_is_refused(int place, int value, string problem)
    {
        byte[] file = s_flat.ToWalkGrid().Write();
        Assert.Equal(140 + (13 * 9) + (36 * 2) + (2 * 2), file.Length);
        // A value of -1 sets every bit, which read as a float is NaN.
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(place), value);
        Assert.Contains(problem, Assert.Throws<FormatException>(() => WalkGrid.Read(file)).Message);
    }

    [Fact]
    public void Every_damaged_byte_of_a_mesh_is_refused_or_harmless()
    {
        byte[] file = s_bank.ToWalkMesh().Write();
        for (int i = 0; i < file.Length; i++)
        {
            byte[] damaged = [.. file];
            damaged[i] ^= 0xFF;
            try
            {
                WalkMesh mesh = WalkMesh.Read(damaged);
                // Looks up the vertex of each edge, so an index that Read let through out of range
                // fails the test.
                Assert.All(Enumerable.Range(0, mesh.PolygonCount),
                    polygon => Assert.All(mesh.EdgesOf(polygon).ToArray(), edge => _ = mesh.Vertices[edge.Vertex]));
            }
            catch (FormatException)
            {
                // Refused.
            }
        }
        Assert.Throws<FormatException>(() => WalkMesh.Read(file.AsSpan(..^1)));
    }

    [Theory]
    [InlineData(". 0 free\n\n..\n.", "differ in length")]
    [InlineData(". 0 free\n\n.x", "sign x")]
    [InlineData(". 0\n\n.", "isn't a sign, a height and free or blocked")]
    public void A_mistake_in_a_drawing_is_named(string text, string problem) =>
        Assert.Contains(problem, Assert.Throws<FormatException>(() => GroundDrawing.Parse(text)).Message);

    private static readonly GroundDrawing s_flat = GroundDrawing.Parse(". 0 free\n\n...\n...\n...");
}
