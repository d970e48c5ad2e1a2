using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>
/// Keeps somebody at a hero's side and, if he has a skill, at the hero's foe until the hero rides off. Where no way leads, he is put there.
/// </summary>
internal sealed class Heel(Fighter follower, Hero hero, Vector2 offset, Skill? skill)
{
    private const float LeftBehind = 25, FightingRange = 14, AtFlankWithin = 0.7f, EndOfLine = 4.6f, InLineWithin = 5.5f;

    /// <summary>Seen from the south, a figure covers more ground behind it than beside it.</summary>
    private static readonly Vector2 s_elbowRoom = new(1.4f, 2);

    /// <summary>What is tried when his own place is taken: turns around hero or foe, in degrees.</summary>
    private static readonly float[] s_turns = [0, 35, -35, 70, -70, 110, -110, 145, -145, 180];

    private readonly Chase _chase = new(follower);
    private int _blows;

    /// <summary>His own place beside the hero, or the nearest one where there is ground and nobody stands.</summary>
    public Vector2 Spot => FreePlace(Anchor, Offset);

    // A duel is his alone: they watch it from outside the ring.
    private Vector2 Anchor => IsWatching ? hero.World.Data.Places["Ringside"].Place : hero.Position;

    // The procession goes west before the hero, so whoever walks far on that side joins the end of the line.
    private Vector2 Offset => offset.X < -2 && hero.Cast.Values.Any(actor => actor is Procession && hero.DistanceTo(actor) < InLineWithin)
        ? offset with { X = EndOfLine }
        : offset;

    private bool IsWatching => hero.Fair.Robot is not null;

    public void Tick()
    {
        if (hero.IsLoading || hero.World.Now < hero.LandsAt)
            return;
        Vector2 spot = Spot;
        float distance = follower.DistanceTo(spot);
        follower.SetSpeed(Math.Max(hero.Speed, Person.RunSpeed) + (distance > 6 ? 1.5f : 0));
        if (skill is not null && !IsWatching && hero is { IsFighting: true, IsRiding: false, IsDead: false, Foe: { } foe }
            && Combat.CanHurt(follower, foe) && follower.DistanceTo(foe) < FightingRange)
        {
            Fight(foe, skill);
        }
        else if (distance > (follower.IsWalking || IsTaken(follower.Position) ? 0.5f : 2)
            && (distance > LeftBehind || !_chase.Approach(spot)))
        {
            follower.Place(spot);
            Spawns.Flash(follower);
        }
    }

    // From his own side, so that he doesn't stand in the hero, and his numbers fly another way than the hero's.
    private void Fight(Fighter foe, Skill blow)
    {
        var aside = new Vector2(MathF.CopySign(blow.Reach - Casts.WithinReach - 0.2f, offset.X), 0);
        Vector2 flank = FreePlace(foe.Position, aside);
        if (follower.DistanceTo(flank) > AtFlankWithin && _chase.Approach(flank))
            return;
        if (_chase.Fight(foe, blow, _blows % blow.Postures.Length))
        {
            _blows++;
            follower.BusyUntil += 0.4;
        }
    }

    private Vector2 FreePlace(Vector2 centre, Vector2 away)
    {
        foreach (float degrees in s_turns)
        {
            Vector2 wanted = centre + Vector2.Transform(away, Matrix3x2.CreateRotation(float.DegreesToRadians(degrees)));
            Vector2 spot = hero.Ground.Clip(centre, wanted);
            if (Vector2.Distance(spot, wanted) < 0.5f && !IsTaken(spot))
                return spot;
        }
        return hero.Ground.Clip(centre, centre + away);
    }

    private bool IsTaken(Vector2 place) => hero.World.Actors.Any(other =>
        other.SceneId == hero.SceneId && (other.Viewer ?? hero) == hero && MakesWayFor(other)
        && ((other.Position - place) / s_elbowRoom).Length() < (other is Cart or Procession ? 1.6f : 1));

    // Of two followers only the later one steps aside, or they would dance.
    private bool MakesWayFor(Actor other) => other switch
    {
        Follower or Mei => other.Id < follower.Id && !other.IsWalking,
        Person => !other.IsWalking,
        _ => other is Figure or Cart or Procession or StrawMan or Thing { Type: SceneObjType.eBonFire or SceneObjType.eFamilyRoast },
    };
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
