using Engine;

namespace Corelay.Actors;

// The way to the model cache. Whoever holds one model at a time does better with a ModelSlot.
public sealed partial class ActorMgr
{
    private ModelCache? _models;
    private ModelReleaseQueue? _releases;
    private int _maxModelMilliseconds = 4;

    /// <summary>
    /// Gets the body with its parts on it, every clone, and the outfit row of each. The clones are the receiver's to give back.
    /// </summary>
    public delegate void LoadActorShowDelegate(SceneObject gameObj, SceneObject[] shows, ActorShowData[] datas);

    /// <summary>Milliseconds of a frame, counted from the start of the actors' step, in which models are cloned.</summary>
    public static int nMaxReadyModelTick { get => State._maxModelMilliseconds; set => State._maxModelMilliseconds = value; }

    public static SceneObject ModelCacheRoot => Models.Root;

    internal static ModelCache Models => Instance.Cache;

    private ModelCache Cache => _models ??= new ModelCache();

    /// <inheritdoc cref="ModelCache.Load"/>
    public void LoadCommonModel(string abName, string assetName, Actions.BoolAction<SceneObject?> callBack) =>
        Cache.Load(new ModelKey(abName, assetName), callBack);

    /// <inheritdoc cref="ModelCache.Load"/>
    public void LoadCommonModel(CommonModelType type, uint modelId, Actions.BoolAction<SceneObject?> callBack) =>
        Cache.Load(ModelKey.Of(type, modelId), callBack);

    /// <summary>The cache knows where each clone belongs, so a name that has changed since the loan does no harm.</summary>
    public void ReleaseCommonModel(string abName, string assetName, SceneObject? model) => Cache.Release(model);

    /// <inheritdoc cref="ReleaseCommonModel(string, string, SceneObject)"/>
    public void ReleaseCommonModel(CommonModelType type, uint modelId, SceneObject? model) => Cache.Release(model);

    /// <inheritdoc cref="ModelCache.Reserve"/>
    public void CacheCommonModel(string abName, string assetName, int count) => Cache.Reserve(abName, count);

    /// <inheritdoc cref="ModelCache.Reserve"/>
    public void CacheCommonModel(CommonModelType type, uint modelId, int count) => Cache.Reserve(ModelKey.Of(type, modelId).Archive, count);

    /// <inheritdoc cref="ModelCache.CheckUnused"/>
    public void CheckUnusedCommonModel(float time, bool forceFree) => _models?.CheckUnused(time, forceFree);

    /// <summary>The archive of a model; empty when the tables don't name one.</summary>
    public string GetCommonModelAssetLocation(CommonModelType type, uint modelId, out string assetsName)
    {
        (string archive, assetsName) = ModelKey.Of(type, modelId);
        return archive;
    }

    public string GetCommonHeadIconPath(CommonModelType type, uint modelId, out string headIconName)
    {
        headIconName = ModelKey.FiveDigits(modelId);
        return type switch
        {
            CommonModelType.Monster => $"icons/HeadIcon/Monster/{headIconName}.png",
            CommonModelType.NPC => $"icons/HeadIcon/NPC/{headIconName}.prefab",
            CommonModelType.Other => $"icons/HeadIcon/Other/{headIconName}.prefab",
            _ => throw ModelKey.UnknownType(),
        };
    }

    public int GetCommonShowId(CommonModelType type, ushort modelId) => ((int)type << 16) + modelId;

    public string GetPlayerModelShowId(
        ushort model_id, ushort show_id_body, ushort show_id_weapon, ushort show_id_back, ushort show_id_wing) =>
        $"{model_id}{show_id_body}{show_id_weapon}{show_id_back}{show_id_wing}";

    /// <summary>
    /// Assembles a player-shaped model. False when the outfit table has no such body or weapon; neither callback runs then.
    /// </summary>
    /// <param name="failed">A part can't be loaded. That is logged, and the other parts are given back.</param>
    public bool LoadPlayerModel(
        ushort model_id, ushort show_id_body, ushort show_id_weapon, ushort show_id_back, ushort show_id_wing,
        LoadActorShowDelegate callBack, Action? failed = null) =>
        PlayerModelAssembly.Start(model_id, show_id_body, show_id_weapon, show_id_back, show_id_wing, callBack, failed);

    /// <inheritdoc cref="PlayerModelAssembly.Attach"/>
    public SceneObject attachWeapons(ushort model_id, SceneObject[] shows, ActorShowData[] datas, List<SceneObject>? weapons) =>
        PlayerModelAssembly.Attach(model_id, shows, datas, weapons);

    /// <summary>
    /// Gives a portrait's model back in a later frame, with its old materials. A negative show id means a model of one piece.
    /// </summary>
    public void CacheDestoryModel(
        SceneObject? model, SceneObject?[]? showObj, ActorShowData[]? dataInfo, Renderer[]? renderers,
        IReadOnlyList<Material?>? old_materials, int type, ushort model_id, int show_id_body, int show_id_weapon)
    {
        _releases ??= new ModelReleaseQueue(Cache);
        _releases.Add(model, show_id_body < 0 || show_id_weapon < 0 ? [model] : showObj ?? [], renderers, old_materials);
    }

    public void UpdateDestoryModel() => _releases?.Update();
}
