using System.Text;
using Engine;
using Sarvil;

namespace ScriptHost.Tests.State;

[Collection("Runtime")]
public sealed class LoadingTests : ScriptFixture
{
    private readonly Dictionary<string, byte[]> _files = [];

    public LoadingTests() => SarvilState.loaderDelegate = (string name, ref string _) => _files.GetValueOrDefault(name);

    private void File(string name, string text) => _files[name] = Encoding.UTF8.GetBytes(text);

    [Fact]
    public void Scripts_load_files_under_their_own_names()
    {
        File("ferry", "name = 'Dawn' return 1, 2");
        File("broken", "x =");
        Assert.Equal("1 2 Dawn", Run("local a, b = dofile('ferry') return a .. ' ' .. b .. ' ' .. name"));
        Assert.Equal(1.0, Run("return require('ferry')"));
        Assert.Equal("Can't find pier", Run("local _, message = pcall(dofile, 'pier') return message"));
        Assert.Equal("Can't find pier", Run("local _, message = pcall(loadfile, 'pier') return message"));
        Assert.StartsWith("broken:1:", (string)Run("local _, message = pcall(loadfile, 'broken') return message")!,
            StringComparison.Ordinal);
        Assert.Null(State.doFile("pier"));
        Assert.Equal(["Can't find pier"], Logged);
    }

    [Fact]
    public void The_mark_before_utf8_text_is_no_part_of_a_file_that_the_host_runs()
    {
        _files["marked"] = [.. Encoding.UTF8.Preamble, .. "return 5"u8];
        Assert.Equal(5.0, State.doFile("marked"));
        Assert.Equal(3, SarvilState.CleanUTF8Bom(Encoding.UTF8.GetPreamble()).Length);
    }

    [Fact]
    public void An_import_stops_at_a_name_that_exists()
    {
        Run("Port = { Pier = { gate = 1 } }");
        Assert.Equal(1.0, Run("import('Port.Pier') return gate"));
        Assert.Equal("gate had existed, import can't overload it.", Run("return select(2, pcall(import, 'Port.Pier'))"));
        Assert.Equal("expect Port.Pier.gate is type table", Run("return select(2, pcall(import, 'Port.Pier.gate'))"));
    }

    [Theory]
    [InlineData("return loadstring(compiled)")]
    [InlineData("return load(function() local c = compiled compiled = nil return c end)")]
    [InlineData("return select(2, pcall(loadfile, 'compiled'))")]
    [InlineData("return select(2, pcall(dofile, 'compiled'))")]
    [InlineData("return select(2, pcall(require, 'compiled'))")]
    [InlineData("return select(2, pcall(package.loaders[3], 'compiledfile'))")]
    public void Compiled_chunks_are_refused_wherever_code_is_loaded(string script)
    {
        Run("compiled = string.dump(function() return 7 end)");
        _files["compiled"] = LuaBytes("compiled");
        string folder = Directory.CreateTempSubdirectory().FullName;
        System.IO.File.WriteAllBytes(Path.Combine(folder, "compiledfile.lua"), LuaBytes("compiled"));
        Run($"package.path = '{folder}/?.lua'");

        object? refused = Run(script);
        Assert.Contains("compiled scripts are not allowed", refused as string ?? (string)((object[])refused!)[1], StringComparison.Ordinal);
        LuaDLL.AllowCompiledChunks = true;
        Run("compiled = string.dump(function() return 7 end)");
        Assert.NotNull(Run(script));
        Assert.Empty(Logged);
        Directory.Delete(folder, true);
    }

    [Fact]
    public void Printed_values_are_joined_and_nil_is_one_of_them()
    {
        Run("print(1, nil, 'a', setmetatable({}, { __tostring = function() return 'me' end }))");
        Assert.Equal(["1    nil    a    me"], Logged);
    }

    [Theory]
    [InlineData("warn", LogKind.Warning)]
    [InlineData("printerror", LogKind.Error)]
    public void Scripts_choose_how_serious_a_line_is(string function, LogKind kind)
    {
        List<LogKind> kinds = [];
        Runtime.Log.Written += entry => kinds.Add(entry.Kind);
        Run($"{function}('leak', 2)");
        Assert.Equal((kind, "leak    2"), (Assert.Single(kinds), Logged[0]));
    }

    [Theory]
    [InlineData("'sunk'")]
    [InlineData("setmetatable({}, { __tostring = function() return 'sunk' end })")]
    public void A_failing_script_thread_is_logged_where_it_is_resumed(string error)
    {
        Assert.Equal(false, Run($"return (coroutine.resume(coroutine.create(function() error({error}) end)))"));
        Assert.Contains("sunk\nstack traceback:", Assert.Single(Logged), StringComparison.Ordinal);
    }

    [Fact]
    public void Leaving_the_process_is_the_orderly_quit()
    {
        Run("os.exit(3)");
        Assert.True(Runtime.IsQuitting);
    }

    private byte[] LuaBytes(string global)
    {
        LuaDLL.lua_getglobal(State.L, global);
        byte[] bytes = LuaDLL.lua_tobytes(State.L, -1)!;
        LuaDLL.lua_pop(State.L, 1);
        return bytes;
    }
}
