using System.Buffers.Binary;
using System.Text;

namespace Sarvil;

/// <summary>
/// A growing byte buffer with one position, in which scripts build and read binary data. Numbers are little-endian. A read past the end
/// fails with the position already moved, except for the signed 8-bit reads.
/// </summary>
[CustomLuaClass("Sarvil.ByteArray")]
public class ByteArray
{
    private const int FirstSize = 32;
    private const int Slack = 1024;

    private byte[] data_;
    private int pos_;

    public ByteArray() : this(new byte[FirstSize]) { }

    /// <summary>Works on the array itself, not on a copy.</summary>
    public ByteArray(byte[] data) => data_ = data;

    /// <summary>The room there is, not the number of bytes written.</summary>
    public int Length => data_.Length;

    public int Position { get => pos_; set => pos_ = value; }

    public void SetData(byte[] data) => SetData(data, 0, 0);

    /// <summary>Goes on in the middle of another array. The length is the array's own, whatever the script says.</summary>
    public void SetData(byte[] data, int length, int position)
    {
        data_ = data;
        pos_ = position;
    }

    public void Clear() => pos_ = 0;

    public byte[] GetData() => data_;

    /// <summary>Makes sure that a buffer holds so many bytes from a position on.</summary>
    [NotForScripts]
    public static void ReAlloc(ref byte[] buffer, int position, int size)
    {
        if (buffer.Length < position + size) Array.Resize(ref buffer, Math.Max(buffer.Length + Slack, position) + size);
    }

    // Reading

    public bool ReadBool() => ReadByte() == 1;

    public byte ReadByte() => data_[pos_++];

    public byte ReadUChar() => ReadByte();

    public sbyte ReadChar()
    {
        sbyte value = (sbyte)data_[pos_];
        pos_++;
        return value;
    }

    public sbyte ReadSByte() => ReadChar();

    public short ReadShort() => BinaryPrimitives.ReadInt16LittleEndian(Next(sizeof(short)));

    public short ReadInt16() => ReadShort();

    public ushort ReadUShort() => BinaryPrimitives.ReadUInt16LittleEndian(Next(sizeof(ushort)));

    public ushort ReadUInt16() => ReadUShort();

    public int ReadInt() => BinaryPrimitives.ReadInt32LittleEndian(Next(sizeof(int)));

    public uint ReadUInt() => BinaryPrimitives.ReadUInt32LittleEndian(Next(sizeof(uint)));

    public long ReadInt64() => BinaryPrimitives.ReadInt64LittleEndian(Next(sizeof(long)));

    public ulong ReadUInt64() => BinaryPrimitives.ReadUInt64LittleEndian(Next(sizeof(ulong)));

    public float ReadFloat() => BinaryPrimitives.ReadSingleLittleEndian(Next(sizeof(float)));

    public double ReadDouble() => BinaryPrimitives.ReadDoubleLittleEndian(Next(sizeof(double)));

    /// <summary>Seven bits in each byte, the lowest first; the top bit says that more follow.</summary>
    public long ReadVarInt()
    {
        byte part = ReadByte();
        long value = part & 0x7F;
        for (int shift = 7; part >= 0x80 && pos_ < data_.Length; shift += 7)
        {
            part = ReadByte();
            value |= (long)(part & 0x7F) << shift;
        }
        return value;
    }

    public long ReadInt48()
    {
        uint low = ReadUInt();
        return ((long)ReadInt16() << 32) | low;
    }

    public long ReadInt48L() => ReadInt48();

    public string ReadString() => Encoding.UTF8.GetString(Next((int)ReadVarInt()));

    public byte[] ReadBytes() => Next(ReadUInt16()).ToArray();

    /// <summary>All bytes from the position on.</summary>
    public ByteArray ReadByteArray()
    {
        byte[] rest = new byte[data_.Length - pos_];
        if (rest.Length == 0) return new ByteArray();
        Read(ref rest);
        return new ByteArray(rest);
    }

    /// <summary>Fills the whole array.</summary>
    public void Read(ref byte[] target) => Next(target.Length).CopyTo(target);

    private ReadOnlySpan<byte> Next(int size)
    {
        int start = pos_;
        pos_ += size;
        return data_.AsSpan(start, size);
    }

    // Writing

    public void WriteBool(bool value) => WriteByte(value ? (byte)1 : (byte)0);

    public void WriteByte(byte value)
    {
        ReAlloc(ref data_, pos_, sizeof(byte));
        BytesHelper.MoveToBytes(data_, pos_, value);
        pos_++;
    }

    public void WriteUChar(byte value) => WriteByte(value);

    public void WriteChar(sbyte value) => WriteByte((byte)value);

    public void WriteSByte(sbyte value) => WriteByte((byte)value);

