using System.Globalization;
using System.IO.Compression;
using System.IO.Enumeration;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Corelay.Formats;

namespace Corelay.Demo.Packer;

/// <summary>
/// Finds the names in tables and templates that lead nowhere. What a table's columns name stands in the content's "Links.txt".
/// </summary>
/// <param name="packed">The packed file of each logical path.</param>
internal sealed partial class LinkCheck(string content, IReadOnlyDictionary<string, string> packed)
{
    public const string Rules = "Links.txt";

    private readonly Dictionary<string, HashSet<string>> _names = [];

    /// <summary>A line for each, beginning with file and line.</summary>
    public IReadOnlyList<string> Find(IEnumerable<ContentItem> items)
    {
        string rules = Path.Combine(content, Rules);
        Dictionary<string, PlotScript> plots = PlotFiles.ReadChecked(content);
        return
        [
            .. (File.Exists(rules) ? File.ReadAllLines(rules) : []).Index()
                .Where(rule => rule.Item is not ("" or ['#', ..]))
                .SelectMany(rule => rule.Item.Split(' ', StringSplitOptions.RemoveEmptyEntries) is ["plot", string type, string link]
                    ? InPlots(plots, type, link)
                    : InTable(rule.Item, $"{rules}:{rule.Index + 1}")),
            .. items.Where(item => item.Inputs is [string first, ..]
                    && Path.GetFileName(first) is ArchiveFolder.Description or EffectList.FileName)
                .DistinctBy(item => item.Inputs[0]).SelectMany(InArchive),
        ];
    }

    private IEnumerable<string> InTable(string rule, string source)
    {
        string[] words = rule.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        string file = Path.Combine(content, "configs", words[0] + ".csv");
        if (words.Length is not (2 or 3))
            throw new ContentException($"{source}: a rule is a table, perhaps a condition, and what it names");
        if (!File.Exists(file))
            throw new ContentException($"{source}: configs/{words[0]}.csv isn't there");
        var table = new CSVDocument();
        table.LoadFromBytes(File.ReadAllBytes(file));
        int[] lines = LinesOfRows(file);
        for (int row = 0; row < table.RowCount; row++)
        {
            if (words.Length == 3 && Cell(words[1].Split('=')[0], row, null) != words[1].Split('=')[^1])
                continue;
            if (Placeholder().Matches(words[^1]).Any(column => Cell(column.Groups[1].Value, row, null) is "" or "0"))
                continue;
            string link = Placeholder().Replace(words[^1], column => Cell(column.Groups[1].Value, row, column.Groups[2].Value));
            string[] links = link.Split(".csv:") is [string named, string ids]
                ? [.. ids.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(id => $"{named}.csv:{id}")]
                : [link];
            foreach (string problem in links.Select(Missing).OfType<string>())
                yield return $"{file}:{lines.ElementAtOrDefault(row + 1)}: {problem}";
        }

        string Cell(string column, int row, string? digits) => Convert.ToString(
            (table.GetColumn(column) ?? throw new ContentException($"{source}: {words[0]} has no column {column}")).GetValue(row),
            CultureInfo.InvariantCulture)!.PadLeft(digits?.Length ?? 0, '0');
    }

    /// <summary>A negative number names nothing either: it stands for the player.</summary>
    private IEnumerable<string> InPlots(Dictionary<string, PlotScript> plots, string type, string pattern)
    {
        return from plot in plots
               from e in plot.Value.GetEvents()
               where e.Type.ToString() == type && Placeholder().Matches(pattern).All(name => Value(e, name) is not ("" or "0" or ['-', ..]))
               let problem = Missing(Placeholder().Replace(pattern, name => Value(e, name).PadLeft(name.Groups[2].Length, '0')))
               where problem is not null
               select $"{plot.Key}:{e.Line}: {problem}";

        static string Value(PlotEvent e, Match name) =>
            Convert.ToString(e.GetParam(name.Groups[1].Value)?.value, CultureInfo.InvariantCulture) ?? "";
    }

