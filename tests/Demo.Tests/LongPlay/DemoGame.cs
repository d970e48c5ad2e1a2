using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;
using Engine;

namespace Demo.Tests.LongPlay;

/// <summary>
/// The whole demo on one thread, without window or socket: the client with the real scripts and art, the world server, and a link
/// between them that the test can cut. Server and client share one clock.
/// </summary>
internal sealed class DemoGame : IDisposable
{
    public const string Name = "Ann";
    public const float SecondsPerFrame = 0.05f;

    private readonly LoopbackGate _gate;
    private Link? _link;

    public DemoGame(float secondsPerFrame = SecondsPerFrame, Random? dice = null)
    {
        Client = TestWorld.OfDemoGame(secondsPerFrame);
        Server = new GameWorld(new GameData(path => TestContent.OfDemo(path)!), dice ?? new Random(7))
        {
            Failed = error => Log.Exception(error, "Server"),
        };
        _gate = new LoopbackGate(Server);
        GameConnection.Instance.Loopback = (type, packet) => _link?.Send(type, packet.ToArray());
        GameConnection.Instance.LoopbackSwitch = Switch;
        Client.Stepped += () =>
        {
            GameConnection.Instance.FilePayloads();
            Server.Tick(ServerStandsStill ? 0 : secondsPerFrame);
            SortLog();
        };
        Until("the login screen is there", () => Shows("Login"));
    }

    public TestWorld Client { get; }

    public GameWorld Server { get; }

    /// <summary>The server still answers, but nothing in its world moves on.</summary>
    public bool ServerStandsStill { get; set; }

    /// <summary>Hears each scene message that the server sends.</summary>
    public Action<byte[]>? Overhear { get; set; }

    /// <summary>Every other error in the log fails the test in the frame in which it is written.</summary>
    public Predicate<LogEntry> Tolerates { get; set; } = _ => false;

    /// <summary>What the test is doing, for the message of a failure.</summary>
    public string Occasion { get; set; } = "";

    public int SceneChanges { get; private set; }

    /// <summary>How many blows and skills have reached the server.</summary>
    public int Attacks { get; private set; }

    public int ToleratedErrors { get; private set; }

    /// <summary>The player's character as the server has him.</summary>
    public Hero? Hero => Server.Players.Find(Name);

    /// <summary>The same as the client has him.</summary>
    public static LocalPlayer? Self => ActorMgr.localPlayer;

    /// <summary>Both sides agree on who and where he is, and his HUD is open.</summary>
    public bool IsInWorld =>
        Hero is { IsLoading: false } hero && Self?.globalId == hero.Id && LogicManager.sceneId == hero.SceneId
        && NetworkManager.IsDispatching && Screen("Hud") is not null;

    public double Seconds => Client.Runtime.Clock.RealTime;

    public static bool Shows(string screen) => Screen(screen) is { IsActiveInHierarchy: true };

    public void Frames(int count) => Client.Frames(count);

    public void Wait(float seconds) => Client.Advance(seconds);

    /// <summary>The question is asked before each frame, and may also act.</summary>
    public void Until(string what, Func<bool> isSo, double seconds = 30)
    {
        for (double end = Seconds + seconds; !isSo(); Frames(1))
        {
            if (Seconds > end)
                Assert.Fail($"Waited {seconds} s in vain until {what}. {State}");
        }
    }

    public void Expect(bool isSo, string otherwise)
    {
        if (!isSo)
            Assert.Fail($"{otherwise}. {State}");
    }

    /// <summary>Runs a line of script in which each module goes by its own name.</summary>
    public object? Script(string line) => Client.Lua($"""
        local Calls, Session, Events = require("net/Calls"), require("net/Session"), require("core/Events")
        local Goal, Story, Screen, Booths = require("game/Goal"), require("game/Story"), require("core/Screen"), require("booths/Booths")
        {line}
        """);

