using System.Collections.Concurrent;
using System.Text;
using Corelay.Demo.Packer;
using Corelay.Formats;
using Corelay.Game.ResourceLoader;
using Engine;

namespace Corelay.TestSupport;

/// <summary>
/// The files of a <see cref="TestWorld"/>: what the test gives, else a plain stand-in for a model, effect, icon or sound, else the
/// demo's own tables and screens. The real loader counts their users. A test can let loads wait or fail.
/// </summary>
public sealed class TestContent
{
    private static readonly Lazy<Dictionary<string, ContentItem>> s_demo =
        new(() => new ContentFolder(Repository.DemoContent).Read().ToDictionary(item => item.Path));

    private static readonly ConcurrentDictionary<string, byte[]> s_madeOfDemo = [];

    private readonly Dictionary<string, byte[]?> _own = [];

    /// <summary>Tests bring their own effect rows and count the loads, so the demo's effects aren't preloaded.</summary>
    public TestContent()
    {
        const string Preloads = "configs/preload.csv";
        this[Preloads] = string.Join('\n',
            this[Preloads]!.Split('\n').Where(row => !row.StartsWith("LoadCommonEffect,", StringComparison.Ordinal)));
    }

    /// <summary>Takes the demo's real models, effects, icons and sounds in place of stand-ins. Slower.</summary>
    public bool UsesDemoArt { get; set; }

    /// <summary>Loads of these paths wait in <see cref="Held"/>.</summary>
    public Predicate<string> Holds { get; set; } = _ => false;

    /// <summary>Loads of these paths fail, with an error in the log.</summary>
    public Predicate<string> Fails { get; set; } = _ => false;

    /// <summary>The loads that wait, oldest first. <see cref="Release"/> lets one arrive.</summary>
    public List<(string Path, Action Arrive)> Held { get; } = [];

    /// <summary>How many users each archive and loose file has now.</summary>
    public Dictionary<string, int> Users => ResourceLoaderManager.CountUsers();

    /// <summary>A text file of the test's own, such as a table or a script. Null: there is no such file, whatever its kind.</summary>
    public string? this[string path]
    {
        get => Read(path) is { } bytes ? Encoding.UTF8.GetString(bytes) : null;
        set => _own[path] = value is null ? null : Encoding.UTF8.GetBytes(value);
    }

    public void Add(string path, byte[] file) => _own[path] = file;

    /// <summary>An archive of JSON files, whose endings tell their kinds: ".json", ".level.json", ".clip.json", ".material.json".</summary>
    public void AddArchive(string path, params (string File, string Json)[] files) =>
        _own[path] = StandIns.Archive(path, [.. files.Select(f => (f.File, Encoding.UTF8.GetBytes(f.Json)))]);

    /// <summary>Adds rows to one of the demo's tables, each as "Id=900;Name=Toad". Numbers that aren't named are 0, texts empty.</summary>
    public void AddRows(string table, params string[] rows)
    {
        string text = this[table]!.TrimEnd();
        string[][] columns = [.. text.Split('\n')[0].Trim().Split(',').Select(heading => heading.Split(':'))];
        foreach (string row in rows)
        {
            var cells = row.Split(';').Select(cell => cell.Split('=', 2)).ToDictionary(cell => cell[0].Trim(), cell => cell[1]);
            if (cells.Keys.Except(columns.Select(column => column[0])).FirstOrDefault() is { } unknown)
                throw new ArgumentException($"{table} has no column {unknown}");
            text += "\n" + string.Join(',',
                columns.Select(c => cells.TryGetValue(c[0], out string? cell) ? $"\"{cell}\"" : c[^1] == "string" ? "" : "0"));
        }
        this[table] = text + "\n";
    }

    /// <summary>Leaves only the heading of one of the demo's tables, and adds these rows.</summary>
    public void SetRows(string table, params string[] rows)
    {
        this[table] = this[table]!.Split('\n')[0];
        AddRows(table, rows);
    }

    public void Release(int index = 0)
    {
        Action arrive = Held[index].Arrive;
        Held.RemoveAt(index);
        arrive();
    }

    /// <summary>Lets all arrive, and holds no more.</summary>
    public void ReleaseAll()
    {
        Holds = _ => false;
        while (Held.Count > 0)
            Release();
    }

    internal void Serve() => ResourceLoaderManager.Initialize(new Source(this));

    public static byte[]? OfDemo(string path) =>
        s_demo.Value.TryGetValue(path, out ContentItem? item) ? s_madeOfDemo.GetOrAdd(path, _ => MadeOnce(item)) : null;

    /// <summary>The recipes take their time, so what they make is kept beside the tests for the next run, behind its stamp.</summary>
    private static byte[] MadeOnce(ContentItem item)
    {
        if (item.IsStartUpFile && item.Version.Length == 0)
            return item.Make();
        string folder = Directory.CreateDirectory(Path.Combine(AppContext.BaseDirectory, "made")).FullName;
        string file = Path.Combine(folder, ResourceName.Of(item.Path)), unfinished = Path.Combine(folder, Path.GetRandomFileName());
        byte[] stamp = Encoding.UTF8.GetBytes(item.Stamp());
        if (File.Exists(file) && File.ReadAllBytes(file) is var kept && kept.StartsWith(stamp))
            return kept[stamp.Length..];
        byte[] made = item.Make();
        File.WriteAllBytes(unfinished, [.. stamp, .. made]);
        File.Move(unfinished, file, overwrite: true);
        return made;
    }

    private byte[]? Read(string path) => _own.TryGetValue(path, out byte[]? own) ? own : StandIn(path)?.Invoke() ?? OfDemo(path);

    private Func<byte[]>? StandIn(string path) =>
        UsesDemoArt || path.StartsWith("configs/", StringComparison.Ordinal) ? null : StandIns.For(path);

    private sealed class Source(TestContent content) : ResourceSource
    {
        private readonly Dictionary<string, ResourceInfo> _known = [];

        public override ResourceInfo? Describe(string path)
        {
            if (content._own.TryGetValue(path, out byte[]? own) && own is null)
                return null;
            if (_known.TryGetValue(path, out ResourceInfo? known))
                return known;
            if (own is not null || content.StandIn(path) is not null)
                return _known[path] = new ResourceInfo { Name = path };
            return s_demo.Value.TryGetValue(path, out ContentItem? item) ? _known[path] =
                new ResourceInfo { Name = path, Deps = [.. Needs(item)] } : null;
        }

        public override byte[]? Read(string path) => content.Read(path);

        public override void Fetch(string path, ResourceType type, Action<BaseLoadedResource?> answer)
        {
            if (content.Holds(path))
                content.Held.Add((path, Arrive));
            else
                Runtime.Current.Post(Arrive);

            void Arrive() => answer(content.Fails(path) || Read(path) is not { } file ? null : Decode(path, type, file));
        }

        private static IEnumerable<string> Needs(ContentItem item) =>
            item.Needs.SelectMany(need => Needs(s_demo.Value[need]).Append(need)).Distinct();

        private static BaseLoadedResource? Decode(string path, ResourceType type, byte[] file) => (type switch
        {
            ResourceType.AssetBundle => Runtime.Current.Assets.Open(path, file),
            ResourceType.Texture => Texture.FromBytes(file, path),
            ResourceType.AudioClipOGG or ResourceType.AudioClipWAV => AudioClip.FromBytes(file, path),
            ResourceType.Text => Encoding.UTF8.GetString(file),
            _ => (object?)file,
        }) switch
        {
            null => null,
            Archive archive => new LoadedAssetBundle(archive),
            var other => new LoadedCustomResource(other),
        };
    }
}
