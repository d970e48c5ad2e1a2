/*
 * Packs a content folder in one pass: ContentFolder lists the items, MakeFiles makes those that
 * changed, and the catalogue and digests that follow from the results go to the file server's
 * folder and the package along with the files. _written collects the path of every output that
 * belongs to this run. RemoveOldFiles takes whatever else it finds for old, so it has to come
 * last, and a new kind of output has to be recorded there too. Two JSON files in the output folder
 * carry what is remembered from one run to the next.
 */
using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Corelay.Formats;
using Corelay.Game.ResourceLoader;

namespace Corelay.Demo.Packer;

/// <summary>
/// Turns content into what the client loads: the package that ships with the program and the folder of the file server,
/// each with its catalogue. Files whose inputs are unchanged stay as they are.
/// </summary>
public sealed class ContentPacker(string content, string output, string platform)
{
    private const string PackagedExtension = ".bkg";

    /// <summary>
    /// How long a retired file is kept, counted from the first run that found it unused.
    /// </summary>
    private static readonly TimeSpan s_longestSession = TimeSpan.FromDays(1);

    /// <summary>
    /// Also the store that the rest is filled from: MakeFiles writes here, and the stamped files
    /// and those of the package are copies.
    /// </summary>
    private readonly string _files = Path.Combine(output, "server", "_" + platform);
    private readonly string _filesWithStamps = Path.Combine(output, "server", "_" + platform, "_Hash");
    private readonly string _data = Path.Combine(output, "data");
    private readonly string _memory = Path.Combine(output, "packed.json");
    /// <summary>
    /// Compared as text with the paths that Directory.GetFiles returns, so entries have to be built
    /// from the same output path.
    /// </summary>
    private readonly HashSet<string> _written = [];

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>
    /// Counts the items of the content folder, without the catalogue, the digests and the files of
    /// the data folder.
    /// </summary>
    public int FileCount { get; private set; }

    /// <summary>How many files were made anew.</summary>
    public int ChangedCount { get; private set; }

    /// <summary>Follows from the content: the same files give the same version.</summary>
    public string Version { get; private set; } = "";

    /// <exception cref="ContentException">An author's mistake, with its file and line.</exception>
    public void Pack()
    {
        var folder = new ContentFolder(content);
        IReadOnlyList<ContentItem> items = folder.Read();
        FileCount = items.Count;
        Directory.CreateDirectory(_filesWithStamps);
        Directory.CreateDirectory(Path.Combine(_data, "Pkg"));

        Dictionary<string, PackedFile> files = MakeFiles(items);
        var links = new LinkCheck(content, files.ToDictionary(file => file.Key, file => Path.Combine(_files, file.Value.Name)));
        // A broken link stops the run while the catalogue and the package are still the old ones,
        // though the changed files already lie in the server's folder.
        if (links.Find(items) is [_, ..] broken)
            throw new ContentException(string.Join('\n', broken));
        byte[] catalogue = WriteCatalogue(items, files);
        var digests = new DigestList();
        digests.Add(DigestList.Catalogue, SHA256.HashData(catalogue));
        foreach (PackedFile file in files.Values)
            digests.Add(file.Name, Convert.FromHexString(file.Digest));

        // The first 8 hex digits of the catalogue's hash, so a change to any size, checksum or
        // dependency listed there leads to another version.
        Version = Convert.ToHexStringLower(SHA256.HashData(catalogue))[..8];
        FillServer(files, catalogue, digests.Write());
        FillPackage(files, folder.ServerOnly(), catalogue, digests.Write());
        RemoveOldFiles();
    }

