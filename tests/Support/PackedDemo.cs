using Corelay.Demo.Launcher;
using Corelay.Demo.Server;
using Corelay.Formats;
using Engine;
using Sarvil;

namespace Corelay.TestSupport;

/// <summary>
/// The whole client with the packed demo, at medium quality, on a clock that only the caller moves. The demo's world runs on the same
/// thread, between the frames: what it sends arrives as scrambled bytes, as from the socket.
/// </summary>
public sealed class PackedDemo : TestRun, IPlayerLink
{
    public const float SecondsPerFrame = 1 / 30f;

    private const string Name = "Traveller";

    private readonly string _workedIn;
    private readonly FileServer _files;
    private readonly LoopbackGate _gate;
    private readonly ByteBuffer _message = new();
    private readonly ByteBuffer _sent = new() { Granularity = 1 << 16 };
    private readonly List<(Clt2GateProtocol Type, int Length)> _sentPackets = new(256);

    /// <summary>Stands at the login screen.</summary>
    public PackedDemo(bool withWindow) : this(Prepare(), withWindow) { }

    private PackedDemo((FileServer Files, string Package, string WorkedIn) place, bool withWindow)
        : base(() => GameClient.Start(new RuntimeOptions
        {
            Window = withWindow,
            ManualStep = SecondsPerFrame,
            DataFolder = "data",
            CacheFolder = "cache",
            ReadOnlyDataFolder = place.Package,
            ComponentAssemblies = [typeof(GameClient).Assembly],
        }))
    {
        (_files, _workedIn) = (place.Files, place.WorkedIn);
        World = new GameWorld(new GameData(_files.ReadPacked), new Random(1));
        _gate = new LoopbackGate(World);
        Runtime.Log.LowestKind = LogKind.Warning;
        Runtime.Settings.SetInt("SETTING_QUALITY_LEVEL_NEW", (int)QualityLevels.Medium);
        GameConnection.Instance.Loopback = Keep;
        Until(() => Sees("Login"));
    }

    public GameWorld World { get; }

    /// <summary>What happens between two frames. The demo's world, unless somebody else plays the server.</summary>
    public Action? Server { get; set; }

    /// <summary>The server puts the hero at a station of story/stations.csv. From the login screen he enters there.</summary>
    public void EnterAt(string station)
    {
        uint before = ActorMgr.localPlayerId;
        Server = null;
        World.Players.StartAt(Name, station);
        if (Sees("Login"))
        {
            Lua($"require('net/Link').Open = function() end require('net/Session').Begin('{Name}', {{ id = '1' }})");
            NetworkManager.AddNetEvent(new NetPacket { ev = NetworkEvent.Connected });
            NetworkManager.AddNetEvent(new NetPacket { ev = NetworkEvent.InitKey });
        }
        Until(() => ActorMgr.localPlayer is { model: not null } hero && hero.globalId != before && Sees("Hud") && !Sees("Fade"));
        PlayInRealTime(2);
    }

    public static object? Lua(string text) => SarvilState.main!.doString(text);

    /// <summary>The server's turn. It is no part of a frame's cost.</summary>
    public void Serve()
    {
        if (Server is null)
        {
            PassOnSent();
            World.Tick(SecondsPerFrame);
        }
        Server?.Invoke();
        _sent.Reset(null);
        _sentPackets.Clear();
    }

    /// <summary>The client's turn: the network thread's work on what was sent, and a frame.</summary>
    public void Frame()
    {
        _gate.Deliver();
        Runtime.Frame();
        GameConnection.Instance.FilePayloads();
    }

    /// <summary>Lets so much game time pass, with pauses in which other threads can load. Little of it is drawn.</summary>
    public void PlayInRealTime(float seconds)
    {
        double end = Runtime.Clock.RealTime + seconds;
        Until(() => Runtime.Clock.RealTime >= end);
    }

    public override void Until(Func<bool> isSo)
    {
        const int MaxFrames = 20_000, FramesBetweenPictures = 10;
        for (int frames = 0; !isSo(); frames++)
        {
            if (frames == MaxFrames)
                throw WaitedTooLong();
            Runtime.Drawing.SkipsFrames = frames % FramesBetweenPictures != 0;
            Serve();
            Frame();
            if (!Runtime.FinishLoads(Waiting.Limit))
                throw WaitedTooLong();

            // Downloads and the scripts' start have threads of their own.
            Thread.Sleep(1);
        }
        Runtime.Drawing.SkipsFrames = false;
    }

    /// <summary>A message of the scene server, for the next frame.</summary>
    public void Send<T>(in T message) where T : struct, IMessage<T>
    {
        _message.Reset(null);
        _message.Write(message);
        _gate.Send(_message.Bytes.AsSpan(0, _message.WritePosition));
    }

    void IPlayerLink.Send(ReadOnlySpan<byte> message) => _gate.Send(message.ToArray());

    void IPlayerLink.Call(ToClient call) => _gate.Call(call);

    void IPlayerLink.Close() { }

    public override void Dispose()
    {
        string folder = Environment.CurrentDirectory;
        base.Dispose();
        _files.Dispose();
        Environment.CurrentDirectory = _workedIn;
        Directory.Delete(folder, recursive: true);
        if (Errors.Any())
            throw new InvalidOperationException($"The log holds errors:\n{string.Join('\n', Errors.Distinct().Take(10))}");
    }

    private static (FileServer, string, string) Prepare()
    {
        DemoFolders demo = DemoFolders.Find();
        using (demo.TakeTurn())
            demo.Pack();
        var files = new FileServer(demo.Served);
        string workedIn = Environment.CurrentDirectory, game = Directory.CreateTempSubdirectory("corelay-").FullName;
        GameFolder.Prepare(game, files.Port, gatePort: 0, files.Photos.Keys);
        Environment.CurrentDirectory = game;
        SDL.SDL3.SDL_SetHint(SDL.SDL3.SDL_HINT_AUDIO_DRIVER, "dummy"u8);
        return (files, demo.Package, workedIn);
    }

    private static bool Sees(string screen) =>
        (SceneObject.Find("Canvas/Screens")?.FindChild(screen) ?? SceneObject.Find(screen)) is { IsActiveInHierarchy: true };

    private void Keep(Clt2GateProtocol type, ReadOnlySpan<byte> packet)
    {
        _sentPackets.Add((type, packet.Length));
        _sent.WriteSpan(packet);
    }

    private void PassOnSent()
    {
        foreach ((Clt2GateProtocol type, int length) in _sentPackets)
            _gate.PassOn(this, type, _sent.ReadBytes(length));
    }
}
