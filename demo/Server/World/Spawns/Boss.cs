/*
 * Adds one phase to a Monster's fight. OnHurt watches the health and calls the brood once, which
 * puts the guard on the boss and three toads into _brood. Tick then strikes the fallen from that
 * list and lifts the guard when it is empty. The lines that clients draw follow the same list,
 * with a short delay when they first appear.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>At half its health, lightning ties it to its brood, and it can't be hurt until they have fallen.</summary>
public sealed class Boss : Monster
{
    private const ushort Lightning = 1;
    /// <summary>
    /// Tick lifts the guard when the brood is gone, however much of this hour is left.
    /// </summary>
    private const float GuardSeconds = 3600;

    private static readonly Vector2[] s_broodPlaces = [new(-5, -3), new(0, -6), new(5, -3)];

    private readonly List<Monster> _brood = [];
    /// <summary>
    /// Not reset, so a boss calls its brood once; one that returns is a new object.
    /// </summary>
    private bool _hasCalledBrood;

    internal Boss(GameWorld world, int sceneId, Vector2 home, MonsterRow row)
        : base(world, sceneId, home, row)
    {
    }

    private protected override float PauseSeconds => 2.2f;

    internal override void Tick(float seconds)
    {
        base.Tick(seconds);
        // FindAll makes a list of its own, so _brood can be changed inside the loop.
        foreach (Monster fallen in _brood.FindAll(toad => toad.IsDead))
        {
            _brood.Remove(fallen);
            Show(new S2C.RemoveLine(Id, fallen.Id));
        }
        if (_brood.Count == 0)
            RemoveBuff(Buff.Guarded);
    }

    internal override void OnHurt(Fighter attacker)
    {
        // Asked before base.OnHurt records the attacker, so each hero hears the boast only at his
        // first hit.
        if (!WasHitBy(attacker.Master!))
            attacker.Master!.Send(new S2CBattle.Say(Id, (ushort)TextId.BossBoasts, 3000, 0, 1));
        base.OnHurt(attacker);
        if (!_hasCalledBrood && Hp <= MaxHp / 2)
            CallBrood();
    }

    // It waits for its film.
    private protected override bool Wants(Hero hero) => base.Wants(hero) && (hero.Step.Target == Row.Id || WasHitBy(hero));

    private protected override void Describe(Hero to)
    {
        base.Describe(to);

        // A line needs both of its ends, and the brood is introduced after the boss.
        if (_brood.Count > 0)
            World.After(0, () => to.Send(new S2C.LineList(Id, [.. _brood.Select(LineTo)])));
    }

    private static S2C.Line LineTo(Monster toad) => new(toad.Id, Lightning, toad.Id);

    private void CallBrood()
    {
        _hasCalledBrood = true;
        AddBuff(Buff.Guarded, GuardSeconds);
        foreach (Hero hero in World.Heroes.Where(hero => WasHitBy(hero) && hero.Sees(this)))
            hero.Notify(TextId.BroodProtects);
        foreach (Vector2 place in s_broodPlaces)
        {
            Monster toad = World.Add(new Monster(World, SceneId, Ground.Clip(Home, Home + place), World.Data.Monsters[Row.Brood]));
            _brood.Add(toad);
            World.After(0.3, () => Show(new S2CBattle.ShanDian(Id, Lightning, toad.Id)));
            World.After(0.6, () =>
            {
                // A toad that falls within these 0.6 seconds has had its line removed already; a
                // line added now would stay.
                if (!toad.IsDead)
                    Show(new S2C.AddLine(Id, LineTo(toad)));
            });
        }
    }
}
