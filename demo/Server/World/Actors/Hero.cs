using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>A player in the world. His client walks him; the world follows along and checks.</summary>
public sealed partial class Hero : Person
{
    // The boss's spit must leave him fast enough to walk out of its next red area.
    private const float InMud = 0.6f, SpatAt = 0.85f;
    private const float SecondsToCalmDown = 5, SecondsOnAStone = 3;

    private readonly ByteBuffer _outgoing = new() { Granularity = 1024 };

    // False while he is being made: his client gets all of that in his first description.
    private readonly bool _isIntroduced;
    private double _nextRest;

    internal Hero(GameWorld world, IPlayerLink link, Character character)
        : base(world, character.SceneId, character.Place, character.Name)
    {
        Link = link;
        Character = character;
        View = new View(this);
        Pace = new Pace(Position);
        Hp = MaxHp = character.Level.Hp;
        SetSpeed(RunSpeed);
        Dress();
        Mei = world.Add(new Mei(this));
        _isIntroduced = true;
    }

    public Character Character { get; }

    public Mei Mei { get; }

    public StepRow Step => Character.Step;

    public override int Level => Character.Level.Level;

    public override uint CharacterId => Character.Id;

    public override uint PhotoVersion => Character.PhotoVersion;

    public override int Attack => Character.Level.Attack + Character.Worn.Values.Sum(item => item.Attack);

    /// <summary>His client loads a scene: he is nowhere and sees nothing.</summary>
    public bool IsLoading { get; internal set; } = true;

    public bool IsAtFair => SceneId == World.Fairground.SceneId;

    internal IPlayerLink Link { get; }

    internal View View { get; }

    internal Pace Pace { get; }

    internal override Hero Master => this;

    /// <summary>He is in the air over the stones until then.</summary>
    internal double LandsAt { get; set; }

    /// <summary>Where his leaps will end, while he is on the stones.</summary>
    internal Vector2? FarBank { get; set; }

    /// <summary>He watches the cut-scene that opens his step until then, unless his scripts say sooner that it is over.</summary>
    internal double IntroEndsAt { get; set; }

    /// <summary>Whom he attacked last, and when he last dealt or took a blow.</summary>
    internal Fighter? Foe { get; set; }

    internal double FoughtAt { get; set; } = double.NegativeInfinity;

    /// <summary>The speed at which he walks behind somebody, or 0.</summary>
    internal float FollowSpeed { get; set; }

    /// <summary>Who stands on the stage for him alone.</summary>
    internal Dictionary<RoleRow, Actor> Cast { get; } = [];

    /// <summary>The corner of its way to which his cart or procession goes.</summary>
    internal int EscortCorner { get; set; }

    /// <summary>What he has going on the fairground; it ends when he leaves.</summary>
    internal FairVisit Fair { get; set; } = new();

    internal bool IsFighting => World.Now - FoughtAt < SecondsToCalmDown;

    /// <summary>Nobody attacks a hero who can't answer.</summary>
    internal bool IsExposed => !IsLoading && !IsDead && Step.Kind != StepTask.Watch && World.Now >= Math.Max(LandsAt, IntroEndsAt);

    private protected override ushort Mount => Has(Feature.Mount) ? Buffalo : (ushort)0;

    public bool Has(string feature) => feature == Feature.Fair ? IsAtFair : Character.Features.Contains(feature);

    /// <summary>One who has left sees nothing, so no later kill counts for him: his character may be played anew by then.</summary>
    public bool Sees(Actor actor) => !IsLoading && !IsGone
        && !actor.IsGone && actor.SceneId == SceneId && (actor.Viewer ?? this) == this && actor is not Hero { IsLoading: true };

    internal void Send<T>(in T message)
        where T : struct, IMessage<T>
    {
        if (!_isIntroduced)
            return;
        _outgoing.Reset(null);
        _outgoing.Write(message);
        Link.Send(_outgoing.Written);
    }

    internal void Call(ToClient call) => Link.Call(call);

    internal void Notify(TextId text) => Send(new S2CBattle.Notify(0, (uint)text));

    /// <summary>His client kneels or sits down before it asks, and stays so if the world hasn't listened or says no.</summary>
    internal void TellState() => Send(new S2C.UpdatePlayerState(Id, (uint)State, (byte)Fishing));

    /// <summary>His client also changes him into the warden before it asks.</summary>
    internal void TellForm() => Send(Change());

    internal void Ride(bool mounted) => SetRiding(mounted && Has(Feature.Mount) && Form == 0);

    /// <summary>No way leads off a stone, so leaps that are broken off end on the far bank.</summary>
    internal void GetOffTheStones()
    {
        if (FarBank is { } bank)
            Place(bank);
        FarBank = null;
    }

    internal override void Tick(float seconds)
    {
        if (IsLoading)
            return;
        base.Tick(seconds);
        Pace.Pass(seconds, Speed);
        float speed = (IsRiding ? RideSpeed : RunSpeed) * (Has(Buff.Mud) ? InMud : Has(Buff.Spit) ? SpatAt : 1);
        SetSpeed(FollowSpeed > 0 ? Math.Min(FollowSpeed, speed) : speed);
        if (IsDead)
            return;
        if (World.Now > LandsAt + SecondsOnAStone)
            GetOffTheStones();
        Rest();
        World.Story.Watch(this);
        World.Movement.TakeFromGate(this);
    }

    internal override void Slide(Vector2 point)
    {
        base.Slide(point);
        Pace.Restart(point);
    }

    internal override void OnHurt(Fighter attacker)
    {
        FoughtAt = World.Now;
        SetState(PlayerState.None);
    }

    internal override void Fall(Fighter killer)
    {
        if (Fair.Robot is not null)
        {
            World.Fairground.EndDuel(this, won: false);
            return;
        }
        SetState(PlayerState.None);
        SetRiding(false);
        SetForm(0);
        base.Fall(killer);
        Call(new ToClient.Fell());
    }

    // His client says when he has arrived.
    private protected override void OnArrival() { }

    private void Rest()
    {
        if (IsFighting || World.Now < _nextRest)
            return;
        _nextRest = World.Now + 1;
        Heal(MaxHp / (State == PlayerState.eSitdown ? 5 : 20));
    }
}
