using System.Text.Json;

namespace Engine;

/// <summary>
/// Small values that outlive a run. They are answered from memory and written at the end of a frame. Only what this run has
/// changed is written over what the file holds, so several programs can share a folder.
/// </summary>
public sealed class StoredSettings
{
    // Every write waits for the disk, and a slider changes its value in every frame.
    private const double SecondsBetweenWrites = 1;

    private static readonly JsonSerializerOptions s_readable = new() { WriteIndented = true };
    private static readonly TimeSpan s_lockTimeout = TimeSpan.FromMilliseconds(250);

    private readonly Folders _folders;
    private readonly HashSet<string> _unsavedKeys = [];
    private Dictionary<string, string>? _values;
    private double _nextWrite;
    private bool _isChanged;

    internal StoredSettings(Folders folders) => _folders = folders;

    private string FilePath => Path.Combine(_folders.Persistent, "settings.stored.json");

    private Dictionary<string, string> Values => _values ??= ReadAtStart();

    public bool Has(string key) => Values.ContainsKey(key);

    public int GetInt(string key, int defaultValue = 0) =>
        Values.TryGetValue(key, out string? text) && int.TryParse(text, out int value) ? value : defaultValue;

    public string GetText(string key, string defaultValue = "") => Values.GetValueOrDefault(key, defaultValue);

    public void SetInt(string key, int value) => SetText(key, value.ToString(System.Globalization.CultureInfo.InvariantCulture));

    public void SetText(string key, string value)
    {
        if (Values.TryGetValue(key, out string? old) && old == value)
            return;
        Values[key] = value;
        MarkChanged(key);
    }

    public void Delete(string key)
    {
        if (Values.Remove(key))
            MarkChanged(key);
    }

    internal void WriteIfDue(double now)
    {
        if (!_isChanged || now < _nextWrite)
            return;
        (_isChanged, _nextWrite) = (false, now + SecondsBetweenWrites);
        Write();
    }

    /// <summary>After a failure the changes are kept for the next write.</summary>
    internal void Write()
    {
        if (_unsavedKeys.Count == 0)
            return;
        try
        {
            Directory.CreateDirectory(_folders.Persistent);
            using FileStream folderLock = LockFolder();
            Dictionary<string, string> stored = ReadOrPutAside();
            foreach (string key in _unsavedKeys)
            {
                if (Values.TryGetValue(key, out string? value))
                    stored[key] = value;
                else
                    stored.Remove(key);
            }
            Replace(stored);
            _unsavedKeys.Clear();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"Stored settings were not written: {e.Message}");
        }
    }

    private void MarkChanged(string key)
    {
        _unsavedKeys.Add(key);
        _isChanged = true;
    }

    /// <summary>The new file is whole and on the disk before it takes the old one's name.</summary>
    private void Replace(Dictionary<string, string> values)
    {
        string next = $"{FilePath}.new";
        using (FileStream file = File.Create(next))
        {
            JsonSerializer.Serialize(file, values, s_readable);
            file.Flush(flushToDisk: true);
        }
        File.Move(next, FilePath, overwrite: true);
    }

    /// <summary>Another program holds the lock only for the moment of its write.</summary>
    private FileStream LockFolder()
    {
        FileStream? held = null;
        SpinWait.SpinUntil(TryOpen, s_lockTimeout);
        return held ?? Open();

        FileStream Open() =>
            new(Path.Combine(_folders.Persistent, ".settings.lock"), FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);

        bool TryOpen()
        {
            try
            {
                held = Open();
                return true;
            }
            catch (IOException)
            {
                return false;
            }
        }
    }

    private Dictionary<string, string> ReadAtStart()
    {
        try
        {
            return ReadOrPutAside();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"Stored settings can't be read: {e.Message}");
            return [];
        }
    }

    /// <summary>A file that is damaged or can't be read is renamed, never overwritten. Throws when even that fails.</summary>
    private Dictionary<string, string> ReadOrPutAside()
    {
        if (!File.Exists(FilePath))
            return [];
        try
        {
            return JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(FilePath)) ?? [];
        }
        catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException)
        {
            string aside = $"{FilePath}.damaged";
            File.Move(FilePath, aside, overwrite: true);
            Log.Error($"Stored settings can't be read and start empty; the old file is {aside}. {Log.Reason(e)}");
            return [];
        }
    }
}
