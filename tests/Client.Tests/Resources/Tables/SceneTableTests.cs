/*
 * Checks the scene tables: areas with their inherited properties, points and walls, maps, weather
 * and ground sounds. Village lays two areas of scene 1 over the demo files and takes the property
 * rows from the test; a test may replace further tables before it calls Load. Load then reads the
 * lot into a new SceneDataProvider, so changes to the files after that call don't reach the
 * provider. Wrong rows must show up as a TableException out of Load, with a message that names the
 * problem.
 */
using System.Numerics;

namespace Client.Tests.Resources.Tables;

[Collection("Runtime")]
public class SceneTableTests
{
    private const string Areas = "configs/scene/sceneArea.csv";
    private const string Properties = "configs/scene/sceneAreaProps.csv";
    /// <summary>
    /// The lookups take the property type as a number. The rows in the tests write the same numbers
    /// out by hand, 1 for this one, 3 for the battle mode and 7 for the music, so they must change
    /// together with the enum.
    /// </summary>
    private const int Safe = (int)SceneAreaPropertyType.eSafe;
    private const int BattleMode = (int)SceneAreaPropertyType.eBattleMode;
    private const int Music = (int)SceneAreaPropertyType.eSceneBGM;

    // Area 1 is the first of its scene and so the default one; area 2 has a battle mode of its own.
    [Theory]
    [InlineData("1,1,\n1,7,evening\n2,3,2", true)]
    [InlineData("2,3,2\n1,1,\n1,7,evening", false)]
    public void An_area_inherits_what_stands_above_its_own_rows(string rows, bool inherits)
    {
        using TableFiles files = Village(rows);
        // Loading goes through the property rows from top to bottom, and an area takes over what
        // the default area has by the time its own first row comes. With area 2's row on top there
        // is nothing to take over yet.
        SceneDataProvider scenes = Load();

        Assert.Equal(2, scenes.GetSceneAreaDataProperty(2, BattleMode)!.value.n);
        Assert.Equal("evening", scenes.GetSceneAreaDataProperty(1, 0, Music)!.value.bgm);
        // With three arguments the middle one is the area's position in its scene, counted from
        // zero, so 1 means area 2 here. What it inherits is the very object of area 1, not an
        // equal copy.
        SceneAreaProperty? safe = scenes.GetSceneAreaDataProperty(1, 1, Safe);
        Assert.Same(inherits ? scenes.GetSceneAreaDataProperty(1, Safe) : null, safe);
        Assert.Equal(inherits ? 2 : 1, scenes.GetSceneAreaTypeData(1, Safe)!.Count);
        // A known scene without areas of that type gives an empty list, but an unknown scene gives
        // null, so callers have to tell the two apart.
        Assert.Empty(scenes.GetSceneAreaTypeData(1, (int)SceneAreaPropertyType.eFish)!);
        Assert.Null(scenes.GetSceneAreaTypeData(9, Safe));

        // After this call the list starts with both areas in either case, also where loading had
        // found only area 1.
        scenes.buildSceneAreas();
        Assert.Equal([1, 2], scenes.GetSceneAreaTypeData(1, Safe)!.Take(2).Select(area => area.nId));
    }

    [Theory]
    [InlineData("9,1,", "no area 9")]
    [InlineData("1,16,", "unknown type 16")]
    [InlineData("1,3,two", "\"two\" is no Int32")]
    public void A_wrong_property_stops_the_loading(string row, string problem)
    {
        using TableFiles files = Village(row);
        // The three rows fail for different reasons: an area that isn't in the area table, a type
        // outside the known ones, and a text where type 3 needs a number.
        Assert.Contains(problem, Assert.Throws<TableException>(() => Load()).Message);
    }

    [Fact]
    public void Scene_points_go_to_a_turned_map_and_back()
    {
        var map = new SceneMapInfo
        {
            srcMapWidth = 200,
            srcMapHeight = 100,
            srcHeightUnit = 50,
            mapScale = 2,
            centerPosX = 10,
            centerPosZ = 20,
            cutLeft = 3,
            cutTop = 5,
        };
        // The map is filled in by hand and not by Load, so the values derived from its fields have
        // to be worked out here, before the first conversion.
        map.GenSceneMapIndex();
        map.ScenePos2MapPos(11, 20, 500, 300, 90, out float mapX, out float mapZ);
        // The map point is compared with fixed numbers before the way back, because an error that
        // both directions share would cancel out in the round trip alone.
        Assert.True(new Vector2(-53, 59).AlmostEquals(new Vector2(mapX, mapZ)));
        map.MapPos2ScenePos(mapX, mapZ, 500, 300, 90, out float x, out float z);
        Assert.True(new Vector2(11, 20).AlmostEquals(new Vector2(x, z)));
    }

