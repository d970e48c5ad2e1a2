/*
 * Loads the polygons of scene areas and answers which areas, properties and walls a scene has.
 * LoadAreas parses the areas and files each under its scene; LoadAreaProperties then depends on
 * both indexes, because it looks areas up by id and takes the default area from the scene's entry.
 * Lookups go by area id through _areas, or by scene id and list position through _areasOfScene.
 * LoadWalledAreas fills a separate table, which GetSceneAreaAloneBlocks turns into wall positions,
 * directions and lengths.
 */
using System.Globalization;
using System.Numerics;

namespace Corelay.Resources;

// The areas of the scenes: polygons with rules, and areas that walls can close off.
public sealed partial class SceneDataProvider
{
    /// <summary>
    /// Keyed by scene id. An entry is made with the scene's first area, so a failed lookup means
    /// that the scene has no areas.
    /// </summary>
    private readonly Dictionary<int, SceneArea> _areasOfScene = [];
    private readonly KeyedTable<int, SceneAreaData> _areas = new("configs/scene/sceneArea.csv", area => area.nId);

    /// <summary>
    /// The key is the pair, so an area id may return in another scene, but the same pair twice is
    /// forbidden.
    /// </summary>
    private readonly KeyedTable<(int Scene, int Area), SceneAreaAloneData> _walledAreas =
        new("configs/scene/sceneAreaAlone.csv", area => (area.nSceneId, area.nId), DuplicateKey.Forbidden);

    public SceneAreaData? GetSceneAreaData(int areaId) => _areas.Find(areaId);

    /// <summary>An area by its place in the scene's list, which is how the server numbers them.</summary>
    public SceneAreaData? GetSceneAreaData(int sceneId, int index) =>
        _areasOfScene.TryGetValue(sceneId, out SceneArea? scene) && (uint)index < (uint)scene.areas.Count ? scene.areas[index] : null;

    /// <summary>The centre's x and z; zero when there is no such area.</summary>
    public Vector2 GetSceneAreaCenter(int sceneId, int index) =>
        GetSceneAreaData(sceneId, index) is { } area ? new Vector2(area.fCenterX, area.fCenterY) : Vector2.Zero;

    public SceneAreaProperty? GetSceneAreaDataProperty(int areaId, int propType) => PropertyOf(GetSceneAreaData(areaId), propType);

    /// <summary>
    /// The index is a place in the scene's list, not an area id; out of range it gives null, as an
    /// unknown scene does.
    /// </summary>
    public SceneAreaProperty? GetSceneAreaDataProperty(int sceneId, int index, int propType) =>
        PropertyOf(GetSceneAreaData(sceneId, index), propType);

    /// <summary>The areas of the scene that have the property, or null when the scene has no areas.</summary>
    public List<SceneAreaData>? GetSceneAreaTypeData(int sceneId, int propType) =>
        _areasOfScene.TryGetValue(sceneId, out SceneArea? scene)
            ? scene.areas.FindAll(area => PropertyOf(area, propType) is not null) : null;

    /// <summary>The walls around an area: the middle of each, the direction it faces and its length.</summary>
    public void GetSceneAreaAloneBlocks(int sceneId, int areaId, out Vector3[] pos, out Vector3[] dir, out float[] len)
    {
        var middles = new List<Vector3>();
        var facings = new List<Vector3>();
        var lengths = new List<float>();
        // Without a walled area the lists stay empty, so the caller gets three empty arrays, never
        // null.
        if (_walledAreas.Find((sceneId, areaId)) is { } area)
        {
            // The indices lie flat, two for each wall: 0, 1, 1, 2 means a wall from point 0 to 1
            // and another from 1 to 2.
            foreach (int[] ends in area.blockPointIndices.Chunk(2))
            {
                // As uint a negative index becomes huge, so one comparison catches both ends of
                // the range. The whole wall is skipped, which keeps the three lists parallel.
                if (ends.Any(end => (uint)end >= (uint)area.points.Length))
                    continue;
                Vector3 start = area.points[ends[0]], end = area.points[ends[1]], along = end - start;
                middles.Add((start + end) / 2);
                // Normalizing a zero vector would give NaN, so a wall without length gets a zero
                // direction instead. A wall from (0,0,0) to (4,0,0) has its middle at (2,0,0),
                // faces (0,0,1) and is 4 long; swapping its ends turns the facing round.
                facings.Add(Vector3.Cross(along == Vector3.Zero ? along : Vector3.Normalize(along), Vector3.UnitY));
                lengths.Add(along.Length());
            }
        }
        (pos, dir, len) = ([.. middles], [.. facings], [.. lengths]);
    }

