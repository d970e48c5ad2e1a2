using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>What a hit does: misses, critical hits, shields, buffs, deaths and revivals.</summary>
internal sealed class Combat(GameWorld world)
{
    private const double MissChance = 0.07, CriticalChance = 0.15;
    private const float CriticalFactor = 1.5f, ShieldSeconds = 10;
    private const int KnockBackHundredths = 25;

    private static readonly BattleState[] s_stunned = [BattleState.eCanNotMove, BattleState.eCanNotUseSkill];

    public Casts Casts { get; } = new(world);

    /// <summary>Heroes and their followers fight the enemies that the hero sees. Enemies fight heroes alone.</summary>
    public static bool CanHurt(Fighter attacker, Fighter target) => !target.IsDead && (attacker.Master is { } master
        ? target.IsEnemy && master.Sees(target)
        : attacker.IsEnemy && target is Hero { IsExposed: true } hero && hero.Sees(attacker));

    public static void RaiseShield(Fighter fighter, int amount)
    {
        if (amount == 0)
            return;
        fighter.Show(new S2CBattle.RecoverHuDun(fighter.Id, fighter.Shield = amount, fighter.MaxShield = amount, amount));
        fighter.AddBuff(Buff.Shield, ShieldSeconds, () =>
            fighter.Show(new S2CBattle.SyncHuDun(fighter.Id, 0, fighter.Shield = 0, fighter.MaxShield = 0)));
    }

    public IEnumerable<Fighter> EnemiesOf(Fighter attacker) => world.Actors.OfType<Fighter>().Where(target => CanHurt(attacker, target));

    /// <param name="isAimedAt">The cast named this target, and no bullet carries the blow.</param>
    public void Hit(Fighter attacker, Fighter target, SkillRule rule, Strike strike, bool isAimedAt)
    {
        int damage = attacker.Attack * rule.Percent / 100;
        if (damage == 0 || !CanHurt(attacker, target))
            return;

        // Clients show the stun by the time line, whatever becomes of the blow.
        if (strike.StunSeconds > 0)
            Stun(target, strike.StunSeconds);

        // A time line finds the client's own hero only as its cast's target. Otherwise he is told what it would have played on him.
        if (target is Hero struck && !isAimedAt)
        {
            struck.Send(new S2CBattle.PlayEffect(struck.Id, strike.Effect));
            struck.Send(new S2CBattle.SelfFightSound(struck.Id, strike.Sound));
        }

        // Whoever stays in a red area is hit.
        double roll = attacker is Monster { Row.IsBoss: true } ? 0.5 : world.Dice.NextDouble();
        if (target.Has(Buff.Guarded) || roll < MissChance)
        {
            target.Show(new S2CBattle.SyncSkillEffect(target.Id, attacker.Id,
                target.Has(Buff.Guarded) ? SkillEffect.Invincible : SkillEffect.eMiss));
            target.OnHurt(attacker);
            return;
        }

        bool critical = roll >= 1 - CriticalChance;
        Wound(attacker, target, critical ? (int)(damage * CriticalFactor) : damage, critical);
        if (target.IsDead)
        {
            target.Fall(attacker);
            return;
        }
        if (rule.Buff != 0)
            target.AddBuff((Buff)rule.Buff, rule.BuffSeconds);
        if (rule.KnockBack > 0)
            KnockBack(attacker, target, rule.KnockBack);
        target.OnHurt(attacker);
    }

    public void Revive(Hero hero)
    {
        if (!hero.IsDead)
            return;
        hero.Hp = hero.MaxHp;
        hero.Show(new S2CBattle.Reviviscent(hero.Id));
        hero.Show(new S2CBattle.SyncHP(hero.Id, 0, hero.Hp, hero.MaxHp));
        hero.Place(RevivalPlace(hero));
        hero.TellState();
    }

    /// <summary>The shrine once its lamp burns, before that the marsh's gate.</summary>
    public Vector2 RevivalPlace(Hero hero) =>
        world.Data.Places[hero.Has(Feature.General) ? "Shrine" : "MarshEntry"] is var place && place.SceneId == hero.SceneId
            ? place.Place
            : hero.Position;

    // A client counts its states up and down, so a stun that is renewed must not add them again.
    private static void Stun(Fighter target, float seconds)
    {
        target.Stop();
        target.Interrupt();
        var hero = target as Hero;
        if (!target.Has(Buff.Stun))
            Array.ForEach(s_stunned, state => hero?.Send(new S2CBattle.AddBattleState(hero.Id, state)));
        target.AddBuff(Buff.Stun, seconds, () =>
            Array.ForEach(s_stunned, state => hero?.Send(new S2CBattle.RemoveBattleState(hero.Id, state))));
    }

    private static void Wound(Fighter attacker, Fighter target, int damage, bool critical)
    {
        int absorbed = target.Has(Buff.Absorb) ? damage : Math.Min(damage, target.Shield);
        if (absorbed > 0)
            target.Show(new S2CBattle.XiShou(target.Id, attacker.Id, absorbed));
        if (absorbed > 0 && !target.Has(Buff.Absorb))
        {
            target.Show(new S2CBattle.HuDunDiDang(target.Id, attacker.Id, target.Shield -= absorbed, target.MaxShield, absorbed));
            if (target.Shield == 0)
                target.RemoveBuff(Buff.Shield);
        }
        if (absorbed == damage)
            return;
        target.Hp = Math.Max(target.Hp - damage + absorbed, 0);
        target.Show(
            new S2CBattle.Struck(target.Id, attacker.Id, target.Hp, target.MaxHp, damage - absorbed, critical, 0, Stagger: critical));
    }

    private static void KnockBack(Fighter attacker, Fighter target, float distance)
    {
        // A client takes the direction from where it sees the two, so they mustn't stand on one spot.
        const float Apart = 0.05f;
        if (target.DistanceTo(attacker) < Apart)
            target.Place(attacker.Position + (attacker.Facing * Apart));
        Vector2 away = Vector2.Normalize(target.Position - attacker.Position);
        uint open = target is Hero hero ? Walls.OpenAreas(hero) : 0;
        Vector2 end = target.Ground.Clip(target.Position, target.Position + (away * distance), open);
        target.Show(new S2CBattle.BreakOut(attacker.Id, target.Id, KnockBackHundredths, (int)WireUnits.ToPixels(target.DistanceTo(end))));
        target.Slide(end);
    }
}
