/*
 * Checks the two descriptions of a scene's ground: the grid of cells held by a MateScene and the
 * polygon mesh behind the static NavMesh. Tests draw a map in signs, turn it into the binary file
 * of either kind, register it under a name and load it from there, so each question also passes
 * through the file format. Small drawings pin down single answers, while seeded random maps
 * compare paths and rays with a plain flood fill. The mesh outlives a test because it is static,
 * so Dispose releases it; the "Runtime" collection keeps such tests from running side by side.
 */
using System.Numerics;
using Client.Tests.Resources.Tables;
using Corelay.Formats;

namespace Client.Tests.Scene;

/// <summary>A scene's ground, drawn in the test. Cell (0, 0) is the sign at the bottom left.</summary>
[Collection("Runtime")]
public sealed class GroundTests : IDisposable
{
    /// <summary>
    /// Each line gives a sign, its height, whether it can be walked on and the areas it belongs to.
    /// The blank line ends the list, so a map can be appended directly.
    /// </summary>
    private const string Kinds = ". 0 free 1\n, 0 free 2 3\n2 2 free 1\n^ 50 free 1\n# 0 blocked 1\n\n";

    private readonly TableFiles _files = new();
    private readonly MateScene _ground = new();

    [Fact]
    public void Cells_outside_the_grid_are_blocked_on_every_side()
    {
        Assert.True(_ground.IsBlock(0, 0, false));
        // The third argument is the height to fall back on, and NaN means that the caller has
        // none. With no ground loaded that gives 5 and 0.
        Assert.Equal((5, 0), (_ground.GetPositionHeight(1, 1, 5), _ground.GetPositionHeight(1, 1, float.NaN)));

        Load("...\n.#.\n...");
        Assert.False(_ground.IsBlock(2, 2, false));
        Assert.True(_ground.IsBlock(1, 1, false));
        // With checkAreaAlone the question is about closed areas instead of walls, so even the
        // walled cell is open as long as no areas are loaded.
        Assert.False(_ground.IsBlock(1, 1, checkAreaAlone: true));
        Assert.True(_ground.IsBlock(3, 0, false));
        // Callers cast signed coordinates, so -1 arrives as 4294967295 and has to fail the upper
        // bound.
        Assert.True(_ground.IsBlock(unchecked((uint)-1), 1, false));
        Assert.True(_ground.IsBlock(0, 3, false));
        Assert.Equal((7, 0), (_ground.GetPositionHeight(-5, 99, 7), _ground.GetPositionHeight(-5, 99, float.NaN)));
    }

    [Fact]
    public void Heights_follow_the_slope_between_cells()
    {
        Load("..22\n..22\n..22");
        // The values fit corners that hold the mean of the cells around them: 0 at x = 1, 1 at x =
        // 2 and 2 at x = 3. The middle of cell 1 is thus at 0.5 and that of cell 2 at 1.5.
        Assert.Equal([0f, 0.5f, 1, 1.5f, 2],
            [.. new[] { 0.5f, 1.5f, 2, 2.5f, 3.5f }.Select(x => _ground.GetPositionHeight(x, 1.5f, float.NaN))]);
    }

    [Fact]
    public void Without_triangles_the_neighbours_count_and_then_the_stored_height()
    {
        // Cell (1, 0) has a triangle that lies beside it, cell (0, 0) has none, cell (3, 0) has no neighbour with one.
        var grid = new WalkGrid
        {
            Width = 4,
            Height = 1,
            Walk = new byte[4],
            Heights = [9, 9, 9, 8],
            Triangles = [new(new(5, 0, 0), new(5, 4, 1), new(6, 0, 0))],
            Rects = [new(0, -1), new(0, 1), new(0, -1), new(0, -1)],
            TriangleNumbers = [0],
        };
        Load(grid.Write());
        // The triangle lies in the plane y = 4z, which gives 2 at z = 0.5 even outside its edges.
        // The next cell answers 0 and not its stored 9, because a neighbour has a triangle. The
        // last cell uses its stored 8 unless the caller brings a height.
        Assert.Equal(2, _ground.GetPositionHeight(1.5f, 0.5f, float.NaN), 3);
        Assert.Equal(0, _ground.GetPositionHeight(0.5f, 0.5f, float.NaN), 3);
        Assert.Equal((8, 3), (_ground.GetPositionHeight(3.5f, 0.5f, float.NaN), _ground.GetPositionHeight(3.5f, 0.5f, 3)));
    }

