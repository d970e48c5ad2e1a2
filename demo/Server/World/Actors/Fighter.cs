using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>The rows of skill/buff.csv.</summary>
public enum Buff : uint
{
    Stun = 1,
    Mud,
    Spit,
    Shield,
    Silence,
    Grown,
    Absorb,
    Guarded,
    Toad,
}

/// <summary>An actor with health, buffs and skills.</summary>
public abstract class Fighter(GameWorld world, int sceneId, Vector2 position) : Actor(world, sceneId, position)
{
    private readonly Dictionary<Buff, (double End, Action? Ended)> _buffs = [];

    public int Hp { get; internal set; } = 1;

    public int MaxHp { get; internal set; } = 1;

    public int Shield { get; internal set; }

    public int MaxShield { get; internal set; }

    public bool IsDead => Hp == 0;

    /// <summary>The damage of a plain blow.</summary>
    public virtual int Attack => 0;

    /// <summary>The hero for whom it fights; null for his enemies and for bystanders.</summary>
    internal virtual Hero? Master => null;

    /// <summary>Whether heroes may hit it.</summary>
    internal virtual bool IsEnemy => false;

    /// <summary>When the running cast lets the next one begin.</summary>
    internal double BusyUntil { get; set; }

    /// <summary>Counts up when its casts are broken off; a hit that was planned before then doesn't land.</summary>
    internal int Interruptions { get; private set; }

    /// <summary>When each skill is ready again.</summary>
    internal Dictionary<int, double> Cooldowns { get; } = [];

    internal bool CanAct => !IsDead && World.Now >= BusyUntil && !Has(Buff.Stun);

    public bool Has(Buff buff) => _buffs.ContainsKey(buff);

    /// <summary>Starts a buff or lets it last anew. A client never ends one by itself.</summary>
    internal void AddBuff(Buff buff, float seconds, Action? ended = null)
    {
        Show(new S2CBattle.SyncBuffEvent(Id, (uint)buff, (uint)buff, Has(buff) ? BuffEvent.Change : BuffEvent.Add, (long)(seconds * 1000)));
        _buffs[buff] = (World.Now + seconds, ended);
    }

    internal void RemoveBuff(Buff buff)
    {
        if (!_buffs.Remove(buff, out var running))
            return;
        Show(new S2CBattle.SyncBuffEvent(Id, (uint)buff, (uint)buff, BuffEvent.Del, 0));
        running.Ended?.Invoke();
    }

    internal void ClearBuffs()
    {
        foreach (Buff buff in _buffs.Keys.ToArray())
            RemoveBuff(buff);
    }

    internal void Interrupt()
    {
        Interruptions++;
        BusyUntil = 0;
    }

    internal void Heal(int amount)
    {
        amount = Math.Min(amount, MaxHp - Hp);
        Hp += amount;
        if (amount > 0)
            Show(new S2CBattle.RecoverHP(Id, Hp, MaxHp, amount));
    }

    internal override void Tick(float seconds)
    {
        base.Tick(seconds);
        foreach ((Buff buff, var running) in _buffs)
        {
            if (running.End <= World.Now)
                RemoveBuff(buff);
        }
    }

    /// <summary>After a blow that it has survived.</summary>
    internal virtual void OnHurt(Fighter attacker) { }

    /// <summary>Its health has reached 0.</summary>
    internal virtual void Fall(Fighter killer)
    {
        Slide(Position);
        Interrupt();
        ClearBuffs();
        Show(new S2CBattle.Die(Id, killer.Id));
    }

    internal void DescribeHealth(Hero to)
    {
        to.Send(new S2C.BattleData(Id, Hp, MaxHp, (ushort)Ground.AreaAt(Position).Id, BattleMode.ePeace, Shield, MaxShield));
        if (_buffs.Count > 0)
        {
            to.Send(new S2CBattle.SyncBuff(
                Id, [.. _buffs.Select(buff =>
                    new S2CBattle.Buff((uint)buff.Key, (uint)buff.Key, (long)((buff.Value.End - World.Now) * 1000)))]));
        }
    }
}