    private IEnumerable<string> InArchive(ContentItem archive) =>
        from file in archive.Inputs
        where file.EndsWith(".json", StringComparison.Ordinal) && Path.GetFileName(file) != ArchiveFolder.Description
        from line in File.ReadLines(file).Index()
        from match in AssetMember().Matches(line.Item)
        from name in match.Groups["name"].Captures
        let problem = MissingFrom(archive, name.Value)
        where problem is not null
        select $"{file}:{line.Index + 1}: {problem}";

    private string? MissingFrom(ContentItem archive, string link) => link.Split(':') switch
    {
        [_, _] => Missing(link),
        // What is built into the client has a path for a name.
        _ => link.Contains('/', StringComparison.Ordinal) ? null : Missing($"{archive.Path}:{link}"),
    };

    /// <summary>A link is a file, or a file and a name in it: an archive's asset or clip, a table's id.</summary>
    private string? Missing(string link)
    {
        string[] parts = link.Split(':', 2);
        string[] files = !parts[0].Contains('*', StringComparison.Ordinal)
            ? packed.ContainsKey(parts[0]) ? [parts[0]] : []
            : [.. packed.Keys.Where(path => FileSystemName.MatchesSimpleExpression(parts[0], path, ignoreCase: false))];
        if (files.Length == 0)
            return $"{parts[0]} isn't there";
        // The client fills up the number of a model to five digits.
        return parts is [_, string name] && !files.Select(NamesIn)
            .Any(names => names.Contains(name.PadLeft(5, '0'))
                || names.Any(known => FileSystemName.MatchesSimpleExpression(name, known, false)))
            ? $"{parts[0]} has no \"{name}\""
            : null;
    }

    private HashSet<string> NamesIn(string path)
    {
        if (_names.TryGetValue(path, out HashSet<string>? known))
            return known;
        byte[] bytes = File.ReadAllBytes(packed[path]);
        if (bytes is not [(byte)'P', (byte)'K', 3, 4, ..])
        {
            var table = new CSVDocument();
            int rows = table.LoadFromBytes(bytes) ? table.RowCount : 0;
            return _names[path] = [.. Enumerable.Range(0, rows).Select(row => $"{table.Columns[0].GetValue(row)}")];
        }
        using var zip = new ZipArchive(new MemoryStream(bytes));
        using Stream list = zip.GetEntry(ArchiveFolder.Description)!.Open();
        IEnumerable<JsonNode?> clips = zip.Entries.Where(entry => entry.Name.EndsWith(".glb", StringComparison.Ordinal))
            .SelectMany(ClipsOf);
        return _names[path] = [.. JsonNode.Parse(list)!["assets"]!.AsArray().Concat(clips).Select(named => (string?)named!["name"] ?? "")];
    }

    /// <summary>A binary glTF file has a header of 12 bytes, then the length and kind of its first chunk, which is JSON.</summary>
    private static JsonArray ClipsOf(ZipArchiveEntry model)
    {
        using var reader = new BinaryReader(model.Open());
        byte[] header = reader.ReadBytes(20);
        return header is [(byte)'g', (byte)'l', ..] and { Length: 20 }
            ? JsonNode.Parse(reader.ReadBytes(BitConverter.ToInt32(header, 12)))!["animations"]?.AsArray() ?? []
            : [];
    }

    /// <summary>The line on which the header and each row begin. A cell in quotes may go on over several.</summary>
    private static int[] LinesOfRows(string file)
    {
        List<int> starts = [];
        bool isInQuotes = false;
        foreach ((int index, string line) in File.ReadLines(file).Index())
        {
            if (!isInQuotes && line.Length > 0)
                starts.Add(index + 1);
            isInQuotes ^= line.Count(letter => letter == '"') % 2 == 1;
        }
        return [.. starts];
    }

    [GeneratedRegex(@"\{(\w+)(?::(0+))?\}")]
    private static partial Regex Placeholder();

    /// <summary>
    /// The members of templates and materials that name assets. A material's values begin with "_"; its colours with "#".
    /// </summary>
    [GeneratedRegex("""
        "(?:copy|Mesh|SharedMaterials?|Material|Sprite|Texture|Font|DefaultClip|Clips?|_\w+)":\s*
        (?: "(?<name>[^"\#][^"]*)" | \[\s* (?:"(?<name>[^"]+)",?\s*)+ \] )
        """, RegexOptions.IgnorePatternWhitespace)]
    private static partial Regex AssetMember();
}