    /// <summary>
    /// Makes the scenes' lists anew from the areas. Unlike the loading, it lets every area inherit all that its default area has.
    /// </summary>
    public void buildSceneAreas()
    {
        // Without this, the areas would be appended to the old lists a second time.
        _areasOfScene.Clear();
        foreach (SceneAreaData area in _areas.Records)
        {
            AddToScene(area);
            // AddToScene must come first, since it makes the entry that is read here.
            Inherit(area, _areasOfScene[area.nSceneId].defaultArea);
        }
    }

    private void AddToScene(SceneAreaData area)
    {
        // The first area seen for a scene is handed to its new SceneArea; that area too is then
        // appended to the list below, so the order of calls sets the indices.
        if (!_areasOfScene.TryGetValue(area.nSceneId, out SceneArea? scene))
            _areasOfScene.Add(area.nSceneId, scene = new SceneArea(area.nSceneId, area));
        scene.areas.Add(area);
    }

    /// <summary>
    /// ElementAtOrDefault gives null for a type outside the array, and a missing area gives null
    /// too, so callers may pass any number.
    /// </summary>
    private static SceneAreaProperty? PropertyOf(SceneAreaData? area, int type) =>
        area?.properties.ElementAtOrDefault(type) is { } property && property.nPropType == type ? property : null;

    private void LoadAreas()
    {
        _areasOfScene.Clear();
        _areas.Load(
            area =>
            {
                area.points = ParsePoints(area.sPoints);
                AddToScene(area);
            },
            "load sceneArea.csv exception");
    }

    /// <summary>
    /// Needs LoadAreas to have run: a row whose area isn't loaded stops the loading with an
    /// exception.
    /// </summary>
    private void LoadAreaProperties()
    {
        const string File = "configs/scene/sceneAreaProps.csv";
        foreach (SceneAreaProperty property in Table.Read<SceneAreaProperty>(File, "load sceneAreaProps.csv execption"))
        {
            SceneAreaData area = _areas.Find(property.nAreaId) ?? throw new TableException($"{File}: there is no area {property.nAreaId}");
            if ((uint)property.nPropType >= (uint)area.properties.Length)
                throw new TableException($"{File}: area {property.nAreaId} has a property of the unknown type {property.nPropType}");
            // A type is its own slot in the array, so a later row of the same area and type
            // replaces the earlier one, and a row of the area's own replaces an inherited
            // property.
            area.properties[property.nPropType] = property;
            Decode(property);
            // Say the default area gets type A, then area 5 gets a row, then the default area gets
            // type B: area 5 now has A, but takes over B only if another row of its own follows.
            Inherit(area, _areasOfScene[area.nSceneId].defaultArea);
        }
    }

    // An area takes over what its scene's default area has been given so far, at each property row of its own: the order
    // of the rows decides, and table authors use that.
    private static void Inherit(SceneAreaData area, SceneAreaData defaultArea)
    {
        if (area == defaultArea)
            return;
        // Fills just the empty slots, so an area's own properties win. The default area's array
        // must be at least as long as this one.
        for (int type = 0; type < area.properties.Length; type++)
            area.properties[type] ??= defaultArea.properties[type];
    }

