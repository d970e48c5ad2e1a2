namespace Corelay.Formats;

/// <summary>
/// A message between client and scene server. Its fields, packed and in their order, are its body; only a body of varying
/// length says how it is read and written. Use <see cref="ByteBuffer.Read{T}()"/> and <see cref="ByteBuffer.Write{T}"/>.
/// </summary>
public interface IMessage<T>
    where T : struct, IMessage<T>
{
    static abstract MessageId Id { get; }

    static virtual T Read(ByteBuffer body) => body.ReadPacked<T>();

    static virtual void Write(ByteBuffer body, in T message) => body.WritePacked(message);
}

/// <summary>What stands before a body: the message's id, for some a command (no command is 0), and for some the body's length.</summary>
public readonly record struct MessageId(byte Message, byte Command = 0, bool HasLength = false)
{
    /// <summary>How many bytes stand before the body.</summary>
    public int Size => 1 + (Command == 0 ? 0 : 1) + (HasLength ? sizeof(short) : 0);

    public static implicit operator MessageId(Logic2CltProtocol id) => new((byte)id);

    public static implicit operator MessageId(S2CBattleCMD command) => new((byte)Logic2CltProtocol.eBattleCmd, (byte)command);

    public static implicit operator MessageId(AbilityCommand command) => new((byte)Logic2CltProtocol.eAbility, (byte)command);

    public static implicit operator MessageId(ValueCommand command) => new((byte)Logic2CltProtocol.eValues, (byte)command);

    public static implicit operator MessageId(LineCommand command) => new((byte)Logic2CltProtocol.eLine, (byte)command);

    public static implicit operator MessageId(Clt2LogicProtocol id) => new((byte)id);

    public static implicit operator MessageId(C2SBattleCMD command) => new((byte)Clt2LogicProtocol.eBattleCmd, (byte)command, true);

    /// <summary>Whether the packet begins with this id. The two directions number their messages each for itself.</summary>
    public bool Begins(ReadOnlySpan<byte> packet) =>
        packet.Length >= Size && packet[0] == Message && (Command == 0 || packet[1] == Command);
}
