/*
 * Joins the client's skill tables with rules/skills into one Skill per rule, which Casts plays.
 * Read indexes the tables by skill or posture, ReadPosture walks a posture's time line for blocks,
 * and ReadStrikes makes strikes of each block. Times are turned from thousandths into seconds on
 * the way. The order of the time line's rows matters, since conditions and blocks reach from one
 * row to a later one.
 */
using System.Numerics;

namespace Corelay.Demo.Server;

/// <summary>
/// Reads from the client's skill tables when and where a skill hits: a target group or a bullet hits if its block plays an effect
/// on the target ("ET"), at that row's time. So what is seen and what is counted can't drift apart.
/// </summary>
public static class SkillTables
{
    private const int LocksTarget = 2;

    public static Dictionary<int, Skill> Read(GameData data)
    {
        Dictionary<int, SkillRow> skills = data.Table("skill/skill", (SkillRow row) => row.Id);
        Dictionary<int, CooldownRow> cooldowns = data.Table("skill/skill_level", (CooldownRow row) => row.SkillId);
        Dictionary<int, PostureLevelRow> levels = data.Table("skill/posture_level", (PostureLevelRow row) => row.PostureId);
        // Sorted before grouping, because a lookup keeps the order: a posture's place in the array
        // is the index that a cast names.
        ILookup<int, PostureRow> postures = data.Table<PostureRow>("skill/posture").OrderBy(row => row.Pos).ToLookup(row => row.SkillId);
        ILookup<int, TimeRow> times = data.Table<TimeRow>("skill/timepoint").ToLookup(row => row.PostureId);
        ILookup<long, GroupRow> groups = data.Table<GroupRow>("skill/skill_group").ToLookup(row => row.SkillId);

        Dictionary<int, SkillRule> rules = data.Table("rules/skills", (SkillRule rule) => rule.SkillId);
        // A lookup gives an empty group for a missing key, and Skill.Reach would then fail on its
        // first posture during play.
        if (rules.Values.FirstOrDefault(rule => !postures.Contains(rule.SkillId)) is { } still)
            throw new InvalidDataException($"configs/skill/posture.csv has no row for skill {still.SkillId}");

        // Only skills with a rule are built. A missing skill, cooldown or posture_level row throws
        // here, at loading. Group types become bits: types 1 and 3 give 2 | 8 = 10.
        return rules.Values.ToDictionary(rule => rule.SkillId, rule => new Skill(
            rule,
            skills[rule.SkillId].OneKeyLaunch,
            cooldowns[rule.SkillId].CD / 1000f,
            groups[rule.SkillId].Aggregate(0u, (bits, group) => bits | (1u << (int)group.GroupType)),
            [.. postures[rule.SkillId].Select(posture => ReadPosture(levels[posture.PostureId], [.. times[posture.PostureId]]))]));
    }

    private static Posture ReadPosture(PostureLevelRow level, TimeRow[] rows)
    {
        List<Strike> strikes = [];
        bool needsTalent = false;
        // Only Covers is asked of the warning, and it uses neither Time nor MaxTargets, so both
        // are 0.
        Strike? warning = Array.Find(rows, row => row.StrAction == "WF") is { } fan
            ? new Strike(0, StrikeShape.Fan, StrikeCentre.Launch, default, Cells.Number(fan.StrValue6), Cells.Number(fan.StrValue7), 0)
            : null;
        for (int i = 0; i < rows.Length; i++)
        {
            // The flag holds for all blocks that open between an IF row and the next ED row.
            if (rows[i].Condition is "IF" or "ED")
                needsTalent = rows[i].Condition == "IF";
            if (rows[i].Condition is "TP" or "BS")
            {
                // The block runs to its end row, or to the end of the time line if there is none.
                TimeRow[] block = [.. rows.Skip(i + 1).TakeWhile(row => row.Condition is not ("TE" or "BE"))];
                strikes.AddRange(ReadStrikes(rows[i], block)
                    .Select(strike => strike with { NeedsTalent = needsTalent, Warning = warning }));
            }
        }

        Dash? dash = Array.Find(rows, row => row.StrAction == "SM") is { } move
            ? new Dash(Cells.Number(move.StrValue1), Cells.Number(move.StrValue2), Cells.Number(move.StrValue3))
            : null;
        return new Posture(level.Time / 1000, level.OMTime / 1000, level.Distance, (level.Flag & LocksTarget) != 0, dash, [.. strikes]);
    }

    private static IEnumerable<Strike> ReadStrikes(TimeRow opener, TimeRow[] block)
    {
        // A block without an effect on the target hits nobody, so it yields no strike.
        if (Array.Find(block, row => row.StrAction == "ET") is not { } hit)
            return [];
        Bullet? bullet = opener.Condition != "BS" ? null : new Bullet(
            opener.StrValue1 == "1", Cells.Number(opener.StrValue2) / 1000, Cells.Number(opener.StrValue3), Cells.Number(opener.StrValue4));
        // A bullet's strike begins when the bullet leaves, at the opener's time; other strikes
        // land at the time of the ET row. An EffectCount of 0 means no limit.
        var first = new Strike(
            (bullet is null ? hit.Time : opener.Time) / 1000f, (StrikeShape)opener.RangeType, (StrikeCentre)opener.TargetCenter,
            new Vector2(opener.RangeValue1, opener.RangeValue2), opener.RangeValue3, opener.RangeValue4,
            opener.EffectCount == 0 ? int.MaxValue : opener.EffectCount)
        {
            Bullet = bullet,
            Effect = (short)Cells.Number(hit.StrValue1),
            Sound = (short)Cells.Number(Array.Find(block, row => row.StrAction == "AT")?.StrValue1 ?? "0"),
            StunSeconds = Array.Find(block, row => row.StrAction == "OT") is { } stun ? Cells.Number(stun.StrValue1) / 1000 : 0,
        };
        // Repeat counts the strikes after the first: at 500 with Repeat 2 and Interval 200 they
        // come at 0.5, 0.7 and 0.9 seconds.
        return Enumerable.Range(0, opener.Repeat + 1).Select(i => first with { Time = first.Time + (i * opener.Interval / 1000f) });
    }

    public sealed class SkillRow
    {
        public int Id;
        public bool OneKeyLaunch;
    }

    public sealed class CooldownRow
    {
        public int SkillId;
        public long CD;
    }

    public sealed class GroupRow
    {
        public long GroupType, SkillId;
    }

    public sealed class PostureRow
    {
        public int PostureId, SkillId, Pos;
    }

    public sealed class PostureLevelRow
    {
        public int PostureId, Flag;
        public float Time, OMTime, Distance;
    }

    /// <summary>
    /// The StrValue fields stay text, because their meaning depends on the row: StrValue1 is a
    /// distance for SM, but an effect for ET.
    /// </summary>
    public sealed class TimeRow
    {
        public int PostureId, Time, RangeType, TargetCenter, EffectCount, Repeat, Interval;
        public float RangeValue1, RangeValue2, RangeValue3, RangeValue4;
        public string Condition = "", StrAction = "", StrValue1 = "", StrValue2 = "", StrValue3 = "", StrValue4 = "";
        public string StrValue6 = "", StrValue7 = "";
    }
}
