/*
 * Runs the local file functions that scripts use from a bare Lua state, without a game world. The
 * constructor exports GlobalExport and defines keep, which opens a file, saves its records, closes
 * it and returns what loading gives. The tests compare the loaded records, so a name that was
 * refused shows as a nil result and a log entry, not as a script error.
 */
using Engine;
using Sarvil;

namespace Client.Tests.ScriptApi;

[Collection("Runtime")]
public sealed class LocalFileTests : IDisposable
{
    private readonly TestRun _run = new();
    private readonly SarvilState _scripts = new();

    public LocalFileTests()
    {
        Export2Lua.Export(_scripts.L);
        _scripts.doString("""
            files = GlobalExport
            function keep(name, ...)
              files.OpenLocalFile(name)
              for _, record in ipairs { ... } do files.SaveDataToLocal(name, record) end
              files.CloseLocalFile(name)
              return files.LoadDataFromLocal(name)
            end
            """);
    }

    public void Dispose()
    {
        _scripts.Dispose();
        _run.Dispose();
    }

    /// <summary>
    /// A CR LF inside a record comes back intact, so two saved records still load as 2, while the
    /// lone line feed in the next test splits one record in two.
    /// </summary>
    [Fact]
    public void Records_survive_with_their_line_breaks() =>
        Assert.Equal("河|a\r\nb|2", _scripts.doString(
            "return table.concat(keep('notes.txt', '河', 'a\\r\\nb'), '|') .. '|' .. #files.LoadDataFromLocal('notes.txt')"));

    [Theory]
    [InlineData("open() save('a') open() save('b\\nc')", "a|b|c")]
    [InlineData("open() save('a') files.CloseLocalFile('f') save('b')", "a")]
    [InlineData("open() save('a') files.DeleteLocalFile('f') open() save('b')", "b")]
    [InlineData("save('a')", "none")]
    public void Saved_records_are_on_the_disk_at_once(string steps, string expected) => Assert.Equal(expected, _scripts.doString($$"""
        local function open() files.OpenLocalFile("f") end
        local function save(record) files.SaveDataToLocal("f", record) end
        {{steps}}
        return table.concat(files.LoadDataFromLocal("f") or { "none" }, "|")
        """));

    [Theory]
    [InlineData("../stolen.txt")]
    [InlineData("/stolen.txt")]
    [InlineData("settings.stored.json")]
    [InlineData("./x/../temporary/download")]
    [InlineData("12_1.png")]
    [InlineData("no such folder/notes.txt")]
    public void A_name_that_is_not_the_scripts_to_use_costs_nothing_but_a_log_line(string name)
    {
        List<LogEntry> log = [];
        _run.Runtime.Log.Written += log.Add;
        // The fallback is reached only if every call in keep returns normally and loading gives
        // nil.
        Assert.Equal("went on", _scripts.doString($"return keep('{name}', 'x') or 'went on'"));
        Assert.Contains(log, entry => entry.Kind >= LogKind.Error);
        Assert.False(File.Exists(Path.GetFullPath(Path.Join(_run.Runtime.Folders.Persistent, name))));
    }
}
