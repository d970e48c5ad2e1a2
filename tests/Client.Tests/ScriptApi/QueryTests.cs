/*
 * Sets up a world whose tables hold a few rows of its own, then asks GlobalExport about them from
 * Lua. Ask passes the results of a call through describe, so each test compares one line of text.
 * Some tests first change the world from C#, by messages, spawned actors or moves of the hero, and
 * others hand Lua tables in and check what the game does with them.
 */
using Client.Tests.ActorKinds;
using Corelay.Formats;

namespace Client.Tests.ScriptApi;

/// <summary>The raw functions that ask the world, and those that hand it whole tables.</summary>
[Collection("Runtime")]
public sealed class QueryTests : Stage
{
    /// <summary>
    /// The rows for these two ids are added in the constructor. 900 also serves as the id of a
    /// scene, an area, a model and a weather, each in its own table, so the numbers don't clash.
    /// </summary>
    private const ushort Elder = 900, Jar = 901;

    public QueryTests()
    {
        Start(content =>
        {
            const string Scene = "configs/scene/";
            content.AddRows(Scene + "scene.csv", "nId=900;sName=Heath;nLevelMin=12");
            content.AddRows(Scene + "sceneArea.csv", "nId=900;nSceneId=900");
            // One row for each question about an area: type 4 is read by GetRevivedRule, type 6 by
            // GetCityPoint and type 8 by GetCurrentAreanTransfer.
            content.AddRows(
                Scene + "sceneAreaProps.csv", AreaRule(4, 1, 2, 300, 0, 5), AreaRule(6, 3, 10.5, 20), AreaRule(8, 0, 1));
            content.AddRows(Scene + "sceneNpc.csv", $"nId={Elder};sName=Elder;nModelId=900;nScale=1000;nSceneId=1");
            // Triggers 1, 2 and 3 lie at x 10 and z 10, 20 and 30, which are the places where the
            // trigger test walks.
            content[Scene + "sceneTrigger.csv"] += "1,1,10,10,4,4,3;1,0,0,0,\n2,1,10,20,4,4,3;2,0,0,1,\n3,1,10,30,4,4,3;3,0,0,0,\n";
            content.AddRows("configs/weather/weather_define.csv", "WeatherId=900;sName=Hail;nBrightness=70;nIcon=3;nEffectId=9;bRain=1");
            content.AddRows("configs/weather/scene_weather.csv", "DupId=900;bHideInUI=1;sColorDay=FF0000;sColorNight=0000FF");
            content.AddRows("configs/player/actor_model.csv", "Id=900;sActionName=crane", "Id=901");
            content.AddRows("configs/collection/collection.csv", $"nId={Jar};nModelId=900;nScale=1000;nShowTaskId=6");
            content.SetRows("configs/itemclient/itemTypeModel.csv", "nType=20000;nQuality=0");
            content.SetRows("configs/itemclient/DropShowWay.csv", "nId=1;nModelId=900;nScale=1000;nFlyEffectID=9003");
            content.AddArchive("Props/Art/Other/Drop");
        });
        // The text of Describe starts with a line break, so it can follow the assignment directly.
        World.Lua("G = GlobalExport" + LuaText.Describe);

        // Numbers are written in the invariant culture, as a decimal comma would change the value.
        // AreaRule(6, 3, 10.5, 20) gives
        // nAreaId=900;nPropType=6;sStrParam1=3;sStrParam2=10.5;sStrParam3=20.
        static string AreaRule(int type, params double[] values) =>
            $"nAreaId=900;nPropType={type}"
            + string.Concat(values.Select((value, i) => FormattableString.Invariant($";sStrParam{i + 1}={value}")));
    }

