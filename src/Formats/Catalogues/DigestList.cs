using System.Security.Cryptography;
using System.Text;

namespace Corelay.Formats;

/// <summary>
/// The SHA-256 digests of a resource version, served beside its version catalogue: a line for each file with the digest
/// in hexadecimal, two spaces and the name, as common command-line tools write and check them.
/// </summary>
public sealed class DigestList
{
    /// <summary>Follows the catalogue's name on the server.</summary>
    public const string Extension = ".sha256";

    /// <summary>The name under which the list holds the catalogue itself, whatever the server calls it.</summary>
    public const string Catalogue = "VersionInfo";

    private readonly Dictionary<string, byte[]> _digests = [];

    public static DigestList Read(ReadOnlySpan<byte> file)
    {
        var list = new DigestList();
        foreach (ReadOnlySpan<char> line in Encoding.UTF8.GetString(file).AsSpan().EnumerateLines())
        {
            if (line.IsEmpty)
                continue;
            byte[] digest = new byte[SHA256.HashSizeInBytes];
            if (line.Length < 67 || line[64] != ' '
                || Convert.FromHexString(line[..64], digest, out _, out _) != System.Buffers.OperationStatus.Done)
                throw new InvalidDataException("List of digests: line without a digest");
            list._digests[line[66..].ToString()] = digest;
        }
        return list;
    }

    public void Add(string name, byte[] digest) => _digests[name] = digest;

    public byte[]? Find(string name) => _digests.GetValueOrDefault(name);

    public byte[] Write()
    {
        var text = new StringBuilder();
        foreach ((string name, byte[] digest) in _digests.OrderBy(d => d.Key, StringComparer.Ordinal))
            text.Append(Convert.ToHexStringLower(digest)).Append("  ").Append(name).Append('\n');
        return Encoding.UTF8.GetBytes(text.ToString());
    }
}
