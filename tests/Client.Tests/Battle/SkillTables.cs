/*
 * Turns short timeline texts into the rows of the skill, posture and time point tables. The
 * constructor adds the rows that battles share, namely the hero's normal skill, a toad and four
 * effects; Skill, Posture and Simple add to them and return the same object, so calls can be
 * chained.
 */
namespace Client.Tests.Battle;

/// <summary>Writes a test's own skills into the tables. The postures of skill n have the ids 10n, 10n + 1 and so on.</summary>
internal sealed class SkillTables
{
    /// <summary>
    /// The constructor only names this skill as the hero's normal one; a test that uses it writes
    /// its rows, for example with Simple.
    /// </summary>
    public const ushort NormalAttack = 900;
    public const ushort Toad = 900;

    private static readonly string[] s_blockWords = ["IF", "ELSE", "ED", "TP", "TE", "TL", "BS", "BE"];

    public SkillTables(TestContent content)
    {
        Content = content;
        content.SetRows("configs/skill/born_skill.csv", $"JobId={TestWorld.HeroJob};NormalSkillId={NormalAttack}");
        content.AddRows("configs/monster/monster.csv", $"Id={Toad};Name=Toad;ModelId=900;Height=1;Scale=1000");
        content.AddRows(
            "configs/effect/effect.csv",
            [.. Enumerable.Range(901, 4).Select(id => $"Id={id};AssetBundleName=Props/fx{id}.prefab;AssetName=fx{id}")]);
    }

    public TestContent Content { get; }

    /// <summary>A skill of one posture that lasts a second.</summary>
    public SkillTables Simple(ushort id, params string[] timeline) => Skill(id).Posture(id * 10, "Time=1000", timeline);

    public SkillTables Skill(ushort id, string cells = "OneKeyLaunch=1", string level = "CD=0")
    {
        Content.AddRows("configs/skill/skill.csv", $"Id={id};{cells}");
        Content.AddRows("configs/skill/skill_level.csv", $"SkillId={id};Level=1;{level}");
        return this;
    }

    /// <param name="timeline">Rows such as "100 ET 901", "0 IF TF 3" or "0 TP | RangeType=2;RangeValue3=5;Filter=1".</param>
    public SkillTables Posture(int id, string cells, params string[] timeline)
    {
        // The id holds both skill and place: 9011 is the posture at place 1 of skill 901 and gets
        // the action 2. One digit for the place allows ten postures a skill.
        Content.AddRows("configs/skill/posture.csv", $"PostureId={id};SkillId={id / 10};Pos={id % 10}");
        Content.AddRows("configs/skill/posture_level.csv", $"PostureId={id};Level=1;ActionId={(id % 10) + 1};Distance=5;{cells}");
        Content.AddRows("configs/skill/timepoint.csv", [.. timeline.Select(row => $"PostureId={id};{CellsOf(row)}")]);
        return this;
    }

    /// <summary>
    /// "0 IF TF 3" becomes "Time=0;Condition=IF;StrAction=TF;StrValue1=3", and cells after " | "
    /// are copied as they are.
    /// </summary>
    private static string CellsOf(string row)
    {
        string[] halves = row.Split(" | ");
        var words = new Queue<string>(halves[0].Split(' '));
        List<string> cells = [$"Time={words.Dequeue()}", .. halves[1..]];
        // Only the word right after the time can open or close a block. Peek throws if a row has
        // nothing but a time.
        if (s_blockWords.Contains(words.Peek()))
            cells.Add($"Condition={words.Dequeue().Replace("ELSE", "ES", StringComparison.Ordinal)}");
        if (words.TryDequeue(out string? action))
            cells.Add($"StrAction={action}");
        return string.Join(';', cells.Concat(words.Select((value, i) => $"StrValue{i + 1}={value}")));
    }
}