    [Theory]
    [InlineData("......", 0.5f, 4.5f, true, 4.5f)]
    [InlineData("...#..", 0.5f, 4.5f, true, 2)]
    [InlineData(".#....", 0.5f, 4.5f, false, 0)]
    [InlineData("......", 0.5f, 0.9f, true, 0.9f)]
    [InlineData("......", 0.5f, 3e9f, true, 5)]
    [InlineData("......", 0.5f, -3e9f, false, 0)]
    [InlineData("......", 0.5f, float.NaN, false, 0.5f)]
    public void A_straight_walk_ends_before_the_first_blocked_cell(string row, float from, float to, bool goes, float end)
    {
        Load(row);
        // A blocked walk ends on the whole number of its last free cell: a wall in cell 3 gives 2.
        // A goal that is reached keeps its exact value. False means that not even one step was
        // possible; for NaN the start itself comes back, and a goal at 3e9 must stop at the last
        // cell without overflowing.
        Assert.Equal(goes, _ground.BresenhamLine(new Vector3(from, 0, 0.5f), new Vector3(to, 0, 0.5f), out Vector3 last, false));
        Assert.Equal(end, last.X);
    }

    [Fact]
    public void Closed_areas_block_their_cells()
    {
        Load("..,,");
        _ground.SetAreaAloneData(GroundDrawing.Parse(Kinds + "..,,").ToAreaMasks().Write());
        Assert.False(_ground.IsBlock(2, 0, true));
        _ground.SetAreaAloneMaskFlag(33);
        // Area n has bit n - 1, so adding area 3 gives 0b101. Number 33 has no bit of its own in
        // the 32 and leaves the flag at 1. A cell in areas 2 and 3 is open as soon as one of them
        // is.
        Assert.Equal((1u, false, true), (_ground.areaAloneMaskFlag, _ground.IsBlock(0, 0, true), _ground.IsBlock(2, 0, true)));
        _ground.SetAreaAloneMaskFlag(3);
        Assert.Equal((0b101u, false), (_ground.areaAloneMaskFlag, _ground.IsBlock(2, 0, true)));
        _ground.SetAreaAloneMaskFlag(0);
        Assert.Equal(0u, _ground.areaAloneMaskFlag);
        Assert.Empty(_files.Errors);
    }

    [Theory]
    [InlineData("....,,", 0)]
    [InlineData(",,", 1)]
    public void Areas_of_another_size_are_logged_and_used_when_they_suffice(string areas, int errors)
    {
        Load("....");
        byte[] file = GroundDrawing.Parse(Kinds + areas).ToAreaMasks().Write();
        _ground.SetAreaAloneData(file);
        _ground.SetAreaAloneMaskFlagRaw(0b10);
        // The raw flag opens area 2 alone. Six masks suffice for four cells, so the first cell, in
        // area 1, is closed; two masks do not, and it stays open. The difference in size is logged
        // in both cases.
        Assert.Equal(errors == 0, _ground.IsBlock(0, 0, true));
        Assert.Single(_files.Errors);

        // Changing the first byte makes the file look like another version, which is refused with
        // a message of its own.
        file[0]++;
        _ground.SetAreaAloneData(file);
        Assert.Equal("res is old, build", _files.Errors[1]);
    }

    [Fact]
    public void A_damaged_file_leaves_the_old_ground()
    {
        Load("..");
        byte[] file = GroundDrawing.Parse(Kinds + "...").ToWalkGrid().Write();
        // Without its last byte the file must be refused as a whole: the old width of 2 shows that
        // nothing was taken over before the damage was noticed.
        _files.SetBytes("new.block", file[..^1]);
        Assert.False(_ground.LoadMateInfo("new.block"));
        Assert.False(_ground.LoadMateInfo("missing.block"));
        Assert.Equal(2u, _ground.mateWidth);
        Assert.Equal(2, _files.Errors.Count);
    }

