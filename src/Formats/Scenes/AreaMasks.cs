using System.Buffers.Binary;
using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>
/// Which of a scene's areas each cell belongs to: bit k stands for area k + 1. The file is magic, width and height, then a mask
/// for each cell, little-endian.
/// </summary>
public sealed record AreaMasks(int Width, int Height, uint[] Masks)
{
    public const uint Magic = 0x5E24564A;
    private const int HeaderLength = 12;

    /// <summary>Reads what is there. Older files differ in magic or size; the caller decides whether they will do.</summary>
    public static (uint Magic, AreaMasks Masks) Read(ReadOnlySpan<byte> file)
    {
        if (file.Length < HeaderLength)
            return (0, new AreaMasks(0, 0, []));
        ReadOnlySpan<int> header = MemoryMarshal.Cast<byte, int>(file[..HeaderLength]);
        ReadOnlySpan<byte> masks = file[HeaderLength..];
        return ((uint)header[0],
            new AreaMasks(header[1], header[2], MemoryMarshal.Cast<byte, uint>(masks[..(masks.Length & ~3)]).ToArray()));
    }

    public byte[] Write()
    {
        var file = new byte[HeaderLength + (Masks.Length * sizeof(uint))];
        BinaryPrimitives.WriteUInt32LittleEndian(file, Magic);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), Width);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(8), Height);
        MemoryMarshal.AsBytes<uint>(Masks).CopyTo(file.AsSpan(HeaderLength));
        return file;
    }
}
