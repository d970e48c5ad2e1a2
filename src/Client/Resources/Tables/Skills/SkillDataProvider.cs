/*
 * Loads skills, postures, buffs and passive skills, and ties them into one graph that the getters
 * hand out by id. Load goes from owners to parts: skills before their levels and postures,
 * postures before their levels and time points, because each part is attached to an owner found by
 * id. A part without an owner stops the loading. Time points are first collected for each posture
 * and then linked by SkillBlockLinker. LoadBuffTimePoints is a separate step, to be called after
 * Load.
 */
using Corelay.Formats;
using Engine;

namespace Corelay.Resources;

/// <summary>Skills with their levels, postures and the scripts of their postures; buffs and passive skills.</summary>
public sealed class SkillDataProvider : IBaseProvider
{
    private readonly KeyedTable<uint, Skill> _skills = new("configs/skill/skill.csv", skill => skill.Id);
    private readonly KeyedTable<uint, SkillPosture> _postures = new("configs/skill/posture.csv", posture => posture.PostureId);
    private readonly KeyedTable<uint, BornSkill> _bornSkills = new("configs/skill/born_skill.csv", born => born.JobId);
    private readonly KeyedTable<uint, BuffData> _buffs = new("configs/skill/buff.csv", buff => buff.Id);
    private readonly KeyedTable<uint, PassiveSkill> _passiveSkills = new("configs/skill/passive_skill.csv", skill => skill.Id);

    public void Load()
    {
        try
        {
            _skills.Load(failure: "load skill faliure");
            LoadSkillLevels();
            // Besides entering the table, each posture is put into its skill at the place Pos.
            _postures.Load(posture => SkillOf(posture.SkillId, "posture").Postures.Set(posture.Pos, posture), "load posture faliure");
            LoadPostureLevels();
            LoadTimePoints();
            _bornSkills.Load(failure: "load born_skill faliure");
            // A skill may have several rows, and each adds a bit: types 1 and 3 give the mask 10.
            // The remainder keeps the shift within 32 bits, so type 33 shares its bit with type 1.
            foreach (SkillGroup group in Table.Read<SkillGroup>("configs/skill/skill_group.csv", "load skill group failure"))
                SkillOf(group.SkillId, "skill_group").GroupMask |= 1u << (int)(group.GroupType % 32);
            _buffs.Load(failure: "load buff data faliure");
            _passiveSkills.Load(failure: "load passive_skill failure");
            Log.Info("SkillDataProvider loaded");
        }
        catch (Exception error)
        {
            Log.Info($"msg: {error.Message}, traceback {error.StackTrace}");
            // The log entry doesn't settle the failure: the caller gets the same exception with
            // its stack trace kept.
            throw;
        }
    }

    /// <summary>The start doesn't load this table, and a game may lack it: what a buff does is the server's business.</summary>
    public void LoadBuffTimePoints()
    {
        const string File = "configs/skill/buff_effect_csv";
        // Emptied first, so that calling this again doesn't double the points.
        foreach (BuffData buff in _buffs.Records)
            buff.timePoints.Clear();
        foreach (BuffEffectPoint point in Table.Read<BuffEffectPoint>(File))
            (_buffs.Find(point.buffId) ?? throw new TableException($"{File}: there is no buff {point.buffId}")).timePoints.Add(point);
    }

    public Skill? GetSkillData(uint skillId) => _skills.Find(skillId);

    public SkillPosture? GetSkillPosture(uint postureId) => _postures.Find(postureId);

    public BornSkill? GetBornSkill(uint jobId) => _bornSkills.Find(jobId);

    public BuffData? GetBuffData(uint buffId) => _buffs.Find(buffId);

    public PassiveSkill? GetPassiveSkillData(uint skillId) => _passiveSkills.Find(skillId);

    /// <summary>
    /// For rows that refer to a skill: a missing one is an error that names the table, where
    /// GetSkillData would answer null.
    /// </summary>
    private Skill SkillOf(uint skillId, string table) =>
        _skills.Find(skillId) ?? throw new TableException($"configs/skill/{table}.csv: there is no skill {skillId}");

    private SkillPosture PostureOf(uint postureId, string table) =>
        _postures.Find(postureId) ?? throw new TableException($"configs/skill/{table}.csv: there is no posture {postureId}");

    private void LoadSkillLevels()
    {
        foreach (SkillLevel level in Table.Read<SkillLevel>("configs/skill/skill_level.csv", "load skill_level faliure"))
            SkillOf(level.SkillId, "skill_level").Levels.Set(level.Level, level);
    }

    private void LoadPostureLevels()
    {
        foreach (SkillPostureLevel level in Table.Read<SkillPostureLevel>("configs/skill/posture_level.csv", "load posture_level faliure"))
        {
            // The table gives both times in thousandths, so they are scaled once here, before the
            // level is reachable through its posture.
            level.Time /= 1000;
            level.OMTime /= 1000;
            level.Posture = PostureOf(level.PostureId, "posture_level");
            level.Posture.Levels.Set(level.Level, level);
        }
    }

    private void LoadTimePoints()
    {
        const string File = "configs/skill/timepoint.csv";
        // Opened by hand rather than through Table.Read, because the converter needs the document
        // and the row's index besides the record.
        CSVDocument table = Table.Open(File, "load time point faliure");
        int row = 0;
        // A set, so that a posture is linked once however many rows it has. A second linking would
        // find TrueBlock taken and put the first branch into FalseBlock.
        var scripts = new HashSet<SkillPosture>();
        foreach (SkillTimePointDef def in table.Read<SkillTimePointDef>(File))
        {
            SkillPosture posture = PostureOf(def.PostureId, "timepoint");
            try
            {
                // Parse gets the index from 0, but row has already moved on when it runs, so the
                // error below reports the first row as 1. Rows that yield no point are left out of
                // the script yet still counted.
                if (SkillTimePointConverter.Instance.Parse(table, row++, def) is not { } point)
                    continue;
                posture.TimePoints.Add(point);
                scripts.Add(posture);
            }
            catch (Exception e) when (e is FormatException or OverflowException)
            {
                // Adds the file and row to number errors; other exceptions pass unchanged.
                throw TableException.InRow(File, row, e);
            }
        }
        // Linking waits until all rows are read, because a block's end may stand in a later row
        // and rows of different postures may be mixed.
        foreach (SkillPosture posture in scripts)
            SkillBlockLinker.Link(posture.TimePoints);
    }
}