    [Theory]
    [InlineData(4, 0, MateScene.FindPathType.Normal, 0, 0, "0,0 4,0")]
    [InlineData(4.3f, 0.6f, MateScene.FindPathType.Normal, 0, 2, "0,0 4.5,0.5")]
    [InlineData(4.3f, 0.6f, MateScene.FindPathType.ForceAstar, 0, 0, "0,0 4.3,0.6")]
    [InlineData(4, 0, MateScene.FindPathType.Normal, 1, 2, "0,0 3.5,0.5")]
    [InlineData(0.7f, 0.7f, MateScene.FindPathType.Normal, 0, 4, "")]
    [InlineData(1, 0, MateScene.FindPathType.Normal, 1, 4, "")]
    [InlineData(2, 2, MateScene.FindPathType.ForceBresenham, 0, 1, "")]
    [InlineData(4, 4, MateScene.FindPathType.Normal, 0, 1, "")]
    [InlineData(2, 1, MateScene.FindPathType.Normal, 0, 1, "untouched")]
    [InlineData(9, 0, MateScene.FindPathType.Normal, 0, 1, "untouched")]
    public void Paths_end_where_they_are_asked_to(float endX, float endY, MateScene.FindPathType type, int near, int result, string way)
    {
        Load("...#.\n...##\n.....\n.###.\n.....");
        // The point (-1, -1) marks a list that was not touched. A goal that is blocked or outside
        // leaves it alone, whereas a failed search, or a goal that is already near enough, empties
        // it.
        List<Vector2> points = [new(-1)];
        // Result 0 is a path to the exact goal, 2 one that ends in the middle of a cell, 1 no path
        // and 4 nothing to walk. With near = 1, a path to cell 4 ends one cell earlier, at 3.5.
        Assert.Equal((uint)result, _ground.CreatePath(Vector2.Zero, new Vector2(endX, endY), type, (uint)near, points));
        string found = string.Join(' ', points.Select(point => FormattableString.Invariant($"{point.X},{point.Y}")));
        Assert.Equal(way, found == "-1,-1" ? "untouched" : found);
    }

    [Fact]
    public void A_path_is_found_exactly_where_there_is_one_and_never_crosses_a_wall()
    {
        const int Size = 24;
        var random = new Random(7);
        int found = 0;
        for (int round = 0; round < 60; round++)
        {
            string map = string.Join('\n', Enumerable.Range(0, Size).Select(_ =>
                new string([.. Enumerable.Range(0, Size).Select(_ => random.Next(5) < 2 ? '#' : '.')])));
            Load(map);
            (int X, int Y) start = (random.Next(Size), random.Next(Size)), end = (random.Next(Size), random.Next(Size));
            // A blocked start is not skipped: both the search and Reach let a walker leave a cell
            // he already stands in.
            if (start == end || _ground.IsBlock((uint)end.X, (uint)end.Y, false))
                continue;

            List<Vector2> way = [];
            bool isFound = _ground.CreatePath(new(start.X, start.Y), new(end.X, end.Y), MateScene.FindPathType.ForceAstar, 0, way) == 0;
            Assert.Equal(Reach(start).Contains(end), isFound);
            for (int i = 1; i < way.Count; i++)
            {
                found++;
                // Points are reduced to their cells first, since the exact goal could otherwise
                // make a proper diagonal look crooked.
                Vector2 leg = new Vector2((int)way[i].X, (int)way[i].Y) - new Vector2((int)way[i - 1].X, (int)way[i - 1].Y);
                Assert.True(leg.X == 0 || leg.Y == 0 || MathF.Abs(leg.X) == MathF.Abs(leg.Y), "each leg is straight or diagonal");
                Assert.True(
                    _ground.BresenhamLine(new(way[i - 1].X, 0, way[i - 1].Y), new(way[i].X, 0, way[i].Y), out Vector3 last, false)
                    && last.X == way[i].X);
            }
        }
        // The counter holds legs, not paths. It guards against maps on which the checks above
        // would hardly ever run.
        Assert.True(found > 100);

        HashSet<(int X, int Y)> Reach((int X, int Y) start)
        {
            HashSet<(int X, int Y)> seen = [start];
            var open = new Queue<(int X, int Y)>(seen);
            while (open.TryDequeue(out (int X, int Y) cell))
            {
                // The nine steps are the cell itself, which has been seen already, and its eight
                // neighbours. Diagonal steps count even between two blocked cells, as they do for
                // the grid's search.
                for (int i = 0; i < 9; i++)
                {
                    (int X, int Y) next = (cell.X + (i % 3) - 1, cell.Y + (i / 3) - 1);
                    if (!_ground.IsBlock((uint)next.X, (uint)next.Y, false) && seen.Add(next))
                        open.Enqueue(next);
                }
            }
            return seen;
        }
    }

