using System.Text.Json;

namespace Engine;

/// <summary>Small values that outlive a run. Answered from memory, written safely at the end of the frame that changed them.</summary>
public sealed class StoredSettings
{
    private static readonly JsonSerializerOptions s_readable = new() { WriteIndented = true };
    private readonly Folders _folders;
    private Dictionary<string, string>? _values;
    private bool _isChanged;

    internal StoredSettings(Folders folders) => _folders = folders;

    private string File => Path.Combine(_folders.Persistent, "settings.stored.json");

    private Dictionary<string, string> Values => _values ??= Read();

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
        _isChanged = true;
    }

    public void Delete(string key) => _isChanged |= Values.Remove(key);

    /// <summary>Writes a second file first: whatever happens, one of the two is whole.</summary>
    internal void WriteIfChanged()
    {
        if (!_isChanged)
            return;
        _isChanged = false;
        try
        {
            Directory.CreateDirectory(_folders.Persistent);
            string next = $"{File}.new";
            System.IO.File.WriteAllText(next, JsonSerializer.Serialize(_values, s_readable));
            System.IO.File.Move(next, File, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"Stored settings were not written: {e.Message}");
        }
    }

    /// <summary>A damaged file is put aside, so that the next start is clean and nothing is lost for good.</summary>
    private Dictionary<string, string> Read()
    {
        try
        {
            if (System.IO.File.Exists(File))
                return JsonSerializer.Deserialize<Dictionary<string, string>>(System.IO.File.ReadAllText(File)) ?? [];
        }
        catch (JsonException e)
        {
            string aside = $"{File}.damaged";
            System.IO.File.Move(File, aside, overwrite: true);
            Log.Error($"Stored settings were damaged and start empty; the old file is {aside}. {e.Message}");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"Stored settings can't be read: {e.Message}");
        }

        return [];
    }
}
