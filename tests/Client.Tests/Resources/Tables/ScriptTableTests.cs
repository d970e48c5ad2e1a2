/*
 * Runs short scripts against the functions that Export2Lua puts into a script state, and compares
 * the text they return. The constructor creates the state and exports the functions into it, Run
 * puts the local name G before a script, and the file texts below answer what the scripts load.
 * The cases show how tables look from a script: numbered or keyed rows, missing files and columns,
 * and large numbers.
 */
using Sarvil;

namespace Client.Tests.Resources.Tables;

[Collection("Runtime")]
public sealed class ScriptTableTests : IDisposable
{
    /// <summary>
    /// This initializer runs before the constructor's body, so the files are in place before
    /// anything is exported. Two fish share the id 9 to show which row a key finds, and the column
    /// marked with # must not reach the scripts. The worths are 2^24 + 1, which a float can't hold,
    /// and -(2^53 - 1), which a double still holds exactly.
    /// </summary>
    private readonly TableFiles _files = new()
    {
        ["fish.csv"] = "id:u16,name:string,weight:float,#note:string,rare:bool\n7,鲤鱼,0.1,common,0\n9,鳜鱼,2.5,,1\n9,河豚,0.5,,1",
        ["prizes.csv"] = "id:u32,name:string,worth:i64\n20000001,莲子,16777217\n20000002,桂花,-9007199254740991",
        ["empty.csv"] = "id:u16",
        ["configs/ServerList.xml"] = """
            <Servers><Group name="清溪"><Server id="1" name="临水"/><!-- closed --><Server id="2"/></Group><Group name="空"/></Servers>
            """,
    };

    private readonly SarvilState _state;

    public ScriptTableTests()
    {
        _state = new SarvilState();
        Export2Lua.Export(_state.L);
    }

    /// <summary>
    /// Without a key column rows are numbered from 1 and repeated ids stay. With one, the last row
    /// of a key wins and the key's own field is missing from the row. The doubled parentheses cut a
    /// call's results to exactly one value for tostring.
    /// </summary>
    [Theory]
    [InlineData("local t = G.LoadCSV('fish.csv') return #t .. t[1].name .. t[3].id", "3鲤鱼9")]
    [InlineData("local t = G.LoadCSV('fish.csv', 'id') return t[9].name .. tostring(t[9].id) .. tostring(t[9].note) .. tostring(t[7].rare)",
        "河豚nilnilfalse")]
    [InlineData("return tostring((G.LoadCSV('fish.csv', 'none')))", "nil")]
    [InlineData("return tostring((G.LoadCSV('missing.csv')))", "nil")]
    [InlineData("return type(G.LoadCSVObject('empty.csv', 'id')) .. tostring(next(G.LoadCSV('empty.csv')))", "tablenil")]
    [InlineData("local ok, r = G.GetCSVRow(G.LoadCSVObject('fish.csv', 'id'), 9) return tostring(ok) .. r.name .. tostring(r.id)",
        "true河豚nil")]
    [InlineData("local ok, r = G.GetCSVRow(G.LoadCSVObject('fish.csv', 'name'), '鳜鱼') return r.weight .. ''", "2.5")]
    [InlineData("local ok, r = G.GetCSVRow(G.LoadCSVObject('fish.csv', 'weight'), 0.1) return r.name", "鲤鱼")]
    [InlineData("local ok, r = G.GetCSVRow(G.LoadCSVObject('fish.csv'), 1) return r.name .. r.id", "鲤鱼7")]
    [InlineData("local ok, r = G.GetCSVRow(G.LoadCSVObject('fish.csv'), 0) return tostring(ok) .. tostring(r)", "truenil")]
    [InlineData("return tostring(G.GetCSVRow(nil, 1))", "false")]
    [InlineData("""
        local t = G.LoadCSV('prizes.csv', 'id')
        return ('%s%d%s%d'):format(t[20000001].name, t[20000001].worth, t[20000002].name, t[20000002].worth)
        """, "莲子16777217桂花-9007199254740991")]
    public void Scripts_read_tables(string script, string expected) => Assert.Equal(expected, Run(script));

    [Fact]
    public void Scripts_read_the_server_list()
    {
        DataManager.ReadServerList();
        // In the expected text, 22 is the second server's id followed by the number of servers, so
        // the XML comment between them isn't counted. The closing 0 belongs to the group without
        // servers, which is still listed.
        Assert.Equal("清溪临水22空0", Run("""
            local g = G.GetGroupServers()
            return g[1].name .. g[1].servers[1].name .. g[1].servers[2].id .. #g[1].servers .. g[2].name .. #g[2].servers
            """));
    }

    public void Dispose()
    {
        _state.Dispose();
        _files.Dispose();
    }

    /// <summary>
    /// The script follows on the same line, so G is a local that the whole script can see.
    /// </summary>
    private object? Run(string script) => _state.doString("local G = GlobalExport " + script);
}
