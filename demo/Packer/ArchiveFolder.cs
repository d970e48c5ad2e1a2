using System.IO.Compression;
using System.Text;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Packer;

/// <summary>
/// A folder that becomes an archive. Each file in it is an asset of the file's name; its kind follows from the ending.
/// "archive.json" adds the rest: the archives it needs, sprites, files from recipes, and kinds that the ending doesn't tell.
/// </summary>
internal sealed class ArchiveFolder
{
    public const string Description = "archive.json";

    private static readonly (string Ending, string Kind)[] s_kinds =
    [
        (".level.json", "level"), (".material.json", "material"), (".clip.json", "clip"), (".json", "template"),
        (".png", "texture"), (".jpg", "texture"), (".ogg", "sound"), (".wav", "sound"), (".glb", "model"),
        (".glsl", "shader"), (".ttf", "font"), (".otf", "font"), (".txt", "text"), (".lua", "text"), (".bytes", "bytes"),
    ];

    private static readonly string[] s_packedAlready = [".png", ".jpg", ".ogg"];

    private readonly string _description;
    private readonly string[] _files;
    private readonly Order[] _orders;
    private readonly JsonObject _content;
    private readonly string _name;
    private readonly string[] _needs;

    private ArchiveFolder(string name, string description, JsonObject content, string[] files, IEnumerable<Order> orders)
    {
        (_name, _description, _content, _files, _orders) = (name, description, content, files, [.. orders]);
        _needs = [.. (content["needs"]?.AsArray() ?? []).Select(need => (string)need!)];
    }

    /// <param name="name">What other archives' templates call this one: its logical path.</param>
    public static ContentItem Read(string folder, string name)
    {
        string description = Path.Combine(folder, Description);
        string[] files = [.. Directory.GetFiles(folder).Where(f => f != description && !f.EndsWith(".md", StringComparison.Ordinal))];
        Array.Sort(files, StringComparer.Ordinal);
        JsonObject content = Json.Read(description).AsObject();
        var archive = new ArchiveFolder(name, description, content, files, Order.Read(content["make"]?.AsArray() ?? [], description));
        return archive.ToItem([description, .. files]);
    }

    /// <summary>An archive without a folder: it holds only what a "make.json" orders for it.</summary>
    public static ContentItem OfOrders(string name, IReadOnlyList<Order> orders) =>
        new ArchiveFolder(name, orders[0].Source, [], [], orders).ToItem([]);

    /// <summary>An archive of files that were made in memory.</summary>
    public static byte[] Pack(string name, JsonObject description, IEnumerable<(string Name, byte[] Bytes)> files) =>
        new ArchiveFolder(name, name, description, [], []).Pack([.. files]);

    private ContentItem ToItem(string[] inputs) =>
        new(_name, inputs, _needs, Pack) { Version = string.Concat(_orders.Select(order => order.Version)) };

    private byte[] Pack() => Pack(
    [
        .. _files.Select(file => (Path.GetFileName(file), Syntax.ReadChecked(file))),
        .. _orders.Select(order => (order.File, order.Make())),
    ]);

    private byte[] Pack((string Name, byte[] Bytes)[] files)
    {
        JsonObject[] sprites = [];
        if ((string?)_content["sheet"] is { } sheetName)
            (files, sprites) = Gather(files, sheetName);
        using var stream = new MemoryStream();
        using (var zip = new ZipArchive(stream, ZipArchiveMode.Create))
        {
            AddEntry(zip, Description, Encoding.UTF8.GetBytes(ListAssets(files.Select(f => f.Name), sprites).ToJsonString()));
            foreach ((string name, byte[] bytes) in files)
                AddEntry(zip, name, bytes);
        }
        return stream.ToArray();
    }

    private JsonObject ListAssets(IEnumerable<string> files, JsonObject[] sprites)
    {
        JsonArray assets = [.. _content["assets"]?.DeepClone().AsArray().Select(asset => asset!.DeepClone()) ?? [], .. sprites];
        var described = assets.Select(asset => (string?)asset!["file"]).ToHashSet();
        foreach (string file in files.Where(f => !described.Contains(f)))
        {
            (string ending, string kind) = s_kinds.FirstOrDefault(k => file.EndsWith(k.Ending, StringComparison.Ordinal));
            if (kind == null)
                throw new ContentException($"{_description}: nobody knows what {file} is; list it under \"assets\" with its kind");
            assets.Add(new JsonObject { ["name"] = file[..^ending.Length], ["kind"] = kind, ["file"] = file });
        }
        foreach (JsonObject grid in _content["grids"]?.AsArray().OfType<JsonObject>() ?? [])
            AddGrid(assets, grid);
        return new JsonObject
        {
            ["format"] = 1, ["name"] = _name, ["needs"] = new JsonArray([.. _needs.Select(need => (JsonNode)need)]),
            ["assets"] = assets
        };
    }

    /// <summary>Puts the folder's textures on one sheet.</summary>
    private static ((string Name, byte[] Bytes)[] Files, JsonObject[] Sprites) Gather((string Name, byte[] Bytes)[] files, string sheetName)
    {
        ILookup<bool, (string Name, byte[] Bytes)> parts = files.ToLookup(f => f.Name.EndsWith(".png", StringComparison.Ordinal));
        var sheet = new SpriteSheet(sheetName);
        sheet.Add(parts[true].Select(f => (Path.GetFileNameWithoutExtension(f.Name), f.Bytes)));
        return ([.. parts[false], (sheetName + ".png", sheet.ToPng())], [.. sheet.List()]);
    }

    /// <summary>
    /// A texture in rows of equal sprites: "of", "cell" (width and height), "columns" (a name each) and "rows" (their number). The third
    /// row from above has "2_" before the names of its columns. "inset" leaves so many pixels out at a sprite's left and right,
    /// except in the "wideRows".
    /// </summary>
    private static void AddGrid(JsonArray assets, JsonObject grid)
    {
        int width = (int)grid["cell"]![0]!, height = (int)grid["cell"]![1]!, rows = (int)grid["rows"]!;
        string[] columns = [.. grid["columns"]!.AsArray().Select(name => (string)name!)];
        for (int row = 0; row < rows; row++)
        {
            int inset = grid["wideRows"]?.AsArray().Any(wide => (int)wide! == row) == true ? 0 : (int?)grid["inset"] ?? 0;
            for (int column = 0; column < columns.Length; column++)
            {
                assets.Add(new JsonObject
                {
                    ["name"] = $"{row}_{columns[column]}",
                    ["kind"] = "sprite",
                    ["of"] = (string)grid["of"]!,
                    ["rect"] = new JsonArray((column * width) + inset, (rows - 1 - row) * height, width - (2 * inset), height),
                });
            }
        }
    }

    private static void AddEntry(ZipArchive zip, string name, byte[] bytes)
    {
        bool isPacked = s_packedAlready.Any(ending => name.EndsWith(ending, StringComparison.Ordinal));
        ZipArchiveEntry entry = zip.CreateEntry(name, isPacked ? CompressionLevel.NoCompression : CompressionLevel.Optimal);
        // The same content has to give the same bytes, whenever it is packed.
        entry.LastWriteTime = new DateTimeOffset(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
        using Stream target = entry.Open();
        target.Write(bytes);
    }
}
