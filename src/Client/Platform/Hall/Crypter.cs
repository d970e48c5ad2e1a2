using System.Buffers.Binary;

namespace Corelay.Platform;

public sealed class CrypterException(string message) : Exception(message);

/// <summary>
/// The cipher of the game hall's pipe: TEA with 16 rounds, each block chained to the plain and the enciphered one before it.
/// The hall fixes all of it. Filler and salt never change and the key is shared by all, so it keeps no secret.
/// </summary>
/// <remarks>Before enciphering: a head byte with the count of fillers, those fillers, two salt bytes, the data, seven zeros.</remarks>
public static class Crypter
{
    private const int BlockSize = 8;
    private const int KeySize = 16;
    private const int Rounds = 16;
    private const uint Delta = 0x9E3779B9;
    private const int HeadAndSalt = 3;
    private const int Tail = 7;
    private const byte Head = 0x48;
    private const byte Filler = 0x4F;

    public static byte[] Encrypt(byte[] input, byte[]? key) => Encrypt(input, 0, input.Length, key);

    public static byte[] Encrypt(byte[] input, int offset, int len, byte[]? key)
    {
        var tea = Tea.With(key);
        int fillers = -(HeadAndSalt + len + Tail) & (BlockSize - 1);
        byte[] output = new byte[HeadAndSalt + fillers + len + Tail];
        output.AsSpan(0, HeadAndSalt + fillers).Fill(Filler);
        output[0] = (byte)(Head | fillers);
        input.AsSpan(offset, len).CopyTo(output.AsSpan(HeadAndSalt + fillers));

        ulong lastMixed = 0, lastCipher = 0;
        for (Span<byte> block = output; !block.IsEmpty; block = block[BlockSize..])
        {
            ulong mixed = BinaryPrimitives.ReadUInt64BigEndian(block) ^ lastCipher;
            (lastCipher, lastMixed) = (tea.Encipher(mixed) ^ lastMixed, mixed);
            BinaryPrimitives.WriteUInt64BigEndian(block, lastCipher);
        }
        return output;
    }

    public static byte[] Decrypt(byte[] input, byte[]? key) => Decrypt(input, 0, input.Length, key);

    public static byte[] Decrypt(byte[] input, int offset, int len, byte[]? key)
    {
        var tea = Tea.With(key);
        if (len < 2 * BlockSize || len % BlockSize != 0)
            throw new CrypterException("len is not correct.");
        byte[] plain = input.AsSpan(offset, len).ToArray();

        ulong mixed = 0, lastCipher = 0;
        for (Span<byte> block = plain; !block.IsEmpty; block = block[BlockSize..])
        {
            ulong cipher = BinaryPrimitives.ReadUInt64BigEndian(block);
            mixed = tea.Decipher(cipher ^ mixed);
            BinaryPrimitives.WriteUInt64BigEndian(block, mixed ^ lastCipher);
            lastCipher = cipher;
        }

        int start = HeadAndSalt + (plain[0] & (BlockSize - 1));
        if (start > len - Tail)
            throw new CrypterException("count is not correct");
        if (plain.AsSpan(len - Tail).ContainsAnyExcept((byte)0))
            throw new CrypterException("tail is not filled correct.");
        return plain[start..^Tail];
    }

    private readonly record struct Tea(uint K0, uint K1, uint K2, uint K3)
    {
        public static Tea With(byte[]? key)
        {
            if (key is null || key.Length < KeySize)
                throw new CrypterException(key is null ? "key is null." : $"key has fewer than {KeySize} bytes.");
            uint Word(int index) => BinaryPrimitives.ReadUInt32BigEndian(key.AsSpan(4 * index));
            return new Tea(Word(0), Word(1), Word(2), Word(3));
        }

        public ulong Encipher(ulong block)
        {
            uint y = (uint)(block >> 32), z = (uint)block;
            for (uint round = 1; round <= Rounds; round++)
            {
                y += Mix(z, round * Delta, K0, K1);
                z += Mix(y, round * Delta, K2, K3);
            }
            return ((ulong)y << 32) | z;
        }

        public ulong Decipher(ulong block)
        {
            uint y = (uint)(block >> 32), z = (uint)block;
            for (uint round = Rounds; round >= 1; round--)
            {
                z -= Mix(y, round * Delta, K2, K3);
                y -= Mix(z, round * Delta, K0, K1);
            }
            return ((ulong)y << 32) | z;
        }

        private static uint Mix(uint half, uint sum, uint left, uint right) => ((half << 4) + left) ^ (half + sum) ^ ((half >> 5) + right);
    }
}
