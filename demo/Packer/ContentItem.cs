using System.Security.Cryptography;
using System.Text;

namespace Corelay.Demo.Packer;

/// <summary>One file of the game as the client will know it, and how it is made.</summary>
/// <param name="Path">Its logical path, such as "configs/global.csv" or "UI/Textures/Nums".</param>
/// <param name="Inputs">The files it is made from. As long as they stay the same, it isn't made again.</param>
/// <param name="Needs">Logical paths of the archives it can't do without.</param>
internal sealed record ContentItem(string Path, IReadOnlyList<string> Inputs, IReadOnlyList<string> Needs, Func<byte[]> Make)
{
    /// <summary>Another version of the packer may make other files from the same inputs.</summary>
    private static readonly string s_packer = RecipeVersions.OfAll(typeof(ContentItem).Assembly);

    /// <summary>What else it is made from: the orders and their recipes.</summary>
    public string Version { get; init; } = "";

    /// <summary>Scripts and tables have to be there before the game starts.</summary>
    public bool IsStartUpFile => Path.StartsWith("script/", StringComparison.Ordinal)
        || Path.StartsWith("configs/", StringComparison.Ordinal);

    /// <summary>Changes with the inputs.</summary>
    public string Stamp()
    {
        var text = new StringBuilder(s_packer).Append(Version);
        foreach (string input in Inputs)
            text.Append('|').Append(input).Append('|').Append(new FileInfo(input).Length).Append('|')
                .Append(File.GetLastWriteTimeUtc(input).Ticks);
        return Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text.ToString())));
    }
}
