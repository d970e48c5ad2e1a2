using System.IO.Compression;
using System.Reflection;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Engine;

/// <summary>Where a collection's files lie. Read from any thread.</summary>
internal abstract class AssetFiles : IDisposable
{
    /// <summary>What a single file may unpack to.</summary>
    public const long MaxFileSize = 512L << 20;

    /// <summary>Decodes first: a string with invalid UTF-8 would otherwise throw when it is read, long after the parsing.</summary>
    public static JsonObject ParseJson(byte[] utf8) =>
        JsonNode.Parse(Encoding.UTF8.GetString(utf8), documentOptions: new JsonDocumentOptions { MaxDepth = 256 })?.AsObject()
            ?? throw new InvalidDataException("an empty file");

    public abstract IEnumerable<AssetEntry> List();

    public abstract byte[] Read(string file);

    public abstract void Dispose();
}

/// <summary>An archive: a ZIP file that lists what it holds in archive.json. It may come from anywhere.</summary>
internal sealed class ZippedFiles : AssetFiles
{
    private const string ListName = "archive.json";
    private const int KnownFormat = 1;
    private const int MaxAssets = 100_000;

    // Deflate packs no better than this. An entry that claims more lies about its length.
    private const int MaxCompression = 1032;

    private readonly ZipArchive _zip;
    private readonly long _packedSize;
    private readonly Lock _reading = new();

    public ZippedFiles(string path, Stream file)
    {
        try
        {
            _packedSize = file.Length;
            _zip = new ZipArchive(file, ZipArchiveMode.Read);
            Contents = ParseJson(Read(ListName));
            if ((int?)Contents["format"] != KnownFormat)
                throw new InvalidDataException($"format {Contents["format"]} is not known");
            Name = (string?)Contents["name"] ?? Path.GetFileNameWithoutExtension(path);
        }
        catch
        {
            file.Dispose();
            throw;
        }
    }

    /// <summary>Under which templates of other archives link to this one.</summary>
    public string Name { get; }

    private JsonObject Contents { get; }

    public override IEnumerable<AssetEntry> List()
    {
        JsonArray assets = Contents["assets"]?.AsArray() ?? [];
        if (assets.Count > MaxAssets)
            throw new InvalidDataException($"{assets.Count} assets are too many");
        foreach (JsonNode? asset in assets)
        {
            JsonObject line = asset?.AsObject() ?? throw new InvalidDataException("an empty line in the list");
            if (!Enum.TryParse((string?)line["kind"], ignoreCase: true, out AssetKind kind)
                || (string?)line["name"] is not { Length: > 0 } name)
                throw new InvalidDataException($"an asset without a name or of a kind nobody knows: {line.ToJsonString()}");
            yield return new AssetEntry(name, kind, (string?)line["file"] ?? "", line);
        }
    }

    public override byte[] Read(string file)
    {
        // Nothing is ever written to a path from here, but only a crafted archive has names that leave it.
        if (file.Contains("..", StringComparison.Ordinal) || Path.IsPathRooted(file))
            throw new InvalidDataException($"\"{file}\" leaves the archive");
        lock (_reading)
        {
            ZipArchiveEntry entry = _zip.GetEntry(file) ?? throw new InvalidDataException($"\"{file}\" is missing");
            if (entry.Length > Math.Min(MaxFileSize, MaxCompression * Math.Min(entry.CompressedLength, _packedSize)))
                throw new InvalidDataException($"\"{file}\" unpacks to {entry.Length} bytes");
            using Stream unpacked = entry.Open();
            byte[] bytes = new byte[entry.Length];
            unpacked.ReadExactly(bytes);
            if (unpacked.ReadByte() >= 0)
                throw new InvalidDataException($"\"{file}\" is longer than it says");
            return bytes;
        }
    }

    public override void Dispose()
    {
        lock (_reading)
            _zip.Dispose();
    }
}

/// <summary>What is built into programs: embedded files whose names begin with "Resources/".</summary>
internal sealed class BuiltInFiles : AssetFiles
{
    private const string Root = "Resources/";

    private static readonly (string Ending, AssetKind Kind)[] s_kinds =
    [
        (".material.json", AssetKind.Material), (".clip.json", AssetKind.Clip), (".level.json", AssetKind.Level),
        (".json", AssetKind.Template), (".png", AssetKind.Texture), (".jpg", AssetKind.Texture), (".ogg", AssetKind.Sound),
        (".wav", AssetKind.Sound), (".glb", AssetKind.Model), (".txt", AssetKind.Text),
    ];

    private readonly Assembly _assembly;

    public BuiltInFiles(Assembly assembly) => _assembly = assembly;

    public override IEnumerable<AssetEntry> List()
    {
        foreach (string resource in _assembly.GetManifestResourceNames())
        {
            if (!resource.StartsWith(Root, StringComparison.Ordinal))
                continue;
            (string ending, AssetKind kind) =
                s_kinds.FirstOrDefault(k => resource.EndsWith(k.Ending, StringComparison.Ordinal), (Ending: "", Kind: AssetKind.Bytes));

            // Windows builds its own separators into the names.
            yield return new AssetEntry(resource[Root.Length..^ending.Length].Replace('\\', '/'), kind, resource);
        }
    }

    public override byte[] Read(string file)
    {
        using Stream stream = _assembly.GetManifestResourceStream(file) ?? throw new InvalidDataException($"\"{file}\" is missing");
        byte[] bytes = new byte[stream.Length];
        stream.ReadExactly(bytes);
        return bytes;
    }

    public override void Dispose() { }
}