    /// <summary>
    /// Makes the items in parallel and returns them by logical path. What was remembered of items
    /// that weren't reached stays in the memory.
    /// </summary>
    private Dictionary<string, PackedFile> MakeFiles(IReadOnlyList<ContentItem> items)
    {
        Dictionary<string, PackedFile> known = ReadMemory<PackedFile>(_memory);
        var files = new ConcurrentDictionary<string, PackedFile>();
        int changed = 0;
        try
        {
            Parallel.ForEach(items, item =>
            {
                string stamp = item.Stamp();
                string path = Path.Combine(_files, ResourceName.Of(item.Path));
                // The file has to exist as well, since an entry in the memory can outlive its file
                // when an item leaves the content and later returns.
                if (known.TryGetValue(item.Path, out PackedFile? old) && old.Stamp == stamp && File.Exists(path))
                {
                    files[item.Path] = old;
                    return;
                }
                byte[] bytes = item.Make();
                byte[] digest = SHA256.HashData(bytes);
                Replace(path, next => File.WriteAllBytes(next, bytes));
                // The CRCValue is taken from the SHA-256 digest, and its lowest bit is set, so it
                // is never 0. On a little-endian machine a digest that starts with 1a 2b 3c 4d
                // gives 0x4d3c2b1a, which becomes 0x4d3c2b1b.
                files[item.Path] = new PackedFile(
                    ResourceName.Of(item.Path), stamp, BitConverter.ToUInt32(digest) | 1, (uint)bytes.Length,
                        Convert.ToHexStringLower(digest));
                Interlocked.Increment(ref changed);
            });
        }
        catch (AggregateException e) when (e.InnerExceptions.OfType<ContentException>().FirstOrDefault() is { } mistake)
        {
            // Parallel.ForEach wraps what its workers throw. One mistake is passed on by itself,
            // so that callers can catch a ContentException and show its message.
            throw mistake;
        }
        finally
        {
            // Also after a mistake: the files that were made until then have replaced the remembered ones.
            WriteMemory(_memory, files.UnionBy(known, file => file.Key).ToDictionary());
        }
        ChangedCount = changed;
        return new(files);
    }

    private static byte[] WriteCatalogue(IReadOnlyList<ContentItem> items, Dictionary<string, PackedFile> files)
    {
        var byPath = items.ToDictionary(item => item.Path);
        List<ResourceInfo> startUp = [], others = [];
        // A fixed order, because the version is a hash of these bytes.
        foreach (ContentItem item in items.OrderBy(item => item.Path, StringComparer.Ordinal))
        {
            PackedFile file = files[item.Path];
            string[] needs = [.. AllNeeds(item, byPath).Select(ResourceName.Of)];
            (item.IsStartUpFile ? startUp : others).Add(
                new ResourceInfo { Name = file.Name, CRCValue = file.CRCValue, Size = file.Size, Deps = needs.Length == 0 ? null : needs });
        }
        return VersionInfo.Write(startUp, [], others);
    }

    /// <summary>With what the needed archives need themselves: the client looks no further than this list.</summary>
    private static HashSet<string> AllNeeds(ContentItem item, Dictionary<string, ContentItem> items)
    {
        // Serves as the result and as the record of what was visited, so archives that need each
        // other don't loop. If A needs B, and B needs C and A, the list for A is B and C.
        HashSet<string> all = [];
        var open = new Stack<ContentItem>([item]);
        while (open.TryPop(out ContentItem? next))
        {
            foreach (string need in next.Needs)
            {
                if (!items.TryGetValue(need, out ContentItem? needed))
                    throw new ContentException($"{next.Path} needs {need}, which isn't there");
                if (needed != item && all.Add(need))
                    open.Push(needed);
            }
        }
        return all;
    }

    /// <summary>Every file twice: under its name, and under name and stamp, so that servers can keep several versions.</summary>
    private void FillServer(Dictionary<string, PackedFile> files, byte[] catalogue, byte[] digests)
    {
        foreach (PackedFile file in files.Values)
        {
            string path = Path.Combine(_files, file.Name);
            // MakeFiles doesn't record its files; without this line RemoveOldFiles would delete
            // them.
            _written.Add(path);
            Copy(path, Path.Combine(_filesWithStamps, $"{file.Name}_{file.CRCValue:x}"));
        }
        foreach (string place in (string[])[Path.Combine(_files, "VersionInfo"), Path.Combine(_filesWithStamps, "VersionInfo_" + Version)])
        {
            Write(place, catalogue);
            Write(place + DigestList.Extension, digests);
        }
        // Written after the catalogue that bears this version, so whoever reads the new version
        // finds its files in place.
        Write(Path.Combine(output, "server", platform, "ResVersion"), Encoding.UTF8.GetBytes("|" + Version));
    }

