/*
 * Tests the web requests and the JSON readers that GlobalExport gives to scripts. Requests go to a
 * FileServer on this machine that serves the world's temporary folder, and the test waits until
 * the script's callback has stored an answer. JSON is read by both JsonToLua and JsonToLuaRec, and
 * describe turns the tables into text that can be compared.
 */
using Corelay.Demo.Server;

namespace Client.Tests.ScriptApi;

/// <summary>
/// Classes of one xUnit collection don't run at the same time, which matters here because a test
/// sets the static Main.main.
/// </summary>
[Collection("Runtime")]
public sealed class WebTests : IDisposable
{
    private readonly TestWorld _world = new();

    public WebTests() => _world.Lua("G = GlobalExport" + LuaText.Describe);

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// A failed request still calls back, with an empty text, and logs one error. Entries without a
    /// name are left out of a form, true is sent as 0, and a &amp; in a value is escaped. A body
    /// that is no table must not answer ahead of the valid request after it.
    /// </summary>
    [Theory]
    [InlineData("G.Get(site .. '/news.txt', done)", "河 rises", 0)]
    [InlineData("G.Get(site .. '/gone?token=secret', done)", "", 1)]
    [InlineData("G.Get('no address', done)", "", 1)]
    [InlineData("G.Get(site .. '/news.txt') G.Post(site .. '/echo', { name = 'a&b' }, done)", "name=a%26b", 0)]
    [InlineData("G.Post(site .. '/echo', { 'unnamed', 'too', n = 1.5 }, done)", "n=1.5", 0)]
    [InlineData("G.Post(site .. '/echo', 'no table', done) G.Post(site .. '/echo', { on = true }, done)", "on=0", 0)]
    public void A_request_is_answered_with_its_text_or_with_nothing(string request, string expected, int errors)
    {
        File.WriteAllText(Path.Combine(_world.Runtime.Folders.Temporary, "news.txt"), "河 rises");
        using var server = new FileServer(_world.Runtime.Folders.Temporary);
        Main.main = new Engine.SceneObject("Main").AddComponent<Main>();
        Main.main.Enabled = false;
        // Only the first answer is kept, so a later callback can't change what is compared.
        _world.Lua($"site = 'http://127.0.0.1:{server.Port}' function done(...) answer = answer or describe(...) end {request}");
        // The reply comes over a real socket, so the wait goes by real time. An empty answer ends
        // it too, as only nil means that nothing has come yet.
        _world.UntilInRealTime(() => _world.Lua("return answer") is not null);
        Assert.Equal(expected, _world.Lua("return answer"));
        Assert.DoesNotContain(_world.Errors, line => line.Contains("secret", StringComparison.Ordinal));
        Assert.Equal(errors, _world.TakeErrors().Count);
    }

    /// <summary>
    /// JsonToLua keeps only texts, while JsonToLuaRec also keeps whole numbers, booleans and nested
    /// objects. Fractions, lists and null are dropped by both. Half a surrogate pair becomes
    /// U+FFFD, but an escaped backslash before ud83d is plain text. The error count is for both
    /// calls together.
    /// </summary>
    [Theory]
    [InlineData("""{"a":"x","b":1,"c":true}""", "{a=x}", "{a=x b=1 c=true}", 0)]
    [InlineData("""{"f":1.5,"l":[1],"n":null,"o":{"p":{"q":-9000000000}}}""", "{}", "{o={p={q=-9000000000}}}", 0)]
    [InlineData("""{"code":1,"name":"a\ud83d"}""", "{name=a\uFFFD}", "{code=1 name=a\uFFFD}", 0)]
    [InlineData("""{"\udc00":"\\ud83d \ud83d\ud83d\ude00"}""", "{\uFFFD=\\ud83d \uFFFD😀}", "{\uFFFD=\\ud83d \uFFFD😀}", 0)]
    [InlineData("[1]", "", "{}", 1)]
    [InlineData("""{"a":""", "", "{}", 2)]
    [InlineData("", "", "", 0)]
    public void Json_becomes_tables(string json, string flat, string nested, int errors)
    {
        // Lua reads no escapes within [=[ ]=], so the JSON arrives unchanged. With plain [[ ]] the
        // text [1] would end too early, at its own bracket.
        Assert.Equal(flat, _world.Lua($"return describe(G.JsonToLua([=[{json}]=]))"));
        Assert.Equal(nested, _world.Lua($"return describe(G.JsonToLuaRec([=[{json}]=]))"));
        Assert.Equal(errors, _world.TakeErrors().Count);
    }

    [Theory]
    [InlineData(60, 60)]
    [InlineData(100_000, 1)]
    public void Json_may_be_deep_but_not_bottomless(int levels, double read)
    {
        // Each step down a table adds 1, so 60 levels give 60. Text that is too deep gives an
        // empty table, which counts as 1, and one error.
        Assert.Equal(read, _world.Lua($$"""
            local found, depth = G.JsonToLuaRec(('{"a":'):rep({{levels}}) .. "1" .. ("}"):rep({{levels}})), 0
            while type(found) == "table" do found, depth = found.a, depth + 1 end
            return depth
            """));
        Assert.Equal(levels == read ? 0 : 1, _world.TakeErrors().Count);
    }
}
