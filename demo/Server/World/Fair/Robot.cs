/*
 * Provides the fighters of the ring: an opponent bound to one hero, and a bystander that only
 * describes itself to clients. Fairground.BeginDuel creates the opponent, its Tick chases and
 * strikes that hero, and its Fall reports the hero's victory back to Fairground.EndDuel.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>The ring's wooden fighter. It only slashes.</summary>
public sealed class Robot : Fighter
{
    private const ushort WoodenBody = 8;

    private readonly Hero _hero;
    private readonly Chase _chase;
    private int _blows;

    internal Robot(Hero hero, Vector2 place)
        : base(hero.World, hero.SceneId, place)
    {
        Viewer = _hero = hero;
        _chase = new Chase(this);
        Hp = MaxHp = 30 * hero.Attack;
        SetSpeed(4);
        BusyUntil = World.Now + 1.5;
    }

    /// <summary>
    /// Follows the hero's MaxHp at each read, rounded down, while the robot's own health is fixed
    /// when it is built.
    /// </summary>
    public override int Attack => _hero.MaxHp / 35;

    internal override bool IsEnemy => true;

    internal override void Tick(float seconds)
    {
        base.Tick(seconds);
        Skill slash = World.Data.Skills[Casts.Slash];
        // EndDuel clears Fair.Robot before the body is removed, so this check stops a finished
        // robot from striking. With three postures, the pauses added after the blows run 0.1, 0.1,
        // 1.2.
        if (_hero.Fair.Robot == this && _chase.Fight(_hero, slash, _blows % slash.Postures.Length))
            BusyUntil += ++_blows % slash.Postures.Length == 0 ? 1.2 : 0.1;
    }

    internal override void Fall(Fighter killer)
    {
        base.Fall(killer);
        World.Fairground.EndDuel(_hero, won: true);
    }

    private protected override void Describe(Hero to)
    {
        to.Send(Descriptor(ActorType.eArenaRobot, Person.Job, _hero.Level, CampDefine.PvpB));
        to.Send(new S2C.ArenaActorDesc(Id, WoodenBody, Weapon: 1, "Wooden Fighter", 0, 0, 0, 0, 0, 0, 0));
        DescribeHealth(to);
    }
}

/// <summary>The copy of a player who isn't here. He watches the ring.</summary>
public sealed class AbsentPlayer(GameWorld world, int sceneId, Vector2 place) : Fighter(world, sceneId, place)
{
    private protected override void Describe(Hero to)
    {
        to.Send(Descriptor(ActorType.eActorOffLinePlayer, Person.Job, 9, CampDefine.Player));
        to.Send(new S2C.ArenaActorDesc(Id, Body: 2, Weapon: 2, "Champion Gao", 0, Back: 1, 0, 0, WingsId: 1, 0, 0));
        DescribeHealth(to);
    }
}
