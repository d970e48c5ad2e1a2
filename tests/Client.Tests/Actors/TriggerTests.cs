/*
 * Checks scene triggers: when the hero sets one off, what the server and the scripts hear, and how
 * jumps appear, carry him and go away. Each test builds its own world, since the trigger table
 * differs, and disposes it by using. World writes the table and records the script calls, StepTo
 * moves the hero, and Jumps lists the jump triggers that are in force.
 */
using System.Numerics;
using Corelay.Formats;

namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class TriggerTests
{
    /// <summary>
    /// Fills the columns from nSceneId to fHeight; a row puts nId before it and sData, nShowRes,
    /// fDirDeg and bInitInActive after it.
    /// </summary>
    private const string Place = "1,10,10,4,4";

    /// <summary>
    /// The first number of the data picks the action. A missing or unreadable value does no harm to
    /// the step itself: "5;9;x" passes 0 for x, "3;ferry" calls nothing, and the server is told in
    /// each case.
    /// </summary>
    [Theory]
    [InlineData("2;7", "SceneTriggerGuide 7")]
    [InlineData("3;8", "SceneTriggerEvent 8")]
    [InlineData("5;9;x", "SceneTriggerBuff 9 0")]
    [InlineData("3;ferry", "")]
    [InlineData("4;0;0;0;0;0;0;0;0;0;1;1;1;1;2", "")]
    public void Stepping_on_a_trigger_tells_the_server_and_runs_its_action(string data, string call)
    {
        using TestWorld world = World($"1,{Place},{data},0,0,0");
        world.SpawnHero();

        StepTo(world, 10);

        Assert.Equal([new C2SBattle.Trigger(1)], world.Sent<C2SBattle.Trigger>());
        Assert.Equal(call, string.Concat(world.Calls()));
        Assert.Equal(10, world.Hero.GetPositon().X);
    }

    [Fact]
    public void The_one_that_he_starts_in_fires_only_when_he_comes_back_and_then_repeats_without_the_server()
    {
        using TestWorld world = World($"1,{Place},3;1,0,0,0", $"2,{Place},3;2,0,0,0");
        world.SpawnHero(10, 10);
        Assert.Empty(world.Calls());

        StepTo(world, 20);
        StepTo(world, 10);
        world.Runtime.Clock.ManualStep = 0.5f;
        world.Advance(45);

        // One call comes from the return to x = 10 and two more while he stands there, but the
        // server hears of the first alone. The second trigger, at the same place, stays silent.
        Assert.Equal(Enumerable.Repeat("SceneTriggerEvent 1", 3), world.Calls());
        Assert.Single(world.Sent<C2SBattle.Trigger>());
    }

    [Fact]
    public void A_jump_that_starts_switched_off_shows_and_carries_him_once_the_server_switches_it_on()
    {
        using TestWorld world = World($"1,{Place},4;30;0;10;0;0;0;0;0;0;1;1;1;1;2,901,90,1");
        world.SpawnHero();
        StepTo(world, 10);
        Assert.Null(Engine.SceneObject.Find("00901"));
        Assert.Empty(Jumps());

        ActorMgr.SetTriggerValid(1, true);
        world.Advance(3);

        // The model stands at the trigger's own 10, 10, while the hero lands at the 30, 0, 10 that
        // follow the 4 in the data.
        AssertNear(new Vector3(10, 0, 10), Assert.Single(Jumps()).Model!.Transform.Position);
        AssertNear(new Vector3(30, 0, 10), world.Hero.GetPositon());
        Assert.Equal(["Player.SetIsJumping true", "Player.SetIsJumping false"], world.Calls());
        // Resetting brings back the switched-off start, so the jump leaves the list.
        ActorMgr.ResetTriggers();
        Assert.Empty(Jumps());
        ActorMgr.DestroySceneTriggers();
        Assert.Equal(0, ActorMgr.Models.RefCountOf("Props/Prefabs/Character/Other/00901.prefab"));
    }

    [Fact]
    public void The_scripts_hear_of_no_jump_that_is_refused_and_a_lost_link_leaves_no_trigger()
    {
        using TestWorld world = World($"1,{Place},4;30;0;10;0;0;0;0;0;0;1;1;1;1;2,0,0,0");
        world.SpawnHero().SetPlayerMoveLimit(40, 40);

        StepTo(world, 10);
        Assert.Single(world.Sent<C2SBattle.Trigger>());
        Assert.Empty(world.Calls());

        world.Disconnect();
        Assert.Empty(Jumps());
    }

    private static TestWorld World(params string[] rows)
    {
        TestWorld world = Cast.World(content => content["configs/scene/sceneTrigger.csv"] = string.Join('\n', [
            "nId:i32,nSceneId:i32,fPosX:float,fPosZ:float,fWidth:float,fHeight:float,"
            + "sData:string,nShowRes:i32,fDirDeg:float,bInitInActive:bool",
            .. rows]));
        world.Record("SceneTriggerGuide", "SceneTriggerEvent", "SceneTriggerBuff", "Player.SetIsJumping");
        return world;
    }

    private static void StepTo(TestWorld world, float x)
    {
        // Sets the position outright instead of walking, then lets frames pass in which the
        // triggers can notice him.
        world.Hero.SetPosition(x, 10);
        world.Frames(2);
    }

    private static List<ActorMgr.TriggerObject> Jumps()
    {
        List<ActorMgr.TriggerObject> jumps = [];
        ActorMgr.GetSceneTriggerJump(jumps);
        return jumps;
    }
}