    // The mesh mirrors x, so every question and answer is negated, as its callers do.
    [Theory]
    [InlineData("......", 5.5f, 0.5f, true, 5.5f, 0.5f)]
    [InlineData("...#..", 5.5f, 0.5f, true, 2.99f, 0.5f)]
    [InlineData("......", 9, 0.5f, true, 5.99f, 0.5f)]
    [InlineData("......", 0.5f, 0.5f, false, 0.5f, 0.5f)]
    [InlineData("......", float.NaN, 0.5f, false, 0.5f, 0.5f)]
    [InlineData("...^^^", 5.5f, 0.5f, true, 2.99f, 0.5f)]
    [InlineData("..##..\n......", 1.5f, 1.5f, true, 1.5f, 1.5f)]
    [InlineData("#.....\n......", 0.5f, 1.5f, true, 0.5f, 0.99f)]
    public void A_ray_over_the_mesh_ends_before_the_wall(string map, float toX, float toZ, bool goes, float endX, float endZ)
    {
        LoadMesh(map);
        // A ray stops 0.01 before an obstacle, so a wall that begins at x = 3 gives 2.99 and the
        // edge of the map at 6 gives 5.99. A step up to height 50 acts as a wall. False is
        // returned when the ray does not move, and the end is then its start.
        Assert.Equal(goes, NavMesh.Raycast(-0.5f, 0, 0.5f, -toX, 0, toZ, out float x, out _, out float z));
        Assert.Equal((endX, endZ), (-x, z), new Near());
    }

    [Fact]
    public void A_path_over_the_mesh_bends_around_corners_at_a_distance()
    {
        LoadMesh("......\n.####.\n......");
        int count = NavMesh.QueryPathSimple(-2.5f, 0, 0.5f, -2.5f, 0, 2.5f, out float[] points);
        Assert.Equal(4, count);
        Vector2[] way = [.. Enumerable.Range(0, count).Select(i => new Vector2(-points[3 * i], points[(3 * i) + 2]))];
        Assert.Equal(new Vector2(2.5f, 0.5f), way[0]);
        Assert.Equal(new Vector2(2.5f, 2.5f), way[^1]);
        // The wall covers x from 1 to 5 and z from 1 to 2. The forbidden zone is a little larger,
        // so a corner point that merely touches the wall fails.
        Assert.All(way, point => Assert.False(BlockedAround(point)));

        static bool BlockedAround(Vector2 point) => point.X > 0.85f && point.X < 5.15f && point.Y > 0.95f && point.Y < 2.05f;
    }

    [Fact]
    public void A_path_along_a_long_wall_keeps_its_distance()
    {
        LoadMesh(new string('.', 40) + "\n." + new string('#', 38) + ".\n." + new string('#', 38) + ".");
        // The wall's upper corners are at (1, 2) and (39, 2), and the path turns 0.2 m away from
        // them on both axes.
        Assert.Equal([new(0.5f, 0, 0.5f), new(0.8f, 0, 2.2f), new(39.2f, 0, 2.2f), new(39.5f, 0, 0.5f)],
            PathOf(new(0.5f, 0, 0.5f), new(39.5f, 0, 0.5f)), (Vector3 a, Vector3 b) => a.AlmostEquals(b));
    }

    [Fact]
    public void Ground_that_is_not_connected_has_no_path()
    {
        LoadMesh("..#..");
        Assert.Equal(0, NavMesh.QueryPathSimple(-0.5f, 0, 0.5f, -4.5f, 0, 0.5f, out _));
        // A start inside the wall finds no path either, although its goal is free.
        Assert.Equal(0, NavMesh.QueryPathSimple(-2.5f, 0, 0.5f, -4.5f, 0, 0.5f, out _));
        Assert.Equal(2, NavMesh.QueryPathSimple(-3.5f, 0, 0.5f, -4.5f, 0, 0.5f, out _));
        NavMesh.ReleaseNav();
        Assert.Equal(0, NavMesh.QueryPathSimple(-3.5f, 0, 0.5f, -4.5f, 0, 0.5f, out _));
        Assert.False(NavMesh.Raycast(-3.5f, 0, 0.5f, -4.5f, 0, 0.5f, out _, out _, out _));
    }

