/*
 * Loads the monsters and their spawn places, then serves monsters by id, spawns by scene and
 * heights by model. The model heights are gathered in the same pass that packs each monster's flag
 * columns into bits.
 */
using Corelay.Formats;

namespace Corelay.Resources;

/// <summary>The monsters and where they appear.</summary>
public sealed class MonsterDataProvider : IBaseProvider
{
    private const float UsualHeight = 2.2f;
    private const int FlagColumns = 9;

    private const string MonsterFile = "configs/monster/monster.csv";

    private readonly KeyedTable<uint, MonsterInfo> _monsters = new(MonsterFile, monster => monster.Id);
    private readonly Dictionary<int, List<MonsterSpawnInfo>> _spawnsOfScene = [];
    private readonly Dictionary<int, float> _heightOfModel = [];

    public void Load()
    {
        // Needed before a reload, as TryAdd below would otherwise keep the old heights.
        _heightOfModel.Clear();
        CSVDocument.Column?[] flags = [];
        _monsters.Load(
            (table, row, monster) =>
            {
                // The flag columns are looked up once, on the first row, and reused for the rest.
                // A missing column becomes null and its bit stays 0.
                if (row == 0)
                    flags = [.. Enumerable.Range(0, FlagColumns).Select(i => table.GetColumn($"F{i}")?.Of<byte>(MonsterFile))];
                for (int i = 0; i < flags.Length; i++)
                {
                    // The column number is the bit number: a value other than 0 in F6 sets bit 6,
                    // which is 64 and means eBoss.
                    if (flags[i] is { } flag && flag.GetUInteger8(row) != 0)
                        monster.flag |= 1u << i;
                }
                _heightOfModel.TryAdd(monster.ModelId, monster.Height);
            });

        _spawnsOfScene.Clear();
        foreach (MonsterSpawnInfo spawn in Table.Read<MonsterSpawnInfo>("configs/scene/sceneMonster.csv"))
            _spawnsOfScene.AddToList(spawn.nSceneId, spawn);
    }

    public MonsterInfo? GetMonsterInfo(uint monsterId) => _monsters.Find(monsterId);

    public List<MonsterSpawnInfo>? GetMonsterRespawnInfo(int sceneId) => _spawnsOfScene.GetValueOrDefault(sceneId);

    /// <summary>The height of the first monster with that model.</summary>
    public float GetModelHeight(int modelId) => _heightOfModel.GetValueOrDefault(modelId, UsualHeight);
}
