/*
 * Supplies the actor tests with a world filled from small tables, and with short helpers to
 * create, move, change and inspect actors. World writes the tables before the runtime starts; the
 * New helpers then announce an actor through the server's messages, and Settled waits for his
 * loads. Record and Calls work as a pair: the first replaces Lua functions with ones that take
 * notes, the second reads and empties the notes.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Actors;

/// <summary>A job with its outfits, a few monsters and two mounts that the tests of actors play with.</summary>
internal static class Cast
{
    public const ushort Job = 90;
    /// <summary>
    /// The number serves as monster row, model id and, padded to five digits, body name: 901 gives
    /// "00901". ArrivalOrderTests builds its expected names from this.
    /// </summary>
    public const ushort Toad = 901, Wolf = 902, Boss = 903, Warden = 904;
    /// <summary>
    /// TallBuffalo shares the model of Buffalo and differs in its height, 4 instead of 3.
    /// </summary>
    public const int Buffalo = 91, Donkey = 92, TallBuffalo = 93;
    public const ushort Treasure = 95, Aura = 96;
    public const ushort Prints = 991, OtherPrints = 992;

    public const string ToadModel = "Props/Prefabs/Character/Monster/00901.prefab";

    public static TestWorld World(Action<TestContent>? prepare = null, string? ground = null)
    {
        var world = new TestWorld(
            content =>
            {
                AddTables(content);
                // Runs after the common tables are in place, so a test can add to them or drop
                // rows from them.
                prepare?.Invoke(content);
            },
            ground);
        (ActorMgr.MaxViewPlayer, ActorMgr.LeftViewPlayer) = (500, 500);
        return world;
    }

    public static string PartArchive(string mesh) => $"Props/Prefabs/Outfits/{mesh}.prefab";

    /// <summary>He has come, but his model hasn't yet.</summary>
    public static Player NewPlayer(this TestWorld world, float x = 10, float z = 10) =>
        ActorMgr.GetActor<Player>(world.Announce(ActorType.ePlayer, x, z, Job))!;

    /// <inheritdoc cref="NewPlayer"/>
    public static Monster NewMonster(this TestWorld world, ushort row = Toad, float x = 10, float z = 10) =>
        ActorMgr.GetActor<Monster>(world.Announce(ActorType.eMonster, x, z, row))!;

    /// <summary>
    /// Returns the same actor with his own type, so creating and waiting fit in one expression.
    /// </summary>
    public static T Settled<T>(this TestWorld world, T actor) where T : CustomActor
    {
        world.Settle();
        return actor;
    }

    /// <summary>
    /// Takes world units; the message wants pixels, 100 to a unit, so 20 is sent as 2000.
    /// </summary>
    public static void Walk(this TestWorld world, CustomActor actor, float x, float z) =>
        world.Receive(new S2C.MoveBegin(actor.globalId, 0, 0, WireUnits.ToPixels(x), WireUnits.ToPixels(z), Speed: 500));

    public static void Change(this TestWorld world, Player player, Player.DescType what, int value) =>
        world.Receive(new S2C.UpdatePlayerDesc(player.globalId, (uint)value, (byte)what));

    public static void Transform(this Player player, ushort monster, ushort weapon = 0, ushort wings = 0) =>
        player.SetChangeModelId(monster, weapon, wings, 0, 0, false);

    /// <summary>The clip that his body shows most of.</summary>
    public static string? Clip(this CustomActor actor) => Playing(actor.m_ActorAnimation);

    /// <summary>
    /// While two clips blend, the one with the greater weight wins. The result is null without an
    /// animation or when no clip is enabled.
    /// </summary>
    public static string? Playing(Animation? animation) =>
        animation?.Clips.Select(clip => animation[clip.Name]!).Where(state => state.Enabled).MaxBy(state => state.Weight)?.Name;

    /// <summary>Lets the scripts note each call of these functions; <see cref="Calls"/> reads the notes.</summary>
    public static void Record(this TestWorld world, params string[] functions)
    {
        // Starts an empty list, so recording again drops earlier notes.
        world.Lua("calls = {}");
        foreach (string function in functions)
        {
            // Lua can't define a function in a table that doesn't exist, so the module is created
            // first unless it is there. Names with more than one dot get no such help.
            if (function.Split('.') is [string module, _])
                world.Lua($"{module} = {module} or {{}}");
            // The replacement returns nothing and notes its name and arguments, as in
            // "Player.SetIsJumping false". The name takes slot 1, hence i + 1. As ipairs stops at
            // the first nil, arguments after a nil are not noted.
            world.Lua($$"""
                function {{function}}(...)
                  local words = {"{{function}}"}
                  for i, value in ipairs({...}) do words[i + 1] = tostring(value) end
                  calls[#calls + 1] = table.concat(words, " ")
                end
                """);
        }
    }

    /// <summary>The calls since the last look.</summary>
    public static string[] Calls(this TestWorld world) =>
        ((string)world.Lua("local all = table.concat(calls, '|') calls = {} return all")!)
            .Split('|', StringSplitOptions.RemoveEmptyEntries);

    public static void DropPreloads(this TestContent content, string word)
    {
        const string Table = "configs/preload.csv";
        // Drops each row that contains the word, matching case, and keeps the others in order.
        content[Table] = string.Join('\n', content[Table]!.Split('\n').Where(row => !row.Contains(word, StringComparison.Ordinal)));
    }

    private static void AddTables(TestContent content)
    {
        // A preloaded model keeps a clone, and the tests count clones.
        content.DropPreloads("DefaultModel");

        const string Bones = "Weapon0=hand_r;Back=back;Wings=wings";
        content.AddRows(
            "configs/player/actor_model.csv",
            $"Id={Job};{Bones};BodyHeight=1.7", $"Id={Warden};{Bones};BodyHeight=2.5", $"Id={Treasure};AssetName={Treasure}",
            $"Id={Aura};AssetBundleName=Props/Prefabs/Aura/00096.prefab;AssetName={Aura}");
        // Show id 0 has a part for Body and Weapon but none for Back and Wing, so 0 leaves those
        // two bare. Warden has a single body and no Back row.
        content.AddRows(
            "configs/player/actor_show.csv",
            Part(Job, "Body", 0, "plain"), Part(Job, "Body", 1, "robe"), Part(Job, "Weapon", 0, "stick"), Part(Job, "Weapon", 1, "sword"),
            Part(Job, "Back", 1, "quiver"), Part(Job, "Wing", 1, "feathers"),
            Part(Warden, "Body", 0, "warden"), Part(Warden, "Weapon", 0, "stick"), Part(Warden, "Weapon", 1, "sword"),
            Part(Warden, "Wing", 1, "feathers"));
        // Wolf has twice the Scale of the others, and Boss alone carries F6.
        content.AddRows(
            "configs/monster/monster.csv", Monster(Toad), Monster(Wolf, scale: 2000), Monster(Boss) + ";F6=1", Monster(Warden));
        content.AddRows(
            "configs/mount/mountFacade.csv", $"nId={Buffalo};nModel={Buffalo};nHeight=3", $"nId={TallBuffalo};nModel={Buffalo};nHeight=4",
            $"nId={Donkey};nModel={Donkey}");
        content.AddRows("configs/effect/effect.csv", Effect(Prints), Effect(OtherPrints));
        content.SetRows("configs/player/jump.csv", "nJumpSpeed=1000;nBigJumpSpeed=1000;nBigJumpInitRate=50;nJumpFar=5;nJumpNear=1");

        // The bundle path comes from PartArchive, so tests that name an outfit's archive through
        // it agree with the table.
        static string Part(ushort model, string type, int show, string mesh) =>
            $"ModelId={model};Type={type};ShowId={show};Mesh={mesh};AssetBundle={PartArchive(mesh)}";
        static string Monster(ushort id, int scale = 1000) => $"Id={id};Name=Beast;ModelId={id};Height=1;Scale={scale};bShowTargetInfo=1";
        static string Effect(ushort id) => $"Id={id};AssetBundleName=Props/Prefabs/Effect/prints{id}.prefab;AssetName=prints{id}";
    }
}
