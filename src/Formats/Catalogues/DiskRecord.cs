using System.Buffers.Binary;
using System.Text;

namespace Corelay.Formats;

/// <summary>
/// One entry of a folder's catalogue "DiskInfo": which version of which file lies there. The file is a plain row of
/// these, 40 bytes each, little-endian: mark, stamp, name filled up with zero bytes.
/// </summary>
public readonly record struct DiskRecord(string Name, uint CRCValue)
{
    public const uint FileMagic = 0xBBCCDDEE;
    public const int MaxNameLen = ResourceName.Length;
    public const int FileInfoSize = 8 + MaxNameLen;

    /// <summary>Where the stamp stands within a record.</summary>
    public const int CRCOffset = 4;

    public byte[] ToBytes()
    {
        byte[] bytes = new byte[FileInfoSize];
        BinaryPrimitives.WriteUInt32LittleEndian(bytes, FileMagic);
        BinaryPrimitives.WriteUInt32LittleEndian(bytes.AsSpan(CRCOffset), CRCValue);
        byte[] name = Encoding.UTF8.GetBytes(Name);
        name.AsSpan(0, Math.Min(name.Length, MaxNameLen)).CopyTo(bytes.AsSpan(8));
        return bytes;
    }

    /// <summary>The records up to the first damaged one. Bytes after the last whole record don't count.</summary>
    public static List<DiskRecord> ReadAll(ReadOnlySpan<byte> file)
    {
        var records = new List<DiskRecord>(file.Length / FileInfoSize);
        for (; file.Length >= FileInfoSize && BinaryPrimitives.ReadUInt32LittleEndian(file) == FileMagic; file = file[FileInfoSize..])
            records.Add(new(Encoding.UTF8.GetString(file[8..FileInfoSize]), BinaryPrimitives.ReadUInt32LittleEndian(file[CRCOffset..])));
        return records;
    }
}
