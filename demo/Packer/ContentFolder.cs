using System.IO.Enumeration;
using System.Text;
using Corelay.Formats;

namespace Corelay.Demo.Packer;

/// <summary>
/// Reads a folder of content. Every file below its subfolders is a file of the game, apart from six kinds: a folder with
/// "archive.json" becomes an archive, "make.json" orders files from recipes, "effects.json" lists effects, ".plan.json" is the plan of a
/// scene, ".ground" draws only the ground of one, and texts that end in ".md" are for people.
/// </summary>
internal sealed class ContentFolder(string root)
{
    private const string DownloadList = "configs/ResourcesDownLoad";
    private const string DownloadTable = DownloadList + "/PreMiniDownload.csv";
    private const string BackgroundTable = "configs/DownloadInfo.csv";

    /// <summary>Files here aren't files of the game: they lie as they are beside the package.</summary>
    public const string DataFolder = "data";

    private readonly string _root = Path.GetFullPath(root);
    private readonly List<ContentItem> _items = [];

    public IReadOnlyList<ContentItem> Read()
    {
        foreach (string folder in Directory.GetDirectories(_root).Order(StringComparer.Ordinal))
        {
            if (Path.GetFileName(folder) != DataFolder)
                ReadFolder(folder);
        }
        AddLists();
        if (_items.CountBy(item => item.Path).FirstOrDefault(path => path.Value > 1).Key is { } twice)
            throw new ContentException($"{twice} is there twice");
        return _items;
    }

    /// <summary>
    /// Whether the package lacks a file, so that the client has to fetch it: "ServerOnly.txt" and the download tables say so.
    /// </summary>
    public Func<string, bool> ServerOnly()
    {
        string list = Path.Combine(_root, "ServerOnly.txt");
        string[] patterns =
        [
            .. File.Exists(list) ? File.ReadAllLines(list).Where(line => line.Length > 0 && line[0] != '#') : [],
            .. PatternsOf(BackgroundTable),
            .. PatternsOf(DownloadTable),
        ];
        return path => patterns.Any(pattern => FileSystemName.MatchesSimpleExpression(pattern, path, ignoreCase: false));
    }

    private void ReadFolder(string folder)
    {
        string[] files = [.. Directory.GetFiles(folder).Order(StringComparer.Ordinal)];
        if (files.Any(f => Path.GetFileName(f) == ArchiveFolder.Description))
        {
            _items.Add(ArchiveFolder.Read(folder, LogicalPath(folder)));
        }
        else
        {
            foreach (string file in files)
                ReadFile(file);
        }
        foreach (string subfolder in Directory.GetDirectories(folder).Order(StringComparer.Ordinal))
            ReadFolder(subfolder);
    }

    private void ReadFile(string file)
    {
        if (Path.GetFileName(file) == Order.ListName)
        {
            ReadOrders(file);
        }
        else if (Path.GetFileName(file) == EffectList.FileName)
        {
            _items.AddRange(EffectList.ItemsOf(file, LogicalPath(Path.GetDirectoryName(file)!)));
        }
        else if (file.EndsWith(Ground.Extension, StringComparison.Ordinal))
        {
            _items.AddRange(Ground.ItemsOf(file, LogicalPath(file)));
        }
        else if (file.EndsWith(ScenePlan.Extension, StringComparison.Ordinal))
        {
            _items.AddRange(PlannedScene.ItemsOf(file));
        }
        else if (!file.EndsWith(".md", StringComparison.Ordinal))
        {
            _items.Add(new ContentItem(LogicalPath(file), [file], [], () => Syntax.ReadChecked(file)));
        }
    }

    private void ReadOrders(string list)
    {
        foreach (IGrouping<string?, Order> orders in Order.ReadList(list).GroupBy(order => order.Archive))
        {
            if (orders.Key is { } archive)
                _items.Add(ArchiveFolder.OfOrders(Beside(archive), [.. orders]));
            else
                _items.AddRange(
                    orders.Select(order => new ContentItem(Beside(order.File), [], [], order.Make) { Version = order.Version }));
        }

        string Beside(string name) => LogicalPath(Path.Combine(Path.GetDirectoryName(list)!, name));
    }

    /// <summary>
    /// The two download tables name files by logical paths with * and ?. The client gets them with the hashed names of
    /// the files that fit.
    /// </summary>
    private void AddLists()
    {
        foreach (string table in (string[])[BackgroundTable, DownloadTable])
        {
            int index = _items.FindIndex(item => item.Path == table);
            if (index < 0)
                continue;
            string header = File.ReadLines(_items[index].Inputs[0]).First();
            string[] patterns = PatternsOf(table);
            string[] names = [.. _items.Select(item => item.Path)
                .Where(path => patterns.Any(p => FileSystemName.MatchesSimpleExpression(p, path, false))).Select(ResourceName.Of)];
            byte[] content = Encoding.UTF8.GetBytes(string.Join('\n', [header, .. names, ""]));
            _items[index] = _items[index] with { Make = () => content, Version = string.Concat(names) };
        }
        // The client asks for this file first. It needs the list, so that a changed list arrives before it is read.
        string[] needs = _items.Exists(item => item.Path == DownloadTable) ? [DownloadTable] : [];
        _items.Add(new ContentItem(DownloadList, [], needs, () => Encoding.UTF8.GetBytes(DownloadTable)));
    }

    private string[] PatternsOf(string table)
    {
        string file = Path.Combine(_root, table);
        var document = new CSVDocument();
        return File.Exists(file) && document.LoadFromBytes(Syntax.ReadChecked(file))
            ? [.. Enumerable.Range(0, document.RowCount).Select(row => $"{document.Columns[0].GetValue(row)}")]
            : [];
    }

    private string LogicalPath(string file) => Path.GetRelativePath(_root, file).Replace('\\', '/');
}