    private void FillPackage(Dictionary<string, PackedFile> files, Func<string, bool> isServerOnly, byte[] catalogue, byte[] digests)
    {
        string package = Path.Combine(_data, "Pkg");
        using var records = new MemoryStream();
        foreach ((string path, PackedFile file) in files.OrderBy(f => f.Key, StringComparer.Ordinal))
        {
            // A file that is left out gets no disk record either, but stays in the catalogue.
            if (isServerOnly(path))
                continue;
            Copy(Path.Combine(_files, file.Name), Path.Combine(package, file.Name + PackagedExtension));
            records.Write(new DiskRecord(file.Name, file.CRCValue).ToBytes());
        }
        Write(Path.Combine(package, "DiskInfo"), records.ToArray());
        Write(Path.Combine(package, "VersionInfo"), catalogue);
        Write(Path.Combine(package, "VersionInfo" + DigestList.Extension), digests);

        string data = Path.Combine(content, ContentFolder.DataFolder);
        foreach (string file in Directory.Exists(data) ? Directory.GetFiles(data, "*", SearchOption.AllDirectories) : [])
        {
            string target = Path.Combine(_data, Path.GetRelativePath(data, file));
            if (Path.GetFileName(file) == Order.ListName)
                Make(file, Path.GetDirectoryName(target)!);
            else
                Copy(file, target);
        }
    }

    /// <summary>Files from recipes, unless they are newer than their list and the recipes.</summary>
    private void Make(string list, string folder)
    {
        // The later of two times: a change to the list or to the assembly with the recipes makes
        // the files anew. A missing target counts as very old, so it is made too.
        DateTime changed = new[] { list, typeof(RecipeBook).Assembly.Location }.Max(File.GetLastWriteTimeUtc);
        foreach (Order order in Order.ReadList(list))
        {
            string target = Path.Combine(folder, order.File);
            if (File.GetLastWriteTimeUtc(target) < changed)
                Write(target, order.Make());
            // Also for a file that was left as it is, or it would be removed as old.
            _written.Add(target);
        }
    }

    private void Write(string path, byte[] bytes)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        Replace(path, next => File.WriteAllBytes(next, bytes));
        _written.Add(path);
    }

    private void Copy(string source, string target)
    {
        // Comes before the early return, because an unchanged target belongs to this run as well.
        _written.Add(target);
        var (from, to) = (new FileInfo(source), new FileInfo(target));
        // File.Copy keeps the time of the last change, so equal length and time mean that this
        // source was copied before.
        if (to.Exists && to.Length == from.Length && to.LastWriteTimeUtc == from.LastWriteTimeUtc)
            return;
        Directory.CreateDirectory(to.DirectoryName!);
        Replace(target, next => File.Copy(source, next, overwrite: true));
    }

    /// <summary>Games that are running go on with the old file, and a packer that is stopped leaves no half one.</summary>
    private static void Replace(string path, Action<string> write)
    {
        // Lies beside the target, so the move is a rename within one folder. A leftover from a
        // stopped run is overwritten by the next write.
        string next = path + ".new";
        write(next);
        File.Move(next, path, overwrite: true);
    }

    /// <summary>A running game asks for the files of its own version, in the package and by their stamps. Those stay for a while.</summary>
    private void RemoveOldFiles()
    {
        string list = Path.Combine(output, "retired.json");
        // The new list starts empty: a file that is in use again drops out, and its time starts
        // afresh if it is retired later.
        Dictionary<string, DateTimeOffset> known = ReadMemory<DateTimeOffset>(list), retired = [];
        DateTimeOffset now = Clock.GetUtcNow();
        IEnumerable<string> all = ((string[])[Path.Combine(output, "server"), _data])
            .SelectMany(folder => Directory.GetFiles(folder, "*", SearchOption.AllDirectories));
        foreach (string file in all.Except(_written))
        {
            string name = Path.GetRelativePath(output, file);
            // A file that is found unused for the first time has an age of zero.
            DateTimeOffset since = known.GetValueOrDefault(name, now);
            bool mayBeAskedFor = file.StartsWith(_filesWithStamps, StringComparison.Ordinal)
                || Path.GetExtension(file) == PackagedExtension;
            // A stamped file retired at noon survives a run at 11:00 the next day and is deleted
            // by one at noon or later. Other unused files go at once.
            if (mayBeAskedFor && now - since < s_longestSession)
                retired[name] = since;
            else
                File.Delete(file);
        }
        WriteMemory(list, retired);
    }

    /// <summary>
    /// Without a file, as on the first run, the memory is empty.
    /// </summary>
    private static Dictionary<string, T> ReadMemory<T>(string file) =>
        (File.Exists(file) ? JsonSerializer.Deserialize<Dictionary<string, T>>(File.ReadAllText(file)) : null) ?? [];

    private static void WriteMemory<T>(string file, IReadOnlyDictionary<string, T> memory) =>
        Replace(file, next => File.WriteAllText(next, JsonSerializer.Serialize(memory)));

    /// <summary>What the packer remembers of a file.</summary>
    private sealed record PackedFile(string Name, string Stamp, uint CRCValue, uint Size, string Digest);
}
