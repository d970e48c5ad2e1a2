/*
 * Draws a translucent polygon and a name for each safe area, as children of the picture so that
 * they scroll with it. SetSafeArea runs with the fixed markers and from OnRenderForRun: it picks
 * the areas and has DrawSafeArea fill one entry of _safeAreas for each. Entries are made on first
 * need and reused for later scenes.
 */
using System.Numerics;
using Engine;

// The safe areas of the scene, as green polygons with their names.
public partial class MapComponent
{
    private const uint SafeAreaTextTable = 3;
    private const uint SafeAreaText = 81;

    private readonly List<(ImageRadar Polygon, Text? Label)> _safeAreas = [];

    /// <summary>Draws the safe areas anew.</summary>
    public void OnRenderForRun()
    {
        if (_map.IsAlive())
            SetSafeArea(_sceneId);
    }

    private void SetSafeArea(int sceneId)
    {
        SceneDataProvider scenes = DataManager.sceneDataProvider;
        // A scene that is safe throughout gets null, so nothing is drawn and the loop at the end
        // hides what an earlier scene left.
        List<SceneAreaData>? areas = scenes.GetSceneMapInfo(sceneId) is { bAllSafeArea: true }
            ? null
            : scenes.GetSceneAreaTypeData(sceneId, (int)SceneAreaPropertyType.eSafe);
        int shown = 0;
        foreach (SceneAreaData area in areas?.Where(area => area.points.Length > 0) ?? [])
            DrawSafeArea(shown++, area);
        // With five entries and three areas, entries 3 and 4 are switched off, and their labels
        // with them as child nodes.
        foreach ((ImageRadar spare, _) in _safeAreas.Skip(shown))
            spare.SceneObject.SetActive(false);
    }

    private void DrawSafeArea(int index, SceneAreaData area)
    {
        // The index rises by one from 0, so it is at most the count and one new entry is enough.
        if (index == _safeAreas.Count)
            _safeAreas.Add(CreateSafeArea("oAreaSafe" + index));
        (ImageRadar polygon, Text? label) = _safeAreas[index];
        Vector2 centre = OnMap(area.fCenterX, area.fCenterY);
        polygon.SceneObject.SetActive(true);
        polygon.Transform.SizeDelta = _picture.Transform.SizeDelta;
        // The node is centred on the picture, where map coordinates have their origin, so they
        // serve as corners unchanged.
        polygon.SetShowData([.. area.points.Select(point => new Vector3(OnMap(point), 0))], new Vector3(centre, 0));
        label?.Transform.AnchoredPosition = centre;
        label?.Value = area.bRename ? area.sName : HudText.Get(SafeAreaTextTable, SafeAreaText);
    }

    private (ImageRadar Polygon, Text? Label) CreateSafeArea(string name)
    {
        Transform node = CreateRectForm(_picture.Transform, name);
        ImageRadar polygon = node.SceneObject.AddComponent<ImageRadar>();
        (polygon.Color, polygon.TakesHits) = (new Color32(162, 249, 180, 125), false);
        Outline outline = node.SceneObject.AddComponent<Outline>();
        (outline.EffectColor, outline.EffectDistance) = (new Color32(28, 10, 7, 10), new Vector2(1, -1));
        return (polygon, CreateLabel(node, "txtSafeArea"));
    }
}
