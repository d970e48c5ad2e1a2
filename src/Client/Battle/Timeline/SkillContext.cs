using System.Numerics;
using Corelay.Game.ObjectPool;
using Corelay.Game.Skill;
using Engine;

namespace Corelay.Battle;

/// <summary>One running chain of time points.</summary>
public sealed class SkillContext
{
    /// <summary>The node that runs next.</summary>
    public BaseSkillTimePoint? EIP;

    /// <summary>Set while the context waits to search the targets of this group.</summary>
    public BaseSkillTimePoint? GroupCheck;

    /// <summary>The group that found the chain's target. Its filter is asked again before later nodes.</summary>
    public BaseSkillTimePoint? TargetCheck;

    /// <summary>0 is the caster.</summary>
    public uint TargetGlobalId;

    public int ReturnValue;

    /// <summary>Seconds from the cast's start to the origin of this chain's times.</summary>
    public float TimeOffset;

    /// <summary>The game time at which <see cref="EIP"/> is due.</summary>
    public float ExecuteTime;

    /// <summary>Holds a reference, and gives the last one back to the pool.</summary>
    public SkillShareContext? ShareContext
    {
        get;
        set
        {
            value?.AddRef();
            if (field?.Release() == true)
                SkillShareContextPool.Put(field);
            field = value;
        }
    }

    /// <summary>The chain is over, but the runner is walking its list: the walk takes it out.</summary>
    internal bool IsBroken { get; set; }

    public void Reset()
    {
        EIP = GroupCheck = TargetCheck = null;
        (TargetGlobalId, ReturnValue, TimeOffset, ExecuteTime, IsBroken) = (0, 0, 0, 0, false);
        ShareContext = null;
    }
}

/// <summary>What all chains of one posture or one bullet know about their cast.</summary>
public class SkillShareContext
{
    public ushort SkillId;

    /// <summary>0 for a cast without a target.</summary>
    public uint TargetId;

    /// <summary>Where the target stood at the launch.</summary>
    public Vector3 TargetPos;

    /// <summary>The caster's place at the launch, or where a bullet is now.</summary>
    public Vector3 StartPos;

    public Vector3 StartDir;

    /// <summary>Multiplies the times of the nodes: bigger is slower.</summary>
    public float SpeedUp = 1;

    public float StartTime;
    public float EndTime;

    public int refCount { get; private set; }

    public void AddRef() => refCount++;

    /// <summary>Answers whether that was the last reference.</summary>
    public bool Release()
    {
        if (refCount > 0)
            return --refCount == 0;
        Log.Assertion("A cast's share context was released more often than it was held");
        return false;
    }

    internal virtual void Clear()
    {
        (SkillId, TargetId, SpeedUp, StartTime, EndTime) = (0, 0, 1, 0, 0);
        TargetPos = StartPos = StartDir = Vector3.Zero;
    }
}

public sealed class PostureSkillShareContext : SkillShareContext
{
    /// <summary>Played on every target that a group finds.</summary>
    public ushort nTargetHitEffectId;

    public ushort nTargetHitVoiceId;

    /// <summary>A blank one, from the pool if it has any.</summary>
    internal static PostureSkillShareContext Take() => SkillShareContextPool.Get() as PostureSkillShareContext ?? new();

    internal override void Clear()
    {
        base.Clear();
        nTargetHitEffectId = nTargetHitVoiceId = 0;
    }
}

public static class SkillContextPool
{
    private static Idle Pool => Runtime.Current.Get<Idle>();

    public static SkillContext Get() => Pool.Get()!;

    public static void Put(SkillContext context)
    {
        context.Reset();
        Pool.Put(context);
    }

    private sealed class Idle() : TSObjectPool<SkillContext>(autoAlloc: true);
}

public static class SkillShareContextPool
{
    private static Idle Pool => Runtime.Current.Get<Idle>();

    /// <summary>Null when none is idle.</summary>
    public static SkillShareContext? Get() => Pool.Get();

    public static void Put(SkillShareContext share)
    {
        share.Clear();
        Pool.Put(share);
    }

    private sealed class Idle() : TSObjectPool<SkillShareContext>(autoAlloc: false);
}
