/*
 * Supplies the other scene tests with a TestWorld whose content is built in memory: tables, two
 * levels, their tiles and the ground. A call to Enter goes through BeginEntering into the Lua
 * function of the same name, which announces the switch, loads the scene and notes the answer.
 * WaitForAnswers then advances the world until Lua holds as many answers as loads were begun. The
 * remaining members read the outcome back from the scene, the scripts and the held archives.
 */
using Corelay.Formats;
using Engine;

namespace Client.Tests.Scene;

/// <summary>
/// A world with two levels that the scripts' road leads into: "Heath", 5 × 1 tiles with the scenes 901 and 903, and "Cove", one tile
/// with the scene 902. The ground's western ten metres are area 1, the rest is area 2.
/// </summary>
internal sealed class SceneRig : IDisposable
{
    public const int Heath = 901;
    public const int Cove = 902;
    public const int HeathByNight = 903;

    /// <summary>
    /// OnSceneReady is sent only after a success and gets the scene id from before the switch,
    /// which is why "old" is kept. "answers" grows over the whole test, while "shares" starts empty
    /// with each Enter; a late report of an earlier load therefore lands in the newer table.
    /// </summary>
    private const string Script = """
        function Main() end
        answers = {}
        function Enter(id, name, x, z)
          local old = LogicManager.sceneId
          shares = {}
          Export2Lua.OnSwitchScene(old, id)
          LuaHelper.GetResManager():LoadScene("Scene/" .. name, id, name, name, x, z, function(ok, same)
            table.insert(answers, id .. " " .. tostring(ok) .. " " .. tostring(same))
            if ok then Export2Lua.OnSceneReady(old, id, x, z) end
          end, function(share) table.insert(shares, share) end)
        end
        """;

    /// <summary>
    /// Must match the number of answers exactly. A scene load that a test starts past BeginEntering
    /// would add an answer without a count, and the wait would not end.
    /// </summary>
    private int _loads;

    public SceneRig(Action<TestContent>? prepare = null) => World = new TestWorld(content =>
    {
        content["script/Main.lua"] = Script;
        content.AddRows(
            "configs/scene/scene.csv", "nId=901;sSceneFileName=Heath", "nId=902;sSceneFileName=Cove", "nId=903;sSceneFileName=Heath");
        // The area is a rectangle of 10 by 18, and its block points 1;2 name the corners (10, 0)
        // and (10, 18) between which the wall stands. Only scene 901 has a row.
        content["configs/scene/sceneAreaAlone.csv"] = """
            nId:i32,nSceneId:i32,fCenterX:float,fCenterY:float,sPoints:string,sBlockPoints:string
            1,901,5,5,0;0|10;0|10;18|0;18,1;2
            """;
        content.AddArchive("Props/Prefabs/Other/ScenePreload/tongyongzudang.prefab", ("tongyongzudang.json", "{}"));
        // The rows stand for Low, Medium and High. Low leaves out the switches for high materials,
        // effects and shadows, and so has them off.
        content.SetRows(
            "configs/qualityInfo.csv",
            "resolutionX=1000;normalFps=20;highFps=30;nMaxUseEffect=50",
            "actorUseHighMat=1;showSceneEffect=1;resolutionX=1600;normalFps=40;highFps=50;nMaxUseEffect=100",
            "actorUseHighMat=1;showSceneEffect=1;sceneUseHighMat=1;sceneUseShadow=1;antiAliasing=4;nMaxUseEffect=200");
        AddLevel(content, "Heath", columns: 5, Heath);
        AddLevel(content, "Cove", columns: 1, Cove);
        // Runs last, so a test can replace anything that was set up above.
        prepare?.Invoke(content);
    });

    public TestWorld World { get; }

    public TestContent Content => World.Content;

    /// <summary>What the loads have told the scripts, as "scene succeeded same".</summary>
    public string Answers => (string)World.Lua("return table.concat(answers, ', ')")!;

    /// <summary>The columns of the tiles that stand in the level, with one that stands twice named twice.</summary>
    public static string Columns => string.Concat(Children(Managers.Tiles.FindRoot("Map")).Select(tile => tile.Name[6]).Order());

    /// <summary>The archives of levels and tiles that are held, each as often as it is.</summary>
    public IEnumerable<string> SceneArchives => Content.Users.Where(file => file.Key.StartsWith("Scene", StringComparison.Ordinal))
        .SelectMany(file => Enumerable.Repeat(file.Key, file.Value)).Order(StringComparer.Ordinal);

