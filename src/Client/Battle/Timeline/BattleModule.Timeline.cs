using System.Numerics;
using Corelay.Game.Skill;
using Engine;

namespace Corelay.Battle;

// What an actor's casts have set going: time lines, bullets and warning areas. To all of them, this module is the world.
public sealed partial class BattleModule : ISkillWorld<CustomActor>
{
    private readonly List<SceneObject> _warningAreas = [];
    private List<Bullet>? _bullets;

    public SkillTimeListRunner<CustomActor> skillRunner { get; } = new();

    public IReadOnlyList<Bullet> bullets => _bullets ??= [];

    /// <summary>The actor dies, goes, or leaves the scene: nothing that it has cast goes on.</summary>
    public void CancelCasts()
    {
        StopAttack();
        skillRunner.Discard();
        clearBullet();
        _warningAreas.ForEach(static area => EngineObject.Destroy(area));
        _warningAreas.Clear();
    }

    public void AddBullet(
        BulletType type, SkillContext? context, Vector3 startPos,
        float speed, float acc, float angle, uint effectId, uint exploseEffectId, float time)
    {
        Bullet bullet = BulletPool.Get();
        bullet.Setup(actor, type, context, startPos, speed, acc, angle, effectId, exploseEffectId, time);
        (_bullets ??= []).Add(bullet);
    }

    /// <summary>The area stays for its time even when the posture is broken.</summary>
    internal void AddWarningArea(SceneObject area, float seconds)
    {
        _warningAreas.RemoveAll(static gone => gone.IsDestroyed);
        _warningAreas.Add(area);
        actor.AddDelayDestroy(area, seconds);
    }

    public byte GetEffectCountDelegate(SkillContext context)
    {
        var group = (SkillTimePoint)context.GroupCheck!;
        float extra = group.EffectCountExt < 0 ? 0 : GetSyncedValue(context.ShareContext!.SkillId, (uint)group.EffectCountExt);
        return (byte)(group.EffectCount + (int)extra);
    }

    public void GetSkillTargetsDelegate(SkillContext context, Vector3? center, Vector3? dir, List<CustomActor> results, byte count)
    {
        SkillShareContext cast = context.ShareContext!;
        FightUtil.GetSkillTarget(context, actor, (SkillTimePoint)context.GroupCheck!, results, count, cast.TargetId, cast.TargetPos);
        foreach (CustomActor target in results)
            FightHandle.TakSkillTimePointTargetHitEffect(context, actor, target);
    }

    public bool TakeSkillTimePointGroupCheckDelegate(SkillContext context, BaseSkillTimePoint block, CustomActor target) =>
        FightHandle.TakeSkillTimePointGroupCheck(context, block, actor, target);

    /// <summary>The rows of a trace count from its start, not from its arrival.</summary>
    public float GetSkillTimePointAddTimeDelegate(SkillContext context, CustomActor target)
    {
        context.ReturnValue = FightHandle.TakeSkillTimePointEffect(context, actor, target);
        return 0;
    }

    public bool TakeSkillTimePointConditionDelegate(SkillContext context, CustomActor target) =>
        FightHandle.TakeSkillTimePointCondition(context, actor, target);

    /// <summary>Asks the filter as the table has it, so a group without one keeps no target.</summary>
    public bool CheckTargetDelegate(SkillContext context, CustomActor target) =>
        FightUtil.CheckTarget((context.TargetCheck as SkillTimePoint)?.Filter ?? 0, actor, target);

    public int TakeSkillTimePointEffectDelegate(SkillContext context, CustomActor target) =>
        FightHandle.TakeSkillTimePointEffect(context, actor, target);

    public CustomActor? GetActorDelegate(uint globalId) => ActorMgr.GetActor(globalId);

    /// <summary>What the server adds to a number of a skill; 0 until it has said so.</summary>
    internal float GetSyncedValue(uint skillId, uint index) =>
        actor.valueModule.GetSkillValue(skillId, index) is var value && !float.IsNaN(value) ? value : 0;

    private void StartTimeline(SkillTimePoint first, SkillPostureLevel posture, CustomActor? target, float timeScale)
    {
        var cast = PostureSkillShareContext.Take();
        cast.SkillId = posture.Posture.SkillId;
        (cast.TargetId, cast.TargetPos) = (target?.globalId ?? 0, target?.GetPositon() ?? Vector3.Zero);
        (cast.StartPos, cast.StartDir) = (actor.GetPositon(), actor.GetDir());
        (cast.StartTime, cast.EndTime, cast.SpeedUp) = (GameTime.Now, GameTime.Now + (posture.Time * timeScale), timeScale);
        (cast.nTargetHitVoiceId, cast.nTargetHitEffectId) = (posture.nTargetEffectId, posture.HitEffectId);

        SkillContext context = SkillContextPool.Get();
        (context.EIP, context.ShareContext) = (first, cast);
        skillRunner.Start(context);
    }

    private void processBullet()
    {
        for (int i = (_bullets?.Count ?? 0) - 1; i >= 0; i--)
        {
            if (_bullets![i].Update())
                ReleaseBullet(i);
        }
    }

    private void clearBullet()
    {
        for (int i = (_bullets?.Count ?? 0) - 1; i >= 0; i--)
            ReleaseBullet(i);
    }

    private void ReleaseBullet(int index)
    {
        Bullet bullet = _bullets![index];
        _bullets.RemoveAt(index);
        bullet.Release();
        BulletPool.Put(bullet);
    }
}