    [Fact]
    public void A_walker_who_bumps_into_a_corner_stays_on_his_side_of_it()
    {
        LoadMesh("#.\n.#");
        // The free cells (0, 0) and (1, 1) touch only at the point (1, 1), towards which this ray
        // runs. The walker must stop within his own cell, from where he can go back but not slip
        // through to the other one.
        Vector3 corner = Walk(new(1.5f, 0, 1.5f), Vector3.Zero);
        Assert.Equal(new Vector3(1.5f, 0, 1.5f), Walk(corner, new(1.5f, 0, 1.5f)));
        Assert.True(Walk(corner, new(0.5f, 0, 0.5f)) is { X: > 1, Z: > 1 });
    }

    [Fact]
    public void A_chain_of_rays_never_ends_in_a_blocked_cell_or_gets_stuck()
    {
        var random = new Random(5);
        for (int round = Endurance.Rounds(40, 400); round > 0; round--)
        {
            LoadRandomMap(random, oneIn: 3);
            Vector3 here = FreePoint(random);
            for (int ray = 0; ray < 1000; ray++)
            {
                // Ends on whole and half metres lead along walls and through corners.
                Vector3 aim = here + new Vector3((8 * random.NextSingle()) - 4, 0, (8 * random.NextSingle()) - 4);
                here = Walk(here, ray % 2 == 0 ? aim : Vector3.Round(2 * aim) / 2);
                // The signs are checked first, because a cast would turn -0.3 into cell 0 and hide
                // that the walker has left the map.
                Assert.False(here.X < 0 || here.Z < 0 || _ground.IsBlock((uint)here.X, (uint)here.Z, false), $"{here} is blocked");
                var middle = new Vector3((int)here.X + 0.5f, 0, (int)here.Z + 0.5f);
                // Walking to the middle of his own cell must succeed from wherever the last ray
                // ended, otherwise he would be stuck. The tolerance is just above the 0.01 that
                // rays keep from walls.
                Assert.True(Vector3.Distance(middle, Walk(here, middle)) < 0.011f, $"no way from {here} to the middle of its cell");
            }
        }
    }

    [Fact]
    public void Mesh_paths_join_what_is_connected_and_rays_can_follow_their_legs()
    {
        var random = new Random(11);
        int legs = 0;
        for (int round = Endurance.Rounds(60, 600); round > 0; round--)
        {
            LoadRandomMap(random, oneIn: 3 + (round % 6));
            for (int path = 0; path < 20; path++)
            {
                // Also from where a walker stands who has run into a wall.
                Vector3 start = path % 2 == 0 ? FreePoint(random) : Walk(FreePoint(random), FreePoint(random)), end = FreePoint(random);
                Vector3[] points = PathOf(start, end);
                // A path must exist exactly when the flood fill joins both cells. Unlike Reach,
                // Flood takes no diagonal steps, since polygons of the mesh are joined along edges
                // and not at corners.
                Assert.Equal(Flood(((int)start.X, (int)start.Z)).Contains(((int)end.X, (int)end.Z)), points.Length > 0);
                for (int i = 1; i < points.Length; i++, legs++)
                {
                    string leg = $"from {points[i - 1]} to {points[i]}, on the path from {start} to {end}";
                    Assert.True(Vector3.Distance(points[i], Walk(points[i - 1], points[i])) < 0.011f, $"no ray {leg}");
                    // Besides the ray, about a hundred points along the leg are looked up in the
                    // grid, so that the mesh is not judged by its own answers alone.
                    for (float share = 0; share <= 1; share += 0.01f)
                    {
                        Vector3 point = Vector3.Lerp(points[i - 1], points[i], share);
                        Assert.False(_ground.IsBlock((uint)point.X, (uint)point.Z, false), $"a blocked cell {leg}");
                    }
                }
            }
        }
        Assert.True(legs > 1000);

        HashSet<(int X, int Y)> Flood((int X, int Y) start)
        {
            HashSet<(int X, int Y)> seen = [];
            var open = new Stack<(int X, int Y)>([start]);
            while (open.TryPop(out (int X, int Y) cell))
            {
                if (_ground.IsBlock((uint)cell.X, (uint)cell.Y, false) || !seen.Add(cell))
                    continue;
                foreach ((int dx, int dy) in ((int, int)[])[(1, 0), (-1, 0), (0, 1), (0, -1)])
                    open.Push((cell.X + dx, cell.Y + dy));
            }
            return seen;
        }
    }

