/*
 * Checks which tiles of a map are loaded, placed and dropped as the position they follow moves
 * along x. A SceneRig enters the heath before each test; a test then lets a spawned hero walk, or
 * sets the position by hand through Walk and lets time pass. The outcome is read from Columns,
 * where each digit stands for a column of tiles that is there, and from the scene archives still
 * held.
 */
using Corelay.Formats;
using Engine;
using static Client.Tests.Scene.SceneRig;

namespace Client.Tests.Scene;

[Collection("Runtime")]
public sealed class TileTests : IDisposable
{
    private readonly SceneRig _rig = new();

    public TileTests() => _rig.Enter(Heath);

    private TestWorld World => _rig.World;

    public void Dispose() => _rig.Dispose();

    [Fact]
    public void Tiles_come_ahead_of_the_walker_and_go_ten_seconds_after_he_has_last_left_them()
    {
        SceneObject first = SceneObject.Find("Map/Group_0_0")!;
        Walk(to: 65, seconds: 6);
        Assert.Equal("0123", Columns);
        // The second spent at 55 must restart the ten-second count of column 0. Without a restart,
        // 6 + 1 + 9.5 seconds would have gone by at the next check and the tile would be dead.
        Walk(to: 55, seconds: 1);
        Walk(to: 65, seconds: 9.5f);
        Assert.True(first.IsAlive());
        World.Advance(1);
        Assert.Equal("123", Columns);
        Assert.DoesNotContain(_rig.SceneArchives, path => path.Contains("_0_0"));

        Walk(to: 125, seconds: 1);
        // Only one second has passed at 125, so columns 1 and 2 have not waited out their ten
        // seconds and must go with this call.
        Util.ClearMemory();
        Assert.Equal("34", Columns);
    }

    [Fact]
    public void The_window_follows_the_hero_without_a_hole_around_him()
    {
        LocalPlayer hero = World.SpawnHero(5, 5);
        hero.PathTo(LogicManager.sceneId, 140, 5);
        // The condition also holds the assertion, so the window is checked all along the way. At x
        // = 70, (70 + 20) / 30 gives column 3; near the end the result is capped at 4, the last
        // column.
        World.Until(() =>
        {
            float x = hero.TF.Position.X;
            Assert.Contains($"{(int)Math.Min(4, (x + 20) / 30)}", Columns);
            return x > 139;
        });
        World.Advance(10);
        Assert.Equal("34", Columns);
    }

    [Fact]
    public void A_tile_that_comes_after_it_was_given_up_is_neither_placed_twice_nor_held()
    {
        _rig.Content.Holds = path => path == Tile(2) || path == Tile(4);
        Walk(to: 95, seconds: 1);
        Walk(to: 5, seconds: 11);
        // Column 2 is wanted again while its first load is still held back, whereas column 4 stays
        // unwanted when both arrive.
        Walk(to: 35, seconds: 1);
        _rig.Content.ReleaseAll();
        World.Settle();
        Assert.Equal("012", Columns);
        Assert.Equal(7, _rig.SceneArchives.Count());
    }

    [Fact]
    public void During_a_cut_scene_no_tile_comes_or_goes()
    {
        World.SpawnHero(5, 5);
        World.Content[PlotScript.PathOf(901)] = Plot.PlotRig.Write("15 End");
        World.Lua("PlotLua = setmetatable({}, { __index = function() return function() end end }) Export2Lua.PlayPlot(901, nil)");
        // Twelve seconds would be enough to drop the columns left behind, so an unchanged "01"
        // shows that the cut scene stops both coming and going.
        Walk(to: 125, seconds: 12);
        Assert.Equal((true, "01"), (Managers.Plot.IsPlaying(), Columns));
        World.Until(() => !Managers.Plot.IsPlaying());
        Walk(to: 125, seconds: 11);
        Assert.Equal("34", Columns);
    }

    [Fact]
    public void With_the_budget_spent_one_piece_is_placed_in_each_frame()
    {
        // Each reading of the clock adds 6 ms, so the budget is used up by the mere asking.
        World.Runtime.Clock.BudgetClock = () => World.BudgetMilliseconds += 6;
        List<int> placed = [];
        World.Stepped += () => placed.Add(Columns.Length + SceneObject.Find("Effect_0_0")!.Transform.Parent!.ChildCount);
        Walk(to: 95, seconds: 1);
        // Distinct keeps the order of first appearance, so a frame that placed two pieces would
        // leave a gap in the run from 4 to 10.
        Assert.Equal([4, 5, 6, 7, 8, 9, 10], placed.Distinct());
    }

    private void Walk(float to, float seconds)
    {
        // The position jumps to the target at once; the seconds are time spent there.
        Managers.Tiles.SetPosition(to, 5);
        World.Advance(seconds);
    }
}
