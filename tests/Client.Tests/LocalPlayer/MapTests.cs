/*
 * Checks what MapComponent draws for a scene and how a click on it becomes a walk. Xunit runs the
 * constructor anew for each test: it builds a world of 40 by 40 units with its tables and a panel
 * that carries the map, and Dispose takes the world down. Tests load the picture with Show and
 * then read the objects under the map. Map positions are pixels from the middle, so the scene
 * point (x, z) appears at ((x - 20) * 10, (z - 20) * 10). Content.Users tells which pictures are
 * in use, and so whether the map has let go of one.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.LocalPlay;

/// <summary>The picture has ten pixels for each unit, and the hero stands in its middle, at (20, 20).</summary>
[Collection("Runtime")]
public sealed class MapTests : IDisposable
{
    private readonly TestWorld _world;
    private readonly MapComponent _map;

    public MapTests()
    {
        // A wall covers the ground from x = 30 on.
        string ground = ". 0 free\n# 0 blocked\n\n" + string.Join('\n', Enumerable.Repeat(new string('.', 30) + new string('#', 10), 40));
        _world = new TestWorld(
            content =>
            {
                content.Add("icons/map.png", new Texture(400, 400, readable: true).ToPng());
                content.AddRows("configs/scene/scene.csv", "nId=901");
                // Elder at (21, 18) must appear at (10, -20). The second row belongs to the same
                // scene but is hidden, so it must give no label.
                content.AddRows(
                    "configs/scene/sceneNpc.csv", "nId=901;nSceneId=901;sName=Elder;nPosX=21;nPosZ=18",
                    "nId=902;nSceneId=901;bHideInMap=1");
                // Village belongs to another scene, and Everywhere has neither bRename nor points.
                // That leaves Square, with its centre (22, 22) at (20, 20) on the map, for the one
                // label and the one outline.
                content["configs/scene/sceneArea.csv"] = """
                    nId:i32,nSceneId:i32,sName:string,fCenterX:float,fCenterY:float,bRename:bool,sPoints:string
                    1,1,Village,0,0,0,
                    2,901,Everywhere,0,0,0,
                    3,901,Square,22,22,1,20;20|24;20|24;24|20;24
                    """;
                content.SetRows(
                    "configs/scene/sceneAreaProps.csv", "nAreaId=2;nPropType=1;sStrParam1=0", "nAreaId=3;nPropType=1;sStrParam1=1");
            },
            ground);
        _world.SpawnHero(20, 20);
        // A picture 400 pixels high over 40 units gives the scale of 10, and the offsets put (20,
        // 20) in its middle.
        MapInfo placement = new SceneObject("MapInfo").AddComponent<MapInfo>();
        (placement.srcMapHeight, placement.nOffX, placement.nOffZ) = (40, 20, 20);
        var panel = new SceneObject("panel");
        panel.Transform.SetParent(LogicManager.TopLayer!.Transform, keepWorldPlacement: false);
        panel.Transform.Center();
        // The panel is smaller than the picture: 400 against 300 leaves 50 pixels to scroll on
        // each side.
        panel.Transform.SizeDelta = new Vector2(300);
        _map = panel.AddComponent<MapComponent>();
        _map.SetSceneId(901);
        _map.ResetMapInfo();
    }

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// In the first row the point lies (10, -5) from the origin, which doubles to (20, -10). The
    /// other two show that a positive angle turns counter-clockwise: at 90 degrees a step along x
    /// goes up on the map and a step along z goes left.
    /// </summary>
    [Theory]
    [InlineData(0, 110, 195, 20, -10)]
    [InlineData(90, 101, 200, 0, 2)]
    [InlineData(90, 100, 201, -2, 0)]
    public void Points_go_to_the_map_and_back(float degrees, float x, float z, float mapX, float mapY)
    {
        var projection = new MapProjection(new Vector2(100, 200), degrees, PixelsPerUnit: 2);
        Assert.Equal(0, Vector2.Distance(new Vector2(mapX, mapY), projection.ToMap(new Vector2(x, z))), 0.001);
        Assert.Equal(0, Vector2.Distance(new Vector2(x, z), projection.ToScene(new Vector2(mapX, mapY))), 0.001);
    }

    [Fact]
    public void Names_and_safe_areas_are_those_of_the_scene_that_is_shown()
    {
        Show();
        _map.AddExtStaticText(25, 20, "Ferry");
        _map.LoadExtStaticText();
        // This second showing must not double the names that the first one placed.
        Show();
        Assert.Equal([("Square", new Vector2(20, 20)), ("Elder", new Vector2(10, -20)), ("Ferry", new Vector2(50, 0))], Labels());
        Assert.Single(_map.SceneObject.GetComponentsInChildren<ImageRadar>());

        // The tables have no rows for scene 902, so the names and outlines of 901 must go,
        // although the picture stays the same.
        _map.SetSceneId(902);
        Show();
        Assert.Empty(Labels());
        Assert.Empty(_map.SceneObject.GetComponentsInChildren<ImageRadar>());

        IEnumerable<(string, Vector2)> Labels() => _map.SceneObject.GetComponentsInChildren<Text>()
            .Where(label => label.Transform.IsValidPos()).Select(label => (label.Value, label.Transform.AnchoredPosition));
    }

    [Fact]
    public void A_map_ignores_its_pictures_before_it_is_first_shown_and_after_its_end()
    {
        var panel = new SceneObject();
        // The panel is switched off before the component is added, so the calls below meet a map
        // that hasn't been shown yet.
        panel.SetActive(false);
        MapComponent map = panel.AddComponent<MapComponent>();
        map.SetSceneId(901);
        map.ResetMapInfo();
        map.LoadBg("icons/map.png");
        Image corner = new SceneObject().AddComponent<Image>();
        corner.Sprite = Sprite.Whole(new Texture(80, 80));
        map.LoadBg(corner);
        map.AddExtStaticText(25, 20, "Ferry");
        map.LoadExtStaticText();
        map.OnRenderForRun();
        Assert.DoesNotContain("icons/map.png", _world.Content.Users.Keys);

        panel.SetActive(true);
        map.LoadBg("icons/map.png");
        Assert.Contains("icons/map.png", _world.Content.Users.Keys);

        EngineObject.DestroyNow(panel);
        map.LoadBg("icons/map.png");
        // A load that was begun in spite of the end gets time to show up here.
        _world.Settle();
        Assert.DoesNotContain("icons/map.png", _world.Content.Users.Keys);
    }

    /// <summary>
    /// Cells from x = 30 on are blocked. A click at 33.5 leads to 29.5, the middle of the last free
    /// cell, if bMoveNearestPoint is set; otherwise he stays at 20 and no flag appears.
    /// </summary>
    [Theory]
    [InlineData(25, true, 25)]
    [InlineData(33.5f, true, 29.5f)]
    [InlineData(33.5f, false, 20)]
    public void A_click_walks_there_or_as_near_as_the_ground_allows_and_plants_the_flag(float x, bool goesNear, float arrival)
    {
        Show();
        _map.SetRecieveClick();
        _map.bMoveNearestPoint = goesNear;
        // The click has to arrive as a screen position, so the scene x becomes map pixels, then a
        // point in the world, then a place on the screen.
        Vector3 clicked = _map.Transform.TransformPoint(new Vector3((x - 20) * 10, 0, 0));
        _map.SceneObject.GetComponentInChildren<PointerClickEventTriggerListener>()!
            .OnPointerClick(new PointerEventData { Position = LogicManager.UiCamera!.WorldToScreen(clicked).AsVector2() });
        _world.Frames(3);
        // The flag marks where he will arrive, not where the click fell: for 33.5 it stands at
        // (29.5 - 20) * 10 = 95.
        Assert.Equal(arrival == 20 ? [] : [(int)((arrival - 20) * 10)], MovingIcons().Select(flag => (int)MathF.Round(flag.X)));
        _world.Advance(3);
        Assert.Equal(arrival, _world.Hero.TF.Position.X, 0.1);
        Assert.Empty(MovingIcons());
    }

    [Fact]
    public void The_corner_map_scrolls_under_the_player_up_to_its_edge_and_shows_his_team()
    {
        Show();
        _map.SetPlayerCenter(true);
        _world.Hero.SetTeamMemPos(0, 77, 22, 23);
        _world.Hero.SetPosition(23, 2);
        _world.Hero.TF.EulerAngles = new Vector3(0, 90, 0);
        _world.Frames(2);
        Transform arrow = _map.Transform.Find("mapObject/oPlayArrow")!;
        // The hero at (23, 2) is drawn at (30, -180). To centre him the map would have to shift by
        // (-30, 180), but it stops at its edge, at 50.
        Assert.Equal((new Vector2(30, -180), new Vector2(-30, 50)), (arrow.AnchoredPosition, arrow.Parent!.AnchoredPosition));
        Assert.Equal(360 - 90 - 135, arrow.LocalEulerAngles.Z, 0.1);
        // The team member at (22, 23) is drawn 20 pixels to the right and 30 up.
        Assert.Equal([new Vector2(20, 30)], MovingIcons());
    }

    [Fact]
    public void Only_the_last_picture_counts_and_a_shared_one_is_left_to_its_owner()
    {
        // The first load is held back until the second picture is shown. When it comes through at
        // last it must neither replace that picture nor stay in use.
        _world.Content.Holds = path => path == "icons/slow.png";
        _map.LoadBg("icons/slow.png");
        Show();
        _world.Content.ReleaseAll();
        _world.Settle();
        Assert.Equal(10, _map.mapUI2Scene);
        Assert.DoesNotContain("icons/slow.png", _world.Content.Users.Keys);
        // Handing the map its own image must not release the picture it shows.
        _map.LoadBg(_map.GetMapComponentImage());
        Assert.Contains("icons/map.png", _world.Content.Users.Keys);

        Image corner = new SceneObject().AddComponent<Image>();
        corner.Sprite = Sprite.Whole(new Texture(80, 80));
        _map.LoadBg(corner);
        _map.LoadBg(corner);
        // The borrowed picture is 80 pixels high for 40 units, hence 2.
        Assert.Equal(2, _map.mapUI2Scene);
        Show();
        EngineObject.DestroyNow(_map.SceneObject);
        Assert.True(corner.Sprite.IsAlive());
        Assert.DoesNotContain("icons/map.png", _world.Content.Users.Keys);
    }

    private void Show()
    {
        _map.LoadBg("icons/map.png");
        _world.Settle();
    }

    /// <summary>
    /// Icons at an invalid position count as hidden and are left out.
    /// </summary>
    private IEnumerable<Vector2> MovingIcons() => _map.SceneObject.FindChild("mapObject/dynamicObject")!.GetComponentsInChildren<Image>()
        .Where(icon => icon.Transform.IsValidPos()).Select(icon => icon.Transform.AnchoredPosition);
}