    /// <summary>Gives him what he has at a station of the story and brings him there. It doesn't wait for the scene.</summary>
    public void StartAt(string station)
    {
        Server.Players.StartAt(Name, station);
        if (Shows("Login"))
            LogIn();
    }

    public void LogIn() => Script($"Session.Begin('{Name}', GlobalExport.GetGroupServers()[1].servers[1])");

    public void UntilInWorld()
    {
        Until("he is in the world", () => IsInWorld, seconds: 60);
        Frames(3);
    }

    /// <summary>The server takes him elsewhere, as a gate would.</summary>
    public void Transport(int sceneId, Vector2 place) => Server.Movement.Travel(Hero!, sceneId, place);

    public void LogOut()
    {
        Script("Session.End()");
        Until("the login screen is back", () => Shows("Login") && LogicManager.sceneId == 0);
    }

    /// <summary>What the server has sent is still delivered; what the client sends from now on is lost.</summary>
    public void CutLink()
    {
        if (_link is not { } link)
            return;
        _link = null;
        Server.Post(() => Server.Players.Drop(link));
        Report(NetworkEvent.Disconnect);
    }

    /// <summary>Arrives as a scene message of the server's would.</summary>
    public void Inject(ReadOnlySpan<byte> message)
    {
        _gate.Send(message.ToArray());
        _gate.Deliver();
    }

    public void Dispose() => Client.Dispose();

    private string State =>
        $"{Occasion}: at {Seconds:0.00} s, step {Hero?.Step.Id}, scene {Hero?.SceneId}, server at {Hero?.Position}, " +
        $"client at {Self?.GetPlanePositon()} in scene {LogicManager.sceneId}, screens: {string.Join(' ', Screens)}";

    private static IEnumerable<string> Screens => SceneObject.Find("Canvas/Screens") is { Transform: var layer }
        ? layer.Children().Select(screen => screen.Name)
        : [];

    private static SceneObject? Screen(string name) => SceneObject.Find("Canvas/Screens")?.FindChild(name);

    private static void Report(NetworkEvent happened) =>
        NetworkManager.AddNetEvent(new NetPacket { connId = GameConnection.Instance.GetConnId(), ev = happened });

    private void Switch(bool isWanted)
    {
        CutLink();
        if (!isWanted)
            return;
        _link = new Link(this);
        Report(NetworkEvent.Connected);
        Report(NetworkEvent.InitKey);
    }

    private void SortLog()
    {
        List<LogEntry> errors = Client.Entries.FindAll(entry => entry.Kind >= LogKind.Error);
        Client.Entries.Clear();
        ToleratedErrors += errors.RemoveAll(Tolerates);
        if (errors.Count > 0)
            Assert.Fail($"{State}\n{string.Join('\n', errors.Select(error => $"{error.Text}\n{error.Stack}").Take(2))}");
    }

    private sealed class Link(DemoGame game) : IPlayerLink
    {
        public void Send(Clt2GateProtocol type, byte[] packet) => game.Server.Post(() =>
        {
            if (type == Clt2GateProtocol.eRawPacket)
                game.Attacks += Body().TryRead(out C2SBattle.NormalAttack _) || Body().TryRead(out C2SBattle.SkillAttack _) ? 1 : 0;
            game._gate.PassOn(this, type, packet);

            ByteBuffer Body() => new(packet, takeOver: true);
        });

        void IPlayerLink.Send(ReadOnlySpan<byte> message)
        {
            if (game._link != this)
                return;
            game.Overhear?.Invoke(message.ToArray());
            game.Inject(message);
        }

        void IPlayerLink.Call(ToClient call)
        {
            if (game._link != this)
                return;
            game.SceneChanges += call is ToClient.LoadScene ? 1 : 0;
            game._gate.Call(call);
            game._gate.Deliver();
        }

        void IPlayerLink.Close()
        {
            if (game._link == this)
                game.CutLink();
        }
    }
}
