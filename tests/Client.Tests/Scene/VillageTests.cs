/*
 * Turns the demo's ground drawing into a walk grid and a walk mesh, loads both, and looks for a
 * way from NPC 1 to the NPCs, monster spawns, gates and triggers of scene 1. The two files must be
 * set before they are loaded, and the tables must be loaded before places are read from them. Grid
 * and mesh are asked separately, so a place that only one of them reaches fails the test.
 */
using System.Numerics;
using Client.Tests.Tables;
using Corelay.Formats;

namespace Client.Tests.Scene;

/// <summary>The demo's village as its tables and its drawing of the ground make it.</summary>
[Collection("Runtime")]
public sealed class VillageTests : IDisposable
{
    private readonly TableFiles _files = TableFiles.OfDemo();

    [Fact]
    public void Everybody_in_the_village_can_be_reached_on_foot()
    {
        GroundDrawing drawing = GroundDrawing.Parse(File.ReadAllText(Path.Combine(Repository.DemoContent, "configs/block/QingXi/1.ground")));
        _files.SetBytes("village.block", drawing.ToWalkGrid().Write());
        _files.SetBytes("village.pav", drawing.ToWalkMesh().Write());
        var ground = new MateScene();
        Assert.True(ground.LoadMateInfo("village.block") && NavMesh.LoadNav("village.pav"));
        var npcs = new NPCDataProvider();
        var monsters = new MonsterDataProvider();
        var gates = new GateDataProvider();
        npcs.Load();
        monsters.Load();
        gates.Load();

        NPCInfo elder = npcs.GetNPCInfo(1)!;
        (string Name, float X, float Z)[] places =
        [
            .. npcs.GetSceneNpcInfo(1)!.Select(npc => (npc.sName, npc.nPosX, npc.nPosZ)),
            .. monsters.GetMonsterRespawnInfo(1)!.Select(spawn => ($"monster {spawn.nMonsterId}", spawn.nPosX, spawn.nPosZ)),
            .. gates.GetSceneGateInfo(1)!.Select(gate => (gate.sName, gate.nPosX, gate.nPosZ)),
            .. npcs.GetSceneTrigger(1)!.Select(trigger => ($"trigger {trigger.nId}", trigger.center.X, trigger.center.Y)),
        ];
        // CreatePath needs a list to write to; only its result is looked at here, so one list
        // serves all places.
        List<Vector2> way = [];
        foreach ((string name, float x, float z) in places)
        {
            uint result = ground.CreatePath(new(elder.nPosX, elder.nPosZ), new(x, z), MateScene.FindPathType.Normal, 0, way);
            Assert.True(result != 1, $"no way on the grid to {name} at {x}, {z}");
            // The mesh has x mirrored against the tables, so both ends are negated: a place at x =
            // 12 is asked for at -12.
            Assert.True(NavMesh.QueryPathSimple(-elder.nPosX, 0, elder.nPosZ, -x, 0, z, out _) > 0, $"no way on the mesh to {name} at {x}, {z}");
        }
        // NaN goes in as the third argument because it can't pass for 0.3 if it comes back.
        Assert.Equal(0.3f, ground.GetPositionHeight(elder.nPosX, elder.nPosZ, float.NaN), 3);
    }

    public void Dispose()
    {
        // The mesh is held statically, so it would otherwise outlive this test.
        NavMesh.ReleaseNav();
        _files.Dispose();
    }
}
