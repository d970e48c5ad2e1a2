/*
 * Builds the world that the actor tests run in and gives them short ways to drive and observe it.
 * The world is created on the first read of World, or by an explicit Start when a test needs extra
 * content, which therefore has to come first. Start writes the config tables, spawns the hero and
 * then installs the Lua spies. Helpers send the messages a server would send and let frames pass,
 * while Plate, Effects and Calls turn the outcome into values that are easy to compare.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.ActorKinds;

/// <summary>
/// A world with the hero at (20, 20), rows of its own for every kind of actor, and scripts that note how they are called.
/// </summary>
public abstract class Stage : IDisposable
{
    protected const string Monsters = "configs/monster/monster.csv";
    protected const uint Hero = TestWorld.HeroId;

    /// <summary>A monster whose name and HP bar always show.</summary>
    protected const ushort Toad = 900;

    protected const string ToadRow = "Name=Toad;Level=3;ModelId=900;Height=1;Scale=1000;bShowTargetInfo=1";

    /// <summary>
    /// Start writes a row for each of these, with the asset name "fx" plus the id, and Effects
    /// reads the id back out of that name.
    /// </summary>
    private static readonly uint[] s_effects = [653, 2261, 2263, 9001, 9002, 9003];

    private TestWorld? _world;
    /// <summary>
    /// Raised before use, so the first thing announced gets 5001.
    /// </summary>
    private uint _lastId = 5000;

    protected TestWorld World => _world ?? Start();

    public void Dispose()
    {
        _world?.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Fails the test if the actor is missing or of another type; derived types pass.
    /// </summary>
    protected static T Actor<T>(uint id) where T : CustomActor => Assert.IsAssignableFrom<T>(ActorMgr.GetActor(id));

    /// <summary>The effects of this stage that can be seen, by id.</summary>
    protected static uint[] Effects() =>
    [
        .. from particles in SceneObject.FindComponents<ParticleSystem>()
           where particles.Name.StartsWith("fx", StringComparison.Ordinal) && particles.Transform.IsValidPos()
           let id = uint.Parse(particles.Name[2..].Split('_', '|')[0], System.Globalization.CultureInfo.InvariantCulture)
           orderby id
           select id,
    ];

    /// <summary>What a player sees of the plate: its lines from the foot up, with "[hp]" for the bar.</summary>
    protected static string Plate(CustomActor actor)
    {
        // Needs an actor whose plate has been built.
        PlateView view = actor.headTitleComp!.View!;
        Text[] lines = [view.Name, view.Union, view.Celebrity];
        (Transform Part, string Text)[] parts = [(view.HpBar.Transform, "[hp]"), .. lines.Select(line => (line.Transform, line.Value))];
        // A part counts as seen only if it and its parent both have a valid position and its text
        // is not empty.
        return string.Join(" | ", parts.Where(p => p.Part.IsValidPos() && p.Part.Parent!.IsValidPos() && p.Text != "").Select(p => p.Text));
    }

    protected TestWorld Start(Action<TestContent>? prepare = null)
    {
        _world = new TestWorld(content =>
        {
            // Replaces the whole language table. Row 1 makes names such as "Toad Lv3"; rows 19 and
            // 20 make a tombstone's countdown and its end.
            content["configs/lang/Lang8.csv"] = "nIndex:u32,sString:string\n1,{0} Lv{1}\n2,{0}'s {1}\n9,Good \n10,Fine \n"
                + "19,{0}:{1}:{2}\n20,Soon\n21,{0}{1}{2}\n22,Brave \n";
            SetGlobals(content, "nDropWaitTime,600,0", "fDropDistance,0,2", "fAutoGetTime,0,2", "fAutoGetDistance,0,6",
                "nNpcTaskOpen,9001,0", "nNpcTaskClose,9002,0", "nBossTombStoneId,45,0", "bUseMonPool,0,0", "bUseDropPool,0,0");
            content.SetRows("configs/effect/effect.csv", [.. s_effects.Select(id =>
                $"Id={id};AssetBundleName=Props/Prefabs/Effect/fx{id}.prefab;AssetName=fx{id};AttachPositon=1")]);
            content.AddRows(Monsters, $"Id={Toad};{ToadRow}");
            content.AddArchive("UI/Textures/Battle");
            // Runs last, so a test can add to or override the content above, and still before the
            // hero exists.
            prepare?.Invoke(content);
        });
        // The hero spawns before the call log is created, so nothing he triggers on arrival is in
        // it.
        _world.SpawnHero();
        // spy(name, ...) replaces a global function with one that notes its call and returns the
        // given answers, or nothing if there are none. Arguments go through tostring because
        // table.concat accepts only strings and numbers.
        _world.Lua("""
            calls = {}
            function spy(name, ...)
              local answers = {...}
              _G[name] = function(...)
                local args = {...}
                for i = 1, #args do args[i] = tostring(args[i]) end
                calls[#calls + 1] = name .. "(" .. table.concat(args, ",") .. ")"
                return unpack(answers)
              end
            end
            """);
        return _world;
    }

    protected void Spy(params string[] functions) => Array.ForEach(functions, name => World.Lua($"spy('{name}')"));

    /// <summary>The calls since the last look, as "Name(1,2) Other()".</summary>
    protected string Calls() => (string)World.Lua("local text = table.concat(calls, ' '); calls = {}; return text")!;

    /// <summary>With his model, close to the hero.</summary>
    protected T Spawn<T>(ActorType kind, ushort configId, float x = 21, float z = 21, uint owner = 0) where T : CustomActor
    {
        // Settling before the lookup lets the model load, so the caller gets a finished actor.
        uint id = World.Announce(kind, x, z, configId, owner);
        World.Settle();
        return Actor<T>(id);
    }

    protected Monster SpawnMonster(ushort configId = Toad, float x = 21, float z = 21) =>
        Spawn<Monster>(ActorType.eMonster, configId, x, z);

    /// <summary>No frame passes.</summary>
    protected uint AnnounceThing(SceneObjType kind, uint configId, float x, float z, Action<uint>? describe = null)
    {
        // Description first, then anything from describe, then the position in pixels, and DataEnd
        // last. The caller decides how much time passes afterwards, which lets a test act while
        // the thing is still loading.
        uint id = ++_lastId;
        World.Receive(new S2C.SceneObjDesc(id, configId, kind, ConfigType: 2));
        describe?.Invoke(id);
        World.Receive(new S2C.CreateStaticFollower(id, WireUnits.ToPixels(x), WireUnits.ToPixels(z)));
        World.Receive(new S2C.DataEnd(id));
        return id;
    }

    protected void MoveHero(float x, float z)
    {
        // The frames let gates and collectable things notice the new position.
        World.Hero.SetPosition(x, z);
        World.Frames(2);
    }

    protected void Remove(uint id) => World.Receive(new S2C.DestroyFollower(id));

    /// <summary>The first row of a key counts. Every switch that is named is on.</summary>
    private static void SetGlobals(TestContent content, params string[] rows)
    {
        const string Table = "configs/global.csv";
        // Cuts off only the header line, so the new rows land above the existing ones and win.
        // "nDropWaitTime,600,0" is written as "nDropWaitTime,600,0,,1,".
        string[] lines = content[Table]!.Split('\n', 2);
        content[Table] = string.Join('\n', [lines[0], .. rows.Select(row => $"{row},,1,"), lines[1]]);
    }
}
