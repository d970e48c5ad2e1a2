/*
 * Checks how the tables for triggers, jumps, gates and monsters turn their rows into values and
 * answers. A test writes small CSV texts into a TableFiles, which serves them to the table code
 * through DataManager.ReadFile, loads a provider and compares what it returns. Trigger and Gates
 * do this for one trigger row and for a chain of gates. Both dispose their files before they
 * return, so what a test asks afterwards must already have been read by Load.
 */
using System.Numerics;

namespace Client.Tests.Resources.Tables;

[Collection("Runtime")]
public class PlacementTableTests
{
    private const string TriggerColumns =
        "nId:i32,nSceneId:i32,fPosX:float,fPosZ:float,fWidth:float,fHeight:float,"
        + "sData:string,nShowRes:i32,fDirDeg:float,bInitInActive:bool\n";

    [Fact]
    public void A_trigger_covers_whole_cells_with_its_edges()
    {
        // The row puts the trigger at 10.7 and -3.9 with sizes 5 and 4. The place is cut toward
        // zero to 10 and -3, and the half sizes become 3 and 2. So 13 and -5 lie on the edges and
        // still count, 13.01 doesn't, and the height of 99 plays no part.
        TriggerInfo trigger = Trigger("door;1");
        Assert.Equal((new Vector2(10, -3), new Vector2(3, 2)), (trigger.center, trigger.extent));
        Assert.True(trigger.Contains(new Vector3(13, 99, -5)));
        Assert.False(trigger.Contains(new Vector3(13.01f, 0, -5)));
        Assert.Equal((-1, null), (trigger.dataType, trigger.datas));
    }

    [Fact]
    public void A_jump_knows_its_landings_and_areas()
    {
        // The three numbers behind the leading 4 are the landing. Near the end, 5;0;3 is expected
        // as 5, 1, 3, so the 0 in the middle comes out as 1, and the last two numbers are the
        // areas. A list that stops after the landing is refused.
        TriggerInfo jump = Trigger("4;1;0;2;0;0;0;0;0;0;5;0;3;7;8");
        Assert.Equal((1, new Vector3(1, 0, 2), new Vector2(1, 2)), (jump.posSize, jump.destPos[0], jump.lastDestPos));
        Assert.Equal([5, 1, 3], jump.tJumpUpIndex);
        Assert.Equal((7, 8), (jump.fromArea, jump.destArea));
        Assert.Equal([0, 0, 0, 0, 0], [.. jump.tJumpReadyIndex, .. jump.tJumpRestIndex]);
        Assert.Throws<TableException>(() => Trigger("4;1;0;2"));
    }

    [Theory]
    [InlineData("1>2 2>3", 1, 3, "2>3")]
    [InlineData("1>2 2>3", 1, 2, "1>2")]
    [InlineData("1>2 2>1", 1, 3, null)]
    [InlineData("1>2 1>4 2>3 4>5", 1, 5, "4>5")]
    public void The_last_gate_on_the_way_is_found(string gates, int from, int to, string? expected)
    {
        // The answer is the gate that enters the target, not the first one to walk to: from 1 to 3
        // it is 2>3. The third case is a circle that must end without a result, and the fourth
        // leads through a branch beside a dead end.
        GateInfo? found = Gates(gates).GetGateToTargetScene(from, to);
        Assert.Equal(expected, found is null ? null : $"{found.nSceneId}>{found.nTargetSceneId}");
    }

    [Theory]
    [InlineData(9.5f, 10, 9.6f, 10, true)]
    [InlineData(8, 10, 10, 12, true)]
    [InlineData(0, 10.5f, 20, 10.5f, true)]
    [InlineData(8, 10.5f, 9.5f, 12, false)]
    [InlineData(0, 0, 5, 5, false)]
    public void A_step_meets_a_trigger_also_when_it_only_passes_through(float fromX, float fromZ, float toX, float toZ, bool meets)
    {
        var trigger = new TriggerInfo();
        // The rectangle reaches from 9 to 11 on both axes. The step from (8, 10.5) to (9.5, 12) is
        // at z 11.5 when it reaches x 9, so it misses, although a box around the step would
        // overlap the rectangle.
        trigger.SetRectangle(10, 10, 2, 2);
        Assert.Equal(meets, trigger.Intersect(new(fromX, 0, fromZ), new(toX, 0, toZ)));
    }

    [Fact]
    public void The_search_for_a_gate_gives_up_after_a_hundred_scenes()
    {
        GateDataProvider gates = Gates(string.Join(' ', Enumerable.Range(1, 150).Select(scene => $"{scene}>{scene + 1}")));
        // Scene 101 lies behind the hundredth gate and 102 behind the next. The chain goes on to
        // 151, so only the limit can cause the null.
        Assert.NotNull(gates.GetGateToTargetScene(1, 101));
        Assert.Null(gates.GetGateToTargetScene(1, 102));
    }

    [Fact]
    public void Monsters_have_flags_and_their_models_a_height()
    {
        using TableFiles files = TableFiles.OfDemo();
        files["configs/monster/monster.csv"] =
            "Id:u16,ModelId:u16,Height:float,F0:u8,F3:u8,F8:u8,nShowName:i32\n7,20,3,1,2,0,2\n8,20,4,0,0,1,0";
        var monsters = new MonsterDataProvider();
        monsters.Load();
        // A column F with number n sets bit n for a value other than 0: F0=1 and F3=2 give 1 + 8 =
        // 9, F8=1 gives 256. Both monsters share model 20, whose height stays that of the first
        // row, and an unknown model gets 2.2.
        Assert.Equal((9u, 256u), (monsters.GetMonsterInfo(7)!.flag, monsters.GetMonsterInfo(8)!.flag));
        Assert.Equal(MonsterInfo.VisibleType.eAttackShow, monsters.GetMonsterInfo(7)!.nShowName);
        Assert.Equal((3f, 2.2f), (monsters.GetModelHeight(20), monsters.GetModelHeight(21)));
    }

    private static TriggerInfo Trigger(string data)
    {
        using TableFiles files = TableFiles.OfDemo();
        // The data goes into the row unquoted, so it must hold no comma; its own parts are split
        // by semicolons.
        files["configs/scene/sceneTrigger.csv"] = TriggerColumns + $"1,1,10.7,-3.9,5,4,{data},0,0,0";
        var npcs = new NPCDataProvider();
        npcs.Load();
        return Assert.Single(npcs.GetSceneTrigger(1)!);
    }

    private static GateDataProvider Gates(string gates)
    {
        // A gate's position in the list becomes its id: "1>2 2>3" gives the rows 0,1,2 and 1,2,3.
        using var files = new TableFiles
        {
            ["configs/scene/sceneGate.csv"] = "nId:i32,nSceneId:i32,nTargetSceneId:i32\n" +
                string.Join('\n', gates.Split(' ').Select((gate, id) => $"{id},{gate.Replace('>', ',')}")),
        };
        var provider = new GateDataProvider();
        provider.Load();
        return provider;
    }
}
