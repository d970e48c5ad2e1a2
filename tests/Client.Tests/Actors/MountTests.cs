/*
 * Tests riding, and how it gets on with fights, gestures, jumps, casts and transformations. The
 * constructor gives each test a settled player who owns a buffalo but still stands beside it; Ride
 * sends the state that puts him in the saddle and waits for the model. Messages are often sent
 * without a Settle in between, because the cases turn on what happens while a model is still
 * loading. mountShowed, mountModel and the clip on show tell whether he really rides.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;
using static Corelay.Actors.CustomActor;

namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class MountTests : IDisposable
{
    /// <summary>A skill of two postures.</summary>
    private const ushort LanternRain = 205;

    private readonly TestWorld _world = Cast.World();
    private readonly Player _player;

    public MountTests()
    {
        _player = _world.Settled(_world.NewPlayer());
        _world.Change(_player, Player.DescType.eMount, Cast.Buffalo);
    }

    public void Dispose() => _world.Dispose();

    [Fact]
    public void A_rider_sits_in_the_saddle_moves_with_his_mount_and_gets_off_to_fight()
    {
        Ride();
        Assert.Equal("ride", _player.model!.Transform.Parent!.Name);
        Assert.Equal(("RideIdle", "RideIdle"), (_player.Clip(), Cast.Playing(_player.m_MountAnimation)));
        // Only one shadow is shown for the pair: his own goes off while the shadow of the mount is
        // on.
        Assert.Equal((false, true), (_player.modelShadow!.IsActive, _player.mountModel!.FindChild("shadow")!.IsActive));
        ActorMgr.ShowStaticShadow(false);
        Assert.False(_player.mountModel.FindChild("shadow")!.IsActive);
        // Switched on again because the last check expects his own shadow to be back once he is on
        // foot.
        ActorMgr.ShowStaticShadow(true);

        _world.Walk(_player, 20, 10);
        // A hurt does not interrupt the ride, so rider and mount keep their running clips. An
        // attack does, and it gets him off within the call, with no frame in between.
        _player.SetAction(ActionType.Hurt, 0);
        _world.Advance(0.5f);
        Assert.Equal(("RideRun", "RideRun"), (_player.Clip(), Cast.Playing(_player.m_MountAnimation)));

        _player.SetAction(ActionType.Attack, 1);
        Assert.Null(_player.mountModel);
        Assert.Same(_player.TF, _player.model.Transform.Parent);
        Assert.Equal(("Attack1", true), (_player.Clip(), _player.modelShadow.IsActive));
    }

    [Theory]
    [InlineData(Player.DescType.eMountState, 0, null)]
    [InlineData(Player.DescType.eMount, Cast.Donkey, "00092")]
    public void What_the_server_says_last_counts_whether_the_mount_has_come_or_not(Player.DescType what, int value, string? mount)
    {
        // In the first round the second message overtakes the load of the buffalo, so a late
        // buffalo must be refused. In the second he already sits on it and it must be taken away
        // or exchanged.
        foreach (bool hasCome in (bool[])[false, true])
        {
            _world.Change(_player, Player.DescType.eMount, Cast.Buffalo);
            _world.Change(_player, Player.DescType.eMountState, 1);
            if (hasCome)
                _world.Settle();

            _world.Change(_player, what, value);
            _world.Settle();

            Assert.Equal((mount, mount is not null), (_player.mountModel?.Name, _player.mountShowed));
        }
    }

    [Fact]
    public void He_mounts_by_himself_when_the_scripts_allow_it_and_the_cool_down_is_over()
    {
        _world.Record("OnEquipMountMessage", "ShowMountCdMessage");
        // The script function is not defined yet, so he may not mount and the scripts hear
        // nothing. That is why just one call is on record after the second try.
        _player.EquipMount(true);
        Assert.False(_player.IsInEquipState());

        _world.Lua("function ShowMountOpenMsg() return true end");
        _player.EquipMount(true);
        Assert.Equal(["OnEquipMountMessage"], _world.Calls());

        _player.SetMountId(0);
        _player.EquipMount(false);
        // He got off a moment ago, so this try falls into the cool-down and brings a message
        // instead of the mount. The wait below is a tenth of a second longer than the configured
        // time.
        _player.EquipMount(true);
        Assert.StartsWith("ShowMountCdMessage", Assert.Single(_world.Calls()));
        _world.Advance(GlobalValues.Integer("nMountCd") + 0.1f);
        _player.EquipMount(true);
        Assert.True(_player.IsInEquipState());
    }

    [Fact]
    public void A_mount_without_a_saddle_or_a_row_leaves_him_on_foot()
    {
        // Replaces the archive of his mount by a model without any bones, so there is no saddle to
        // sit in and the mount is not kept. This costs no error, unlike the unknown row 777 below.
        _world.Content.AddArchive("Props/Prefabs/Character/Ride/00091.prefab", ("00091.json", "{}"));
        Ride();
        Assert.Null(_player.mountModel);

        _world.Change(_player, Player.DescType.eMount, 777);
        Ride();

        Assert.Contains("777", Assert.Single(_world.TakeErrors()));
        Assert.Equal("Idle", _player.Clip());
    }

    [Theory]
    [InlineData(false, "RideIdle")]
    [InlineData(true, "RideRun")]
    public void Who_comes_into_view_on_his_mount_does_not_get_off_for_an_old_hop(bool walks, string clip)
    {
        // Makes the new player start hidden. His hop and his mount both come before anyone sees
        // him, and showing him must not play the hop late, since a hop takes a rider off his
        // mount.
        ActorMgr.LeftViewPlayer = 0;
        Player player = _world.NewPlayer();
        player.SelfJump(player.GetPositon(), player.GetPositon() + Vector3.UnitX);
        _world.Settle();
        _world.Change(player, Player.DescType.eMount, Cast.Buffalo);
        _world.Change(player, Player.DescType.eMountState, 1);
        _world.Settle();

        player.SetVisible(true);
        if (walks)
            _world.Walk(player, 35, 10);
        _world.Settle();

        Assert.Equal((true, clip), (player.mountShowed, player.Clip()));
    }

    [Theory]
    [InlineData("gets new clothes during a gesture")]
    [InlineData("is hidden and shown during a gesture")]
    [InlineData("is still in the air")]
    [InlineData("is in the first half of a cast")]
    public void Whatever_others_still_see_him_do_he_stays_on_the_mount_that_he_has_got(string when)
    {
        Ride();
        // He gets off first, starts an action on foot and is told to ride again three frames
        // later, while the action is still on show. What is left of it must not throw him off.
        _world.Change(_player, Player.DescType.eMountState, 0);
        if (when.Contains("gesture", StringComparison.Ordinal))
            _player.PlayerActionByName("CollectLoop", 500, false, 0, 0, null, null);
        else if (when.Contains("air", StringComparison.Ordinal))
            _player.SelfJump(_player.GetPositon(), _player.GetPositon() + (3 * Vector3.UnitX));
        else
            _world.Receive(new S2CBattle.LaunchPosture(_player.globalId, LanternRain, -1, 1, 100, 0));
        _world.Frames(3);

        _world.Change(_player, Player.DescType.eMountState, 1);
        _world.Frames(1);
        if (when.Contains("clothes", StringComparison.Ordinal))
            _world.Change(_player, Player.DescType.eBody, 1);
        if (when.Contains("hidden", StringComparison.Ordinal))
            _player.SetVisible(false);
        // Needed only after the hiding case; the other players are visible already, so it changes
        // nothing for them.
        _player.SetVisible(true);
        _world.Advance(3);

        Assert.Equal((true, "RideIdle"), (_player.mountShowed, _player.Clip()));
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(0, 1)]
    [InlineData(1, 0)]
    public void After_two_transformations_in_a_row_he_is_himself_again_in_the_look_that_he_got_meanwhile(
        ushort firstWeapon, ushort secondWeapon)
    {
        Ride();
        foreach (ushort weapon in (ushort[])[firstWeapon, secondWeapon])
        {
            // A weapon picks the warden, who wears an outfit. Without one it is the toad the first
            // time and the wolf once he is already changed, so the pair 1, 0 goes from warden to
            // wolf.
            ushort monster = weapon != 0 ? Cast.Warden : _player.bChangeModel ? Cast.Wolf : Cast.Toad;
            _player.Transform(monster, weapon, weapon);
            _world.Settle();

            Assert.Equal(weapon != 0 ? "warden" : $"00{monster}", _player.model!.Name);
            Assert.Equal(monster == Cast.Wolf ? 2 : 1, _player.model.Transform.LocalScale.X);
            // His own body and weapon stay lent while he is changed, which makes 2. An outfit adds
            // 3 and a plain monster 1; any more would be left over from the transformation before.
            Assert.Equal((2 + (weapon != 0 ? 3 : 1), "Idle"), (ActorMgr.Models.LentCount, _player.Clip()));
            Assert.False(_player.roleModel!.IsActive);
        }

        // The new body is ordered while he is a monster. He turns back into the old one at once,
        // so that there is never nothing to see, and changes into the robe when it has come.
        _world.Change(_player, Player.DescType.eBody, 1);
        _player.Transform(0);
        Assert.Equal(("plain", true), (_player.model!.Name, _player.model.IsActiveInHierarchy));
        _world.Settle();

        Assert.Equal(("robe", 2), (_player.model.Name, ActorMgr.Models.LentCount));
        Assert.Equal(1, ActorMgr.Root.Transform.ChildCount);
    }

    /// <summary>
    /// Three reasons why the monster never shows: he is turned back before it has loaded, the load
    /// fails, or the wolf is asked for with a weapon although it has no outfit. Only the failed
    /// load writes errors.
    /// </summary>
    [Theory]
    [InlineData(Cast.Toad, 0, "ended")]
    [InlineData(Cast.Warden, 1, "ended")]
    [InlineData(Cast.Toad, 0, "fails")]
    [InlineData(Cast.Warden, 1, "fails")]
    [InlineData(Cast.Wolf, 1, "has no outfit")]
    public void A_transformation_that_never_shows_leaves_him_as_he_was(ushort monster, ushort weapon, string why)
    {
        (SceneObject? body, Dictionary<string, SkillEffectData>? effects) = (_player.model, _player.m_effects);
        _world.Content.Fails = _ => why == "fails";

        _player.Transform(monster, weapon);
        if (why == "ended")
            _player.Transform(0);
        _world.Settle();

        Assert.Equal(why == "fails", _world.TakeErrors().Count > 0);
        Assert.Same(body, _player.model);
        Assert.Same(effects, _player.m_effects);
        // A transformation still marked as under way would forbid him to mount, so this checks
        // that the state is cleared as well as the look.
        Assert.True(_player.CanEquipMount(false, false));
        Assert.Equal(2, ActorMgr.Models.LentCount);
    }

    /// <summary>
    /// The buffalo is the mount he already has, so the first case tests the change of size alone.
    /// The second also changes the mount, and the plate rises from 3 to 4, plus the configured
    /// extra height.
    /// </summary>
    [Theory]
    [InlineData(Cast.Buffalo, 3)]
    [InlineData(Cast.TallBuffalo, 4)]
    public void A_riders_plate_stays_over_him_when_his_size_or_his_mount_changes(int mount, float height)
    {
        Ride();

        _world.Receive(new S2C.Scale(_player.globalId, 1000));
        _world.Change(_player, Player.DescType.eMount, mount);

        Assert.Equal(height + GlobalValues.Real("fPlayNameAddHeight"), _player.headTitleComp!.GetOffset().Y, 0.001f);
    }

    [Fact]
    public void The_server_hears_of_no_change_of_mounts_but_of_a_dismount_in_the_middle_of_one()
    {
        LocalPlayer hero = _world.SpawnHero();
        _world.Change(hero, Player.DescType.eMount, Cast.Buffalo);
        _world.Change(hero, Player.DescType.eMountState, 1);
        _world.Settle();
        // Recording starts only after he is in the saddle, so the calls made on mounting are left
        // out.
        _world.Record("OnReleaseMountMessage");

        _world.Change(hero, Player.DescType.eMount, Cast.Donkey);
        Assert.Empty(_world.Calls());
        // No Settle comes before this, so the donkey is still on its way. The dismount must be
        // reported all the same, and once, although neither mount is left.
        hero.SetMountId(0);

        Assert.Equal(["OnReleaseMountMessage"], _world.Calls());
    }

    [Fact]
    public void A_prop_that_comes_while_he_is_a_monster_waits_for_his_own_hand()
    {
        _world.Content.AddArchive("Props/fan.prefab", ("fan.json", """{"name": "fan"}"""));
        _player.Transform(Cast.Toad);
        _world.Settle();
        _player.PlayActorPartAction("Props/fan.prefab", "hand_r", "", "Attack1", 0, 0, false, null);
        // The fan arrives while the toad is on show. It must not go to the monster, but be found
        // on the hand of his own body after he turns back.
        _world.Settle();

        _player.Transform(0);

        Assert.Same(_player.GetBone("hand_r"), SceneObject.Find("fan")?.Transform.Parent);
    }

    [Fact]
    public void His_plate_does_not_stay_at_the_height_of_a_monster_that_he_never_became()
    {
        Player player = _world.Settled(_world.NewPlayer());
        float height = player.headTitleComp!.GetOffset().Y;
        player.Transform(Cast.Toad);
        // The size arrives between the order of the toad and its cancellation, so the plate is
        // worked out anew at a moment when the monster is expected but not there.
        _world.Receive(new S2C.Scale(player.globalId, 1000));

        player.Transform(0);

        Assert.Equal(height, player.headTitleComp.GetOffset().Y);
    }

    private void Ride()
    {
        _world.Change(_player, Player.DescType.eMountState, 1);
        _world.Settle();
    }
}
