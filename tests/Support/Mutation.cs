namespace Corelay.TestSupport;

/// <summary>Damages bytes as a broken disk, a confused server or an enemy would.</summary>
public static class Mutation
{
    /// <summary>The edges of whole numbers, and the bits of a float's infinity and NaN.</summary>
    private static readonly uint[] s_edges =
        [0, 1, 0x7F, 0xFF, 0x7FFF, 0x8000, 0xFFFF, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0x7F800000, 0x7FC00000];

    /// <summary>A copy with one to three changes. It is never empty.</summary>
    public static byte[] Of(ReadOnlySpan<byte> original, Random dice)
    {
        List<byte> bytes = [.. original];
        for (int changes = dice.Next(1, 4); changes > 0; changes--)
            Change(bytes, dice);
        return [.. bytes];
    }

    private static void Change(List<byte> bytes, Random dice)
    {
        // Heads decide most, so half of the changes fall into the first bytes.
        int at = dice.Next(dice.Next(2) == 0 ? Math.Min(bytes.Count, 32) : bytes.Count);
        switch (dice.Next(10))
        {
            case 0 or 1: bytes[at] ^= (byte)(1 << dice.Next(8)); break;
            case 2 or 3: bytes[at] = (byte)dice.Next(256); break;
            case 4: bytes[at] = (byte)dice.Next(16); break;
            case 5: bytes.RemoveRange(at + 1, bytes.Count - at - 1); break;
            case 6: bytes.InsertRange(at, bytes.GetRange(at, dice.Next(Math.Min(bytes.Count - at, 64)) + 1)); break;
            default:
                byte[] edge = BitConverter.GetBytes(s_edges[dice.Next(s_edges.Length)]);
                for (int i = 0, width = 1 << dice.Next(3); i < width && at + i < bytes.Count; i++)
                    bytes[at + i] = edge[i];
                break;
        }
    }
}
