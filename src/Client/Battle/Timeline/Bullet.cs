using System.Numerics;
using Corelay.Game.ObjectPool;
using Engine;

namespace Corelay.Battle;

public enum BulletType
{
    /// <summary>Flies through its targets, and finds them anew in every frame.</summary>
    eNormal = 0,

    /// <summary>Ends at the first targets that it finds.</summary>
    eExplose = 1,
}

/// <summary>
/// Flies straight and searches around itself with the shape of the row that fired it. The rows of that row's block run on every
/// target, timed from the launch.
/// </summary>
public sealed class Bullet : SkillTimeListRunner<CustomActor>
{
    private readonly SkillContext _search = new();
    private BulletType _type;
    private Vector3 _dir;
    private float _speed;
    private float _acceleration;
    private float _startTime;
    private float _timeLeft;
    private uint _exploseEffectId;
    private EffectInstance? _effect;

    /// <summary>The bullet's own: it also flies while its effect loads, or without one.</summary>
    public Vector3 curPos { get; private set; }

    /// <summary>The flight is over; the chains of its targets may still run.</summary>
    public bool isFinish { get; private set; }

    public void Setup(
        CustomActor sponser, BulletType type, SkillContext? skillContext, Vector3 startPos,
        float speed, float acc, float angle, uint effectId, uint exploseEffectId, float time)
    {
        Setup(sponser, sponser.battleModule);
        (_type, _speed, _acceleration, _exploseEffectId) = (type, speed, acc, exploseEffectId);
        (curPos, _startTime, _timeLeft, isFinish) = (startPos, GameTime.Now, time, false);

        var flight = PostureSkillShareContext.Take();
        flight.StartTime = _startTime;
        flight.SpeedUp = skillContext?.ShareContext?.SpeedUp ?? 1;
        flight.SkillId = skillContext?.ShareContext?.SkillId ?? 0;
        _search.ShareContext = flight;
        _search.EIP = _search.GroupCheck = skillContext?.EIP;
        _search.TargetCheck = skillContext?.TargetCheck;

        if (sponser.TF == null)
            Log.Error("Bullet.Setup sponser.TF is null");
        _dir = FightUtil.Turned(sponser.TF?.Forward ?? Vector3.UnitZ, angle);
        if (effectId != 0)
            _effect = FightHandle.PlayInWorld(effectId, startPos, _dir, isHeld: true);
    }

    /// <summary>One frame. Answers whether the bullet is done.</summary>
    public bool Update()
    {
        if (!isFinish)
        {
            Fly();
            Search();
        }
        Run(GameTime.Now, curPos, _dir);
        return isFinish && SkillChains.Count == 0;
    }

    public void Release()
    {
        EndEffect();
        _search.Reset();
        Discard();
        ForgetCaster();
        isFinish = true;
    }

    private void Fly()
    {
        float step = Math.Min(Runtime.Current.Clock.DeltaTime, _timeLeft);
        _timeLeft -= step;
        float age = GameTime.Now - _startTime;
        curPos += _dir * ((step * ((2 * age) - step) * _acceleration * 0.5f) + (step * _speed));
        _effect?.SetPosition(curPos);
        isFinish = _timeLeft <= 0 || TerrainUtil.Ground?.IndexOK(curPos.X, curPos.Z) == false;
    }

    private void Search()
    {
        if (_search.GroupCheck == null)
            return;
        (_search.ShareContext!.StartPos, _search.ShareContext.StartDir) = (curPos, _dir);
        List<CustomActor> targets = doGroupCheck(_search, SkillChains, curPos, _dir);
        if (targets.Count == 0 || _type != BulletType.eExplose)
            return;
        if (_exploseEffectId != 0)
        {
            foreach (CustomActor target in targets)
                target.PlayEffect(_exploseEffectId, false, Vector3.Zero, null, false);
        }
        EndEffect();
        isFinish = true;
    }

    private void EndEffect()
    {
        _effect?.Destory();
        _effect = null;
    }
}

public static class BulletPool
{
    public const int poolLimit = 10;

    private static Idle Pool => Runtime.Current.Get<Idle>();

    public static Bullet Get() => Pool.Get()!;

    public static void Put(Bullet bullet)
    {
        if (Pool.Count < poolLimit)
            Pool.Put(bullet);
    }

    public static void Clear() => Pool.Clear();

    private sealed class Idle() : TUSObjectPool<Bullet>(autoAlloc: true);
}
