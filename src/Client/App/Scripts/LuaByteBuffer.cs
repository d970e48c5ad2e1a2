using Engine;
using Sarvil;

namespace Corelay.App;

/// <summary>Bytes on their way to the scripts. Two buffers on the same array are equal.</summary>
public sealed class LuaByteBuffer : IEquatable<LuaByteBuffer>
{
    public byte[]? buffer;

    public LuaByteBuffer(byte[]? buf) => buffer = buf;

    /// <summary>Copies the bytes at a native address.</summary>
    public LuaByteBuffer(nint source, int len)
    {
        buffer = new byte[len];
        System.Runtime.InteropServices.Marshal.Copy(source, buffer, 0, len);
    }

    public bool Equals(LuaByteBuffer? other) => ReferenceEquals(buffer, other?.buffer);

    public override bool Equals(object? obj) => obj is LuaByteBuffer other && Equals(other);

    public override int GetHashCode() => buffer?.GetHashCode() ?? 0;

    public static bool operator ==(LuaByteBuffer? a, LuaByteBuffer? b) => ReferenceEquals(a?.buffer, b?.buffer);

    public static bool operator !=(LuaByteBuffer? a, LuaByteBuffer? b) => !(a == b);
}
