/*
 * Loads the game's tables through one reading function and offers them as lookups and lists. The
 * constructor reads nearly everything at once, so that a broken table stops the start, not the
 * play; only the grounds wait for their first use. Its order matters where a table builds on
 * another: spawns are checked against monsters, and roles are made partly from npcs. Both Table
 * methods throw InvalidDataException with the file's path.
 */
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>The lines of story/texts.csv.</summary>
public enum TextId
{
    /// <summary>
    /// The numbers are the ids in the table, which the constructor casts to this enum. Names
    /// without a number count on from the one before, so FirstTrick is 12, and inserting a line
    /// shifts those after it.
    /// </summary>
    TooEarly = 1,
    GotAway,
    ComeCloser,
    NotNow,
    BroodProtects,
    MeiGreets,
    MeiQuotes,
    MeiHums,
    ThisWay,
    Thieves,
    BossBoasts,
    FirstTrick,
    GoalComesFirst = 18,
}

/// <summary>The tables and grids that the world shares with the client. They never change while it runs.</summary>
public sealed class GameData
{
    private readonly Func<string, byte[]> _read;
    /// <summary>
    /// A ground file that can't be read shows up only when Grounds is first used.
    /// </summary>
    private readonly Lazy<Dictionary<int, Ground>> _grounds;

    /// <param name="read">Gives a file of the game by its path.</param>
    public GameData(Func<string, byte[]> read)
    {
        _read = read;
        Calls = new CallList(read("configs/calls.csv"));
        Steps = Table("story/steps", (StepRow row) => row.Id);
        // Station names are found whatever their case, while Places, just below, wants the exact
        // spelling.
        Stations = Table("story/stations", (PlaceRow row) => row.Name, StringComparer.OrdinalIgnoreCase);
        Places = Table("story/places", (PlaceRow row) => row.Name);
        Neighbours = Table<NeighbourRow>("story/neighbours");
        Texts = Table("story/texts", (TextRow row) => (TextId)row.Id).ToDictionary(text => text.Key, text => text.Value.Text);
        Items = Table("rules/items", (ItemRow row) => row.Id);
        Levels = Table<LevelRow>("rules/levels");
        Monsters = Table("monster/monster", (MonsterRow row) => row.Id);
        Collections = Table("collection/collection", (CollectionRow row) => row.nId);
        Spawns = Table<SpawnRow>("scene/sceneMonster");
        // Needs Monsters to be loaded. Found here, a wrong id is reported with its table's name
        // instead of failing at a later lookup.
        if (Spawns.FirstOrDefault(spawn => !Monsters.ContainsKey(spawn.nMonsterId)) is { } spawn)
            throw new InvalidDataException($"configs/scene/sceneMonster.csv names monster {spawn.nMonsterId}, which configs/monster/monster.csv lacks");
        Npcs = Table<NpcRow>("scene/sceneNpc");
        Gates = Table<GateRow>("scene/sceneGate");
        Triggers = Table<TriggerRow>("scene/sceneTrigger");
        Globals = Table("global", (GlobalRow row) => row.Name).ToDictionary(row => row.Key, row => row.Value.IntegerValue);
        // Npcs with a ToStep above 0 are added to the cast as roles, so Npcs has to be read
        // before.
        Roles = [.. Table<RoleRow>("story/cast"), .. Npcs.Where(npc => npc.ToStep > 0).Select(RoleOf)];
        // Hands over an object that isn't finished. That works because SkillTables.Read calls only
        // the Table methods, which need nothing but _read.
        Skills = SkillTables.Read(this);

        _grounds = new Lazy<Dictionary<int, Ground>>(ReadGrounds);
    }

    public CallList Calls { get; }

    public IReadOnlyDictionary<int, StepRow> Steps { get; }

    public IReadOnlyDictionary<string, PlaceRow> Stations { get; }

    public IReadOnlyDictionary<string, PlaceRow> Places { get; }

    public IReadOnlyList<RoleRow> Roles { get; }

    public IReadOnlyList<NeighbourRow> Neighbours { get; }

    public IReadOnlyDictionary<TextId, string> Texts { get; }

    public IReadOnlyDictionary<int, ItemRow> Items { get; }

    public IReadOnlyList<LevelRow> Levels { get; }

    public IReadOnlyDictionary<int, MonsterRow> Monsters { get; }

    public IReadOnlyDictionary<int, CollectionRow> Collections { get; }

    public IReadOnlyList<SpawnRow> Spawns { get; }

    public IReadOnlyList<NpcRow> Npcs { get; }

    public IReadOnlyList<GateRow> Gates { get; }

    public IReadOnlyList<TriggerRow> Triggers { get; }

    public IReadOnlyDictionary<string, int> Globals { get; }

    public IReadOnlyDictionary<int, Skill> Skills { get; }

    /// <summary>By scene id. Read when the first hero comes.</summary>
    public IReadOnlyDictionary<int, Ground> Grounds => _grounds.Value;

    /// <summary>
    /// The rows are copied into an array, so callers can go through them repeatedly without parsing
    /// again.
    /// </summary>
    internal T[] Table<T>(string name)
        where T : class, new()
    {
        var document = new CSVDocument();
        return document.LoadFromBytes(_read($"configs/{name}.csv"))
            ? [.. document.Read<T>()]
            : throw new InvalidDataException($"configs/{name}.csv: {document.Problem}");
    }

    /// <summary>The rows by their ids.</summary>
    internal Dictionary<TKey, TRow> Table<TKey, TRow>(string name, Func<TRow, TKey> id, IEqualityComparer<TKey>? comparer = null)
        where TKey : notnull
        where TRow : class, new()
    {
        var rows = new Dictionary<TKey, TRow>(comparer);
        foreach (TRow row in Table<TRow>(name))
        {
            // Two rows with one id stop the loading, where an indexer would silently keep the
            // later one. The comparer decides what is equal: names that differ only in case
            // collide among the stations.
            if (!rows.TryAdd(id(row), row))
                throw new InvalidDataException($"configs/{name}.csv has two rows for {id(row)}");
        }
        return rows;
    }

    private Dictionary<int, Ground> ReadGrounds()
    {
        // Both area tables are read once and then filtered for each scene.
        AreaRow[] areas = Table<AreaRow>("scene/sceneArea"), walls = Table<AreaRow>("scene/sceneAreaAlone");
        // A scene needs its two block files even if no area names it. The last argument tells only
        // whether the scene has rows in sceneAreaAlone.
        return Table("scene/scene", (SceneRow scene) => scene.nId).Values.ToDictionary(scene => scene.nId, scene => new Ground(
            WalkGrid.Read(_read($"configs/block/{scene.sSceneFileName}/{scene.sSceneFileName}.block")),
            AreaMasks.Read(_read($"configs/block/{scene.sSceneFileName}/{scene.nId}.area_alone")).Masks,
            areas.Where(area => area.nSceneId == scene.nId),
            walls.Any(area => area.nSceneId == scene.nId)));
    }

    /// <summary>
    /// Gives an npc the shape of a row of story/cast, with Kind as the enum's name in text, so that
    /// Roles can hold both.
    /// </summary>
    private static RoleRow RoleOf(NpcRow npc) => new()
    {
        Kind = nameof(RoleKind.Npc),
        ConfigId = npc.nId,
        ToStep = npc.ToStep,
        SceneId = npc.nSceneId,
        X = npc.nPosX,
        Z = npc.nPosZ,
    };
}
