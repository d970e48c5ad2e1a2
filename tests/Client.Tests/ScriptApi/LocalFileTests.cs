using Engine;
using Sarvil;

namespace Client.Tests.ScriptApi;

[Collection("Runtime")]
public sealed class LocalFileTests : IDisposable
{
    private readonly Runtime _runtime = new();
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
        _runtime.Dispose();
    }

    [Fact]
    public void Records_survive_with_their_line_breaks() =>
        Assert.Equal("河|a\r\nb|2", _scripts.doString("return table.concat(keep('notes.txt', '河', 'a\\r\\nb'), '|') .. '|' .. #files.LoadDataFromLocal('notes.txt')"));

    [Fact]
    public void A_name_can_not_leave_the_data_folder()
    {
        Assert.Null(_scripts.doString("return keep('../stolen.txt', 'x')"));
        Assert.False(File.Exists(Path.Combine(_runtime.Folders.Persistent, "..", "stolen.txt")));
    }
}