    public void WriteShort(short value)
    {
        ReAlloc(ref data_, pos_, sizeof(short));
        BytesHelper.MoveToBytes(data_, pos_, value);
        pos_ += sizeof(short);
    }

    public void WriteUShort(ushort value) => WriteShort((short)value);

    public void WriteInt(int value)
    {
        ReAlloc(ref data_, pos_, sizeof(int));
        BytesHelper.MoveToBytes(data_, pos_, value);
        pos_ += sizeof(int);
    }

    public void WriteUInt(uint value) => WriteInt((int)value);

    public void WriteInt64(long value)
    {
        ReAlloc(ref data_, pos_, sizeof(long));
        BytesHelper.MoveToBytes(data_, pos_, value);
        pos_ += sizeof(long);
    }

    public void WriteFloat(float value) => WriteInt(BitConverter.SingleToInt32Bits(value));

    public void WriteNum(double value) => WriteInt64(BitConverter.DoubleToInt64Bits(value));

    public void WriteVarInt(long value)
    {
        ulong rest = (ulong)value;
        for (; rest >= 0x80; rest >>= 7) WriteByte((byte)(rest | 0x80));
        WriteByte((byte)rest);
    }

    public void WriteInt48(long value)
    {
        WriteInt((int)value);
        WriteShort((short)(value >> 32));
    }

    public void WriteString(string value)
    {
        byte[] bytes = Encoding.UTF8.GetBytes(value);
        WriteVarInt(bytes.Length);
        Append(bytes);
    }

    /// <summary>The length takes 16 bits, so more than 65,535 bytes are refused before anything is written.</summary>
    public void WriteBytes(byte[] value)
    {
        if (value.Length > ushort.MaxValue)
            throw new ArgumentException($"{value.Length} bytes are too many: the length has 16 bits.", nameof(value));
        WriteUShort((ushort)value.Length);
        Append(value);
    }

    /// <summary>Appends what was written to another buffer.</summary>
    public void WriteByteArray(ByteArray? other)
    {
        if (other != null) Append(other.data_.AsSpan(0, other.pos_));
    }

    private void Append(ReadOnlySpan<byte> bytes)
    {
        ReAlloc(ref data_, pos_, bytes.Length);
        bytes.CopyTo(data_.AsSpan(pos_));
        pos_ += bytes.Length;
    }

    // The same for host code, by the value's type

    [NotForScripts] public void Write(ByteArray? value) => WriteByteArray(value);
    [NotForScripts] public void Write(bool value) => WriteBool(value);
    [NotForScripts] public void Write(sbyte value) => WriteSByte(value);
    [NotForScripts] public void Write(byte value) => WriteByte(value);
    [NotForScripts] public void Write(short value) => WriteShort(value);
    [NotForScripts] public void Write(ushort value) => WriteUShort(value);
    [NotForScripts] public void Write(int value) => WriteInt(value);
    [NotForScripts] public void Write(uint value) => WriteUInt(value);
    [NotForScripts] public void Write(long value) => WriteInt64(value);
    [NotForScripts] public void Write(float value) => WriteFloat(value);
    [NotForScripts] public void Write(double value) => WriteNum(value);
    [NotForScripts] public void Write(string value) => WriteString(value);

    /// <summary>The bytes alone, without their number.</summary>
    [NotForScripts] public void Write(byte[] value) => Append(value);
}

/// <summary>Stores numbers in a byte array, least significant byte first. A place outside the array is an exception.</summary>
public static class BytesHelper
{
    public static void MoveToBytes(byte[] array, int position, long value) =>
        BinaryPrimitives.WriteInt64LittleEndian(array.AsSpan(position), value);

    public static void MoveToBytes(byte[] array, int position, int value) =>
        BinaryPrimitives.WriteInt32LittleEndian(array.AsSpan(position), value);

    public static void MoveToBytes(byte[] array, int position, uint value) =>
        BinaryPrimitives.WriteUInt32LittleEndian(array.AsSpan(position), value);

    public static void MoveToBytes(byte[] array, int position, float value) =>
        BinaryPrimitives.WriteSingleLittleEndian(array.AsSpan(position), value);

    public static void MoveToBytes(byte[] array, int position, double value) =>
        BinaryPrimitives.WriteDoubleLittleEndian(array.AsSpan(position), value);

    public static void MoveToBytes(byte[] array, int position, short value) =>
        BinaryPrimitives.WriteInt16LittleEndian(array.AsSpan(position), value);

    public static void MoveToBytes(byte[] array, int position, ushort value) =>
        BinaryPrimitives.WriteUInt16LittleEndian(array.AsSpan(position), value);

    public static void MoveToBytes(byte[] array, int position, byte value) => array[position] = value;
}
