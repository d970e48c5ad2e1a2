using System.Text;
using System.Text.RegularExpressions;
using Corelay.Game.ResourceLoader;
using Engine;

namespace Corelay.ScriptApi;

/// <summary>Small text files that scripts keep for themselves: a record a line, in the client's data folder.</summary>
internal sealed partial class LocalFiles : IDisposable
{
    private const string LineBreak = "\r\n";
    private const string StoredLineBreak = "%0d%0a";

    private readonly Dictionary<string, StreamWriter> _writers = [];

    /// <summary>Begins the file anew, unless it is open.</summary>
    public void Open(string name)
    {
        if (_writers.ContainsKey(name) || PathOf(name) is not { } path)
            return;
        var file = new FileStream(path, FileMode.Create, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete);
        _writers.Add(name, new StreamWriter(file, new UTF8Encoding(false)) { AutoFlush = true });
    }

    /// <summary>Dropped unless the file is open.</summary>
    public void Save(string name, string record)
    {
        if (record.Length > 0 && _writers.TryGetValue(name, out StreamWriter? writer))
            writer.WriteLine(record.Replace(LineBreak, StoredLineBreak, StringComparison.Ordinal));
    }

    public void Close(string name)
    {
        if (_writers.Remove(name, out StreamWriter? writer))
            writer.Dispose();
    }

    public void Delete(string name)
    {
        Close(name);
        if (PathOf(name) is { } path && File.Exists(path))
            File.Delete(path);
    }

    /// <summary>Null when there is no such file, or it can't be read.</summary>
    public static List<string>? Load(string name)
    {
        if (PathOf(name) is not { } path || !File.Exists(path))
            return null;
        try
        {
            using var reader = new StreamReader(new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite));
            List<string> records = [];
            while (reader.ReadLine() is { } line)
                records.Add(line.Replace(StoredLineBreak, LineBreak, StringComparison.Ordinal));
            return records;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error(e.Message);
            return null;
        }
    }

    public void Dispose()
    {
        foreach (StreamWriter writer in _writers.Values)
            writer.Dispose();
    }

    /// <summary>Null for a name that leaves the data folder or means a file of the host: scripts come over the network.</summary>
    private static string? PathOf(string name)
    {
        string folder = Path.GetFullPath(Runtime.Current.Folders.Persistent) + Path.DirectorySeparatorChar;
        string path = Path.GetFullPath(Path.Combine(folder, name));
        if (name.Length > 0 && !Path.IsPathRooted(name) && path.StartsWith(folder, StringComparison.Ordinal)
            && !IsOfTheHost(path[folder.Length..].Split(Path.DirectorySeparatorChar)[0]))
            return path;
        Log.Error($"Scripts can't use a local file named \"{name}\"");
        return null;
    }

    /// <summary>Settings, photos, and the folders in which downloads may be kept.</summary>
    private static bool IsOfTheHost(string entry) => HostEntry().IsMatch(entry)
        || entry.TrimEnd('0', '1', '2').Equals(ResourceLoaderManager.GetPlatform(), StringComparison.OrdinalIgnoreCase);

    [GeneratedRegex(@"^(settings\.(stored\.)?json.*|temporary|\.?cache|[a-z0-9]+_\d+\.png)[. ]*$", RegexOptions.IgnoreCase)]
    private static partial Regex HostEntry();
}
