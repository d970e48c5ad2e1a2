using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Keeps somebody at a hero's side and, if he has a skill, at the hero's foe. Where no way leads, he is put there.</summary>
internal sealed class Heel(Fighter follower, Hero hero, Vector2 offset, Skill? skill)
{
    private const float LeftBehind = 25, FightingRange = 14;

    private readonly Chase _chase = new(follower);
    private int _blows;

    public Vector2 Spot => hero.Ground.Clip(Anchor, Anchor + offset);

    // A duel is his alone: they watch it from outside the ring.
    private Vector2 Anchor => IsWatching ? hero.World.Data.Places["Ringside"].Place : hero.Position;

    private bool IsWatching => hero.Fair.Robot is not null;

    public void Tick()
    {
        if (hero.IsLoading || hero.World.Now < hero.LandsAt)
            return;
        float distance = follower.DistanceTo(Spot);
        follower.SetSpeed(Math.Max(hero.Speed, Person.RunSpeed) + (distance > 6 ? 1.5f : 0));
        if (skill is not null && !IsWatching && hero is { IsFighting: true, IsDead: false, Foe: { } foe }
            && Combat.CanHurt(follower, foe) && follower.DistanceTo(foe) < FightingRange)
        {
            if (_chase.Fight(foe, skill, _blows % skill.Postures.Length))
            {
                _blows++;
                follower.BusyUntil += 0.4;
            }
        }
        else if (distance > (follower.IsWalking ? 0.5f : 2) && (distance > LeftBehind || !_chase.Approach(Spot)))
        {
            follower.Place(Spot);
            Spawns.Flash(follower);
        }
    }
}

/// <summary>The duck, the general or the floating lantern. All players see them.</summary>
public sealed class Follower : Fighter
{
    private const byte GeneralsSkill = 2, GeneralsSkillLevel = 3, ShowAura = 1;
    private const uint GeneralsOrder = 220;
    private const int GeneralsRow = 1;

    private readonly Hero _hero;
    private readonly MonsterRow _row;
    private readonly Heel _heel;

    internal Follower(Hero hero, ActorType type, int monsterId, Vector2 offset)
        : base(hero.World, hero.SceneId, hero.Position)
    {
        (_hero, Type, _row) = (hero, type, World.Data.Monsters[monsterId]);
        _heel = new Heel(this, hero, offset, _row.Skills.Length == 0 ? null : World.Data.Skills[(int)Cells.Number(_row.Skills)]);
        Position = _heel.Spot;
        Hp = MaxHp = _row.Hp;

        // A client shows the aura only on a model that has come.
        if (type == ActorType.eAdvanceBF)
            World.After(2, () => hero.Send(new S2C.UpdateAdvanceBFDesc(Id, 1, ShowAura)));
    }

    public ActorType Type { get; }

    public override int Attack => _row.Attack;

    internal override Hero Master => _hero;

    internal override void Tick(float seconds)
    {
        base.Tick(seconds);
        _heel.Tick();
    }

    private protected override void Describe(Hero to)
    {
        to.Send(Descriptor(Type, Type == ActorType.eWujiang ? GeneralsRow : _row.Id, _row.Level, CampDefine.Player, _hero));
        if (Type == ActorType.eWujiang)
        {
            to.Send(new S2C.UpdateWuJiangDesc(Id, 1, GeneralsSkillLevel));
            to.Send(new S2C.UpdateWuJiangDesc(Id, GeneralsOrder, GeneralsSkill));
        }
        DescribeHealth(to);
    }
}
