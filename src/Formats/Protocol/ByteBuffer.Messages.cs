using System.Buffers.Binary;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;

namespace Corelay.Formats;

// Packed values are copied as they lie in memory: every system that the client runs on is little-endian, like the wire.
public sealed partial class ByteBuffer
{
    /// <summary>Reads the body of a message whose id and command the dispatcher has taken. What is missing reads as zero.</summary>
    public T Read<T>()
        where T : struct, IMessage<T> => T.Read(this);

    /// <summary>Reads a whole message, if the unread bytes begin with its id.</summary>
    public bool TryRead<T>(out T message)
        where T : struct, IMessage<T>
    {
        message = default;
        if (UnReadCount <= 0 || !T.Id.Begins(Written[_readPosition..]))
            return false;
        _readPosition += T.Id.Size;
        message = T.Read(this);
        return true;
    }

    /// <summary>Appends a whole message, with all that stands before its body.</summary>
    public void Write<T>(in T message)
        where T : struct, IMessage<T>
    {
        MessageId id = T.Id;
        WriteByte(id.Message);
        if (id.Command != 0)
            WriteByte(id.Command);
        if (id.HasLength)
            WriteShort(0);

        int start = WritePosition;
        T.Write(this, message);
        if (id.HasLength)
            BinaryPrimitives.WriteInt16LittleEndian(_bytes.AsSpan(start - sizeof(short)), (short)(WritePosition - start));
    }

    internal T ReadPacked<T>()
        where T : struct
    {
        if (UnReadCount >= Unsafe.SizeOf<T>())
            return MemoryMarshal.Read<T>(ReadSpan(Unsafe.SizeOf<T>()));
        T value = default;
        Read(MemoryMarshal.AsBytes(new Span<T>(ref value)));
        return value;
    }

    internal void WritePacked<T>(in T value)
        where T : struct => MemoryMarshal.Write(Append(Unsafe.SizeOf<T>()), value);

    internal T[] ReadArray<T>(int count)
        where T : unmanaged
    {
        T[] values = count > 0 ? new T[count] : [];
        Read(MemoryMarshal.AsBytes(values.AsSpan()));
        return values;
    }

    internal void WriteArray<T>(ReadOnlySpan<T> values)
        where T : unmanaged => WriteSpan(MemoryMarshal.AsBytes(values));

    /// <summary>An 8-bit length, then that many bytes of UTF-8.</summary>
    internal string ReadShortName() => Encoding.UTF8.GetString(ReadBytes(ReadByte()));

    internal void WriteShortName(string text)
    {
        Span<byte> bytes = stackalloc byte[byte.MaxValue];
        int count = FixedName.Encode(text, bytes);
        WriteByte((byte)count);
        WriteSpan(bytes[..count]);
    }

    internal void WriteString(string text)
    {
        int count = Encoding.UTF8.GetByteCount(text);
        WriteUShort(checked((ushort)count));
        Encoding.UTF8.GetBytes(text, Append(count));
    }
}
