using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>Files of numbers that lie one array after the other.</summary>
internal static class FileSections
{
    /// <summary>Copies the next array and moves behind it.</summary>
    public static T[] Take<T>(this ref ReadOnlySpan<byte> rest, int count)
        where T : unmanaged
    {
        var items = new T[count];
        Span<byte> bytes = MemoryMarshal.AsBytes(items.AsSpan());
        rest[..bytes.Length].CopyTo(bytes);
        rest = rest[bytes.Length..];
        return items;
    }
}
