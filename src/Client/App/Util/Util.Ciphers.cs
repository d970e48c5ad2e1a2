using System.Security.Cryptography;
using System.Text;

// Digests, ciphers and the encoding of addresses.
public static partial class Util
{
    private const string UnchangedInUrls = "!'()*-._";

    /// <summary>32 hexadecimal digits in lower case.</summary>
    public static string md5(string source) => Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(source)));

    public static string md5file(string file)
    {
        try
        {
            using FileStream stream = File.OpenRead(file);
            return Convert.ToHexStringLower(MD5.HashData(stream));
        }
        catch (Exception e)
        {
            throw new IOException("md5file() fail, error:" + e.Message, e);
        }
    }

    /// <summary>The digest of signatures: white space around the text doesn't count, the digits are in upper case.</summary>
    public static string GetMD5Str(string str) => Convert.ToHexString(MD5.HashData(Encoding.UTF8.GetBytes(str.Trim())));

    public static string HMAC_SHA1Base64(string data, string key) =>
        Convert.ToBase64String(HMACSHA1.HashData(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes(data)));

    /// <summary>AES in ECB mode. The output is hexadecimal (1), Base64 (0) or plain text.</summary>
    public static string AESEncrypt(string text, string key, string iv, int keySize, int outputMode)
    {
        using Aes aes = Cipher(key, iv, keySize);
        byte[] cipher = aes.EncryptEcb(Encoding.UTF8.GetBytes(text), PaddingMode.PKCS7);
        return outputMode switch
        {
            1 => Convert.ToHexString(cipher),
            0 => Convert.ToBase64String(cipher),
            _ => Encoding.UTF8.GetString(cipher),
        };
    }

    /// <summary>Reads what <see cref="AESEncrypt"/> wrote in the same mode.</summary>
    public static string AESDecrypt(string data, string key, string iv, int keySize, int inputMode)
    {
        byte[] cipher = inputMode switch
        {
            1 => HexStringToByte(data) ?? [],
            0 => Convert.FromBase64String(data),
            _ => Encoding.UTF8.GetBytes(data),
        };
        using Aes aes = Cipher(key, iv, keySize);
        using var reader = new StreamReader(new MemoryStream(aes.DecryptEcb(cipher, PaddingMode.PKCS7)));
        return reader.ReadToEnd();
    }

    /// <summary>Two digits for each byte; an odd last one doesn't count.</summary>
    public static byte[]? HexStringToByte(string? hex)
    {
        if (string.IsNullOrEmpty(hex))
            return null;
        hex = hex.Replace("- ", " ", StringComparison.Ordinal);
        return Convert.FromHexString(hex.AsSpan(0, hex.Length & ~1));
    }

    /// <summary>The encoding of forms: a blank becomes "+".</summary>
    public static string UrlEncode(string str)
    {
        var encoded = new StringBuilder(str.Length);
        foreach (byte b in Encoding.UTF8.GetBytes(str))
        {
            if (char.IsAsciiLetterOrDigit((char)b) || UnchangedInUrls.Contains((char)b))
                encoded.Append((char)b);
            else if (b == ' ')
                encoded.Append('+');
            else
                encoded.Append('%').Append(b.ToString("X2", null));
        }
        return encoded.ToString();
    }

    /// <summary>Signs a request to the open interface of the desktop game hall.</summary>
    public static string DovraCreateSig(string url, string param, string appkey, string method) =>
        UrlEncode(HMAC_SHA1Base64($"{method}&{UrlEncode(url)}&{UrlEncode(param)}", appkey + "&"));

    private static Aes Cipher(string key, string iv, int keySize)
    {
        var aes = Aes.Create();
        aes.KeySize = keySize;
        aes.Key = Encoding.UTF8.GetBytes(key);
        if (iv.Length > 0)
            aes.IV = Encoding.ASCII.GetBytes(iv);
        if (aes.KeySize != keySize)
            throw new CryptographicException($"The key has {aes.KeySize} bits in place of {keySize}.");
        return aes;
    }
}
