/*
 * Carries out the server's commands about casts, cooldowns, forced moves, jumps and changes of
 * form. OnBattleCmd reads a message and calls its handler here, which looks up the actor, turns
 * wire units into world units and hands over to the actor, its battleModule or its skillModule.
 * Handlers that use FindRemote leave the local player out; those with Find or ModuleOf reach him
 * too. Remote casts end in StartRemoteAttack, which drops the running attack before it queues the
 * new postures.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;
using static Corelay.Formats.WireUnits;

namespace Corelay.Battle;

// Casts, cooldowns, skill moves, jumps and transformations.
public sealed partial class BattleModule
{
    /// <summary>
    /// The last argument, target 0, means none: launchPosture then looks nobody up, and skips no
    /// posture for a lost target.
    /// </summary>
    private static void OnSyncLaunchPosture(S2CBattle.LaunchPosture m) =>
        FindRemote(m.ActorId)?.battleModule.StartRemoteAttack(new Vector3(m.DirX, 0, m.DirZ), m.SkillId, m.PostureIndex, m.Level, 0);

    private static void OnSyncLaunchPostureTarget(S2CBattle.LaunchPostureTarget m)
    {
        if (FindRemote(m.ActorId) is not { } caster || Find(m.TargetId) is not { } target)
            return;
        // The direction is worked out from where both stand on this client, so both actors must be
        // here.
        caster.battleModule.StartRemoteAttack(target.GetPositon() - caster.GetPositon(), m.SkillId, m.PostureIndex, m.Level, m.TargetId);
    }

    /// <summary>
    /// Queues all postures of the skill, because StartRemoteSkill passes the index -1. The local
    /// player isn't left out here.
    /// </summary>
    private static void OnRemoteSkill(S2CBattle.RemoteSkill m) =>
        ModuleOf(m.ActorId)?.StartRemoteSkill(m.SkillId, m.Level, new Vector3(m.DirX, 0, m.DirZ), m.TargetId);

    /// <summary>
    /// Ends only the running posture. Those still waiting in the queue are played on.
    /// </summary>
    private static void OnBreakSkill(S2CBattle.BreakSkill m) => ModuleOf(m.ActorId)?.BreakPosture();

    /// <summary>
    /// The new mask replaces the old one as a whole; bits are not merged.
    /// </summary>
    private static void OnForbidSkill(S2CBattle.ForbidSkillMask m) => ModuleOf(m.ActorId)?._forbidSkillMask = m.Mask;

    private static void OnSkillError(S2CBattle.SkillError m)
    {
        // Other errors show nothing.
        if (m.Error == S2CSkillError.eNotTarget)
            Hero?.skillModule.showNoTargetMessage(m.SkillId);
    }

    private static void OnChangeCD(S2CBattle.ChangeCD m) => Hero?.skillModule.ChangeCD(m.SkillId, m.Milliseconds);

    private static void OnUseSpecialSkill(S2CBattle.SpecialSkillCD m)
    {
        if (Hero is not { } hero)
            return;
        // The wire has milliseconds, the cooldown takes seconds: 3000 becomes 3. It is set before
        // the event, so that listeners find the new value.
        hero.SetSpecialSkillCd(m.Milliseconds / 1000);
        Managers.Events.FireEvent(EventName.OnPlayerCastSkill, hero, new SkillEventArgs(hero.SpecialSkillId, 0));
    }

    private static void OnFirePassiveSkill(S2CBattle.FirePassiveSkill m) => Hero?.OnFirePassiveSkill(m.SkillId);

    /// <summary>
    /// Only a Player keeps a remote target; for other actors the cast gives null and the command
    /// does nothing.
    /// </summary>
    private static void OnSyncTarget(S2CBattle.SyncTarget m) => (Find(m.ActorId) as Player)?.remoteTargetId = m.TargetId;

    private static void OnSkillMove(S2CBattle.SkillMove m)
    {
        if (Find(m.ActorId) is not { } mover)
            return;
        // The message brings only x and z, so the mover keeps his present height.
        var end = new Vector3(FromPixels(m.X), mover.GetPositon().Y, FromPixels(m.Z));
        mover.battleModule.SkillMoveTo(end, FromMilliseconds(m.Milliseconds), m.SkillId, m.Level, m.ActionId);
    }

    private static void OnBreakOut(S2CBattle.BreakOut m)
    {
        if (Find(m.AttackerId) is not { } attacker || Find(m.TargetId) is not { } target)
            return;
        // The height difference goes before normalizing. Otherwise a target on a slope would be
        // pushed up or down, and less far along the ground.
        Vector3 away = ((target.GetPositon() - attacker.GetPositon()) with { Y = 0 }).normalized;
        // MoveTo takes the time by reference and may change it, hence the variable. The result
        // isn't needed here.
        float seconds = FromHundredths(m.Hundredths);
        target.MoveTo(target.GetPositon() + (away * FromPixels(m.Pixels)), 0, ref seconds, false);
    }

    private static void OnSyncJump(S2CBattle.Jump m)
    {
        if (FindRemote(m.ActorId) is Player player)
            player.SelfJump(OnGround(m.StartX, m.StartZ, player), OnGround(m.EndX, m.EndZ, player));
    }

    private static void OnSyncBigJump(S2CBattle.BigJump m)
    {
        // The landing height comes with the message, in thousandths, and is not taken from the
        // ground as in OnSyncJump.
        var end = new Vector3(FromPixels(m.EndX), FromThousandths(m.EndHeight), FromPixels(m.EndZ));
        (FindRemote(m.ActorId) as Player)?.BigJump(end, (int)m.JumpUpIndex, (int)m.JumpReadyIndex);
    }

    private static void OnSyncChangeShow(S2CBattle.ChangeShow m) =>
        Find(m.ActorId)?.SetChangeModelId((ushort)m.FormId, (ushort)m.Weapon, (ushort)m.Wings, m.ShowTime, m.WaitTime, false);

    private static void OnSyncChangeShowWaitCD(S2CBattle.ChangeShowWaitCD m)
    {
        // A wait of 0 leaves the present cooldown as it is.
        if (m.WaitTime != 0)
            Find(m.ActorId)?.SetChangeShowWaitCD(m.WaitTime);
    }

    /// <summary>Where the grid has no height, the jumper keeps his own.</summary>
    private static Vector3 OnGround(uint pixelsX, uint pixelsZ, CustomActor jumper)
    {
        (float x, float z) = (FromPixels(pixelsX), FromPixels(pixelsZ));
        // Without any ground the height is 0; the jumper's own height only serves where a ground
        // exists.
        return new Vector3(x, TerrainUtil.Ground?.GetPositionHeight(x, z, jumper.GetPositon().Y) ?? 0, z);
    }
}