    [Fact]
    public void The_mesh_knows_the_height_of_a_hill()
    {
        LoadMesh(".......\n..222..\n..222..\n..222..\n.......");
        Assert.Equal(2, Walk(new(0.5f, 0, 2.5f), new(3.5f, 0, 2.5f)).Y, 3);
        // The slope is the grid's: the corner at x = 2 lies between 0 and 2, at height 1, and the
        // middle of the cell before it at 0.5.
        Assert.Equal(0.5f, Walk(new(0.5f, 0, 2.5f), new(1.5f, 0, 2.5f)).Y, 3);
    }

    [Fact]
    public void Floors_above_each_other_are_joined_by_their_ramp_alone()
    {
        // A floor from 0 to 2, a ramp beside it that climbs 4 m, and a gallery that leads back over the floor.
        Vector3[] vertices =
        [
            new(0, 0, 0), new(2, 0, 0), new(2, 0, 1), new(0, 0, 1), new(6, 4, 0), new(6, 4, 1), new(7, 4, 0), new(7, 4, 1),
            new(7, 4, 2), new(6, 4, 2), new(1, 4, 2), new(1, 4, 1), new(0, 4, 2), new(0, 4, 1), new(0, 4, 0), new(1, 4, 0),
        ];
        (int Vertex, int Neighbour)[] edges =
        [
            (0, -1), (1, 1), (2, -1), (3, -1),
            (1, -1), (4, 2), (5, -1), (2, 0),
            (4, -1), (6, -1), (7, -1), (8, -1), (9, 3), (5, 1),
            (11, -1), (5, 2), (9, -1), (10, 4),
            (14, -1), (15, -1), (11, 3), (10, -1), (12, -1), (13, -1),
        ];
        LoadMesh(new WalkMesh
        {
            Vertices = vertices,
            FirstEdges = [0, 4, 8, 14, 18, 24],
            Edges = [.. edges.Select(edge => new WalkMeshEdge(edge.Vertex, edge.Neighbour))],
        });

        Assert.Equal(2, PathOf(new(-1.5f, 0, 0.5f), new(-0.5f, 0, 0.5f)).Length);
        // Start and goal are almost above each other, so the path has to climb the ramp and turn
        // beyond x = 6, which is below -6 in the world's mirrored coordinates.
        Assert.Contains(PathOf(new(-1.5f, 0, 0.5f), new(-0.5f, 4, 0.5f)), point => point.X < -6);
        // The start's height chooses the floor, and the ray stays on it although its goal is given
        // at height 0.
        Assert.Equal(4, Walk(new(-0.5f, 4, 0.5f), new(-0.5f, 0, 1.5f)).Y);
    }

