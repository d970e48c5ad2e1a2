using System.Runtime.CompilerServices;
using System.Text;
using System.Text.Unicode;

namespace Corelay.Formats;

/// <summary>A name of 33 bytes: a count, then room for 32 bytes of UTF-8. A longer text is cut between two characters.</summary>
[InlineArray(1 + MaxBytes)]
public struct FixedName : IEquatable<FixedName>
{
    public const int MaxBytes = 32;

    private byte _count;

    public FixedName(string text) => _count = (byte)Encode(text, this[1..]);

    /// <summary>Decodes anew each time. A count beyond the room means all of it.</summary>
    public readonly string Text => Encoding.UTF8.GetString(this[1..(1 + Math.Min((int)_count, MaxBytes))]);

    public static implicit operator FixedName(string text) => new(text);

    public static bool operator ==(FixedName left, FixedName right) => left.Equals(right);

    public static bool operator !=(FixedName left, FixedName right) => !left.Equals(right);

    public readonly bool Equals(FixedName other) => Text == other.Text;

    public override readonly bool Equals(object? obj) => obj is FixedName other && Equals(other);

    public override readonly int GetHashCode() => Text.GetHashCode(StringComparison.Ordinal);

    public override readonly string ToString() => Text;

    /// <summary>Writes as many whole characters as fit, and answers how many bytes those are.</summary>
    internal static int Encode(string text, Span<byte> room)
    {
        Utf8.FromUtf16(text, room, out _, out int count);
        return count;
    }
}
