/*
 * Tests the states in which a player does something on the spot: sitting, digging, collecting,
 * standing on guard and above all fishing. SetState plays the server's message; the player then
 * enters the posture, holds it in a loop and leaves it on state 0. Fishing also needs a rod and a
 * basket from one archive and clips from another, so many cases deal with things that arrive late,
 * move to a new body or must be gone afterwards. The archives for this are added to the world
 * before each case.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class PostureTests : IDisposable
{
    private const string Gear = "Props/Prefabs/Other/DiaoYu";
    private const string FishingClips = "Props/Art/Character/Role/Animation/nan/diaoyu";
    private const string ThroneClips = "throne";

    /// <summary>
    /// The six fishing clips are one second long each, so the waits in the tests can be counted in
    /// clips. They live outside the body's own archive and have to be added to the body when he
    /// starts to fish.
    /// </summary>
    private readonly TestWorld _world = Cast.World(content =>
    {
        content.AddArchive(Gear, ("yu_gan.json", """{"name": "yu_gan"}"""), ("yu_lou.json", """{"name": "yu_lou"}"""));
        content.AddArchive(FishingClips, [.. Enumerable.Range(1, 6).Select(step => Clip($"DiaoYu{step}"))]);
        content.AddArchive(ThroneClips, Clip("KingRideIdle"));
        content["script/Main.lua"] += " function IsMale() return true end";
    });

    public void Dispose() => _world.Dispose();

    [Theory]
    [InlineData(PlayerState.eSitdown, "SitDown", "SitLoop")]
    [InlineData(PlayerState.eDig, "CollectDown", "CollectLoop")]
    [InlineData(PlayerState.eCollect, "CollectDown", "CollectLoop")]
    public void A_posture_is_entered_held_and_left_and_a_newcomer_is_in_the_middle_of_it(PlayerState posture, string entry, string loop)
    {
        Player player = _world.Settled(_world.NewPlayer());
        Player newcomer = _world.NewPlayer();
        // A full description means that he was in the posture before he came into view. He
        // therefore starts in the loop, while the other player, whose state changes in sight,
        // plays the entry first.
        _world.Receive(new S2C.PlayerExtDesc { ActorId = newcomer.globalId, State = (uint)posture });

        SetState(player, posture);
        _world.Advance(0.5f);
        Assert.Equal((entry, loop), (player.Clip(), newcomer.Clip()));
        _world.Advance(3);
        Assert.Equal(loop, player.Clip());
        SetState(player, 0);
        _world.Frames(1);

        Assert.Equal("Idle", player.Clip());
    }

    [Fact]
    public void After_a_blow_he_stays_on_guard_for_six_seconds_and_then_relaxes()
    {
        Player player = _world.Settled(_world.NewPlayer());
        // A blow from himself does not put him on guard; the one below, with no attacker given,
        // does.
        player.Struck(player, 1, false, false, default);
        Assert.False(player.IsInFightState);

        player.Struck(null, 1, false, false, default);
        _world.Walk(player, 12, 10);
        Assert.Equal("FightRun", player.CurActionName);

        // The times add up: after 5.9 seconds he is still on guard, after 6.4 he is relaxing, and
        // after 7.4 he stands idle. The short walk ends well within the first span.
        foreach ((float seconds, string clip) in ((float, string)[])[(5.9f, "FightIdle"), (0.5f, "ToIdle"), (1, "Idle")])
        {
            _world.Advance(seconds);
            Assert.Equal(clip, player.Clip());
        }
    }

    [Theory]
    [InlineData(Gear)]
    [InlineData(FishingClips)]
    [InlineData("Props/Prefabs/Outfits/plain.prefab")]
    public void He_fishes_whichever_comes_last_and_nothing_stays_when_he_stops(string late)
    {
        // Each case holds back one of the three things he needs: gear, clips or body. The step
        // changes from Start to Idle meanwhile, so whatever comes last must join in at the current
        // step and not at the one it was ordered for.
        _world.Content.Holds = path => path == late;
        Player player = _world.NewPlayer();
        SetState(player, PlayerState.eFish, Player.FishType.Start);
        _world.Settle();
        SetState(player, PlayerState.eFish, Player.FishType.Idle);
        _world.Content.ReleaseAll();
        _world.Advance(3);
        Assert.Equal(("DiaoYu2", "diao_yu"), (player.Clip(), SceneObject.Find("yu_gan")?.Transform.Parent!.Name));
        AssertNear(Vector3.UnitX, SceneObject.Find("yu_lou")!.Transform.LocalPosition);

        SetState(player, 0);
        _world.Settle();

        Assert.Equal(("Idle", false), (player.Clip(), player.HasAction("DiaoYu2")));
        Assert.Null(SceneObject.Find("yu_gan") ?? SceneObject.Find("yu_lou"));
        // Stopping must also let go of both archives, or they would stay loaded for as long as the
        // game runs.
        Assert.Empty(_world.Content.Users.Keys.Intersect([Gear, FishingClips]));
    }

    [Theory]
    [InlineData(false, "DiaoYu2")]
    [InlineData(true, "Die")]
    public void He_goes_from_sitting_straight_to_fishing_unless_he_dies_before_the_rod_comes(bool dies, string clip)
    {
        Player player = _world.Settled(_world.NewPlayer());
        SetState(player, PlayerState.eSitdown);

        SetState(player, PlayerState.eFish, Player.FishType.Idle);
        // The death comes while rod and clips are still loading. Their arrival would otherwise
        // start the fishing clip on a dead player.
        if (dies)
            _world.Receive(new S2CBattle.Die(player.globalId, 0));
        _world.Advance(3);

        Assert.Equal(clip, player.Clip());
    }

    [Fact]
    public void Who_begins_to_fish_in_a_cast_that_one_still_sees_goes_on_fishing()
    {
        const ushort LanternRain = 205;
        Player player = _world.Settled(_world.NewPlayer());
        _world.Receive(new S2CBattle.LaunchPosture(player.globalId, LanternRain, -1, 1, 100, 0));
        _world.Frames(3);

        // The cast is still on show after three frames, so the new state arrives in the middle of
        // it. When the cast ends he must go on to the fishing loop and not to idle.
        SetState(player, PlayerState.eFish, Player.FishType.Idle);
        _world.Advance(5);

        Assert.Equal("DiaoYu2", player.Clip());
    }

    [Fact]
    public void A_full_description_without_fishing_takes_the_rod_away()
    {
        Player player = _world.NewPlayer();
        SetState(player, PlayerState.eFish, Player.FishType.Idle);
        _world.Advance(1);

        // The description leaves State at its default of 0, so it ends the fishing just as a state
        // message would.
        _world.Receive(new S2C.PlayerExtDesc { ActorId = player.globalId });
        _world.Advance(1);

        Assert.Null(SceneObject.Find("yu_gan") ?? SceneObject.Find("yu_lou"));
        Assert.Equal("Idle", player.Clip());
    }

    [Fact]
    public void A_named_action_on_the_way_ends_in_his_run()
    {
        Player player = _world.Settled(_world.NewPlayer());
        _world.Walk(player, 30, 10);

        // The action lasts 1000 milliseconds and the way is 20 units, so after two seconds the
        // action is over and he is still running.
        player.PlayerActionByName("Attack1", 1000, false, 0, 0, null, null);
        _world.Advance(2);

        Assert.Equal("Run", player.Clip());
    }

    [Fact]
    public void Rod_and_clips_go_over_to_a_new_body_and_stay_on_none_that_goes_back()
    {
        Player player = _world.NewPlayer();
        SetState(player, PlayerState.eFish, Player.FishType.Idle);
        _world.Advance(1);
        SceneObject plain = player.model!;

        // The old body goes back to the pool while he fishes on in the new one. The rod is moved,
        // not loaded a second time for each body to keep.
        _world.Change(player, Player.DescType.eBody, 1);
        _world.Advance(1);
        SceneObject robe = player.model!;
        Assert.Equal("DiaoYu2", player.Clip());
        Assert.NotNull(robe.FindInTree("yu_gan"));
        ActorMgr.RemoveActor(player.globalId, true);

        // Both bodies are in the pool by now and may be lent to someone else, who must find
        // neither the rod nor the added clips on them.
        Assert.All(
            [plain, robe], body => Assert.Equal((null, null), (body.FindInTree("yu_gan"), body.GetComponent<Animation>()!["DiaoYu2"])));
    }

    [Fact]
    public void The_heros_fishing_goes_on_by_itself_and_the_scripts_hear_of_each_step()
    {
        LocalPlayer hero = _world.SpawnHero();
        _world.Record("CBattleModule.OnFish", "OnStopFish");
        hero.setModelId(Cast.Job, true);
        // Sets the step that follows the present one by itself. Only two messages are received
        // below, yet the scripts hear of three events.
        hero.nextFishAct = (byte)Player.FishType.GoodIdle;

        SetState(hero, PlayerState.eFish, Player.FishType.Start);
        _world.Advance(5);
        SetState(hero, PlayerState.eFish, Player.FishType.FishPars);
        _world.Advance(3);

        Assert.Equal(["CBattleModule.OnFish 3", "CBattleModule.OnFish 4", "OnStopFish"], _world.Calls());
    }

    [Fact]
    public void A_riders_clip_that_the_body_lacks_is_loaded_once_from_where_the_scripts_say()
    {
        Player player = _world.Settled(_world.NewPlayer());
        player.SetMountId(Cast.Buffalo);
        _world.Settle();
        // Puts the name of a clip that the body does not have both among the ride clips and among
        // those that may be loaded later. The mount gets its clip by hand in the next statement,
        // so only the rider's is missing.
        ActionNames.Instance.RideIdle[0] = ActionNames.Instance.LoadedOnDemand[0] = "KingRideIdle";
        player.m_MountAnimation!.AddClip(player.m_MountAnimation["Idle"]!.Clip, "KingRideIdle");
        // The script counts how often it is asked for the path. One is the right number: a clip
        // that is still loading, or is there already, must not be asked for again. Lua numbers
        // come back as doubles, hence 1.0 below.
        _world.Lua($"asked = 0 function GetAnimationPath() asked = asked + 1 return '{ThroneClips}' end");

        player.SetAction(CustomActor.ActionType.Run, 0);
        _world.Advance(1);

        Assert.Equal(("KingRideIdle", 1.0), (player.Clip(), _world.Lua("return asked")));
    }

    /// <summary>
    /// Gives the file name and the content of a clip of length 1, in the form that AddArchive
    /// takes.
    /// </summary>
    private static (string, string) Clip(string name) => ($"{name}.clip.json", """{"length": 1}""");

    /// <summary>
    /// The step matters only for fishing, so the other postures leave it at 0.
    /// </summary>
    private void SetState(Player player, PlayerState state, Player.FishType step = 0) =>
        _world.Receive(new S2C.UpdatePlayerState(player.globalId, (uint)state, (byte)step));
}
