using System.Numerics;
using Engine;
using EffectLoaded = System.Action<EffectInstance>;

namespace Corelay.Battle;

// Effects and sounds. Offsets are sideways and forward, as the sponsor faces.
public static partial class FightHandle
{
    /// <summary>A trace keeps its own size up to this scale.</summary>
    private const float MinTraceScale = 0.1f;

    /// <summary>Plays the posture's hit effect on a target that a group has found.</summary>
    public static void TakSkillTimePointTargetHitEffect(SkillContext context, CustomActor sponsor, CustomActor target)
    {
        if (target != sponsor && context.ShareContext is PostureSkillShareContext { nTargetHitEffectId: not 0 } cast)
            PlayOn(target, cast.nTargetHitEffectId);
    }

    /// <summary>Plays the posture's hit sound.</summary>
    public static void TakSkillTimePointEffectExt(SkillContext context, CustomActor sponsor)
    {
        if (context.ShareContext is PostureSkillShareContext { nTargetHitVoiceId: not 0 } cast && Managers.Sound.GetCurrentPlayHurtState())
            PlaySkillSound(sponsor, cast.nTargetHitVoiceId, null, sponsor.GetPositon(), SoundFuncType.eHurt);
    }

    /// <summary>A trace that the server orders: speed, effect, sideways, forward, scale, height.</summary>
    public static void TakeTraceEffectByParam(
        CustomActor sponsor, CustomActor? target, float nValue1, uint nValue2, float nValue3, float nValue4, float nScale, float nAlpha) =>
        Trace(sponsor, TraceEnd(sponsor, nValue3, nValue4, nAlpha), nValue2, nValue1, TraceScaler(nScale));

    /// <summary>A world effect that the server orders, beside the sponsor or the target.</summary>
    public static void TakeWorldEffectByParam(
        CustomActor sponsor, CustomActor target, uint nEffectId, float nPosx, float nPosy, uint nTargetPos,
        float nScale, float nAlpha, float nDuration)
    {
        Vector3 place = (nTargetPos != 0 ? target : sponsor).GetPositon() + FightUtil.PlanarOffset(sponsor, nPosx, nPosy);
        PlayInWorld(nEffectId, place, Vector3.Zero, isHeld: false, Styler(nScale, nAlpha, nDuration));
    }

    /// <summary>A held effect is the caller's to end, and is played even when there are too many.</summary>
    internal static EffectInstance? PlayInWorld(uint effectId, Vector3 place, Vector3 dir, bool isHeld, EffectLoaded? loaded = null) =>
        Managers.Effect.PlayEffect(effectId, null, isHeld, place, loaded, direction: dir, checkUseCount: !isHeld);

    internal static void PlayFightSound(int soundId, Transform? parent, Vector3 offset, SoundFuncType function = SoundFuncType.eCommon)
    {
        Dictionary<int, string> names = Runtime.Current.Get<Kept>().SoundNames;
        if (!names.TryGetValue(soundId, out string? name))
            names[soundId] = name = Util.BuildWaveNameString(soundId);
        Managers.Sound.PlayOneShot(SoundType.Fight, name, parent, offset, function);
    }

    /// <summary>"ET": effect.</summary>
    private static void PlayOn(CustomActor target, uint effectId) => target.PlayEffect(effectId, false, Vector3.Zero, null, true);

    /// <summary>"ES": effect, sideways, forward, scale, alpha, seconds.</summary>
    private static void PlaySelfEffect(SkillTimePoint row, CustomActor sponsor)
    {
        EffectLoaded? style = CallbackOf(row, static r => Styler(r.value4.Float, r.value5.Float, r.value6.Float));
        sponsor.PlayEffect(row.value1.UInt, false, FightUtil.PlanarOffset(sponsor, row.value2.Float, row.value3.Float), style, true);
    }

    /// <summary>"EW": effect, sideways, forward, at the target, scale, alpha, seconds.</summary>
    private static void PlayWorldEffect(SkillTimePoint row, SkillShareContext cast, CustomActor sponsor)
    {
        EffectLoaded? style = CallbackOf(row, static r => Styler(r.value5.Float, r.value6.Float, r.value7.Float));
        PlayInWorld(row.value1.UInt, PlaceOf(row, cast, sponsor), sponsor.GetDir(), isHeld: false, style);
    }

    /// <summary>"ST": speed, effect.</summary>
    private static void TraceToTarget(SkillTimePoint row, CustomActor sponsor, CustomActor target) =>
        Trace(sponsor, target.GetPositon(), row.value2.UInt, row.value1.Float, null);

    /// <summary>"te": speed, effect, sideways, forward, switched off, scale, height.</summary>
    private static void TraceToPoint(SkillTimePoint row, CustomActor sponsor)
    {
        if (row.value5.IsSet)
            return;
        Vector3 end = TraceEnd(sponsor, row.value3.Float, row.value4.Float, row.value7.Float);
        Trace(sponsor, end, row.value2.UInt, row.value1.Float, CallbackOf(row, static r => TraceScaler(r.value6.Float)));
    }

    /// <summary>"AS": sound, sideways, forward, at the target.</summary>
    private static void PlayPlacedSound(SkillTimePoint row, SkillShareContext cast, CustomActor sponsor) =>
        PlaySkillSound(sponsor, row.value1.Int, null, PlaceOf(row, cast, sponsor));

    /// <summary>In a crowd, only the local player's own people are sure to be heard.</summary>
    private static void PlaySkillSound(
        CustomActor sponsor, int soundId, Transform? parent, Vector3 offset, SoundFuncType function = SoundFuncType.eCommon)
    {
        if (sponsor.IsLocalPlayerGroup() || Managers.Sound.GetCurrentPlayCount() < Managers.Sound.GetMaxPlayCount())
            PlayFightSound(soundId, parent, offset, function);
    }

    private static Vector3 PlaceOf(SkillTimePoint row, SkillShareContext cast, CustomActor sponsor) =>
        (row.value4.IsSet ? cast.TargetPos : sponsor.GetPositon()) + FightUtil.PlanarOffset(sponsor, row.value2.Float, row.value3.Float);

    private static Vector3 TraceEnd(CustomActor sponsor, float sideways, float forward, float height) =>
        sponsor.GetPositon() + FightUtil.PlanarOffset(sponsor, sideways, forward) + (Vector3.UnitY * height);

    private static void Trace(CustomActor sponsor, Vector3 end, uint effectId, float speed, EffectLoaded? loaded) =>
        Managers.Effect.TraceEffect(sponsor.GetPositon(), end, effectId, speed, sponsor.GetEffectQualityLevel(), loaded);

    private static EffectLoaded Styler(float scale, float alpha, float seconds) => effect =>
    {
        effect.SetScale(scale);
        effect.SetAlpha(alpha);
        effect.SetEndTime(seconds);
    };

    private static EffectLoaded? TraceScaler(float scale) => scale > MinTraceScale ? effect => effect.SetScale(scale) : null;

    private static EffectLoaded? CallbackOf(SkillTimePoint row, Func<SkillTimePoint, EffectLoaded?> make)
    {
        Dictionary<SkillTimePoint, EffectLoaded?> callbacks = Runtime.Current.Get<Kept>().Callbacks;
        if (!callbacks.TryGetValue(row, out EffectLoaded? callback))
            callbacks[row] = callback = make(row);
        return callback;
    }

    /// <summary>Made at the first cast, so that later ones leave no garbage.</summary>
    private sealed class Kept
    {
        public Dictionary<SkillTimePoint, EffectLoaded?> Callbacks { get; } = [];

        public Dictionary<int, string> SoundNames { get; } = [];
    }
}
