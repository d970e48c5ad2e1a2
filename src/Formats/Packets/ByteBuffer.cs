using System.Buffers.Binary;
using System.Runtime.CompilerServices;
using System.Text;

namespace Corelay.Formats;

/// <summary>
/// Growable bytes with a read and a write position; every value is little-endian. Reads past the written data give
/// zero bytes and never fail. One thread at a time.
/// </summary>
public sealed partial class ByteBuffer
{
    private const int DefaultGranularity = 32;

    private byte[]? _bytes;
    private int _readPosition;

    public ByteBuffer() { }

    /// <summary>Takes the array as its own storage, or copies its content.</summary>
    public ByteBuffer(byte[]? bytes, bool takeOver)
    {
        if (takeOver)
            Monopolize(bytes, 0);
        else
            Reset(bytes);
    }

    /// <summary>Told when a caller sets the read position behind the written data.</summary>
    public static Action<string>? Faults { get; set; }

    public int ReadPosition
    {
        get => _readPosition;
        set
        {
            if (value > WritePosition)
                Faults?.Invoke("ByteBuffer set ReadPosition over bound");
            _readPosition = value;
        }
    }

    /// <summary>Where the next write goes: the number of valid bytes.</summary>
    public int WritePosition { get; set; }

    /// <summary>The storage grows by multiples of this; below 1 means 32.</summary>
    public int Granularity { get; set; }

    public int UnReadCount => WritePosition - _readPosition;

    /// <summary>The storage itself: it may be longer than the data, or null.</summary>
    public byte[]? Bytes => _bytes;

    public ReadOnlySpan<byte> Written => _bytes.AsSpan(0, WritePosition);

    /// <summary>Empties the buffer, then copies the array into it.</summary>
    public void Reset(byte[]? bytes)
    {
        _readPosition = 0;
        WritePosition = 0;
        if (bytes is not null)
            WriteBytes(bytes, 0, bytes.Length);
    }

    /// <summary>Reads the array in place. A length of 0 is the whole array.</summary>
    public void Monopolize(byte[]? bytes, int len)
    {
        _bytes = bytes;
        _readPosition = 0;
        WritePosition = len == 0 ? bytes?.Length ?? 0 : len;
    }

    /// <summary>Moves what is unread to the front.</summary>
    public void Shrink()
    {
        if (_readPosition == 0)
            return;
        int unread = Math.Max(UnReadCount, 0);
        _bytes.AsSpan(_readPosition, unread).CopyTo(_bytes);
        _readPosition = 0;
        WritePosition = unread;
    }

    public void requireSpace(int n)
    {
        int capacity = _bytes?.Length ?? 0;
        int shortfall = WritePosition + n - capacity;
        if (shortfall < 1)
            return;
        int step = Granularity < 1 ? DefaultGranularity : Granularity;
        byte[] grown = new byte[capacity + (step * ((shortfall / step) + 1))];
        _bytes.AsSpan(0, WritePosition).CopyTo(grown);
        _bytes = grown;
    }

    public void WriteByte(byte b) => Append(1)[0] = b;

    public void WriteSByte(sbyte v) => WriteByte((byte)v);

    public void WriteUShort(ushort v) => BinaryPrimitives.WriteUInt16LittleEndian(Append(2), v);

    public void WriteShort(short v) => WriteUShort((ushort)v);

    public void WriteUInt(uint v) => BinaryPrimitives.WriteUInt32LittleEndian(Append(4), v);

    public void WriteInt(int v) => WriteUInt((uint)v);

    public void WriteULong(ulong v) => BinaryPrimitives.WriteUInt64LittleEndian(Append(8), v);

    public void WriteDouble(double v) => BinaryPrimitives.WriteDoubleLittleEndian(Append(8), v);

    /// <summary>Appends a range of the array. A count of 0 or less is the whole length; what lies outside is left out.</summary>
    public void WriteBytes(byte[] bytes, int offset, int count) => InternalWirte(bytes, offset, count);

    /// <inheritdoc cref="WriteBytes"/>
    public void InternalWirte(byte[] bytes, int offset, int count)
    {
        if (count <= 0)
            count = bytes.Length;
        count = Math.Min(count, bytes.Length - offset);
        if (count > 0)
            WriteSpan(bytes.AsSpan(offset, count));
    }

    /// <summary>Appends exactly these bytes, also when there are none.</summary>
    public void WriteSpan(ReadOnlySpan<byte> bytes) => bytes.CopyTo(Append(bytes.Length));

    public byte ReadByte() => (byte)ReadInteger(1);

    public sbyte ReadSByte() => (sbyte)ReadByte();

    public ushort ReadUShort() => (ushort)ReadInteger(2);

    public short ReadShort() => (short)ReadUShort();

    public uint ReadUInt() => (uint)ReadInteger(4);

    public int ReadInt() => (int)ReadUInt();

    public ulong ReadULong() => ReadInteger(8);

    public long ReadLong() => (long)ReadULong();

    public float ReadFloat() => BitConverter.UInt32BitsToSingle(ReadUInt());

    public double ReadDouble() => BitConverter.UInt64BitsToDouble(ReadULong());

    /// <summary>A 16-bit length, then that many bytes of UTF-8.</summary>
    public string ReadString() => Encoding.UTF8.GetString(ReadBytes(ReadUShort()));

    public byte[] ReadBytes(int n)
    {
        byte[] bytes = new byte[n];
        Read(bytes);
        return bytes;
    }

    public void ReadBytes(byte[] dst, int n) => Read(dst.AsSpan(0, n));

    /// <summary>The next bytes where they lie, at most as many as are unread.</summary>
    public ReadOnlySpan<byte> ReadSpan(int n)
    {
        int unread = UnReadCount;
        if (unread < n)
        {
            int from = unread > 0 ? _readPosition : 0;
            _readPosition = WritePosition;
            return _bytes.AsSpan(from, Math.Max(unread, 0));
        }

        ReadOnlySpan<byte> bytes = _bytes.AsSpan(_readPosition, n);
        _readPosition += n;
        return bytes;
    }

    private void Read(Span<byte> target)
    {
        ReadOnlySpan<byte> there = ReadSpan(target.Length);
        there.CopyTo(target);
        target[there.Length..].Clear();
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private ulong ReadInteger(int width)
    {
        ReadOnlySpan<byte> bytes = ReadSpan(width);
        ulong value = 0;
        for (int i = 0; i < bytes.Length; i++)
            value |= (ulong)bytes[i] << (8 * i);
        return value;
    }

    private Span<byte> Append(int count)
    {
        requireSpace(count);
        Span<byte> place = _bytes.AsSpan(WritePosition, count);
        WritePosition += count;
        return place;
    }
}
