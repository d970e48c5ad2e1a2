namespace Corelay.Formats;

/// <summary>A yes or no of one byte. Unlike a bool, it may hold any value that a peer sends: all but 0 are yes.</summary>
public readonly record struct Flag(byte Value)
{
    public static implicit operator bool(Flag flag) => flag.Value != 0;

    public static implicit operator Flag(bool yes) => new(yes ? (byte)1 : (byte)0);
}
