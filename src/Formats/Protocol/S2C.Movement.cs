using System.Runtime.InteropServices;

namespace Corelay.Formats;

// Places are pixels, and Y is the world's z. Speeds are hundredths. A facing is whole degrees, and 0 leaves it as it is.
public static partial class S2C
{
    /// <summary>Another actor sets out. The client starts him where he stands.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct MoveBegin(uint ActorId, uint StartX, uint StartY, uint EndX, uint EndY, short Speed, byte Unused = 0)
        : IMessage<MoveBegin>
    {
        public static MessageId Id => Logic2CltProtocol.eMoveBegin;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct MoveEnd(uint ActorId, int EndX, int EndY, short Facing) : IMessage<MoveEnd>
    {
        public static MessageId Id => Logic2CltProtocol.eMoveEnd;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ChangePath(uint ActorId, int EndX, int EndY) : IMessage<ChangePath>
    {
        public static MessageId Id => Logic2CltProtocol.eChangePath;
    }

    /// <summary>Places an actor, then stops him.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct StopMove(uint ActorId, uint X, uint Y) : IMessage<StopMove>
    {
        public static MessageId Id => Logic2CltProtocol.eStopMove;
    }

    /// <summary>A new end for a move; the client ignores the start.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ChangeDirection(uint ActorId, uint StartX, uint StartY, uint EndX, uint EndY) : IMessage<ChangeDirection>
    {
        public static MessageId Id => Logic2CltProtocol.eChangeDirction;
    }

    /// <summary>Stops an actor, then places him.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SetPos(uint ActorId, uint X, uint Y) : IMessage<SetPos>
    {
        public static MessageId Id => Logic2CltProtocol.eSetPos;
    }

    /// <summary>Where a new actor stands.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct CreateStaticFollower(uint ActorId, uint X, uint Y) : IMessage<CreateStaticFollower>
    {
        public static MessageId Id => Logic2CltProtocol.eCreateStaticFollower;
    }

    /// <summary>The leg that a new actor is on.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct CreateMovingFollower(uint ActorId, uint StartX, uint StartY, uint EndX, uint EndY, ushort Speed)
        : IMessage<CreateMovingFollower>
    {
        public static MessageId Id => Logic2CltProtocol.eCreateMovingFollower;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SetSpeed(uint ActorId, uint Speed) : IMessage<SetSpeed>
    {
        public static MessageId Id => Logic2CltProtocol.eSetSpeed;
    }

    public readonly record struct GetControl : IMessage<GetControl>
    {
        public static MessageId Id => Logic2CltProtocol.eGetControl;

        public static GetControl Read(ByteBuffer body) => default;

        public static void Write(ByteBuffer body, in GetControl message) { }
    }

    public readonly record struct ReleaseControl : IMessage<ReleaseControl>
    {
        public static MessageId Id => Logic2CltProtocol.eReleaseControl;

        public static ReleaseControl Read(ByteBuffer body) => default;

        public static void Write(ByteBuffer body, in ReleaseControl message) { }
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SkillSpeedUp(uint ActorId, byte Hundredths) : IMessage<SkillSpeedUp>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncSkillSpeedUp;
    }

    /// <summary>Moves any actor, the local player too. The client ignores the start.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct RemoteLineMove(uint ActorId, uint StartX, uint StartY, uint EndX, uint EndY, short Speed)
        : IMessage<RemoteLineMove>
    {
        public static MessageId Id => Logic2CltProtocol.eRemoteLineMove;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SetDirection(uint ActorId, short Facing) : IMessage<SetDirection>
    {
        public static MessageId Id => Logic2CltProtocol.eSetDirction;
    }

    /// <summary>Does what <see cref="SetDirection"/> does.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ChangeDirection2(uint ActorId, short Facing) : IMessage<ChangeDirection2>
    {
        public static MessageId Id => Logic2CltProtocol.eChangeDirction2;
    }
}
