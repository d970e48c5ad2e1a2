using System.Buffers;
using System.Security.Cryptography;
using System.Text;

namespace Corelay.Formats;

/// <summary>
/// How files are named on the resource server, in the cache and in the package: by the MD5 digest of their logical
/// path, 32 hexadecimal digits in lower case. "configs/global.csv" is a logical path.
/// </summary>
public static class ResourceName
{
    public const int Length = 32;

    private static readonly SearchValues<char> s_hexDigits = SearchValues.Create("0123456789abcdefABCDEF");

    public static string Of(string logicalPath) => Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(logicalPath)));

    /// <summary>
    /// Catalogues come from outside and can hold any 32 bytes as a name. Only a name that passes here may become part
    /// of a path or an address.
    /// </summary>
    public static bool IsSound(string name) => name.Length == Length && !name.AsSpan().ContainsAnyExcept(s_hexDigits);
}
