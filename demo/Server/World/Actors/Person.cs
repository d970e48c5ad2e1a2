using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>The values of a player that <see cref="S2C.UpdatePlayerDesc"/> can change.</summary>
public enum PlayerValue : byte
{
    Body = 1,
    Weapon = 2,
    Mount = 3,
    MountState = 4,
    Team = 6,
    Rank = 9,
    Back = 13,
    Treasure = 15,
    Title = 16,
    Wings = 17,
    Glow = 18,
    HiddenWeapon = 20,
    Footprints = 23,
}

public enum FishingStep : byte
{
    None,
    Cast,
    Wait,
    Dip,
    Catch = 5,
}

/// <summary>A figure in a player's shape. Clients can't tell the heroes from the others.</summary>
public abstract class Person(GameWorld world, int sceneId, Vector2 position, string name) : Fighter(world, sceneId, position)
{
    public const float RunSpeed = 5, RideSpeed = 8;

    /// <summary>The one class: the sword fighter.</summary>
    internal const int Job = 2;

    private protected const ushort Buffalo = 1;

    /// <summary>A client that is told the rank 0 keeps the icon that it shows.</summary>
    private const uint BlankRankIcon = 99;

    private readonly Dictionary<Slot, int> _look = [];

    public string Name { get; } = name;

    public virtual int Level => 5;

    /// <summary>His photo is kept under this number.</summary>
    public virtual uint CharacterId => 0;

    /// <summary>Clients fetch his photo anew when this changes; 0 for none.</summary>
    public virtual uint PhotoVersion => 0;

    public bool IsRiding { get; private set; }

    public PlayerState State { get; private set; }

    public FishingStep Fishing { get; private set; }

    public CampDefine Camp { get; private set; } = CampDefine.Player;

    /// <summary>The monster into which he is changed, or 0.</summary>
    public int Form { get; private set; }

    internal uint TeamId { get; private set; }

    /// <summary>Counts up with every change of state, so that a plan can tell whether he is still at it.</summary>
    internal int StateChanges { get; private set; }

    private protected virtual ushort Mount => Buffalo;

    internal void SetLook(Slot slot, int show)
    {
        if (Shows(slot) == show)
            return;
        _look[slot] = show;
        if (slot == Slot.Family)
            Show(Family());
        else if (slot == Slot.Rank && show == 0)
            Update(PlayerValue.Rank, BlankRankIcon);
        else
            Update(Enum.Parse<PlayerValue>(slot.ToString()), (uint)show);
        if (slot == Slot.Rank)
            Show(new S2C.MilitaryName(Id, (ushort)show));
    }

    // A hero mounts by himself, and only reports it.
    internal void SetRiding(bool riding)
    {
        if (riding != IsRiding)
            ShowOthers(new S2C.UpdatePlayerDesc(Id, riding ? 1u : 0, (byte)PlayerValue.MountState));
        IsRiding = riding;
    }

    internal void SetState(PlayerState state, FishingStep fishing = FishingStep.None)
    {
        if ((state, fishing) == (State, Fishing))
            return;
        (State, Fishing) = (state, fishing);
        StateChanges++;
        Show(new S2C.UpdatePlayerState(Id, (uint)state, (byte)fishing));
    }

    internal void SetTeam(uint teamId)
    {
        if (teamId != TeamId)
            Update(PlayerValue.Team, TeamId = teamId);
    }

    internal void SetCamp(CampDefine camp) => Show(new S2CBattle.ChangeCampId(Id, Camp = camp));

    internal void SetForm(int monsterId)
    {
        if (monsterId == Form)
            return;
        Form = monsterId;
        SetRiding(false);
        Show(Change());
    }

    private protected ushort Shows(Slot slot) => (ushort)_look.GetValueOrDefault(slot);

    private protected void Update(PlayerValue what, uint value) => Show(new S2C.UpdatePlayerDesc(Id, value, (byte)what));

    private protected override void Describe(Hero to)
    {
        to.Send(Descriptor(ActorType.ePlayer, Job, Level, Camp));
        to.Send(new S2C.PlayerExtDesc(
            Id, Shows(Slot.Body), Shows(Slot.Weapon), Name, (uint)State, Mount, TeamId, MountState: (ushort)(IsRiding ? 1 : 0),
            Shows(Slot.Rank), Evil: 0, Shows(Slot.Back), Celebrity: 0, (byte)Fishing, Shows(Slot.Treasure), CharacterId, Shows(Slot.Title),
            Shows(Slot.Wings), Shows(Slot.Glow), FootPrintId: 0, Shows(Slot.HiddenWeapon), Shows(Slot.Footprints)));
        if (Shows(Slot.Rank) != 0)
            to.Send(new S2C.MilitaryName(Id, Shows(Slot.Rank)));
        if (Shows(Slot.Family) != 0)
            to.Send(Family());
        if (Form != 0)
            to.Send(Change());
        DescribeHealth(to);
    }

    private S2C.PlayerFamily Family() => Shows(Slot.Family) == 0
        ? new(Id, 0, "", 1, "")
        : new(Id, Shows(Slot.Family), "Lantern Family", 2, "Keeper");

    // The warden keeps sword and wings; a toad has neither.
    private protected S2CBattle.ChangeShow Change()
    {
        uint parts = Form == Monster.Warden ? 1u : 0;
        return new(Id, (uint)Form, ShowTime: 0, WaitTime: 0, Weapon: parts, Wings: parts);
    }
}
