/*
 * Gives fixed answers to questions about an actor's fight: it can move, isn't attacking and has no
 * posture. The methods without a result have empty bodies, so calling them changes nothing. Only
 * IsDie and the health and shield numbers hold state, and whoever writes them decides their
 * values.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Battle;

public class BattleModule(CustomActor owner) : ActorModule
{
    public CustomActor Owner => owner;
    public bool IsDie { get; set; }
    public long CurrentHP, MaxHP, CurrentHuDun, MaxHuDun;
    public static void SendSceneTrigger(int triggerId) { }
    public override ModuleId GetModuleId() => ModuleId.eBattle;
    public bool CanMove() => true;
    public bool IsAttacking() => false;
    public bool IsMovingSkill() => false;
    public bool HasWaitingPosture() => false;
    public bool GetState(BattleState state) => false;
    public SkillPostureLevel? GetCurrentPosture() => null;
    public void StopAttack() { }
    public void UpdateBattle() { }
    public void SkillMoveTo(Vector3 position, float time, uint skillId, byte level, uint actionId) { }
}

public static class SkillModule
{
    public static float MAX_SEARCH_TARGET_DISTANCE => 10;
}

public static class FightUtil
{
    /// <summary>
    /// Leaves end as it came and reports success.
    /// </summary>
    public static bool FixLineMovePoint(Vector3 start, ref Vector3 end) => true;
    public static CampInfo GetCampInfo(CustomActor src, CustomActor dst) => CampInfo.Enemy;
}
