namespace Corelay.Formats;

/// <summary>The CRC-32 of ZIP files and Ethernet, over the low 8 bits of each character.</summary>
public static class CRC32
{
    private static readonly uint[] s_table = MakeTable();

    /// <summary>Continues a CRC; 0 starts one.</summary>
    public static uint hash(uint seed, string text)
    {
        uint crc = ~seed;
        foreach (char c in text)
            crc = s_table[(byte)crc ^ (byte)c] ^ (crc >> 8);
        return ~crc;
    }

    private static uint[] MakeTable()
    {
        uint[] table = new uint[256];
        for (uint i = 0; i < 256; i++)
        {
            uint value = i;
            for (int bit = 0; bit < 8; bit++)
                value = (value & 1) != 0 ? 0xEDB88320 ^ (value >> 1) : value >> 1;
            table[i] = value;
        }

        return table;
    }
}
