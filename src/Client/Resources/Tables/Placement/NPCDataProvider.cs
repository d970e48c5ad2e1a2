/*
 * Loads the ordinary figures, the task figures and the ground triggers, and serves figures by id,
 * and ordinary figures and triggers by scene. The scene lists are filled during Load, so they are
 * empty before it. Triggers are built column by column, because their rectangle and action are
 * worked out from the raw values.
 */
using Corelay.Formats;

namespace Corelay.Resources;

/// <summary>The figures that stand in the scenes, and the triggers on their ground.</summary>
public sealed class NPCDataProvider : IBaseProvider
{
    // Scripts read these two tables as well, so their documents stay in the cache.
    private readonly KeyedTable<int, NPCInfo> _npcs = new("configs/scene/sceneNpc.csv", npc => npc.nId) { KeepsDocument = true };
    private readonly KeyedTable<int, TaskNPCInfo> _taskNpcs =
        new("configs/scene/sceneTaskNpc.csv", npc => npc.nId) { KeepsDocument = true };

    private readonly Dictionary<int, List<NPCInfo>> _npcsOfScene = [];
    private readonly Dictionary<int, List<TriggerInfo>> _triggersOfScene = [];

    public void Load()
    {
        // The callback below appends to these lists, so without clearing them a second load would
        // list each figure twice.
        _npcsOfScene.Clear();
        _npcs.Load(npc => _npcsOfScene.AddToList(npc.nSceneId, npc));
        _taskNpcs.Load();
        LoadTriggers();
    }

    public NPCInfo? GetNPCInfo(int npcId) => _npcs.Find(npcId);

    public List<NPCInfo>? GetSceneNpcInfo(int sceneId) => _npcsOfScene.GetValueOrDefault(sceneId);

    public TaskNPCInfo? GetTaskNpcInfo(int npcId) => _taskNpcs.Find(npcId);

    /// <summary>
    /// Null when the scene has no triggers; otherwise the stored list itself, so changes to it are
    /// seen by later callers.
    /// </summary>
    public List<TriggerInfo>? GetSceneTrigger(int nSceneId) => _triggersOfScene.GetValueOrDefault(nSceneId);

    private void LoadTriggers()
    {
        const string File = "configs/scene/sceneTrigger.csv";
        CSVDocument table = Table.Open(File);
        _triggersOfScene.Clear();
        for (int row = 0; row < table.RowCount; row++)
        {
            var trigger = new TriggerInfo
            {
                nId = Column<int>("nId").GetInteger32(row),
                nSceneId = Column<int>("nSceneId").GetInteger32(row),
                sData = Column<string>("sData").GetString(row),
                nShowRes = (ushort)Column<int>("nShowRes").GetInteger32(row),
                fDirDeg = Column<float>("fDirDeg").GetFloat(row),
                bDisableOnInit = Column<sbyte>("bInitInActive").GetBoolean(row),
            };
            // The centre is cut to whole numbers and the half sizes are rounded up: x 10.7 with
            // width 5 gives centre 10 and extent 3, so the rectangle runs from 7 to 13.
            trigger.SetRectangle(
                Column<float>("fPosX").GetFloat(row), Column<float>("fPosZ").GetFloat(row),
                Column<float>("fWidth").GetFloat(row), Column<float>("fHeight").GetFloat(row));
            try
            {
                // Needs sData, and nId for its error message, so it follows the initializer. Text
                // that doesn't start with a number leaves dataType at -1 without an error.
                trigger.DecodeData();
            }
            catch (Exception e) when (e is FormatException or OverflowException)
            {
                // Turns a bare number error into one that names the file and the row, counted from
                // 1.
                throw TableException.InRow(File, row + 1, e);
            }
            _triggersOfScene.AddToList(trigger.nSceneId, trigger);
        }

        CSVDocument.Column Column<T>(string name) =>
            (table.GetColumn(name) ?? throw new TableException($"{File} has no column {name}")).Of<T>(File);
    }
}
