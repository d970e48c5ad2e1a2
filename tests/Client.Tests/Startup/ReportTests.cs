/*
 * Checks the reports that the client sends by receiving them on a local HTTP server and decoding
 * their forms. The constructor points both report addresses at that server, so the server has to
 * exist first to give its port. A disabled Main component makes the reports, frames of the world
 * let them go out, and Record and Fields turn a received form back into texts. Where a number of
 * reports is the limit, more frames run after it is reached, so that a surplus one would be
 * noticed.
 */
using System.Net;
using System.Text.Json;
using Corelay.Demo.Server;
using Engine;

namespace Client.Tests.Startup;

/// <summary>What leaves the client, seen from the services that take it.</summary>
[Collection("Runtime")]
public sealed class ReportTests : IDisposable
{
    private const string Key = "0123456789abcdef0123456789abcdef";

    private readonly TestRun _world = new();
    private readonly FileServer _server = new(Path.GetTempPath());

    public ReportTests() => DeploymentSettings.Current = new DeploymentSettings
    {
        TelemetryServer = $"http://127.0.0.1:{_server.Port}",
        BugLogServer = $"http://127.0.0.1:{_server.Port}",
        SigningKey = Key,
    };

    public void Dispose()
    {
        _server.Dispose();
        _world.Dispose();
    }

    [Fact]
    public void A_mark_is_a_signed_record_of_texts_and_a_step_of_the_start_is_sent_once()
    {
        Main main = Reporter();
        main.Rig(RbiType.ePlot, "河 \"7\"", RbiState.eStart, 12);
        main.Rig(RbiType.eClient, "2", RbiState.eStep3);
        // Repeats the step before it: four calls are made, but three reports are expected.
        main.Rig(RbiType.eClient, "2", RbiState.eStep3);
        main.Rig(RbiType.ePlot, "8", RbiState.eStart);
        _world.Until(() => _server.Reports.Count == 3);
        _world.Frames(20);

        // Reading into a dictionary of strings fails on a bare JSON number, so this also shows
        // that the values were sent as texts. The marks are then found by content, not by their
        // order of arrival.
        Dictionary<string, string>[] marks = [.. _server.Reports.Select(r => Record(r.Form))];
        Dictionary<string, string> plot = marks.Single(m => m["mark_nums"] == "12");
        Assert.Equal(("rbi", "3", "河 \"7\"", "1", "0"),
            (plot["log_type"], plot["mark"], plot["mark_value"], plot["state"], plot["role_id"]));
        Assert.Equal(Util.md5($"10022{plot["date"]}{Key}"), plot["sign"]);
        Assert.Equal(21, plot.Count);
        Assert.Single(marks, m => m["mark"] == "1");
    }

    [Fact]
    public void An_error_is_uploaded_200_times_at_most()
    {
        Main main = Reporter();
        // The two texts differ by a trailing space and take turns, 125 times each. Neither reaches
        // 200 alone, so the limit has to count them together.
        for (int i = 0; i < 250; i++)
            main.LogError(i % 2 == 0 ? "the bridge is gone" : "the bridge is gone ");
        _world.Until(() => _server.Reports.Count == 200);
        _world.Frames(20);
        Assert.Equal(200, _server.Reports.Count);
        Assert.Equal("the bridge is gone", Fields(_server.Reports.First().Form)["bugDesc"].Trim());
    }

    [Fact]
    public void Errors_of_the_log_are_uploaded_without_the_scripts_variables()
    {
        Main reporter = Reporter();
        Main.main = reporter;
        LogSaver.Start();
        Log.Warning("the bridge creaks");
        var other = new Thread(() => Log.Error("another thread's error stays here"));
        other.Start();
        // The other thread's error must be logged before the frame below; otherwise its absence
        // from the reports would prove nothing.
        other.Join();
        _world.Frames(1);
        Log.Error("attempt to index nil\nstack traceback:\n\tbridge.lua:3\n- stack1\n    password=secret\n");
        _world.Until(() => !_server.Reports.IsEmpty);
        string text = Fields(Assert.Single(_server.Reports).Form)["bugDesc"];
        Assert.StartsWith("logString:attempt to index nil\nstack traceback:\n\tbridge.lua:3\n\r\nstackTrace:", text);
        Assert.DoesNotContain("secret", text);
    }

    /// <summary>
    /// The first row has an HTTPS address, so there it is review mode that holds the reports back.
    /// The other two are outside review mode and are stopped by the address: plain HTTP to a host
    /// that is not local, or none at all.
    /// </summary>
    [Theory]
    [InlineData(true, "https://reports.example")]
    [InlineData(false, "http://reports.example")]
    [InlineData(false, "")]
    public void Nothing_leaves_in_review_mode_nor_in_the_clear(bool inReview, string server)
    {
        DeploymentSettings.Current = DeploymentSettings.Current with { TelemetryServer = server, BugLogServer = server };
        SystemDefine.bPingIOS = inReview;
        Main main = Reporter();
        main.Rig(RbiType.eClient, "2", RbiState.eStep3, 4);
        main.LogError("the bridge is gone");
        _world.Frames(5);
        // A mark that was kept back still counts as not sent.
        Assert.False(Runtime.Current.Settings.Has("Ri1342"));
        if (inReview)
            Assert.Equal("eClient markValue: 2 RbiState: eStep3 mark_num: 4", CrashReports.Instance.ReviewNote);
        Assert.Empty(_world.Entries);
    }

    /// <summary>The entry component without its start.</summary>
    private static Main Reporter()
    {
        Main main = new SceneObject("reports").AddComponent<Main>();
        main.Enabled = false;
        return main;
    }

    internal static Dictionary<string, string> Record(string form) =>
        JsonSerializer.Deserialize<Dictionary<string, string>>(Fields(form)["data"])!;

    /// <summary>
    /// Splits first and decodes afterwards, because a decoded &amp; or = inside a value would be
    /// taken for a separator.
    /// </summary>
    private static Dictionary<string, string> Fields(string form) =>
        form.Split('&').Select(f => f.Split('=')).ToDictionary(f => f[0], f => WebUtility.UrlDecode(f[1]));
}
