using System.Text;

namespace Client.Tests.Resources.Tables;

/// <summary>Gives the table code the files it asks for, and keeps the errors that it logs.</summary>
internal sealed class TableFiles : IDisposable
{
    private readonly Dictionary<string, byte[]> _files = [];
    private readonly TestRun _run = new();
    private int _reads;

    /// <param name="folder">Where files lie that the test doesn't write itself.</param>
    public TableFiles(string? folder = null)
    {
        DataManager.ReadFile = name =>
        {
            Interlocked.Increment(ref _reads);
            if (_files.TryGetValue(name, out byte[]? file))
                return file;
            return folder is not null && File.Exists(Path.Combine(folder, name)) ? File.ReadAllBytes(Path.Combine(folder, name)) : null;
        };
    }

    public int Reads => _reads;

    public List<string> Errors => [.. _run.Errors];

    public string this[string name]
    {
        set => _files[name] = Encoding.UTF8.GetBytes(value);
    }

    public void SetBytes(string name, byte[] file) => _files[name] = file;

    public static TableFiles OfDemo() => new(Repository.DemoContent);

    public void Dispose() => _run.Dispose();
}
