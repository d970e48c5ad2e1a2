using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.TestSupport;

/// <summary>
/// Plays the server of a fight in the marsh in which nobody falls. A tenth of the crowd are other players and a tenth are monsters with
/// a plate. All walk and strike in turn; the hero slashes by his key.
/// </summary>
public sealed class CrowdedFight
{
    public const ushort SmallToad = 101;

    private const ushort RobberToad = 102, Job = 2, Slash = 201, Bite = 301;
    private const int MaxOtherPlayers = 20, MaxHp = 1000;

    /// <summary>With these, about 30 numbers float over a crowd of 200.</summary>
    private const int MonstersPerBlow = 1, BitesPerWound = 4;

    private static readonly ushort[] s_playerSkills = [Slash, Slash, 203, 204];
    private static readonly Rect s_inView = new(8, 10.5f, 14, 15), s_outOfView = new(8, 52, 14, 12);

    private readonly PackedDemo _game;
    private readonly Random _dice = new(1);
    private readonly List<Fighter> _crowd = [];
    private readonly uint _heroId;
    private uint _lastId = 10_000;
    private int _frame;

    /// <summary>Leaves the hero alone in the marsh.</summary>
    public CrowdedFight(PackedDemo game)
    {
        _game = game;
        game.EnterAt("8");

        // The demo hides the names while its hero fights. This fight is to cost what it would with them.
        PackedDemo.Lua("require('screens/Names').stayInFights = true");
        _heroId = ActorMgr.localPlayerId;
        game.Server = Tick;
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (actor.globalId != _heroId)
                game.Send(new S2C.DestroyFollower(actor.globalId));
        }
        PlaceHero(HeroPlace);
        game.PlayInRealTime(1);
    }

    public static Vector2 HeroPlace => new(15, 13);

    /// <summary>While it is off they only walk.</summary>
    public bool Strikes { get; set; } = true;

    private double Now => _game.Runtime.Clock.RealTime;

    public void PlaceHero(Vector2 place) => _game.Send(new S2C.SetPos(_heroId, Pixels(place.X), Pixels(place.Y)));

    /// <summary>Replaces the crowd, and waits until the new one fights. Both numbers count the hero.</summary>
    public void Gather(int actors, int inView)
    {
        foreach (Fighter fighter in _crowd)
            _game.Send(new S2C.DestroyFollower(fighter.Id));
        _crowd.Clear();
        Bring(inView - 1, areInView: true);
        Bring(actors - inView, areInView: false);
        _game.Until(() => _crowd.TrueForAll(fighter => ActorMgr.GetActor(fighter.Id)?.model is not null));
        _game.PlayInRealTime(4);
    }

    /// <summary>They are all announced before the next frame.</summary>
    public void Bring(int count, bool areInView)
    {
        for (; count > 0; count--)
        {
            int number = _crowd.Count;
            Rect field = areInView ? s_inView : s_outOfView;
            bool isPlayer = number % 10 == 0 && number < 10 * MaxOtherPlayers;
            var fighter = new Fighter(++_lastId, isPlayer, field)
            {
                Place = new Vector2(Between(field.X, field.X + field.Width), Between(field.Y, field.Y + field.Height)),
                ActsAt = Now + Between(0, 2),
            };
            _crowd.Add(fighter);
            Describe(fighter, isPlayer ? Job : number % 10 == 9 ? RobberToad : SmallToad);
        }
    }

    private static uint Pixels(float units) => WireUnits.ToPixels(units);

    private float Between(float least, float most) => least + ((most - least) * _dice.NextSingle());

    private void Describe(Fighter fighter, ushort row)
    {
        uint id = fighter.Id;
        (ActorType kind, CampDefine camp) =
            fighter.IsPlayer ? (ActorType.ePlayer, CampDefine.Player) : (ActorType.eMonster, CampDefine.Monster);
        _game.Send(new S2C.ActorDesc(id, kind, camp, Level: 5, fighter.WireSpeed, row, DirX: 0, DirZ: 100, SkillSpeedUp: 100, 0));
        _game.Send(new S2C.CreateStaticFollower(id, Pixels(fighter.Place.X), Pixels(fighter.Place.Y)));
        if (fighter.IsPlayer)
            _game.Send(new S2C.PlayerExtDesc { ActorId = id, Name = $"Player {id}", Body = (ushort)_dice.Next(2, 4), Weapon = 1 });
        _game.Send(new S2C.BattleData(id, MaxHp, MaxHp, SceneAreaId: 0, BattleMode.ePeace, Shield: 0, MaxShield: 0));
        _game.Send(new S2C.DataEnd(id));
    }

    private void Tick()
    {
        const int FramesPerSlash = 15;
        foreach (Fighter fighter in _crowd)
        {
            if (Now >= fighter.ActsAt)
                Act(fighter);
        }

        int moment = _frame++ % FramesPerSlash;
        if (moment <= 1)
            _game.Runtime.Input.Queue.KeyChange(Key.Digit1, moment == 0 && Strikes);
        if (moment == FramesPerSlash / 2 && Strikes)
            LandBlow(_heroId, HeroPlace);
    }

    /// <summary>A round is: set out, arrive and strike, hit.</summary>
    private void Act(Fighter fighter)
    {
        (uint x, uint z) = (Pixels(fighter.Place.X), Pixels(fighter.Place.Y));
        switch (fighter.Acts++ % 3)
        {
            case 0:
                Rect field = fighter.Field;
                Vector2 goal = Vector2.Clamp(fighter.Place + new Vector2(Between(-4, 4), Between(-4, 4)),
                    new Vector2(field.X, field.Y), new Vector2(field.X + field.Width, field.Y + field.Height));
                _game.Send(new S2C.MoveBegin(fighter.Id, x, z, Pixels(goal.X), Pixels(goal.Y), (short)fighter.WireSpeed));
                fighter.ActsAt = Now + (Vector2.Distance(fighter.Place, goal) / WireUnits.FromHundredths(fighter.WireSpeed));
                fighter.Place = goal;
                break;
            case 1:
                _game.Send(new S2C.MoveEnd(fighter.Id, (int)x, (int)z, 0));
                if (Strikes)
                    Launch(fighter);
                fighter.ActsAt = Now + 0.4;
                break;
            default:
                if (Strikes && fighter.IsPlayer)
                    LandBlow(fighter.Id, fighter.Place);
                else if (Strikes && fighter.TargetId != 0 && _dice.Next(BitesPerWound) == 0)
                    Wound(fighter.TargetId, fighter.Id);
                fighter.ActsAt = Now + Between(1, 2);
                break;
        }
    }

    private void Launch(Fighter fighter)
    {
        bool bitesHero = !fighter.IsPlayer && fighter.Field == s_inView && _dice.Next(5) == 0;
        fighter.TargetId = bitesHero ? _heroId : Near(fighter.Place, !fighter.IsPlayer).FirstOrDefault()?.Id ?? 0;
        ushort skill = fighter.IsPlayer ? s_playerSkills[_dice.Next(s_playerSkills.Length)] : Bite;
        sbyte posture = (sbyte)(skill == Slash ? _dice.Next(3) : -1);
        if (fighter.TargetId != 0)
            _game.Send(new S2CBattle.LaunchPostureTarget(fighter.Id, skill, posture, Level: 1, fighter.TargetId));
    }

    private IEnumerable<Fighter> Near(Vector2 place, bool players) =>
        _crowd.Where(other => other.IsPlayer == players).OrderBy(other => Vector2.DistanceSquared(other.Place, place));

    private void LandBlow(uint attackerId, Vector2 place)
    {
        foreach (Fighter monster in Near(place, players: false).Take(MonstersPerBlow))
            Wound(monster.Id, attackerId);
    }

    private void Wound(uint targetId, uint attackerId)
    {
        bool isCritical = _dice.Next(7) == 0;
        _game.Send(new S2CBattle.Struck(
            targetId, attackerId, _dice.Next(MaxHp / 2, MaxHp), MaxHp, _dice.Next(10, 200), isCritical, 0, Stagger: false));
    }

    private sealed record Fighter(uint Id, bool IsPlayer, Rect Field)
    {
        public Vector2 Place { get; set; }

        public double ActsAt { get; set; }

        public int Acts { get; set; }

        public uint TargetId { get; set; }

        public ushort WireSpeed => (ushort)(IsPlayer ? 500 : 250);
    }
}
