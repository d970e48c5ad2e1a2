using System.Numerics;
using Corelay.Game.Skill;

namespace Corelay.Battle;

/// <summary>
/// Runs the time points of one caster when they are due. Every branch, group pass and target is a chain of its own, with a context
/// in one of two lists. What a node does is up to the <see cref="ISkillWorld{TActor}"/>.
/// </summary>
public class SkillTimeListRunner<TActor>
    where TActor : class, SkillActor
{
    private readonly List<SkillContext> _skillContext = [];

    /// <summary>The chains of traces. What is already in the air goes on when its posture is broken.</summary>
    private readonly List<SkillContext> _traceContext = [];

    private readonly List<TActor> _tmpTargets = [];
    private ISkillWorld<TActor> _world = null!;
    private bool _isWalking;

    /// <summary>No chain is due before this, so that most frames needn't read any.</summary>
    private float _nextDue = float.PositiveInfinity;

    public TActor actor { get; private set; } = null!;

    public int RunningChains => _skillContext.Count + _traceContext.Count;

    protected List<SkillContext> SkillChains => _skillContext;

    public void Setup(TActor caster, ISkillWorld<TActor> world) => (actor, _world) = (caster, world);

    /// <summary>Takes over a context whose first node and share context are set.</summary>
    public void Start(SkillContext context) => expanding(_skillContext, context);

    /// <summary>Runs all that is due. A bullet passes where it is and where it flies, for the target searches.</summary>
    public void Run(float currTime, Vector3? center = null, Vector3? dir = null)
    {
        if (currTime < _nextDue)
            return;
        _isWalking = true;
        try
        {
            Walk(_skillContext, currTime, center, dir);
            Walk(_traceContext, currTime, center, dir);
        }
        finally
        {
            _isWalking = false;
            RemoveBroken();
        }
    }

    /// <summary>Ends the posture's chains, except its traces. An action of that very posture may call this.</summary>
    public void BreakPosture(ushort postureId)
    {
        foreach (SkillContext context in _skillContext)
            context.IsBroken |= context.EIP!.PostureId == postureId;
        RemoveBroken();
    }

    /// <summary>Ends all chains.</summary>
    public void Discard()
    {
        foreach (SkillContext context in _skillContext)
            context.IsBroken = true;
        foreach (SkillContext context in _traceContext)
            context.IsBroken = true;
        _tmpTargets.Clear();
        RemoveBroken();
    }

    /// <summary>For a runner that goes into a pool, where it would keep its last caster and all that is his in memory.</summary>
    protected void ForgetCaster()
    {
        if (!_isWalking)
            (actor, _world) = (null!, null!);
    }

    /// <summary>Searches the targets of the context's group and starts a chain for each. The answer holds until the next search.</summary>
    public List<TActor> doGroupCheck(SkillContext context, List<SkillContext> contexts, Vector3? center, Vector3? dir)
    {
        BaseSkillTimePoint group = context.GroupCheck!;
        _tmpTargets.Clear();
        _world.GetSkillTargetsDelegate(context, center, dir, _tmpTargets, _world.GetEffectCountDelegate(context));
        foreach (TActor target in _tmpTargets)
        {
            if (FirstNodeFor(target, context, group) is not { } first)
                continue;
            SkillContext chain = Spawn(contexts, context, first, context.TimeOffset);
            (chain.TargetCheck, chain.TargetGlobalId) = (group, target.globalId);
        }
        return _tmpTargets;
    }

    public void processEIPTime(SkillContext context)
    {
        SkillShareContext cast = context.ShareContext!;
        context.ExecuteTime = cast.StartTime + context.TimeOffset + (context.EIP!.Time * cast.SpeedUp);
        _nextDue = Math.Min(_nextDue, context.ExecuteTime);
    }

    public void expanding(List<SkillContext> list, SkillContext context)
    {
        processEIPTime(context);
        list.Add(context);
    }

    // Chains that a node adds to the list are reached in the same walk.
    private void Walk(List<SkillContext> list, float now, Vector3? center, Vector3? dir)
    {
        for (int i = 0; i < list.Count; i++)
        {
            SkillContext context = list[i];
            if (context.IsBroken || now < context.ExecuteTime)
                continue;
            bool goesOn = false;
            try
            {
                if (context.GroupCheck != null)
                    doGroupCheck(context, list, center, dir);
                else
                    goesOn = RunDueNodes(context, list, now);
            }
            finally
            {
                // Also after an error, or the node would fail again in every frame.
                context.IsBroken |= !goesOn;
            }
        }
    }

    /// <summary>Answers whether the chain has later nodes to wait for.</summary>
    private bool RunDueNodes(SkillContext context, List<SkillContext> list, float now)
    {
        if (TargetOf(context) is not { } target)
            return false;
        do
        {
            if (!RunNode(context, list, target) || context.IsBroken || context.EIP!.Next is not { } next)
                return false;
            context.EIP = next;
            processEIPTime(context);
        }
        while (now >= context.ExecuteTime);
        return true;
    }

    private TActor? TargetOf(SkillContext context)
    {
        if (context.TargetGlobalId == 0 || context.TargetGlobalId == actor.globalId)
            return actor;
        return _world.GetActorDelegate(context.TargetGlobalId) is { } target && _world.CheckTargetDelegate(context, target) ? target : null;
    }

    /// <summary>Answers false for a node that closes its chain.</summary>
    private bool RunNode(SkillContext context, List<SkillContext> list, TActor target)
    {
        BaseSkillTimePoint node = context.EIP!;
        switch (node.blockType)
        {
            case BlockType.NONE or BlockType.BULLET_START:
                context.ReturnValue = _world.TakeSkillTimePointEffectDelegate(context, target);
                return true;
            case BlockType.IF:
                OpenBranch(context, list, _world.TakeSkillTimePointConditionDelegate(context, target) ? node.TrueBlock : node.FalseBlock);
                return true;
            case BlockType.GROUP:
                OpenGroup(context, list, node);
                return true;
            case BlockType.START_NEWTIME:
                float delay = _world.GetSkillTimePointAddTimeDelegate(context, target);
                if (node.Block != null)
                    Spawn(_traceContext, context, node.Block, delay + context.TimeOffset + node.Time);
                return true;
            default:
                return false;
        }
    }

    private void OpenBranch(SkillContext context, List<SkillContext> list, BaseSkillTimePoint? first)
    {
        if (first == null)
            return;
        SkillContext branch = Spawn(list, context, first, context.TimeOffset);
        (branch.TargetCheck, branch.TargetGlobalId) = (context.TargetCheck, context.TargetGlobalId);
    }

    private void OpenGroup(SkillContext context, List<SkillContext> list, BaseSkillTimePoint group)
    {
        if (group.Block == null)
            return;
        float interval = group.Interval * context.ShareContext!.SpeedUp;
        for (int pass = 0; pass <= group.Repeat; pass++)
            Spawn(list, context, group.Block, context.TimeOffset + (interval * pass)).GroupCheck = group;
    }

    /// <summary>The node behind the group's checks, or null when the target fails one.</summary>
    private BaseSkillTimePoint? FirstNodeFor(TActor target, SkillContext context, BaseSkillTimePoint group)
    {
        BaseSkillTimePoint? node = group.Block;
        for (; node is { blockType: BlockType.GROUP_CHECK }; node = node.Next)
        {
            if (!_world.TakeSkillTimePointGroupCheckDelegate(context, node, target))
                return null;
        }
        return node;
    }

    private SkillContext Spawn(List<SkillContext> list, SkillContext parent, BaseSkillTimePoint first, float timeOffset)
    {
        SkillContext chain = SkillContextPool.Get();
        (chain.EIP, chain.TimeOffset, chain.ShareContext) = (first, timeOffset, parent.ShareContext);
        expanding(list, chain);
        return chain;
    }

    private void RemoveBroken()
    {
        if (_isWalking)
            return;
        _nextDue = float.PositiveInfinity;
        RemoveBroken(_skillContext);
        RemoveBroken(_traceContext);
    }

    private void RemoveBroken(List<SkillContext> list)
    {
        int kept = 0;
        for (int i = 0; i < list.Count; i++)
        {
            if (list[i].IsBroken)
            {
                SkillContextPool.Put(list[i]);
                continue;
            }
            _nextDue = Math.Min(_nextDue, list[i].ExecuteTime);
            list[kept++] = list[i];
        }
        list.RemoveRange(kept, list.Count - kept);
    }
}
