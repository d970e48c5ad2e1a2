/*
 * Turns a model's type and table id into the archive and asset names that ModelCache loads by.
 * Some types build the path from a fixed folder and the id, others look up a table row that gives
 * the names or a part of the path. When the lookup finds nothing, the key has an empty archive,
 * which ModelCache.Load ignores and ModelSlot.Load answers with its failed callback. A type
 * without a case, Body among them, throws.
 */
using Engine;

namespace Corelay.Actors;

/// <summary>Where a model lies. The cache knows it by its archive alone, so an archive holds one model.</summary>
public readonly record struct ModelKey(string Archive, string Asset)
{
    private const string Characters = "Props/Prefabs/Character";

    /// <summary>The tables name no such model.</summary>
    public bool IsEmpty => string.IsNullOrEmpty(Archive);

    public static ModelKey Of(ActorShowData part) => new(part.AssetBundle, part.Mesh);

    /// <summary>A missing row is logged and gives an empty key. Bodies have no key of this kind: the outfit table names them.</summary>
    public static ModelKey Of(CommonModelType type, uint modelId) => type switch
    {
        CommonModelType.Monster or CommonModelType.NPC => InFolder($"{Characters}/Monster", FiveDigits(modelId)),
        CommonModelType.Other => InFolder($"{Characters}/Other", FiveDigits(modelId)),
        CommonModelType.Ride => InFolder($"{Characters}/Ride", FiveDigits(modelId)),
        CommonModelType.Treasure => InFolder($"{Characters}/YiBao", FiveDigits(modelId)),
        CommonModelType.Weapon => OfWeaponRow(modelId, "Weapon", "WeaponShowData"),
        CommonModelType.Back => OfWeaponRow(modelId, "Back", "back"),
        CommonModelType.Wing => OfWeaponRow(modelId, "Wing", "WingsShowData"),
        CommonModelType.FlyBack => OfModelRow(modelId, "flyback", OfFlyBack),
        CommonModelType.JianQi => OfModelRow(modelId, "JianQiData", row => new(row.AssetBundleName, FiveDigits(AssetNumber(row) ?? 0))),
        CommonModelType.Shenbin or CommonModelType.Shouhu or CommonModelType.ChangeShow =>
            OfModelRow(modelId, type.ToString(), row => new(row.AssetBundleName, row.AssetName)),
        CommonModelType.eActorModel => OfModelRow(
            modelId, "Common Actor Model Data", row => new(row.AssetBundleName, AssetNumber(row) is { } n ? FiveDigits(n) : row.AssetName)),
        CommonModelType.Effect => DataManager.effectDataProvider.GetEffectInfo(modelId) is { } effect
            ? new ModelKey(effect.AssetBundleName, effect.AssetName_H)
            : None(modelId),
        CommonModelType.login => InFolder("Props/Prefabs/Other/CreateShow", "deng_lu_jue_se"),
        _ => throw UnknownType(),
    };

    /// <summary>
    /// Pads with zeros to at least five digits: 42 gives 00042, while 123456 keeps its six.
    /// </summary>
    internal static string FiveDigits(uint id) => $"{id:00000}";

    internal static ArgumentException UnknownType() => new("unknown CommonModelType");

    /// <summary>
    /// The asset name doubles as the file name: asset 00012 in Props/Prefabs/Other/Mirror gives the
    /// archive Props/Prefabs/Other/Mirror/00012.prefab.
    /// </summary>
    private static ModelKey InFolder(string folder, string asset) => new($"{folder}/{asset}.prefab", asset);

    /// <summary>
    /// The row's AssetBundle serves here as a bare file name under the folder, whereas
    /// Of(ActorShowData) takes it as the whole archive.
    /// </summary>
    private static ModelKey OfWeaponRow(uint id, string folder, string rowName) =>
        DataManager.actorShowDataProvider.GetWeaponShowData(id) is { } row
            ? InFolder($"{Characters}/{folder}", row.AssetBundle)
            : Missing(id, rowName);

    private static ModelKey OfModelRow(uint id, string rowName, Func<ActorModelData, ModelKey> keyOf) =>
        DataManager.actorModelDataProvider.GetActorModelInfo(id) is { } row ? keyOf(row) : Missing(id, rowName);

    /// <summary>
    /// A name that isn't a number, or is 0, gives an empty key and no log entry.
    /// </summary>
    private static ModelKey OfFlyBack(ActorModelData row) =>
        AssetNumber(row) is > 0 and var number ? InFolder("Props/Prefabs/Other/Mirror", FiveDigits(number)) : None(0);

    /// <summary>
    /// Null unless the name is a whole number from 0 to 65535, so 70000 gives null. JianQi then
    /// uses 0, while eActorModel keeps the name as it is.
    /// </summary>
    private static ushort? AssetNumber(ActorModelData row) => ushort.TryParse(row.AssetName, out ushort number) ? number : null;

    private static ModelKey Missing(uint id, string rowName)
    {
        Log.Error($"{rowName} {id} is null");
        return None(id);
    }

    private static ModelKey None(uint id) => new("", FiveDigits(id));
}
