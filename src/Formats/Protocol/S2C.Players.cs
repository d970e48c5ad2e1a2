using System.Runtime.InteropServices;

namespace Corelay.Formats;

// The looks, names and states of players and of figures in their shape.
public static partial class S2C
{
    /// <summary>All of a player's look. Touxian is the rank title, JianQi the sword's glow, AnQi the hidden weapon.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct PlayerExtDesc(
        uint ActorId, ushort Body, ushort Weapon, FixedName Name, uint State, ushort MountId, uint TeamId, ushort MountState,
        uint TouxianId, uint Evil, ushort Back, ushort Celebrity, byte StateValue, ushort FlybackId, ulong CharId, uint TitleId,
        ushort WingsId, ushort JianQiId, ushort FootPrintId, ushort AnQiId, uint DressFootPrintId) : IMessage<PlayerExtDesc>
    {
        public static MessageId Id => Logic2CltProtocol.ePlayerExtDesc;
    }

    /// <summary>The look of an arena robot or of an offline player.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ArenaActorDesc(
        uint ActorId, ushort Body, ushort Weapon, FixedName Name, uint TouxianId, ushort Back, ushort FlybackId, ushort TitleId,
        ushort WingsId, ushort JianQiId, ushort FootPrintId) : IMessage<ArenaActorDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eArenaActorDesc;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct PlayerFamily(uint ActorId, uint FamilyId, FixedName Name, byte Position, FixedName PositionName)
        : IMessage<PlayerFamily>
    {
        public static MessageId Id => Logic2CltProtocol.ePlayerFamily;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct FamilyName(uint ActorId, FixedName Name) : IMessage<FamilyName>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncFamilyName;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct FamilyPosName(uint ActorId, FixedName Name) : IMessage<FamilyPosName>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncFamilyPosName;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SetLevel(uint ActorId, ushort Level) : IMessage<SetLevel>
    {
        public static MessageId Id => Logic2CltProtocol.eSetLevel;
    }

    /// <summary>One value of a player.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct UpdatePlayerDesc(uint ActorId, uint Value, byte DescType) : IMessage<UpdatePlayerDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eUpdatePlayerDesc;
    }

    /// <summary>The state is a set of <see cref="PlayerState"/> flags; the value is the step of fishing.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct UpdatePlayerState(uint ActorId, uint State, byte Value) : IMessage<UpdatePlayerState>
    {
        public static MessageId Id => Logic2CltProtocol.eUpdatePlayerState;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Anger(uint ActorId, sbyte Value) : IMessage<Anger>
    {
        public static MessageId Id => Logic2CltProtocol.SyncAnger;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct MilitaryName(uint ActorId, ushort RankId) : IMessage<MilitaryName>
    {
        public static MessageId Id => Logic2CltProtocol.SyncMilitaryName;
    }

    /// <summary>One value of an arena robot.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct UpdateArenaActorDesc(uint ActorId, uint Value, byte DescType) : IMessage<UpdateArenaActorDesc>
    {
        public static MessageId Id => Logic2CltProtocol.UpdateArenaActorDesc;
    }
}