    [Fact]
    public void Points_and_walls_are_read_from_their_lists()
    {
        using TableFiles files = Village("1,1,");
        files["configs/scene/sceneAreaAlone.csv"] =
            "nId:i32,nSceneId:i32,sPoints:string,sBlockPoints:string\n3,1,0;0|0;2|5;5,0;1|1;7\n4,1,,";
        SceneDataProvider scenes = Load();
        // Of the list 10;20|30|40;50;60| only the first entry has exactly two numbers. The others
        // have one, three or none and are left out.
        Assert.Equal([new Vector3(10, 0, 20)], scenes.GetSceneAreaData(1)!.points);

        scenes.GetSceneAreaAloneBlocks(1, 3, out Vector3[] middles, out Vector3[] facings, out float[] lengths);
        // The pair 0;1 is a wall from the first point (0, 0) to the second (0, 2): middle at z 1,
        // length 2, facing sideways along -x. The pair 1;7 names a point that doesn't exist and
        // yields no wall.
        Assert.Equal((new Vector3(0, 0, 1), new Vector3(-1, 0, 0), 2),
            (Assert.Single(middles), Assert.Single(facings), Assert.Single(lengths)));
        scenes.GetSceneAreaAloneBlocks(1, 9, out middles, out facings, out lengths);
        Assert.Equal((0, 0, 0), (middles.Length, facings.Length, lengths.Length));
    }

    [Fact]
    public void Grounds_weather_and_maps_work_out_their_values()
    {
        using TableFiles files = Village("1,1,");
        files["configs/scene/objectMaterialDesc.csv"] = "MaterialID:u32,SoundId:i32\n1,42\n2,0";
        files["configs/weather/scene_weather.csv"] = "DupId:i32,sColorDay:string,sColorNight:string\n1,FF8000,000000";
        files["configs/scene/sceneMap.csv"] = "nIndex:i32,srcMapHeight:i32,srcHeightUnit:float,mapScale:float\n1,1024,512,0.5";
        SceneDataProvider scenes = Load();

        // A sound number is padded to five digits, while 0 means no sound and gives an empty name.
        // The map's scale is 1024 / 512 * 0.5 = 1.
        Assert.Equal(("00042.wav", ""), (scenes.GetObjectMaterialDesc(1)!.SoundStr, scenes.GetObjectMaterialDesc(2)!.SoundStr));
        Assert.Equal(new Engine.Color(1, 128 / 255f, 0), scenes.GetSceneWeatherConfig(1)!.colorDay);
        Assert.Equal(1, scenes.GetSceneMapInfo(1)!.allScale);
        Assert.Null(scenes.GetSceneMapInfo(9));
        // Unlike the map lookup above, which returns null for an unknown id, this one throws.
        Assert.Throws<KeyNotFoundException>(() => scenes.GetSceneWeatherDefine(9));
    }

    [Fact]
    public void A_second_weather_with_one_id_stops_the_loading()
    {
        using TableFiles files = Village("1,1,");
        files["configs/weather/weather_define.csv"] = "WeatherId:i32\n1\n1";
        Assert.Contains("two rows have the key 1", Assert.Throws<TableException>(() => Load()).Message);
    }

    private static TableFiles Village(string properties)
    {
        // The caller owns the returned files and must keep them until Load is done. The properties
        // are put right below the header, so they have to be whole rows.
        TableFiles files = TableFiles.OfDemo();
        files[Areas] = "nId:i32,nSceneId:i32,sPoints:string\n1,1,10;20|30|40;50;60|\n2,1,";
        files[Properties] = "nAreaId:i32,nPropType:i32,sStrParam1:string\n" + properties;
        return files;
    }

    private static SceneDataProvider Load()
    {
        var scenes = new SceneDataProvider();
        scenes.Load();
        return scenes;
    }
}