    [Fact]
    public void A_small_file_of_huge_polygons_takes_little_memory()
    {
        const int Polygons = 1000;
        // Each triangle covers 2 million square metres, so a lookup that listed the polygons for
        // each square metre would need 2 billion entries. The limit is 8 MiB, including the
        // writing of the file.
        var mesh = new WalkMesh
        {
            Vertices = [new(0, 0, 0), new(2000, 0, 0), new(0, 0, 2000)],
            FirstEdges = [.. Enumerable.Range(0, Polygons + 1).Select(polygon => 3 * polygon)],
            Edges = [.. Enumerable.Range(0, 3 * Polygons).Select(edge => new WalkMeshEdge(edge % 3, -1))],
        };
        long before = GC.GetAllocatedBytesForCurrentThread();
        LoadMesh(mesh);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 8 << 20);
    }

    [Fact]
    public void A_mesh_with_wrong_numbers_still_answers()
    {
        byte[] file = GroundDrawing.Parse(Kinds + "..2.\n.##.\n....\n#...").ToWalkMesh().Write();
        // One byte after the other is damaged. Whether the file still loads is left open, so there
        // is no assertion: the test fails if a call throws or does not return.
        for (int i = 0; i < file.Length; i++)
        {
            byte[] damaged = [.. file];
            damaged[i] ^= 0x41;
            _files.SetBytes("damaged.pav", damaged);
            NavMesh.LoadNav("damaged.pav");
            NavMesh.Raycast(-0.5f, 0, 1.5f, -3.5f, 0, 3.5f, out _, out _, out _);
            NavMesh.QueryPathSimple(-0.5f, 0, 1.5f, -3.5f, 0, 3.5f, out _);
        }
    }

    [Fact]
    public void Questions_about_the_ground_leave_no_garbage()
    {
        Load("......\n.####.\n......");
        LoadMesh("......\n.####.\n......");
        List<Vector2> way = [];
        // The first round lets buffers and the list grow to the size they need. The second then
        // has to manage with them, which also means that the array of path points is reused from
        // call to call.
        Ask();
        long before = GC.GetAllocatedBytesForCurrentThread();
        Ask();
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());

        void Ask()
        {
            _ground.GetPositionHeight(2.5f, 0.5f, float.NaN);
            _ground.CreatePath(new(2, 0), new(2, 2), MateScene.FindPathType.Normal, 0, way);
            NavMesh.Raycast(-2.5f, 0, 0.5f, -2.5f, 0, 2.5f, out _, out _, out _);
            NavMesh.QueryPathSimple(-2.5f, 0, 0.5f, -2.5f, 0, 2.5f, out _);
        }
    }

    public void Dispose()
    {
        NavMesh.ReleaseNav();
        _files.Dispose();
    }

    private void Load(string map) => Load(GroundDrawing.Parse(Kinds + map).ToWalkGrid().Write());

    private void Load(byte[] file)
    {
        _files.SetBytes("scene.block", file);
        Assert.True(_ground.LoadMateInfo("scene.block"));
    }

    /// <summary>
    /// Grid and mesh come from the same drawing, so their cells have the same coordinates apart
    /// from the mirrored x.
    /// </summary>
    private void LoadMesh(string map) => LoadMesh(GroundDrawing.Parse(Kinds + map).ToWalkMesh());

    private void LoadMesh(WalkMesh mesh)
    {
        _files.SetBytes("scene.pav", mesh.Write());
        Assert.True(NavMesh.LoadNav("scene.pav"));
    }

    private void LoadRandomMap(Random random, int oneIn)
    {
        const int Size = 24;
        string map = string.Join('\n', Enumerable.Range(0, Size).Select(_ =>
            new string([.. Enumerable.Range(0, Size).Select(_ => random.Next(oneIn) == 0 ? '#' : '.')])));
        Load(map);
        LoadMesh(map);
    }

    private Vector3 FreePoint(Random random)
    {
        // Draws until it hits a free cell, so a grid with at least one must have been loaded
        // before.
        while (true)
        {
            (int x, int z) = (random.Next((int)_ground.mateWidth), random.Next((int)_ground.mateHeight));
            if (!_ground.IsBlock((uint)x, (uint)z, false))
                return new Vector3(x + 0.5f, 0, z + 0.5f);
        }
    }

    /// <summary>Where a ray over the mesh ends, in the world's coordinates.</summary>
    private static Vector3 Walk(Vector3 from, Vector3 to)
    {
        NavMesh.Raycast(-from.X, from.Y, from.Z, -to.X, to.Y, to.Z, out float x, out float y, out float z);
        return new Vector3(-x, y, z);
    }

    private static Vector3[] PathOf(Vector3 from, Vector3 to)
    {
        // The array can be longer than the path and is reused by the next query. Hence just the
        // first count groups of three are taken, and copied.
        int count = NavMesh.QueryPathSimple(-from.X, from.Y, from.Z, -to.X, to.Y, to.Z, out float[] points);
        return [.. points.Chunk(3).Take(count).Select(point => new Vector3(-point[0], point[1], point[2]))];
    }

    private sealed class Near : IEqualityComparer<(float X, float Z)>
    {
        public bool Equals((float X, float Z) a, (float X, float Z) b) => MathF.Abs(a.X - b.X) < 0.02f && MathF.Abs(a.Z - b.Z) < 0.02f;

        /// <summary>
        /// Points that count as equal need equal hash codes, and with a tolerance a constant is the
        /// simple way to keep that rule.
        /// </summary>
        public int GetHashCode((float X, float Z) point) => 0;
    }
}