    /// <summary>
    /// Colours go from hex to parts of 1, so FF0000 gives r=1. GetModelAction goes by its last
    /// argument. select('#', ...) counts results even if they are nil, and the brackets around
    /// pcall keep only its first result, here false for arguments that are refused.
    /// </summary>
    [Theory]
    [InlineData("G.GetSceneInfo(900)", "{id=900 level=12 name=Heath}")]
    [InlineData("G.GetSceneWeatherDefine(900)", "{Rain=true brightness=70 effect=9 hideEffectAtNight=false icon=3 id=900 name=Hail}")]
    [InlineData("G.GetSceneWeatherConfig(900)", "{colorDay={b=0 g=0 r=1} colorNight={b=1 g=0 r=0} hideInUI=true id=900}")]
    [InlineData("G.GetRevivedRule(900, 0)", "1 2 300 0 5")]
    [InlineData("G.GetCityPoint(900, 0)", "3 10.5 20")]
    [InlineData("G.GetModelAction('last counts', 900)", "crane")]
    [InlineData("G.GetActorPosition(1)", "20 20")]
    [InlineData("G.GetPlayerPosition(true)", "{x=20 y=0 z=20}")]
    [InlineData("G.CheckActorExistBuff(77, 1), G.SetActorDisposeState(1, true)", "false true")]
    [InlineData("select('#', G.GetBattlePanel()), (pcall(G.GetCityPoint, 'x', 0)), (pcall(G.GetRevivedRule, 900))", "5 false false")]
    [InlineData("G.GetLeftTopPos(Engine.SceneObject.Find('Canvas').Transform)", "0 750")]
    public void Rows_and_places_come_as_plain_values(string call, string expected) => Assert.Equal(expected, Ask(call));

    /// <summary>
    /// The functions must return no value at all: a returned nil would be described as "nil", not
    /// as "". Model 901 has a row but no action name, and area 900 has only one revival rule, so
    /// index 1 is already past the end.
    /// </summary>
    [Theory]
    [InlineData("GetSceneInfo(899)", "GetSceneWeatherDefine(899)", "GetSceneWeatherConfig(899)", "GetModelAction(901)")]
    [InlineData("GetRevivedRule(900, 1)", "GetCityPoint(899, 0)", "GetCurrentAreanTransfer()", "GetLeftTopPos(3)")]
    [InlineData("GetActorPosition(77)", "GetPlayerInfo(77)", "SetActorDisposeState(77, true)", "GetBuffList()")]
    [InlineData("CheckNpcSensor(900)", "CheckCollectionShow('x', true)")]
    public void What_is_not_there_gives_no_result(params string[] calls) => Assert.All(calls, call => Assert.Equal("", Ask($"G.{call}")));

    [Fact]
    public void The_hero_tells_his_abilities_from_0_his_buffs_and_his_area()
    {
        // The list starts at 0 in Lua too, and the last value is too large for 32 bits, so it
        // shows that nothing is cut off on the way.
        World.Hero.attrModule!.SetAttrList([5, 6, 5_000_000_000]);
        World.Receive(new S2CBattle.SyncBuff(Hero, [new(1, 70, 2000), new(2, 71, 4000)]));
        // The type 8 row of this area holds 0 and 1, which come back below as false and true.
        // Without an area the same call gives no result, as the test above shows.
        World.Hero.sceneAreaId = 900;
        Assert.Equal("{0=5 1=6 2=5000000000}", Ask("G.GetLocalPlayerAttr()"));
        Assert.Equal("2 true", Ask("G.GetBuffList()[2][2] - G.GetBuffList()[1][1], G.CheckActorExistBuff(1, 2)"));
        Assert.Equal("false true", Ask("G.GetCurrentAreanTransfer()"));
    }

    [Fact]
    public void Only_other_players_have_an_outfit_and_only_near_npcs_sense_the_hero()
    {
        uint player = Spawn<Player>(ActorType.ePlayer, TestWorld.HeroJob).globalId;
        uint npc = Spawn<NPC>(ActorType.eFunNpc, Elder).globalId;
        // The first call describes another player with five values. For an NPC there is no result,
        // although the actor exists.
        Assert.Equal(("2 0 0 0 0", ""), (Ask($"G.GetPlayerInfo({player})"), Ask($"G.GetPlayerInfo({npc})")));
        Assert.Equal("{1=900} true", Ask("G.getNearNpcId(), G.CheckNpcSensor(900)"));
        // The hero leaves the neighbourhood of the NPC. CheckNpcSensor then returns nothing, not
        // false.
        MoveHero(35, 35);
        Assert.Equal("", Ask("G.CheckNpcSensor(900)"));
    }