    /// <summary>
    /// Turns the text parameters into the typed value that belongs to the property's type. A type
    /// without a case leaves the value as it was.
    /// </summary>
    private static void Decode(SceneAreaProperty property)
    {
        SceneAreaPropertyValue value = property.value;
        switch ((SceneAreaPropertyType)property.nPropType)
        {
            case SceneAreaPropertyType.eRevived:
                // The row's presence is the whole information, so no parameter is read.
                value.n = 1;
                break;
            case SceneAreaPropertyType.eSafe or SceneAreaPropertyType.eBattleMode or SceneAreaPropertyType.ePKValue:
                // An empty parameter counts as 0 here; any other text must be a number of type
                // int.
                value.n = property.sStrParam1.Length == 0 ? 0 : Parse<int>(property.sStrParam1);
                break;
            case SceneAreaPropertyType.eRevivedRule:
                value.revivedRule = new SceneAreaPropertyValue.RevivedRule
                {
                    enableLocal = Parse<byte>(property.sStrParam1),
                    consumeType = Parse<short>(property.sStrParam2),
                    consumeCount = Parse<uint>(property.sStrParam3),
                    disableSafe = Parse<byte>(property.sStrParam4),
                    callbackId = Parse<byte>(property.sStrParam5),
                };
                break;
            case SceneAreaPropertyType.eCityPoint:
                value.cityPoint = new SceneAreaPropertyValue.CityPoint
                {
                    sceneId = Parse<short>(property.sStrParam1),
                    posX = Parse<float>(property.sStrParam2),
                    posY = Parse<float>(property.sStrParam3),
                };
                break;
            case SceneAreaPropertyType.eSceneBGM:
                value.bgm = property.sStrParam1;
                break;
            case SceneAreaPropertyType.eTranfer:
                value.transferLimit = new SceneAreaPropertyValue.TransferLimit
                {
                    enableLoadProcess = Parse<byte>(property.sStrParam1),
                    enableTransfer = Parse<byte>(property.sStrParam2),
                };
                break;
        }

        // Takes its target type from the field it fills, and fails with the area, the property and
        // the text, ending for example in: "x" is no Int32.
        T Parse<T>(string text)
            where T : struct, INumber<T> =>
            Table.TryParse(text, out T number)
                ? number
                : throw new TableException($"area {property.nAreaId}, property {property.nPropType}: \"{text}\" is no {typeof(T).Name}");
    }

    private void LoadWalledAreas() =>
        _walledAreas.Load(
            area =>
            {
                area.points = ParsePoints(area.sPoints);
                // Flattens the pairs, so "0;1|1;2" becomes 0, 1, 1, 2. Since Pairs lets through
                // complete pairs only, the count is even, as GetSceneAreaAloneBlocks needs.
                area.blockPointIndices =
                    [.. Pairs(area.sBlockPoints).SelectMany(pair => pair).Select(index => int.Parse(index, CultureInfo.InvariantCulture))];
            },
            "load sceneAreaAlone.csv exception");

    /// <summary>Points on the ground, written <c>x;z|x;z</c>. Pieces that aren't pairs are passed over.</summary>
    private static Vector3[] ParsePoints(string text) =>
        [.. Pairs(text).Select(pair => new Vector3(Table.ParseFloat(pair[0]), 0, Table.ParseFloat(pair[1])))];

    /// <summary>
    /// Empty entries vanish before the count, so "1;;2" is still a pair, while "3" and "1;2;3" are
    /// dropped. Indices into parsed points therefore count the kept pieces.
    /// </summary>
    private static IEnumerable<string[]> Pairs(string text) =>
        text.Split('|', StringSplitOptions.RemoveEmptyEntries)
            .Select(piece => piece.Split(';', StringSplitOptions.RemoveEmptyEntries))
            .Where(pair => pair.Length == 2);
}
