/*
 * Loads the scene, map, ground, time and weather tables and answers lookups in them. Load runs
 * once through all tables and must come before the getters; it also calls the area loaders of this
 * class, whose order matters. Some rows are completed while they load: maps get their scale,
 * grounds their sound file and weather settings their colours. Most getters return null for an
 * unknown id, but times are read by position and fail outside the array.
 */
using System.Globalization;
using Engine;

namespace Corelay.Resources;

/// <summary>The scenes with their maps, grounds, times of day and weather.</summary>
public sealed partial class SceneDataProvider : IBaseProvider
{
    private readonly KeyedTable<int, SceneInfo> _scenes = new("configs/scene/scene.csv", scene => scene.nId);
    private readonly KeyedTable<int, SceneMapInfo> _maps = new("configs/scene/sceneMap.csv", map => map.nIndex);
    private readonly KeyedTable<uint, MaterialDesc> _grounds = new("configs/scene/objectMaterialDesc.csv", ground => ground.MaterialID);

    private readonly KeyedTable<int, SceneWeatherDefine> _weathers =
        new("configs/weather/weather_define.csv", weather => weather.WeatherId, DuplicateKey.Forbidden);

    private readonly KeyedTable<int, SceneWeatherConfig> _sceneWeathers =
        new("configs/weather/scene_weather.csv", config => config.DupId, DuplicateKey.Forbidden);

    /// <summary>
    /// Kept in row order, because callers name a time by its position and not by an id.
    /// </summary>
    private SceneTimeDefine[] _times = [];

    public void Load()
    {
        _scenes.Load();
        // The scale is worked out once per map here, before any position is converted with it.
        _maps.Load(map => map.GenSceneMapIndex());
        LoadAreas();
        // Must follow LoadAreas, whose areas and scene lists it fills and reads.
        LoadAreaProperties();
        _grounds.Load(
            ground =>
            {
                // Five digits with leading zeros: sound 7 becomes "00007.wav". Sound 0 means none
                // and leaves the name empty.
                if (ground.SoundId != 0)
                    ground.SoundStr = $"{ground.SoundId:00000}.wav";
            },
            "load objectMaterialDesc.csv execption");
        LoadWalledAreas();
        _times = [.. Table.Read<SceneTimeDefine>("configs/weather/time_define.csv", "load weather/time_define.csv execption")];
        _weathers.Load(failure: "load weather/weather_define.csv execption");
        _sceneWeathers.Load(
            config =>
            {
                config.colorDay = ParseColor(config.sColorDay);
                config.colorNight = ParseColor(config.sColorNight);
            },
            "load weather/scene_weather.csv execption");
    }

    public SceneInfo? GetSceneInfo(int sceneId) => _scenes.Find(sceneId);

    /// <summary>All scenes in a new list, ordered by the lowest level that may enter them.</summary>
    public List<SceneInfo> GetSceneListByLevel() => [.. _scenes.Records.OrderBy(scene => scene.nLevelMin)];

    /// <summary>
    /// Goes through the scene to its map index, so null means that either the scene or its map is
    /// missing.
    /// </summary>
    public SceneMapInfo? GetSceneMapInfo(int sceneId) => _scenes.Find(sceneId) is { } scene ? _maps.Find(scene.nMapIndex) : null;

    public MaterialDesc? GetObjectMaterialDesc(uint materialID) => _grounds.Find(materialID);

    public string GetSceneTimeName(int index) => _times[index].sName;

    public bool IsSceneTimeNight(int index) => _times[index].IsDark;

    /// <summary>The weather of an id that the server sends; an unknown one is an error.</summary>
    public SceneWeatherDefine GetSceneWeatherDefine(int weatherId) =>
        FindSceneWeatherDefine(weatherId) ?? throw new KeyNotFoundException($"no weather {weatherId}");

    /// <summary>
    /// For callers that can do without the weather: null instead of the exception of
    /// GetSceneWeatherDefine.
    /// </summary>
    public SceneWeatherDefine? FindSceneWeatherDefine(int weatherId) => _weathers.Find(weatherId);

    public SceneWeatherConfig? GetSceneWeatherConfig(int sceneId) => _sceneWeathers.Find(sceneId);

    /// <summary>A colour written RRGGBB.</summary>
    private static Color ParseColor(string text)
    {
        uint rgb = uint.Parse(text, NumberStyles.HexNumber, CultureInfo.InvariantCulture);
        // Each cast to byte keeps the lowest eight bits after the shift: FF8000 gives 255, 128 and
        // 0, so about 1, 0.5 and 0. Alpha is 1.
        return new Color((byte)(rgb >> 16) / 255f, (byte)(rgb >> 8) / 255f, (byte)rgb / 255f, 1);
    }
}
