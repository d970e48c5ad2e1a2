using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>What the client tells the scene server about moves. Places are pixels, unless said otherwise.</summary>
public static class C2S
{
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct MoveBegin(uint X, uint Z, uint EndX, uint EndZ, uint SceneMemId) : IMessage<MoveBegin>
    {
        public static MessageId Id => Clt2LogicProtocol.eMoveBegin;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct MoveEnd(uint X, uint Z, uint SceneMemId) : IMessage<MoveEnd>
    {
        public static MessageId Id => Clt2LogicProtocol.eMoveEnd;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ChangePath(uint X, uint Z, uint EndX, uint EndZ, uint SceneMemId) : IMessage<ChangePath>
    {
        public static MessageId Id => Clt2LogicProtocol.eChangePath;
    }

    /// <summary>The facing in whole radians, so from -3 to 3.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ChangeDir(short Radians) : IMessage<ChangeDir>
    {
        public static MessageId Id => Clt2LogicProtocol.eChangeDir;
    }

    /// <summary>A cut-scene has placed an actor. Whole world units.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SetPos(uint ActorId, int X, int Z) : IMessage<SetPos>
    {
        public static MessageId Id => Clt2LogicProtocol.eSetPos;
    }

    /// <summary>A cut-scene wants an actor walked. Whole world units.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Move(uint ActorId, int X, int Z) : IMessage<Move>
    {
        public static MessageId Id => Clt2LogicProtocol.eMove;
    }
}
