/*
 * Plays the effects, actions and sounds that the server orders, and passes texts on to the
 * scripts. Nothing here changes health, states or attacks. Each handler turns wire units into
 * seconds, world units or plain factors, then calls the actor, FightHandle, the sound manager or
 * ScriptCall. How strictly the actors are checked differs: some effects need a visible actor,
 * others only a present one.
 */
using System.Numerics;
using Corelay.Formats;
using static Corelay.Formats.WireUnits;

namespace Corelay.Battle;

// What is only seen, heard, or told to the scripts.
public sealed partial class BattleModule
{
    /// <summary>
    /// How long the line of a ShanDian command stays.
    /// </summary>
    private const float LightningSeconds = 0.2f;

    private static void OnShanDian(S2CBattle.ShanDian m) =>
        Find(m.ActorId)?.PlayLineLimitTimeEffect(new LineInfo { lineConfigId = m.LineConfigId, destId = m.DestId }, LightningSeconds);

    private static void OnSay(S2CBattle.Say m)
    {
        float seconds = FromMilliseconds(m.Milliseconds);
        float intervalSeconds = FromMilliseconds(m.IntervalMilliseconds);
        // The script gets seconds, not milliseconds: 1500 arrives as 1.5. The actor isn't looked
        // up here, so the script also runs for an id that is not present.
        ScriptCall.Run("Say", m.ActorId, m.TextId, seconds, intervalSeconds, m.Count);
    }

    private static void OnNotify(S2CBattle.Notify m) => ScriptCall.Run("PromptInfo", m.TextId);

    private static void OnPlayAction(S2CBattle.PlayAction m)
    {
        // Actions of another kind are ignored.
        if (m.Kind == (byte)CustomActor.ActionType.Spec)
            Find(m.ActorId)?.PlayerActionByName(m.Action, m.Speed, m.Loop, m.HoldTime, m.StartOffset, m.ResourcePath, m.BoneName);
    }

    private static void OnPlayEffect(S2CBattle.PlayEffect m) => PlayIfVisible(m.ActorId, (ushort)m.EffectId);

    private static void OnTargetEffect(S2CBattle.TargetEffect m)
    {
        // The effect plays on the target alone, yet it is left out when the sponsor isn't here.
        if (Find(m.SponsorId) != null)
            PlayIfVisible(m.TargetId, m.EffectId);
    }

    private static void OnWorldEffect(S2CBattle.WorldEffect m)
    {
        // The sponsor must be visible; for the target it is enough to be here.
        if (FindVisible(m.SponsorId) is not { } sponsor || Find(m.TargetId) is not { } target)
            return;
        FightHandle.TakeWorldEffectByParam(
            sponsor, target, m.EffectId, FromPixels(m.OffsetX), FromPixels(m.OffsetZ), m.AtTarget,
            FromHundredths(m.Scale), FromHundredths(m.Alpha), FromHundredths(m.Duration));
    }

    private static void OnTraceEffect(S2CBattle.TraceEffect m)
    {
        if (Find(m.SponsorId) is not { } sponsor)
            return;
        FightHandle.TakeTraceEffectByParam(
            sponsor, Find(m.TargetId), FromHundredths(m.Speed), m.EffectId, FromPixels(m.OffsetX), FromPixels(m.OffsetZ),
            FromHundredths(m.Scale), FromHundredths(m.Alpha));
    }

    private static void OnPlaySound(S2CBattle.PlaySound m)
    {
        // Sound 0 means none. The number is padded to five digits: 123 plays 00123.ogg, attached
        // to the actor.
        if (m.SoundId != 0 && Find(m.ActorId) is { } source)
            Managers.Sound.PlaySound(SoundType.Other, $"{m.SoundId:00000}.ogg", parent: source.TF);
    }

    private static void OnSelfFightSound(S2CBattle.SelfFightSound m)
    {
        // Goes by number through FightHandle instead of by file name, at the actor's own position.
        if (m.SoundId != 0 && Find(m.ActorId) is { } source)
            FightHandle.PlayFightSound((ushort)m.SoundId, source.TF, Vector3.Zero);
    }

    /// <summary>
    /// Does nothing for an actor that is absent or hidden.
    /// </summary>
    private static void PlayIfVisible(uint actorId, uint effectId) =>
        FindVisible(actorId)?.PlayEffect(effectId, false, Vector3.Zero, null, true);
}
