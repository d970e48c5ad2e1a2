using Corelay.Demo.Packer;
using Corelay.Demo.Server;
using Corelay.Game.ResourceLoader;
using Engine;

namespace Client.Tests.Startup;

/// <summary>The whole client in a folder of its own, started as a player starts it, against a real server.</summary>
internal sealed class BootRig : IDisposable
{
    private static readonly Lazy<string> s_packed = new(PackTables);

    private readonly string _folder = Directory.CreateTempSubdirectory("boot").FullName;
    private readonly string _before = Environment.CurrentDirectory;
    private TestRun? _run;

    /// <param name="script">The main script, from a loose folder; null takes the package's own.</param>
    /// <param name="versionReply">What the version service answers; null is the right answer.</param>
    public BootRig(string? script = null, string? versionReply = null)
    {
        string root = Path.Combine(s_packed.Value, "server");
        if (versionReply != null)
        {
            root = Path.Combine(_folder, "odd server");
            Directory.CreateDirectory(root);
            File.WriteAllText(Path.Combine(root, "ResVersion"), versionReply);
        }
        Server = new FileServer(root);
        Environment.CurrentDirectory = _folder;
        if (script != null)
        {
            string scripts = Directory.CreateDirectory("My Scripts/script").FullName;
            File.WriteAllText(Path.Combine(scripts, "Main.lua"), script);
            File.WriteAllText("ls.txt", Path.Combine(_folder, "My Scripts", "?.lua") + "\n");
        }
    }

    public FileServer Server { get; }

    public List<LogEntry> Entries => _run!.Entries;

    public IEnumerable<string> Errors => _run!.Errors;

    /// <summary>What the scripts printed.</summary>
    public IEnumerable<string> Printed => Entries.Where(e => e.Text.StartsWith("> ", StringComparison.Ordinal)).Select(e => e.Text[2..]);

    /// <summary>How often the version service was asked, whether or not it noticed.</summary>
    public int VersionRequests => Entries.Count(e => e.Text.EndsWith("/res/version.php", StringComparison.Ordinal));

    /// <summary>Every text that the loading line has shown.</summary>
    public List<string> LoadingLines { get; } = [];

    /// <summary>Title and text of the message box on the screen, or null.</summary>
    public string? Box => SceneObject.Find("MsgBox") is { } box && box.IsAlive()
        ? $"{Util.Get<Text>(box, "Panel/Title")!.Value}: {Util.Get<Text>(box, "Panel/Context")!.Value}"
        : null;

    public bool HasQuit => _run!.Runtime.IsQuitting;

    /// <param name="withPackage">Without it, everything has to come from the server.</param>
    public void Start(bool withVersionService = false, bool withPackage = true, bool withSdk = false)
    {
        string address = $"http://127.0.0.1:{Server.Port}";
        File.WriteAllText("AssetBundleServerURL.txt", (withVersionService ? "|" : "") + address);
        var options = new RuntimeOptions
        {
            ManualStep = 0.1f,
            DataFolder = Path.Combine(_folder, "player"),
            ReadOnlyDataFolder = Path.Combine(withPackage ? s_packed.Value : _folder, "data"),
            ComponentAssemblies = [typeof(GameClient).Assembly],
        };
        _run = new TestRun(() => GameClient.Start(options, new DeploymentSettings { VersionServer = address, SigningKey = "key" }));
        _run.Stepped += NoteLoadingLine;
        GameManager.SecondsToAnswer = Server.Faults.Silent ? 0.05f : (float)Waiting.Limit.TotalSeconds;
        if (withSdk)
            _run.Runtime.Assets.AddBuiltIn(typeof(BootRig).Assembly);
        _run.Runtime.Folders.Application = _folder;
    }

    public void Until(Func<bool> isSo) => _run!.Until(isSo);

    public void Frames(int count) => _run!.Frames(count);

    public void Strike(Key key)
    {
        _run!.Runtime.Input.Queue.KeyChange(key, down: true);
        Frames(1);
        _run.Runtime.Input.Queue.KeyChange(key, down: false);
        Frames(1);
    }

    /// <summary>The client ends, as when its window is closed.</summary>
    public void End() => _run!.Runtime.Dispose();

    public void Press(string button)
    {
        SceneObject face = SceneObject.Find("MsgBox")!.FindChild($"Panel/{button}")!;
        face.GetComponent<PointerClickEventTriggerListener>()!.OnPointerClick(new PointerEventData());
    }

    public void Dispose()
    {
        _run?.Dispose();
        Server.Dispose();
        Environment.CurrentDirectory = _before;
        Directory.Delete(_folder, recursive: true);
    }

    private void NoteLoadingLine()
    {
        string? line = Util.Get<Text>(SceneObject.Find("oLoadingPanel"), "oProgress/oLoadingText")?.Value;
        if (!string.IsNullOrEmpty(line) && (LoadingLines.Count == 0 || LoadingLines[^1] != line))
            LoadingLines.Add(line);
    }

    /// <summary>The demo's tables with a script that does nothing but begin the game.</summary>
    private static string PackTables()
    {
        string folder = Directory.CreateTempSubdirectory("packed").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(folder, recursive: true);
        string content = Path.Combine(folder, "content");
        Repository.CopyDemoTables(content);
        Directory.CreateDirectory(Path.Combine(content, "script"));
        File.WriteAllText(Path.Combine(content, "script", "Main.lua"), BootTests.BeginsTheGame);
        new ContentPacker(content, folder, "Linux").Pack();
        return folder;
    }
}
