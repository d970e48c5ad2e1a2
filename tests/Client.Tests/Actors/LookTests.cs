using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class LookTests : IDisposable
{
    /// <summary>
    /// Row 901 serves the dress test further down. Its first two start times, 0.31 and 0.81, lie
    /// half a cycle apart, one for each foot, and the third is smaller than both, so the columns
    /// are not in rising order.
    /// </summary>
    private readonly TestWorld _world = Cast.World(content => content.AddRows(
        "configs/player/foot_print.csv",
        $"Type=1;Id=901;Count=3;StartTime1=0.31;FootPrintEffect1={Cast.Prints};StartTime2=0.81;FootPrintEffect2={Cast.Prints};"
        + $"StartTime3=0.06;FootPrintEffect3={Cast.Prints}"));

    public void Dispose() => _world.Dispose();

    [Theory]
    [InlineData(0, 0, "robe: hand_r/weapon0_0")]
    [InlineData(1, 1, "robe: hand_r/weapon0_0 back/backquiver wings/wingsfeathers")]
    [InlineData(0, 1, "robe: hand_r/weapon0_0 wings/wingsfeathers")]
    public void Each_part_hangs_on_the_bone_for_its_kind_also_when_it_is_used_again(ushort back, ushort wings, string outfit)
    {
        // The second life is dressed from the clones that RemoveActor gave back at the end of the
        // first. A part that kept its old parent or stayed inactive in the pool would fail only in
        // this round.
        for (int life = 0; life < 2; life++)
        {
            Player player = _world.NewPlayer();
            player.SetBodyAndWeapon(1, 1, back, wings, 0, true);
            _world.Settle();

            // The first element is the body, which is checked by its own name, so only the parts
            // after it are listed with the bone that each hangs on.
            IEnumerable<string> parts = player.showObj![1..].Select(part => $"{part.Transform.Parent!.Name}/{part.Name}");
            Assert.Equal(outfit, $"{player.model!.Name}: {string.Join(' ', parts)}");
            Assert.All(player.showObj, part => Assert.True(part.IsActiveInHierarchy));
            ActorMgr.RemoveActor(player.globalId, true);
        }
    }

    [Theory]
    [InlineData("robe", "plain")]
    [InlineData("plain", "robe")]
    public void The_plain_look_stands_in_and_never_replaces_the_real_one(string late, string meanwhile)
    {
        _world.Content.Holds = path => path == Cast.PartArchive(late);
        Player player = _world.NewPlayer();
        _world.Change(player, Player.DescType.eBody, 1);
        _world.Settle();
        Assert.Equal(meanwhile, player.model!.Name);

        _world.Content.ReleaseAll();
        _world.Settle();

        Assert.Equal("robe", player.model!.Name);
        Assert.Equal(2, ActorMgr.Models.LentCount);
    }

    [Theory]
    [InlineData("00901", "00000")]
    [InlineData("00000", "00901")]
    public void The_placeholder_stands_in_and_never_replaces_the_real_model(string late, string meanwhile)
    {
        // The same two orders for a monster: 00901 is its real model and 00000 the placeholder.
        // One clone is lent in the end, whichever came first.
        _world.Content.Holds = path => path.Contains(late, StringComparison.Ordinal);
        Monster toad = _world.Settled(_world.NewMonster());
        Assert.Equal(meanwhile, toad.model!.Name);

        _world.Content.ReleaseAll();
        _world.Settle();

        Assert.Equal("00901", toad.model!.Name);
        Assert.Equal(1, ActorMgr.Models.LentCount);
    }

    [Fact]
    public void The_body_that_the_hero_gives_back_loses_his_shader()
    {
        LocalPlayer hero = _world.SpawnHero();
        SceneObject body = hero.model!;
        // The renderer is fetched while the hero wears the body. It stays valid because the same
        // clone is lent again below, so its shader can be compared before and after.
        Renderer skin = body.FindChild("body")!.GetComponent<Renderer>()!;
        Assert.EndsWith("-Local", skin.SharedMaterial!.Shader.Name);

        // Disconnecting sends the hero's body back to the pool, and the first player spawned after
        // the new connection is lent that very clone, as Assert.Same proves. Without this the
        // shader check would look at a body that nobody wears.
        _world.Disconnect();
        _world.Connect();
        CustomActor other = _world.Spawn(ActorType.ePlayer, 10, 10);

        Assert.Same(body, other.model);
        Assert.StartsWith("Kaldrun/Character", skin.SharedMaterial.Shader.Name);
    }

    [Theory]
    [InlineData(QualityLevels.High, QualityLevels.Low, "Kaldrun/CharacterLow")]
    [InlineData(QualityLevels.Low, QualityLevels.High, "Kaldrun/Character")]
    public void What_a_player_puts_on_after_a_change_of_the_quality_level_has_its_shader_too(
        QualityLevels before, QualityLevels after, string shader)
    {
        Managers.Quality.level = before;
        Player player = _world.Settled(_world.NewPlayer());
        // The level changes while he is a toad, so his own body is not the model on show at that
        // moment. It must still have the right shader when Transform(0) brings it back.
        player.Transform(Cast.Toad);
        _world.Settle();

        Managers.Quality.level = after;
        player.Transform(0);
        Assert.Equal([shader], Shaders());
        // This part is loaded only after the change of level, which covers the second way in: a
        // fresh clone has to get the shader of the current level, not the one from its archive.
        _world.Change(player, Player.DescType.eAnQi, Cast.Aura);
        _world.Settle();
        Assert.Equal([shader, shader], Shaders());

        // A local function, so each call walks the current model again: one skinned renderer at
        // first, two once the new part is on.
        IEnumerable<string> Shaders() => player.model!.GetComponentsInChildren<SkinnedRenderer>().Select(r => r.SharedMaterial!.Shader.Name);
    }

    [Fact]
    public void The_parts_that_a_hidden_player_gives_back_are_ready_to_move()
    {
        Player player = _world.NewPlayer();
        player.SetWingsId(1, true);
        _world.Settle();
        // The spread copies the components into an array now, while body and wings are still worn.
        // After Clear the player no longer leads to them.
        Animation[] animations = [.. player.model!.GetComponentsInChildren<Animation>()];

        player.SetVisible(false);
        ActorMgr.Clear();

        Assert.Equal([true, true], animations.Select(animation => animation.Enabled));
    }

    [Fact]
    public void A_look_with_a_broken_part_leaves_the_old_one_and_holds_no_clone()
    {
        Player player = _world.Settled(_world.NewPlayer());
        // The failure is set only after the plain look has settled, so it hits the sword of the
        // new look and nothing of the old one.
        _world.Content.Fails = path => path == Cast.PartArchive("sword");

        player.SetBodyAndWeapon(1, 1, 1, 1, 0, true);
        _world.Settle();

        Assert.Single(_world.TakeErrors());
        // A look is taken whole or not at all: the body and the other parts that did load must go
        // back, which leaves just the two clones of the old look.
        Assert.Equal(("plain", 2), (player.model!.Name, ActorMgr.Models.LentCount));
    }

    [Fact]
    public void A_player_for_whom_there_is_no_room_loads_nothing_until_he_is_shown()
    {
        // With no places left the new player starts hidden. His body is still noted while he is
        // hidden, and SetVisible(true) starts the load, so he appears in the robe without another
        // message.
        ActorMgr.LeftViewPlayer = 0;
        Player player = _world.NewPlayer();
        _world.Change(player, Player.DescType.eBody, 1);
        _world.Settle();
        Assert.Equal((false, 0), (player.IsVisible(), ActorMgr.Models.LentCount));

        player.SetVisible(true);
        _world.Settle();

        Assert.Equal("robe", player.model!.Name);
    }

    [Fact]
    public void Wings_follow_the_body_and_another_players_go_when_the_setting_says_so()
    {
        LocalPlayer hero = _world.SpawnHero();
        Player player = _world.NewPlayer();
        _world.Change(player, Player.DescType.eWings, 1);
        _world.Advance(2);
        // The wings are the last element here because they are the last part that was added.
        Animation wings = player.showObj![^1].GetComponent<Animation>()!;
        Assert.Equal("Idle", Cast.Playing(wings));
        _world.Walk(player, 15, 10);
        Assert.Equal("Run", Cast.Playing(wings));

        // The inner assignment sets the hero's field and yields the number for the stored setting,
        // so both agree. ShowSelf takes the wings off other players, which shortens the array to
        // two.
        _world.Runtime.Settings.SetInt(Player.WingsShowTypeKey, hero.WingsShowType = (int)Player.WingShow.ShowSelf);
        _world.Advance(2);

        Assert.Equal(2, player.showObj.Length);
    }

    [Fact]
    public void The_treasure_lags_behind_its_owner_and_the_scripts_can_hide_it_for_a_while()
    {
        Player player = _world.NewPlayer();
        _world.Change(player, Player.DescType.eFlyback, Cast.Treasure);
        _world.Settle();
        Vector3 place = player.flyBackModelTf!.Position;

        // The owner jumps 5 units along x. After 0.15 seconds the treasure has not left its old
        // place, and 4 seconds later it has made up the full distance.
        player.SetPosition(15, 10);
        _world.Advance(0.15f);
        AssertNear(place, player.flyBackModelTf.Position);
        _world.Advance(4);
        AssertNear(place + new Vector3(5, 0, 0), player.flyBackModelTf.Position);

        player.ChangeFaBaoShowState();
        Assert.Null(player.flyBackModel);
        player.ChangeFaBaoShowState();
        Assert.NotNull(player.flyBackModel);
    }

    [Fact]
    public void Footprints_go_back_to_their_own_model_and_late_ones_are_refused()
    {
        Player player = _world.NewPlayer();
        // The third round asks again for the prints of the first, which were given back in the
        // second. The name shows that the clone came from its own model and not from the one
        // returned last.
        foreach (ushort prints in (ushort[])[Cast.Prints, Cast.OtherPrints, Cast.Prints])
        {
            _world.Change(player, Player.DescType.eFootPrint, prints);
            _world.Settle();
            Assert.Equal($"prints{prints}_h", player.footprintModel!.Name);
        }

        // Dropping the idle clones forces a real load for the next change. The change to 0 then
        // comes before that load ends, so its answer has to be refused and must not count as lent.
        ActorMgr.ClearMemoryProc();
        _world.Change(player, Player.DescType.eFootPrint, Cast.OtherPrints);
        _world.Change(player, Player.DescType.eFootPrint, 0);
        _world.Settle();

        Assert.Null(player.footprintModel);
        Assert.Equal(2, ActorMgr.Models.LentCount);
    }

    [Fact]
    public void A_dress_leaves_a_print_at_each_foots_share_of_the_run()
    {
        Player player = _world.Settled(_world.NewPlayer(5, 10));
        _world.Change(player, Player.DescType.dressFootPrint, 901);
        List<float> places = [];
        // Runs after each step and notes where prints have appeared. Except drops the places
        // already in the list, so a print that lives for many steps counts once and the order of
        // appearance is kept.
        _world.Stepped += () => places.AddRange(SceneObject.FindComponents<ParticleSystem>()
            .Where(print => print.Name.StartsWith("prints", StringComparison.Ordinal))
            .Select(print => print.Transform.Position.X).Except(places));

        _world.Walk(player, 14, 10);
        _world.Advance(3);

        // The pattern repeats after 5 units, 6 to 11 and 8 to 13, with the other foot about
        // halfway between.
        Assert.Equal([6, 8, 11, 13], places.Select(x => MathF.Round(x)));
    }

    [Theory]
    [InlineData(false, "[S12]Alice", "Alice")]
    [InlineData(true, "[S12]Alice", "[S12]Alice")]
    [InlineData(false, "Bob", "Bob")]
    public void The_servers_tag_shows_only_where_servers_meet(bool isWorld, string sent, string shown)
    {
        // Outside the common world the tag in brackets is cut off; inside it stays. A name without
        // a tag passes unchanged, which the third case checks.
        ActorMgr.SetIsWorldFlagAndUpdatePlayName(isWorld);
        Player player = _world.NewPlayer();
        _world.Lua("function GetCelebrityColors() return 'FFFFFF' end");

        _world.Receive(new S2C.PlayerExtDesc { ActorId = player.globalId, Name = sent, Celebrity = 1 });
        _world.Receive(new S2C.PlayerFamily(player.globalId, 7, "Oak", 2, "Elder"));

        Assert.Equal((shown, "Oak·Elder"), (player.actorName, player.title));
    }
}
