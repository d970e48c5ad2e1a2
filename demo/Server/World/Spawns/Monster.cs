using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Waits at home, goes for a hero who comes near or hits it, and uses its skills in turn. It keeps its wounds.</summary>
public class Monster : Fighter
{
    /// <summary>Rows of monster.csv that the code names.</summary>
    public const int SmallToad = 101, Duck = 106, Lantern = 107, General = 108, StrawMan = 109, Warden = 110;

    private const float Leash = 14, SecondsOfBirth = 1, SecondsToDissolve = 2.5f;
    private const float ElbowRoom = 1.3f, AroundPrey = 1.6f;

    /// <summary>Where it looks for a free place: turns around its prey, in degrees.</summary>
    private static readonly float[] s_turns = [55, -55, 110, -110, 165];

    private readonly Skill[] _skills;
    private readonly HashSet<Hero> _attackers = [];
    private readonly Chase _chase;
    private readonly double _bornAt;

    /// <summary>A hero who has passed this step of the story has beaten enough of its kind: unless he hits it, he may pass.</summary>
    private readonly int _lastStep;
    private Hero? _first;
    private int _turn;
    private double _nextStroll;

    internal Monster(GameWorld world, int sceneId, Vector2 home, MonsterRow row)
        : base(world, sceneId, home)
    {
        Row = row;
        Home = home;
        Hp = MaxHp = row.Hp;
        SetSpeed(row.Speed);
        _skills = [.. Cells.Words(row.Skills).Select(id => world.Data.Skills[(int)Cells.Number(id)])];
        _chase = new Chase(this);
        _bornAt = world.Now;
        _lastStep = world.Data.Steps.Values.FirstOrDefault(step => step.Kind == StepTask.Kill && step.Target == row.Id)?.Id ?? int.MaxValue;
        BusyUntil = world.Now + SecondsOfBirth;
    }

    public MonsterRow Row { get; }

    public override int Attack => Row.Attack;

    internal Vector2 Home { get; }

    internal override bool IsEnemy => true;

    /// <summary>Between two moves.</summary>
    private protected virtual float PauseSeconds => 0;

    internal override void Tick(float seconds)
    {
        base.Tick(seconds);
        if (!CanAct || _skills.Length == 0)
            return;
        if (World.Heroes.Where(Wants).MinBy(DistanceTo) is not { } prey)
        {
            Idle();
        }
        else if (!StepsAside(prey) && _chase.Fight(prey, _skills[_turn % _skills.Length]))
        {
            _turn++;
            BusyUntil += PauseSeconds;
        }
    }

    internal override void OnHurt(Fighter attacker)
    {
        Hero hero = attacker.Master!;
        _attackers.Add(hero);
        if (Row.IsBoss && _first is null)
            Show(new S2C.FirstDamageInfo(Id, 0, (_first = hero).Id));
    }

    internal override void Fall(Fighter killer)
    {
        _attackers.Add(killer.Master!);
        base.Fall(killer);
        if (_first is not null)
            Show(new S2C.FirstDamageInfo(Id, 0, 0));
        World.After(SecondsToDissolve, () => World.Spawns.Bury(this, Row.ReturnSeconds - SecondsToDissolve));

        // A kill counts for all who hit.
        foreach (Hero hero in _attackers.Where(hero => hero.Sees(this)))
        {
            hero.GainExperience(Row.Experience);
            World.Spawns.Scatter(hero, Position, Row.Drop, 1);
            Story.Spend(hero, this);
            World.Story.Report(hero, StepTask.Kill, Row.Id);
        }
    }

    private protected virtual bool Wants(Hero hero) => Combat.CanHurt(this, hero) && hero.DistanceTo(Home) <= Math.Max(Leash, Row.Sight)
        && (WasHitBy(hero) || (DistanceTo(hero) <= Row.Sight && hero.Step.Id <= _lastStep));

    private protected bool WasHitBy(Hero hero) => _attackers.Contains(hero);

    private protected override void Describe(Hero to)
    {
        to.Send(Descriptor(ActorType.eMonster, Row.Id, Row.Level, CampDefine.Monster));
        if (World.Now - _bornAt < SecondsOfBirth && _skills.Length > 0)
        {
            to.Send(new S2C.FirstShow(Id));
            to.Send(new S2C.FirstShowEffect(Id));
        }
        if (_first is not null && !IsDead)
            to.Send(new S2C.FirstDamageInfo(Id, 0, _first.Id));
        DescribeHealth(to);
    }

    // Toads that come the same way would stand in each other, so the later one goes round the hero to a free place.
    private bool StepsAside(Hero prey)
    {
        if (Row.IsBoss || DistanceTo(prey) > 2 * AroundPrey || !IsCrowded(Position))
            return false;
        float bearing = MathF.Atan2(Position.Y - prey.Position.Y, Position.X - prey.Position.X);
        foreach (float degrees in s_turns)
        {
            (float sin, float cos) = MathF.SinCos(bearing + float.DegreesToRadians(degrees));
            Vector2 spot = prey.Position + (AroundPrey * new Vector2(cos, sin));
            if (Ground.IsFree(spot) && !IsCrowded(spot))
                return _chase.Approach(spot);
        }
        return false;
    }

    private bool IsCrowded(Vector2 place) => World.Actors.Any(other =>
        other is Monster { IsDead: false } && other.Id < Id && other.SceneId == SceneId && other.DistanceTo(place) < ElbowRoom);

    // Goes home, and now and then a few hops around it.
    private void Idle()
    {
        if (IsWalking || World.Now < _nextStroll)
            return;
        _nextStroll = World.Now + World.Between(3, 8);
        Vector2 spot = Row.IsBoss ? Home : Ground.Clip(Home, Home + new Vector2(World.Between(-1.5f, 1.5f), World.Between(-1.5f, 1.5f)));
        if (DistanceTo(spot) > 0.5f)
            WalkTo(spot);
    }
}

/// <summary>Takes every blow and never falls.</summary>
public sealed class StrawMan : Monster
{
    internal StrawMan(GameWorld world, int sceneId, Vector2 home, MonsterRow row)
        : base(world, sceneId, home, row)
    {
    }

    // It neither strikes back nor falls, so it forgets who has struck it.
    internal override void OnHurt(Fighter attacker) { }

    internal override void Fall(Fighter killer) => Heal(MaxHp);
}
