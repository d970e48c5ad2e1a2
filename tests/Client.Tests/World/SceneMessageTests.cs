/*
 * Checks what the server's scene messages do to the actors of a test world. Most tests spawn
 * actors, pass messages to Receive, which handles them at once, and compare the actors' values.
 * Where the network's limits per frame matter, Queue puts messages into NetworkManager's queue and
 * Frames works them off. Others go through AppFacade or Lua scripts to reach the same handlers, or
 * cut the link and connect again.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.World;

[Collection("Runtime")]
public sealed class SceneMessageTests : IDisposable
{
    private const ushort Toad = 900;

    private readonly TestWorld _world = new(content =>
    {
        // The toad's row also serves as the look of pets and escorts below, and the rank named
        // Guard is what MilitaryName looks up by its id 2.
        content.AddRows("configs/monster/monster.csv", $"Id={Toad};Name=Toad;ModelId=101;Height=1;Scale=1000");
        content.SetRows("configs/militaryrank/militaryRank.csv", "nId=2;sName=Guard");
    });

    public void Dispose() => _world.Dispose();

    [Fact]
    public void The_server_moves_the_others_and_only_places_the_local_player()
    {
        LocalPlayer hero = _world.SpawnHero(10, 10);
        CustomActor other = _world.Spawn(ActorType.ePlayer, 12, 10);
        // Both actors get the same messages, so the difference in the result comes from the kind
        // of actor alone.
        foreach (uint id in (uint[])[hero.globalId, other.globalId])
        {
            _world.Receive(new S2C.MoveBegin(id, 0, 0, 1500, 1000, Speed: 500));
            _world.Receive(new S2C.ChangePath(id, 1500, 1200));
        }
        _world.Advance(2);
        // Positions are sent in hundredths, so 1500 and 1200 mean 15 and 12. The local player
        // ignores the movement, since he is steered on this side.
        Assert.Equal((new Vector2(10, 10), new Vector2(15, 12)), (hero.GetPlanePositon(), other.GetPlanePositon()));

        _world.Receive(new S2C.MoveEnd(other.globalId, 1500, 1200, Facing: 180));
        _world.Receive(new S2C.SetDirection(other.globalId, 0));
        // Unlike the movement messages, this one does move the local player.
        _world.Receive(new S2C.SetPos(hero.globalId, 500, 600));
        _world.Advance(1);
        // SetDirection came after the facing of 180 in MoveEnd and wins: direction 0 looks along
        // negative X.
        Assert.Equal(-1, other.TF.Forward.X, 0.001f);
        Assert.Equal(new Vector2(5, 6), hero.GetPlanePositon());
    }

    [Fact]
    public void Every_id_has_a_handler_that_passes_over_unknown_actors_and_short_bodies()
    {
        for (byte id = 0; id < 62; id++)
        {
            // Ids 0 to 59 have exactly one handler each. Ids 60 and 61 have none and are sent all
            // the same, to show that an unknown id does no harm.
            Assert.Equal(id < 60 ? 1 : 0, MessageDispatcher.CltLogicDispatcher.CountHandlers(id));
            _world.Receive(id);
            // The body names actor 99, which does not exist, and breaks off after three more
            // bytes. The four ids left out get just the empty body.
            if (id is not (13 or 18 or 35 or 57))
                _world.Receive(id, 99, 0, 0, 0, 1, 1, 1);
        }
        _world.Frames(2);
        Assert.Equal((0, null), (ActorMgr.Instance.Count, ActorMgr.localPlayer));
    }

    [Fact]
    public void A_player_takes_his_look_and_names_and_a_monster_takes_none_of_them()
    {
        _world.SpawnHero();
        var player = (Player)_world.Spawn(ActorType.ePlayer, 21, 20);
        CustomActor toad = _world.Spawn(ActorType.eMonster, 22, 20, Toad);
        foreach (uint id in (uint[])[player.globalId, toad.globalId])
        {
            // The character id needs more than 32 bits, so cutting it down on the way would turn
            // it into 0.
            _world.Receive(new S2C.PlayerExtDesc { ActorId = id, Name = "Mei", TeamId = 7, Evil = 3, CharId = 1UL << 40 });
            _world.Receive(new S2C.PlayerFamily(id, 4, "Reeds", 2, "Aunt"));
            _world.Receive(new S2C.FamilyName(id, "Willows"));
            _world.Receive(new S2C.SetLevel(id, 44));
            _world.Receive(new S2C.Anger(id, 5));
            _world.Receive(new S2C.MilitaryName(id, 2));
            // The arena messages are meant for robots. Sent to an ordinary player they must leave
            // the name Mei and the head image 0 as they are.
            _world.Receive(new S2C.ArenaActorDesc { ActorId = id, Name = "Robot" });
            _world.Receive(new S2C.UpdateArenaActorDesc(id, 9, 1));
        }
        Assert.Equal(("Mei", 7u, 3u, 1UL << 40), (player.realName, player.playerTeamId, player.nEvil, player.nCharId));
        Assert.Equal(
            (4u, "Willows", "Aunt", "Guard"),
            (player.playerFamilyId, player.familyName, player.familyPosName, player.sMilitaryName));
        Assert.Equal((44, 5, 0u), (player.level, player.anger, player.showHeadImgVal));
        // The monster keeps level 10 although it was sent 44.
        Assert.Equal(10, toad.level);

        var robot = (Player)_world.Spawn(ActorType.eArenaRobot, 23, 20);
        _world.Receive(new S2C.ArenaActorDesc { ActorId = robot.globalId, Name = "Robot" });
        _world.Receive(new S2C.UpdateArenaActorDesc(robot.globalId, 9, 1));
        // The last value tells what is updated: with 1 the number becomes the head image, with 2
        // it does not, so 9 stays.
        _world.Receive(new S2C.UpdateArenaActorDesc(robot.globalId, 8, 2));
        Assert.Equal(("Robot", 9u), (robot.realName, robot.showHeadImgVal));
    }

    [Fact]
    public void The_other_kinds_take_their_own_values()
    {
        _world.SpawnHero();
        CustomActor toad = _world.Spawn(ActorType.eMonster, 22, 20, Toad);
        var pet = (Pet)_world.Spawn(ActorType.ePet, 21, 21, Toad, owner: TestWorld.HeroId);
        var cart = (EcsortObject)_world.Spawn(ActorType.eEscort, 24, 20, Toad);
        foreach (uint id in (uint[])[toad.globalId, pet.globalId, cart.globalId])
        {
            _world.Receive(new S2C.MonName(id, "Croaker"));
            _world.Receive(new S2C.MonTitleName(id, "the Loud"));
            _world.Receive(new S2C.MonIdleName(id, "FightIdle"));
            _world.Receive(new S2C.MonRunActionName(id, "FightRun"));
            // The body id is sent with a bit above the lower 16 set. The pet keeps the lower 16
            // bits, which are 900 again.
            _world.Receive(new S2C.PetExtDesc(id, 0x10000 + Toad, 3, 0));
            _world.Receive(new S2C.UpdateEscortDesc(id, 1, 1));
            _world.Receive(new S2C.Group(id, 6));
        }
        _world.Receive(new S2C.UpdateActorDesc(toad.globalId, TestWorld.HeroId, 1));
        Assert.Equal(("Croaker", "the Loud", "FightIdle", "FightRun"), (toad.actorName, toad.title, toad.m_idleName, toad.m_runName));
        Assert.Equal((6u, TestWorld.HeroId), (toad.GroupId, toad.ownGlobalId));
        // The pet was sent an idle name as well, but that message applies to the monster and
        // leaves the pet's at null.
        Assert.Equal((Toad, 3, null), (pet.petBodyId, pet.petQuaValue, pet.m_idleName));
        Assert.True(cart.IsBeRobbery());
    }

    [Fact]
    public void A_named_object_takes_its_name_once_and_a_count_beyond_the_room_means_all_of_it()
    {
        // The first byte claims 200 letters, but the field has room for 32. The whole field is
        // taken, and the bytes of "more" behind it must not get into the name.
        byte[] name = [200, .. "A gate with thirty-two letters.."u8];
        _world.Receive([35, 77, 0, 0, 0, 1, 0, 0, 0, (byte)SceneObjType.eGate, 0, .. name, .. "more"u8]);
        // The same object is announced again under another name, which has no effect.
        _world.Receive(new S2C.SceneNameObjDesc(77, 1, SceneObjType.eGate, 0, "Another"));

        Assert.Equal("A gate with thirty-two letters..", ActorMgr.GetActor<GateObj>(77)!.actorName);
    }

    /// <summary>
    /// The maximum is the largest of the sent maximum, the health and 1. So 0 of 0 becomes 0 of 1
    /// and counts as dead, 500 of 0 becomes 500 of 500, and 20 of 80 stays as sent.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 1, true)]
    [InlineData(500, 0, 500, false)]
    [InlineData(20, 80, 80, false)]
    public void Health_comes_with_a_maximum_of_at_least_one(long hp, long sentMax, long max, bool isDead)
    {
        CustomActor toad = _world.Spawn(ActorType.eMonster, 22, 20, Toad);
        _world.Receive(new S2C.BattleData(toad.globalId, hp, sentMax, 0, BattleMode.ePeace, 5, 9));
        BattleModule battle = toad.battleModule;
        Assert.Equal((hp, max, isDead, 5), (battle.CurrentHP, battle.MaxHP, toad.IsDead(), battle.CurrentHuDun));
    }

    [Fact]
    public void The_first_hit_belongs_to_a_player_or_his_team_while_its_victim_is_there()
    {
        LocalPlayer hero = _world.SpawnHero();
        hero.SetTeamId(7);
        uint toad = _world.Announce(ActorType.eMonster, 22, 20, Toad);
        (uint, uint, bool)[] marks = [(0, 1, true), (0, 7, false), (2, 1, false), (0, 0, false), (1, 7, true)];
        foreach ((uint type, uint owner, bool isHis) in marks)
        {
            _world.Receive(new S2C.FirstDamageInfo(toad, type, owner));
            Assert.Equal(isHis, _world.Logic.CheckActorFirstDamageInfo(hero));
        }
        _world.Receive(new S2C.DestroyFollower(toad));
        Assert.False(_world.Logic.CheckActorFirstDamageInfo(hero));
    }

    [Fact]
    public void After_a_lost_link_the_player_stands_in_a_world_without_leftovers()
    {
        // Three rounds show whether a connection leaves something behind: a second camera
        // follower, joystick panel or handler would break the checks of the next round.
        for (int link = 0; link < 3; link++)
        {
            _world.SpawnHero();
            _world.Spawn(ActorType.eMonster, 22, 20, Toad);
            Assert.Single(SceneObject.FindComponents<AttachCamera>(inactiveToo: true));
            Assert.Single(SceneObject.FindComponents<Transform>(inactiveToo: true), node => node.Name == "oJoyPanel");
            // The actor count leaves out the local player, so the hero and one monster make 1.
            Assert.Equal((1, 1), (ActorMgr.Instance.Count, MessageDispatcher.CltLogicDispatcher.CountHandlers(0)));

            _world.Disconnect();
            _world.Frames(2);
            Assert.Equal((0, null, 0), (ActorMgr.Instance.Count, ActorMgr.localPlayer, LogicManager.sceneId));
            _world.Connect();
        }
    }

    [Fact]
    public void New_actors_are_spread_over_frames_and_a_handler_that_fails_is_logged_once()
    {
        (NetworkManager.MaxActorCount, NetworkManager.MaxPacketCount) = (4, 0);
        for (uint id = 200; id < 212; id++)
            Queue(new S2C.ActorDesc { ActorId = id, ActorType = ActorType.eMonster, ConfigId = Toad });
        // A limit of 4 lets five new actors through per frame, so twelve arrive as 5, 5 and 2.
        foreach (int made in (int[])[5, 10, 12])
        {
            _world.Frames(1);
            Assert.Equal(made, ActorMgr.Instance.Count);
        }

        // This takes the place of the handler for Group messages, whose id is 53.
        MessageDispatcher.CltLogicDispatcher.RegisterHandler(53, _ => throw new InvalidDataException("on purpose"));
        for (int i = 0; i < 3; i++)
            Queue(new S2C.Group(200, 1));
        // The removal is queued behind the failing messages. That the count drops from 12 to 11
        // proves that a failure does not hold up the queue.
        Queue(new S2C.DestroyFollower(200));
        _world.Frames(4);
        Assert.Equal(11, ActorMgr.Instance.Count);
        // Three failures of the same id leave a single log entry.
        Assert.StartsWith("Scene message 53", Assert.Single(_world.TakeErrors()), StringComparison.Ordinal);
    }

    [Fact]
    public void Scripts_read_the_city_point_and_the_closed_areas_and_hear_of_deaths()
    {
        _world.SpawnHero(20, 20);
        _world.Receive(new S2C.CityPoint(3, 1.5f, 2.5f));
        // The hero stands at (20, 20). The point (23, 24) is exactly 5 away and still within the
        // limit of 5, while (26, 20) is 6 away and not. The check takes two numbers or a vector.
        Assert.Equal("3 2.5 7 true false 900", _world.Lua("""
            local logic = Engine.SceneObject.Find("GameManager"):GetComponent(LogicManager)
            logic.lastAloneAreaId, logic.playerAreaMulEffect, logic.playerAloneFlag = 33, true, 6
            LogicManager.packetInvalidDistance = 5
            logic:SetMonDieNofity(function(id) died = id end)
            logic:MonDieHandle(900, 0, 0)
            local near, far = LogicManager.CheckPacketInvalid(23, 24), LogicManager.CheckPacketInvalid(Engine.Vector2(26, 20))
            local seen = { logic.citySceneId, logic.cityPosY, logic:calcAloneAreaEffect(), tostring(near), tostring(far), died }
            return table.concat(seen, " ")
            """));
    }

    [Fact]
    public void The_facades_commands_reach_the_handlers_and_the_scripts_as_the_link_does()
    {
        _world.Lua("""
            Network = { OnSocket = function(event) heard = event end }
            Export2Lua.SetUnPackName("Calls")
            Export2Lua.AddUnPackProtocol(1, "Take", "C")
            function Calls.Take(_, value) taken = value end
            """);
        var city = new ByteBuffer();
        city.Write(new S2C.CityPoint(3, 0, 0));
        AppFacade facade = AppFacade.Instance;

        // A command without a body is passed over.
        facade.SendMessageCommand(NotiConst.DISPATCH_RAW_MESSAGE);
        facade.SendMessageCommand(NotiConst.DISPATCH_RAW_MESSAGE, city);
        // The first two bytes are the protocol's number, low byte first, so 1 leads to Take. The 9
        // is its one argument, read as declared by "C".
        facade.SendMessageCommand(NotiConst.DISPATCH_LUA_MESSAGE, new ByteBuffer([1, 0, 9], takeOver: true));
        facade.SendMessageCommand(NotiConst.DISPATCH_MESSAGE, KeyValuePair.Create(NetworkEvent.InitKey, new ByteBuffer()));

        Assert.Equal(3, _world.Logic.citySceneId);
        Assert.Equal("9 104", _world.Lua("return taken .. ' ' .. heard"));
    }

    /// <summary>
    /// Writes the message as the link would deliver it and leaves it to a later frame, unlike
    /// Receive. The length is passed separately, since it marks how much of the array belongs to
    /// the message.
    /// </summary>
    private static void Queue<T>(T message) where T : struct, IMessage<T>
    {
        var bytes = new ByteBuffer();
        bytes.Write(message);
        NetworkManager.AddRawNetPacket(new NetPacket { buffer = bytes.Bytes, len = bytes.WritePosition });
    }
}
