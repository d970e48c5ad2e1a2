using System.Collections.Concurrent;
using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace Corelay.Demo.Recipes;

/// <summary>
/// Tells whether a recipe has changed, from the sources that are embedded in this assembly. A type depends on the files that declare it
/// and on every type that those files mention.
/// </summary>
public static partial class RecipeVersions
{
    private static readonly Dictionary<string, string> s_sources = SourcesOf(typeof(RecipeVersions).Assembly);

    private static readonly ConcurrentDictionary<Type, string> s_versions = [];

    public static string Of(Type type) => s_versions.GetOrAdd(type, _ => Of(type.Name, s_sources));

    /// <param name="sources">C# texts by the names of their files.</param>
    public static string Of(string type, IReadOnlyDictionary<string, string> sources)
    {
        ILookup<string, string> filesByType = sources
            .SelectMany(source => Declaration().Matches(source.Value).Select(match => (Type: match.Groups[1].Value, File: source.Key)))
            .ToLookup(declared => declared.Type, declared => declared.File);
        var used = new SortedSet<string>(StringComparer.Ordinal);
        var open = new Stack<string>(filesByType[type]);
        while (open.TryPop(out string? file))
        {
            if (!used.Add(file))
                continue;
            foreach (string mentioned in Mention().Matches(sources[file]).SelectMany(word => filesByType[word.Groups[1].Value]))
                open.Push(mentioned);
        }
        return Digest(used.Select(file => sources[file]));
    }

    /// <summary>Changes with any source that the assembly embeds. Its module's id would change with every commit.</summary>
    public static string OfAll(Assembly assembly) => Digest(SourcesOf(assembly).Values);

    private static Dictionary<string, string> SourcesOf(Assembly assembly) => assembly.GetManifestResourceNames()
        .ToDictionary(name => name, name =>
    {
        using var reader = new StreamReader(assembly.GetManifestResourceStream(name)!);
        return reader.ReadToEnd();
    });

    private static string Digest(IEnumerable<string> texts) =>
        Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(string.Concat(texts))));

    [GeneratedRegex(@"^\w[\w ]*? (?:class|struct|enum|interface|record) ([A-Z]\w*)", RegexOptions.Multiline)]
    private static partial Regex Declaration();

    /// <summary>Comments are matched too, so that the words in them don't count.</summary>
    [GeneratedRegex(@"(?<=^\s*)//.*|(?<![.\w])([A-Z]\w*)", RegexOptions.Multiline)]
    private static partial Regex Mention();
}
