using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>
/// The walls that show where the ground is closed: along the borders of areas, and around a limit zone. They stop nobody.
/// </summary>
public sealed class SceneAreaAloneBlock
{
    private const string WallArchive = "Props/Prefabs/Other/ScenePreload/tongyongzudang.prefab";
    private const string WallTemplate = "tongyongzudang";
    private const float TemplateWidth = 4.5f;

    private readonly List<SceneObject> _borderWalls = [];
    private readonly List<SceneObject> _limitWalls = [];
    private uint _shownMask;

    private static SceneAreaAloneBlock Current => Runtime.Current.Get<SceneAreaAloneBlock>();

    /// <summary>Shows the walls of every area whose bit is set, and no others. Bit 0 is area 1.</summary>
    public static void LoadBlocksByMask(int sceneId, uint nMask)
    {
        if (nMask == Current._shownMask)
            return;
        UnloadBlocks();
        Current._shownMask = nMask;
        for (int bit = 0; bit < 32; bit++)
        {
            if ((nMask & (1u << bit)) != 0)
                LoadBlocks(sceneId, bit + 1);
        }
    }

    /// <summary>Adds the walls of one area.</summary>
    public static void LoadBlocks(int sceneId, int areaId)
    {
        DataManager.sceneDataProvider.GetSceneAreaAloneBlocks(
            sceneId, areaId, out Vector3[] middles, out Vector3[] facings, out float[] lengths);
        for (int i = 0; i < middles.Length; i++)
            AddWall(Current._borderWalls, TerrainUtil.GetTerrainPosition(middles[i]), facings[i], lengths[i]);
    }

    public static void UnloadBlocks()
    {
        DestroyAll(Current._borderWalls);
        Current._shownMask = 0;
    }

    /// <summary>Shows the walls of this area alone.</summary>
    public static void LoadLastBlocks(int sceneId, int areaId)
    {
        UnloadBlocks();
        LoadBlocks(sceneId, areaId);
    }

    /// <summary>Shows four walls, so far from the centre along x and along z, in place of the last zone. With 0 there is none.</summary>
    public static void LoadLimitArea(Vector3 centre, int nLimitW, int nLimitH)
    {
        ClearLimitArea();
        if (nLimitW <= 0 || nLimitH <= 0)
            return;
        CreateBlockEffect(centre, nLimitW, 0, nLimitH);
        CreateBlockEffect(centre, nLimitW, 0, -nLimitH);
        CreateBlockEffect(centre, nLimitH, nLimitW, 0);
        CreateBlockEffect(centre, nLimitH, -nLimitW, 0);
    }

    public static void ClearLimitArea() => DestroyAll(Current._limitWalls);

    /// <summary>One wall of the limit zone, at an offset from its centre and facing outwards. It stands upright also on a slope.</summary>
    public static void CreateBlockEffect(Vector3 centre, int halfWidth, int offsetX, int offsetZ)
    {
        var outwards = new Vector3(offsetX, 0, offsetZ);
        AddWall(Current._limitWalls, GetTerrainPosition(centre + outwards, centre.Y), outwards, 2f * halfWidth);
    }

    /// <summary>The point on the ground; outside the grid at the default height.</summary>
    public static Vector3 GetTerrainPosition(Vector3 pos, float defaultHeight) =>
        TerrainUtil.Ground?.IndexOK(pos.X, pos.Z) == true ? TerrainUtil.GetTerrainPosition(pos) : pos with { Y = defaultHeight };

    private static void AddWall(List<SceneObject> walls, Vector3 position, Vector3 facing, float width)
    {
        // New objects go to the active level. While a UI scene is shown, that is one which ends with its screen.
        Scenes scenes = Runtime.Current.Scenes;
        string active = scenes.ActiveLevel.Name;
        scenes.SetActive(scenes.Levels[0].Name);
        SceneObject? wall = Managers.Game.GetPrefabObject(WallArchive, WallTemplate);
        scenes.SetActive(active);
        if (wall == null)
            return;
        wall.Name = "zudang";
        wall.SetLayerOfTree(TerrainUtil.GroundLayer);
        (wall.Transform.Position, wall.Transform.Forward) = (position, facing);
        wall.Transform.LocalScale = new Vector3(width / TemplateWidth, 1, 1);
        walls.Add(wall);
    }

    private static void DestroyAll(List<SceneObject> walls)
    {
        walls.ForEach(wall => EngineObject.Destroy(wall));
        walls.Clear();
    }
}
