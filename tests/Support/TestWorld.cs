using System.Collections.Concurrent;
using System.Numerics;
using Corelay.Formats;
using Engine;
using Sarvil;

namespace Corelay.TestSupport;

/// <summary>
/// The client in the middle of a game, without socket, thread or sleep: all managers, the demo's tables, real Lua, a small ground and
/// a seeded random source. The test plays the server and turns the clock. An error in the log that the test hasn't taken fails it.
/// </summary>
public sealed class TestWorld : TestRun
{
    public const uint HeroId = 1;
    public const int SceneId = 1;

    /// <summary>The demo's sword fighter.</summary>
    public const ushort HeroJob = 2;

    private const int MaxFramesToWait = 3000;
    private const string Grid = "configs/block/Test/Test";

    /// <summary>40 by 40 units, flat and free.</summary>
    private static readonly string s_meadow = ". 0 free\n\n" + string.Join('\n', Enumerable.Repeat(new string('.', 40), 40));

    private static readonly ConcurrentDictionary<string, (byte[] Grid, byte[] Mesh)> s_grounds = [];

    private readonly ByteBuffer _incoming = new();
    private readonly ByteBuffer _reading = new();

    // Kept without garbage, so that a test can count the client's own.
    private readonly List<byte> _sentBytes = new(1 << 16);
    private readonly List<(int Start, int Length)> _sent = new(1 << 12);
    private uint _lastId = 100;

    /// <param name="prepare">Changes tables and files before the client reads them.</param>
    /// <param name="ground">A <see cref="GroundDrawing"/>.</param>
    public TestWorld(Action<TestContent>? prepare = null, string? ground = null, float secondsPerFrame = 1 / 30f)
        : this(secondsPerFrame, content =>
        {
            content["script/Main.lua"] = "function Main() end";
            content.SetRows("configs/scene/sceneTrigger.csv");
            prepare?.Invoke(content);
        })
    {
        Connect();
        LayGround(ground ?? s_meadow);
    }

    private TestWorld(float secondsPerFrame, Action<TestContent> prepare)
        : base(() => GameClient.Start(Options(secondsPerFrame, loadsInline: true), new DeploymentSettings()))
    {
        Runtime.Clock.BudgetClock = () => BudgetMilliseconds;
        Runtime.Log.LowestKind = LogKind.Warning;
        prepare(Content);
        Boot();
    }

    public TestContent Content { get; } = new();

    /// <summary>What frame budgets read. It stands still unless the test moves it, so no budget is ever spent by itself.</summary>
    public double BudgetMilliseconds { get; set; }

    public LogicManager Logic => LogicManager.Instance!;

    public LocalPlayer Hero => ActorMgr.localPlayer ?? throw new InvalidOperationException("Call SpawnHero first.");

    /// <summary>The demo as it is, scripts and art, on its way to the login screen: no link and no ground yet.</summary>
    public static TestWorld OfDemoGame(float secondsPerFrame)
    {
        var world = new TestWorld(secondsPerFrame, content =>
        {
            content.UsesDemoArt = true;
            content.Add("configs/preload.csv", TestContent.OfDemo("configs/preload.csv")!);
        });
        world.Manager<GameManager>().OnThreadFinish();
        return world;
    }

    public T Manager<T>() where T : Manager => Facade.AppGameManager.GetComponent<T>()!;

    /// <summary>A message of the scene server, handled within the call.</summary>
    public void Receive<T>(in T message) where T : struct, IMessage<T>
    {
        _incoming.Reset(null);
        _incoming.Write(message);
        MessageDispatcher.CltLogicDispatcher.Dispatch(_incoming);
    }

    /// <summary>The same as plain bytes, the id first.</summary>
    public void Receive(params byte[] message)
    {
        _reading.Monopolize(message, message.Length);
        MessageDispatcher.CltLogicDispatcher.Dispatch(_reading);
    }

    /// <summary>The messages of that kind that the client has sent to the scene server, oldest first.</summary>
    public List<T> Sent<T>() where T : struct, IMessage<T>
    {
        List<T> found = [];
        foreach (byte[] packet in SentPackets)
        {
            var buffer = new ByteBuffer();
            buffer.Monopolize(packet, packet.Length);
            if (buffer.TryRead(out T message))
                found.Add(message);
        }
        return found;
    }

    public IEnumerable<byte[]> SentPackets => _sent.Select(packet => _sentBytes.GetRange(packet.Start, packet.Length).ToArray());

    public void ForgetSent()
    {
        _sent.Clear();
        _sentBytes.Clear();
    }

    /// <summary>The server's way into a scene. The local player stands ready at the end, with his model, 1000 health and speed 5.</summary>
    public LocalPlayer SpawnHero(float x = 20, float z = 20)
    {
        Receive(new S2C.SelfGlobalId(HeroId));
        Describe(HeroId, ActorType.ePlayer, HeroJob, x, z);
        var entering = new SceneEventArgs(LogicManager.sceneId, SceneId, (int)x, (int)z);
        Manager<EventManager>().FireEvent(EventName.OnMateReady, this, entering);
        Manager<EventManager>().FireEvent(EventName.OnSceneReady, this, entering);
        Receive(new S2C.SetPos(HeroId, WireUnits.ToPixels(x), WireUnits.ToPixels(z)));
        Receive(new S2C.ReadyForRun());
        Settle();
        return Hero;
    }

    /// <summary>
    /// An actor of the server, with 1000 health; gives his id. Without a config id he is the first of his table. His model
    /// comes with the next frames: see <see cref="Settle"/>.
    /// </summary>
    public uint Announce(ActorType kind, float x, float z, ushort configId = 0, uint owner = 0)
    {
        Describe(++_lastId, kind, configId != 0 ? configId : FirstConfigId(kind), x, z, owner);
        return _lastId;
    }

