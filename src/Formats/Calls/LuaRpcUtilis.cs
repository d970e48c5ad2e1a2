namespace Corelay.Formats;

/// <summary>How a script's number travels.</summary>
public enum ELuaPackType
{
    eByte,
    eSByte,
    eUShort,
    eShort,
    eUInt,
    eInt,
    eDouble,
}

public delegate int SizeHandle();

public delegate double ReadHandle(ByteBuffer buffer);

public delegate void WriteHandle(ByteBuffer buffer, double value);

/// <summary>Size, reader and writer of each number coding, indexed by <see cref="ELuaPackType"/>.</summary>
public static class LuaRpcUtilis
{
    public static readonly SizeHandle[] sizeHandles = [() => 1, () => 1, () => 2, () => 2, () => 4, () => 4, () => 8];

    public static readonly ReadHandle[] readHandlers =
    [
        b => b.ReadByte(),
        b => b.ReadSByte(),
        b => b.ReadUShort(),
        b => b.ReadShort(),
        b => b.ReadUInt(),
        b => b.ReadInt(),
        b => b.ReadDouble(),
    ];

    public static readonly WriteHandle[] writeHandlers =
    [
        (b, v) => b.WriteByte((byte)Whole(v)),
        (b, v) => b.WriteByte((byte)Whole(v)),
        (b, v) => b.WriteUShort((ushort)Whole(v)),
        (b, v) => b.WriteUShort((ushort)Whole(v)),
        (b, v) => b.WriteUInt((uint)Whole(v)),
        (b, v) => b.WriteUInt((uint)Whole(v)),
        (b, v) => b.WriteDouble(v),
    ];

    // Through 64 bits, so that a value outside its field keeps its low bytes instead of ending at the field's limit.
    private static long Whole(double value) => (long)value;
}
