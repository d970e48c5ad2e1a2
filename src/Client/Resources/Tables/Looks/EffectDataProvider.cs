/*
 * Keeps the general effects by id, and the skill effects in a map of asset names for each actor.
 * Both kinds get the names of their three quality variants while loading, so lookups only return
 * finished records.
 */
namespace Corelay.Resources;

/// <summary>Every particle effect by id, and the effects of an actor's skills by name.</summary>
public sealed class EffectDataProvider : IBaseProvider
{
    /// <summary>
    /// Shared by all actors without skill effects, so an entry added to it would show up for each
    /// of them.
    /// </summary>
    private static readonly Dictionary<string, SkillEffectData> s_none = [];

    private readonly KeyedTable<uint, CommonEffectData> _effects = new("configs/effect/effect.csv", effect => effect.Id);
    private readonly Dictionary<ushort, Dictionary<string, SkillEffectData>> _skillEffects = [];

    public void Load()
    {
        _effects.Load(
            effect =>
            {
                // The folder only adds to the flag: a row already marked as a screen effect stays
                // marked wherever its archive lies.
                effect.uiEffect |= effect.AssetBundleName.StartsWith("PropsUI/", StringComparison.Ordinal);
                NameQualityVariants(effect);
            });

        _skillEffects.Clear();
        foreach (SkillEffectData effect in Table.Read<SkillEffectData>("configs/skill/skill_effect.csv"))
        {
            NameQualityVariants(effect);
            if (!_skillEffects.TryGetValue(effect.ActorId, out Dictionary<string, SkillEffectData>? effects))
                _skillEffects.Add(effect.ActorId, effects = []);
            // The key is the plain asset name without a quality suffix. When an actor has two rows
            // of one name, the later one wins.
            effects[effect.AssetName] = effect;
        }
    }

    public CommonEffectData? GetEffectInfo(uint effect_id) => _effects.Find(effect_id);

    /// <summary>The actor's skill effects by asset name. Callers only read the map.</summary>
    public Dictionary<string, SkillEffectData> GetSkillEffects(uint actorId) => _skillEffects.GetValueOrDefault((ushort)actorId, s_none);

    public SkillEffectData? GetSkillEffectData(uint actorId, string actionName) => GetSkillEffects(actorId).GetValueOrDefault(actionName);

    private static void NameQualityVariants(CommonEffectData effect)
    {
        // An asset named "fire" gets "fire_h", "fire_m" and "fire_l".
        effect.AssetName_H = effect.AssetName + "_h";
        effect.AssetName_M = effect.AssetName + "_m";
        effect.AssetName_L = effect.AssetName + "_l";
    }
}