    /// <summary>The same, and waits for his model.</summary>
    public CustomActor Spawn(ActorType kind, float x, float z, ushort configId = 0, uint owner = 0)
    {
        uint id = Announce(kind, x, z, configId, owner);
        Settle();
        return ActorMgr.GetActor(id) ?? throw new InvalidOperationException($"The client made no {kind} of row {configId}.");
    }

    /// <summary>A gate, drop or other object of the scene, with its model.</summary>
    public CustomActor Spawn(SceneObjType kind, float x, float z, uint configId = 1, byte configType = 0)
    {
        Receive(new S2C.SceneObjDesc(++_lastId, configId, kind, configType));
        Receive(new S2C.CreateStaticFollower(_lastId, WireUnits.ToPixels(x), WireUnits.ToPixels(z)));
        Receive(new S2C.DataEnd(_lastId));
        Settle();
        return ActorMgr.GetActor(_lastId) ?? throw new InvalidOperationException($"The client made no {kind} of row {configId}.");
    }

    /// <summary>Runs the frames in which the loads that were begun arrive, and those that follow from them.</summary>
    public void Settle() => Frames(15);

    /// <summary>Runs a piece of script and gives what it returns: several values as an array, numbers as doubles.</summary>
    public object? Lua(string text) => SarvilState.main!.doString(text);

    /// <summary>The link stands: the managers begin to listen. A new world is connected.</summary>
    public void Connect() => AppFacade.Instance.SendMessageCommand(NotiConst.INIT_MANAGERS);

    public void Disconnect() => AppFacade.Instance.SendMessageCommand(NotiConst.UNINIT_MANAGERS);

    /// <summary>Takes the errors that the test expects out of the log, and gives their texts.</summary>
    public List<string> TakeErrors()
    {
        List<string> errors = [.. Errors];
        Entries.RemoveAll(entry => entry.Kind >= LogKind.Error);
        return errors;
    }

    /// <summary>Puts a drawn ground and a main camera in the place of a loaded scene.</summary>
    public void LayGround(string drawing)
    {
        (byte[] grid, byte[] mesh) = s_grounds.GetOrAdd(drawing, _ =>
        {
            GroundDrawing ground = GroundDrawing.Parse(drawing);
            return (ground.ToWalkGrid().Write(), ground.ToWalkMesh().Write());
        });
        Content.Add($"{Grid}.block", grid);
        Content.Add($"{Grid}.pav", mesh);
        Logic.MateScene.LoadMateInfo($"{Grid}.block");
        NavMesh.LoadNav($"{Grid}.pav");
        if (Camera.Main is not null)
            return;
        var camera = new SceneObject("Main Camera");
        camera.AddComponent<Camera>().Transform.EulerAngles = new Vector3(45, 0, 0);
        new SceneObject("Effect").Transform.SetParent(camera.Transform, keepWorldPlacement: false);
    }

    public override void Until(Func<bool> isSo)
    {
        for (int frames = 0; !isSo(); frames++)
        {
            if (frames == MaxFramesToWait)
                throw WaitedTooLong();
            Frames(1);
        }
    }

    public override void Dispose()
    {
        base.Dispose();
        if (Entries.Find(entry => entry.Kind >= LogKind.Error) is { } first)
            throw new InvalidOperationException(
                $"The log holds errors that the test didn't take:\n{string.Join('\n', Errors.Take(10))}\n{first.Stack}");
    }

    private ushort FirstConfigId(ActorType kind) => kind switch
    {
        ActorType.ePlayer or ActorType.eArenaRobot or ActorType.eActorOffLinePlayer => HeroJob,
        ActorType.eMonster => DataManager.GetCSVLoader("configs/monster/monster.csv",
            cache: false)!.Read<MonsterInfo>().Select(row => (ushort)row.Id).First(),
        _ => 1,
    };

    private void Boot()
    {
        EngineObject.DestroyNow(SceneObject.Find("Main"));
        SceneObject.Find("UICamera")!.KeepAcrossLevels();
        Content.Serve();
        GameConnection.Instance.Loopback = Keep;
        Main.OnWritePermissionSuc();
        GameManager game = Manager<GameManager>();
        game.Enabled = false;
        Routine boot = Logic.StartRoutine(game.BootInPlace());
        Until(() => boot.IsDone);
    }

    private void Keep(Clt2GateProtocol type, ReadOnlySpan<byte> packet)
    {
        if (type != Clt2GateProtocol.eRawPacket)
            return;
        _sent.Add((_sentBytes.Count, packet.Length));
        _sentBytes.AddRange(packet);
    }

    private void Describe(uint id, ActorType kind, ushort configId, float x, float z, uint owner = 0)
    {
        CampDefine camp = kind == ActorType.eMonster ? CampDefine.Monster : CampDefine.Player;
        Receive(new S2C.ActorDesc(id, kind, camp, Level: 10, Speed: 500, configId, DirX: 0, DirZ: 100, SkillSpeedUp: 100, owner));
        Receive(new S2C.CreateStaticFollower(id, WireUnits.ToPixels(x), WireUnits.ToPixels(z)));
        if (kind == ActorType.ePlayer)
            Receive(new S2C.PlayerExtDesc { ActorId = id, Name = $"Player {id}", CharId = id });
        Receive(new S2C.BattleData(id, Hp: 1000, MaxHp: 1000, SceneAreaId: 0, BattleMode.ePeace, Shield: 0, MaxShield: 0));
        Receive(new S2C.DataEnd(id));
    }
}