    public static string Tile(int column, string kind = "Group", string level = "Heath") =>
        $"Scene_Processed/{level}/{kind}_{column}_0.prefab";

    /// <summary>
    /// Sees only the roots of the active level, so objects of a level beneath a UI scene are not
    /// found while that scene is shown.
    /// </summary>
    public static SceneObject[] Named(string name) =>
        [.. Runtime.Current.Scenes.ActiveLevel.Roots.Where(root => root.Name == name && root.IsAlive())];

    public void BeginEntering(int scene, float x = 5)
    {
        _loads++;
        // Scenes 901 and 903 both become "Heath", which makes a change between them one on the
        // same level.
        World.Lua($"Enter({scene}, '{(scene == Cove ? "Cove" : "Heath")}', {x}, 5)");
    }

    /// <summary>Also waits for all loads that were begun before.</summary>
    public void Enter(int scene, float x = 5)
    {
        BeginEntering(scene, x);
        WaitForAnswers();
    }

    /// <summary>
    /// Lua numbers arrive as double, hence the cast before the comparison with the counter.
    /// </summary>
    public void WaitForAnswers() => World.Until(() => (double)World.Lua("return #answers")! == _loads);

    public void Dispose() => World.Dispose();

    /// <summary>
    /// A missing root gives an empty sequence, so Columns is "" before a level exists.
    /// </summary>
    private static IEnumerable<SceneObject> Children(SceneObject? root) =>
        root?.Transform.Children().Select(child => child.SceneObject).Where(child => child.IsAlive()) ?? [];

    private static void AddLevel(TestContent content, string name, int columns, int sceneId)
    {
        // With two dollar signs only doubled braces are filled in, so the single braces of the
        // JSON stay as they are.
        content.AddArchive($"Scene/{name}", ($"{name}_s.level.json", $$"""
            {"objects": [
              {"name": "Map", "components": [{"type": "SceneGridInfo", "MaxGridX": {{columns}}, "MaxGridY": 1}]},
              {"name": "Effect"},
              {"name": "MapInfo", "components": [{"type": "MapInfo", "srcMapHeight": 2, "nOffX": 10, "nOffZ": 20}]},
              {"name": "jiaosedengguang", "components": [{"type": "SceneLightingParam"}]},
              {"name": "Directional light", "components": [{"type": "Light"}]},
              {"name": "Main Camera", "components": [{"type": "Camera"}], "children": [{"name": "Effect"}]}]}
            """));
        for (int column = 0; column < columns; column++)
        {
            content.AddArchive(Tile(column, "Effect", name), ($"Effect_{column}_0.json", "{}"));
            // The ground and the tree name their materials by the file names "earth" and "leaves"
            // in the same archive. The tree is made with the Tree shader, so another shader on it
            // shows that the quality level has swapped it.
            content.AddArchive(
                Tile(column, "Group", name),
                ("earth.material.json", """{"shader": "Kaldrun/Terrain3"}"""),
                ("leaves.material.json", """{"shader": "Kaldrun/Tree"}"""),
                ($"Group_{column}_0.json", """
                    {"children": [
                      {"name": "ground", "components": [{"type": "MeshRenderer", "SharedMaterial": "earth"}, {"type": "MeshCollider"}]},
                      {"name": "tree", "components": [{"type": "MeshRenderer", "SharedMaterial": "leaves"}]}],
                     "components": [{"type": "SceneGroupInfo", "RendererList": [{"Target": "tree", "LightmapIndex": 2}]}]}
                    """));
        }
        // Each row is one metre deep and 30 metres wide per tile: ten of area 1, then area 2.
        // Heath gets 10 + 140 = 150 cells, Cove 10 + 20 = 30.
        string row = new string('a', 10) + new string('b', (columns * 30) - 10);
        var ground = GroundDrawing.Parse("a 1 free 1\nb 1 free 2\n\n" + string.Join('\n', Enumerable.Repeat(row, 30)));
        content.Add($"configs/block/{name}/{name}.block", ground.ToWalkGrid().Write());
        content.Add($"configs/block/{name}/{name}.pav", ground.ToWalkMesh().Write());
        // The masks are stored under the scene's id and not under the level's name, so scene 903
        // has none although it shares Heath's ground.
        content.Add($"configs/block/{name}/{sceneId}.area_alone", ground.ToAreaMasks().Write());
    }
}