    /// <summary>
    /// The hero stands in the middle of cell (1, 1), and the lowest line of the drawing is z 0. In
    /// the third case the only free cell is at the top right, which is why the answer is 2.5 2.5.
    /// In the last case the free column is two cells away, so no neighbour is free and the place
    /// stays as it is. Without the flag a blocked cell is not avoided.
    /// </summary>
    [Theory]
    [InlineData("...\n.#.\n...", true, "0.5 0.5")]
    [InlineData("...\n.#.\n...", false, "1.5 1.5")]
    [InlineData("##.\n###\n###", true, "2.5 2.5")]
    [InlineData("###.\n###.\n###.", true, "1.5 1.5")]
    public void A_place_on_a_blocked_cell_moves_to_the_first_free_neighbour(string ground, bool avoids, string expected)
    {
        World.LayGround($". 0 free\n# 0 blocked\n\n{ground}");
        World.Hero.TF.Position = new System.Numerics.Vector3(1.5f, 0, 1.5f);
        World.Lua($"place = G.GetPlayerPosition({(avoids ? "true" : "false")})");
        Assert.Equal(expected, Ask("place.x, place.z"));
    }

    [Fact]
    public void Team_places_leave_out_the_hero_and_what_is_no_entry()
    {
        // Id 1 is the hero and 'noise' is no table, so two entries remain. 3000000000 doesn't fit
        // a signed 32-bit number, hence the comparison as uint.
        World.Lua("G.SyncTeamPos { { 1, 5, 5 }, 'noise', { 3000000000, 7.5, 8 }, { 9, 1, 2 } }");
        Assert.Equal(
            [(3_000_000_000, 7.5f, 8), (9, 1, 2)], World.Hero.GetTeamMemPos().Take(2).Select(m => ((uint)m.nGlobalId, m.nPosX, m.nPosY)));
    }

    [Fact]
    public void Triggers_that_are_not_listed_are_as_their_rows_say()
    {
        Spy("SceneTriggerEvent");
        // The second list replaces the first. Trigger 3 was off in the first but is missing from
        // the second, so its row counts again and it fires; 1 is listed as off and 2 as on.
        World.Lua("G.SyncTriggerInfo { { 3, false } } G.SyncTriggerInfo { { 1, false }, { 2, true } }");
        foreach (int z in (int[])[10, 20, 30])
            MoveHero(10, z);
        Assert.Equal("SceneTriggerEvent(2) SceneTriggerEvent(3)", Calls());
    }

    [Fact]
    public void A_task_shows_the_things_that_waited_for_it_and_the_hero_walks_to_the_nearest()
    {
        // The script's check answers false, so the two things announced next are not shown but
        // wait for task 6, which the Jar row names in nShowTaskId.
        World.Lua("spy('CollAddCheck', false)");
        uint far = AnnounceThing(SceneObjType.eCollect, Jar, 20, 35), near = AnnounceThing(SceneObjType.eCollect, Jar, 28, 20);
        Assert.Equal("true", Ask("G.CheckCollectionShow(6, true)"));
        Assert.All([far, near], id => Actor<CollectionObj>(id));
        // Nothing may go on waiting once it is shown; a missing list and an empty one are equally
        // good.
        Assert.Empty(ActorMgr.GetDelayCollectionDic(6) ?? []);

        World.Settle();
        // From 20, 20 the two things are 15 and 8 away, so the hero has to head for the one at 28,
        // 20.
        World.Lua($"G.TrackNearestCollection({Jar}, 1)");
        World.Advance(3);
        AssertNear(Actor<CollectionObj>(near).GetPositon(), World.Hero.GetPositon(), tolerance: 3);
    }

    [Fact]
    public void Drops_are_counted_by_item_and_gains_fly_to_the_hero()
    {
        World.Lua("function GetItemNameAndColorQualityByType() return 'Purse', '00FF00FF', 1, 1 end");
        World.Hero.SetPickUpTypes("1");
        // Item 5 is dropped twice and item 8 once, and the answer has the items as keys and their
        // counts as values.
        foreach (uint item in (uint[])[5, 8, 5])
            AnnounceThing(SceneObjType.eDrop, item, 30, 20, id => World.Receive(new S2C.DropDesc(id, 0, 0, 0, 0, 0, 0)));
        World.Settle();
        Assert.Equal("{5=2 8=1}", Ask("Export2Lua.PickAllDrop()"));

        // Both entries name row 1 of DropShowWay.csv, whose fly effect is 9003, so the effect is
        // expected twice.
        World.Lua("G.ShowGetItemEffect { nPosX = 35, nPosZ = 35, tShowWayList = { 1, 1 } }");
        World.Frames(6);
        Assert.Equal([9003u, 9003u], Effects());
    }

    /// <summary>
    /// The call is pasted in as Lua source and may be several expressions with commas between them.
    /// Lua passes on all results of the last one only, and one result of each before it.
    /// </summary>
    private string Ask(string call) => (string)World.Lua($"return describe({call})")!;
}
