/*
 * Loads the actor model table and finds a model by id; while loading, each row gets its lists of
 * weapon bones and, where the edition has its own model, that model's archive and asset names.
 */
namespace Corelay.Resources;

/// <summary>The models of actors.</summary>
public sealed class ActorModelDataProvider : IBaseProvider
{
    private readonly KeyedTable<uint, ActorModelData> _models = new("configs/player/actor_model.csv", model => model.Id);

    public void Load() => _models.Load(
        model =>
        {
            // Runs before a row can be looked up. With WeaponIdle0 empty and Weapon0 filled, the
            // list has one entry, so index 0 is then the fight bone.
            model.weapon_0_attach = NonEmpty(model.WeaponIdle0, model.Weapon0);
            model.weapon_1_attach = NonEmpty(model.WeaponIdle1, model.Weapon1);
            EditionResource.Apply(
                Util.GetSpeRes(), model.bSpeRes, ref model.AssetBundleName, ref model.AssetName,
                ref model.sSpeAssetBundleName, ref model.sSpeAssetName);
        });

    public ActorModelData? GetActorModelInfo(uint actorId) => _models.Find(actorId);

    private static List<string> NonEmpty(params ReadOnlySpan<string> bones)
    {
        var filled = new List<string>();
        foreach (string bone in bones)
        {
            if (bone.Length > 0)
                filled.Add(bone);
        }
        return filled;
    }
}
