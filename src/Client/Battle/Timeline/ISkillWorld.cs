using System.Numerics;
using Corelay.Game.Skill;

namespace Corelay.Battle;

/// <summary>All that a time line knows of an actor.</summary>
public interface SkillActor
{
    uint globalId { get; }
}

/// <summary>What a time line asks of the world around its caster, and does to it.</summary>
public interface ISkillWorld<TActor>
    where TActor : class, SkillActor
{
    /// <summary>How many targets the context's group may have; 0 stands for 255.</summary>
    byte GetEffectCountDelegate(SkillContext context);

    /// <summary>Fills the list with the targets of the context's group.</summary>
    void GetSkillTargetsDelegate(SkillContext context, Vector3? center, Vector3? dir, List<TActor> results, byte count);

    /// <summary>Whether a found target passes one of the checks at the head of a group.</summary>
    bool TakeSkillTimePointGroupCheckDelegate(SkillContext context, BaseSkillTimePoint block, TActor target);

    /// <summary>Runs the opener of a trace, and answers by how many seconds its block is put off.</summary>
    float GetSkillTimePointAddTimeDelegate(SkillContext context, TActor target);

    bool TakeSkillTimePointConditionDelegate(SkillContext context, TActor target);

    /// <summary>Whether a chain may go on acting on its target.</summary>
    bool CheckTargetDelegate(SkillContext context, TActor target);

    /// <summary>Runs the action of the context's node.</summary>
    int TakeSkillTimePointEffectDelegate(SkillContext context, TActor target);

    TActor? GetActorDelegate(uint globalId);
}
