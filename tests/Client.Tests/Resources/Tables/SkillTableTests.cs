/*
 * Checks how skill tables become linked objects. Three parts are tested by themselves:
 * SkillBlockLinker, which ties a flat row of time points into nested blocks,
 * SkillTimePointConverter, which turns key words into typed points, and SkillDataProvider, which
 * loads the tables and joins levels, postures, points and buffs. The linker tests write postures
 * as letters and read the links back as text. The provider tests replace single files of the demo
 * content, which supplies the skills and postures that their rows refer to.
 */
using Corelay.Formats;
using Corelay.Game.Skill;

namespace Client.Tests.Resources.Tables;

[Collection("Runtime")]
public class SkillTableTests
{
    // A letter for each point of a posture: i if, e else, d end, g group, h its end, t trace, u its end, b bullet, c its end,
    // and x any action. A block stands in brackets behind its opener, as true|false for an if.
    [Theory]
    [InlineData("ixexdx", "i(xe|xd)x")]
    [InlineData("id", "i(d|)")]
    [InlineData("gixdhx", "g(i(xd|)h)x")]
    [InlineData("ttxuu", "t(txu)u")]
    [InlineData("bgxhcx", "b(g(xh)c)x")]
    [InlineData("xgxx", "xg(xx)")]
    [InlineData("iigxhxdxdx", "i(i(g(xh)xd|)xd|)x")]
    public void Blocks_are_linked_to_their_openers(string posture, string script)
    {
        // In "ixexdx" the if's true branch is x and e, its false branch x and d, and the last x
        // follows the if itself, which gives i(xe|xd)x. A closing point thus belongs to the block
        // it closes. A block that is never closed, as in "xgxx", runs to the end.
        BaseSkillTimePoint[] points = [.. posture.Select(letter => new BaseSkillTimePoint { blockType = TypeOf(letter) })];
        SkillBlockLinker.Link(points);
        Assert.Equal(script, Write(points[0]));

        // Follows the links from one point: its letter, its blocks in brackets, then whatever
        // comes next. The letter is found through the point's position in the array, which matches
        // the posture letter for letter. The if comes first in the switch because it writes its
        // brackets even when both branches are empty.
        string Write(BaseSkillTimePoint? point) => point is null
            ? ""
            : posture[Array.IndexOf(points, point)] + point switch
            {
                { blockType: BlockType.IF } => $"({Write(point.TrueBlock)}|{Write(point.FalseBlock)})",
                { Block: not null } => $"({Write(point.Block)})",
                _ => "",
            } + Write(point.Next);
    }

    [Theory]
    [InlineData("", "ET", BlockType.NONE, (uint)SkillActionType.TargetEffect, 1)]
    [InlineData("", "te", BlockType.NONE, (uint)SkillActionType.TraceEffect, 7)]
    [InlineData("", "ST", BlockType.START_NEWTIME, (uint)SkillActionType.StartTrace, 4)]
    [InlineData("", "EE", BlockType.END_NEWTIME, (uint)SkillActionType.EndTrace, 0)]
    [InlineData("TP", "ET", BlockType.GROUP, 0, 0)]
    [InlineData("IF", "TF", BlockType.IF, (uint)SkillConditionType.CheckTianFu, 1)]
    [InlineData("IF", "??", BlockType.IF, 0, 0)]
    [InlineData("TL", "CR", BlockType.GROUP_CHECK, 0, 1)]
    [InlineData("BS", "BT", BlockType.BULLET_START, (uint)SkillActionType.Bullet, 8)]
    [InlineData("BS", "??", BlockType.BULLET_START, 0, 0)]
    public void Key_words_become_typed_points(string condition, string action, BlockType block, uint type, int values)
    {
        // With a group the action word is ignored. With an if or a bullet an unknown word still
        // leaves a point of type 0, so that the block keeps its opener.
        SkillTimePoint point = Convert(condition, action)!;
        Assert.Equal((block, type), (point.blockType, point.actionType));
        Assert.Equal(
            values,
            new[] { point.value1, point.value2, point.value3, point.value4, point.value5, point.value6, point.value7,
                point.value8 }.Count(value => value is not null));
        // The definition holds 350 and 100 milliseconds; the finished point has seconds.
        Assert.Equal((0.35f, 0.1f), (point.Time, point.Interval));
    }

    /// <summary>
    /// "TE" fails because case counts: only "te" is an action without a condition. "ET" is a known
    /// action, but not behind an unknown condition, nor behind TL, which needs a check such as CR.
    /// </summary>
    [Theory]
    [InlineData("", "TE")]
    [InlineData("??", "ET")]
    [InlineData("TL", "ET")]
    public void Rows_with_unknown_key_words_are_dropped(string condition, string action) => Assert.Null(Convert(condition, action));

    [Fact]
    public void Skills_find_their_levels_postures_and_groups()
    {
        using TableFiles files = TableFiles.OfDemo();
        files["configs/skill/skill_group.csv"] = "GroupType:u32,SkillId:u32\n1,201\n33,201\n2,201";
        files["configs/skill/skill_level.csv"] = "SkillId:u16,Level:u8,CD:u32\n201,2,4500";
        files["configs/skill/posture_level.csv"] = "PostureId:u16,Level:u8,Time:float\n2010,1,1100";
        files["configs/skill/timepoint.csv"] = "PostureId:u16,Condition:string,StrAction:string\n2010,,SB\n2010,TP,\n2010,TE,";
        files["configs/skill/buff.csv"] = "Id:u32\n7";
        var skills = new SkillDataProvider();
        skills.Load();

        Skill sweep = skills.GetSkillData(201)!;
        // Group types 1 and 2 set bits 1 and 2, and 33 adds no bit beyond these.
        Assert.Equal(0b110u, sweep.GroupMask);
        Assert.Equal(4500u, sweep.GetLevel(2)!.CD);
        // Only level 2 has a row. The levels on both sides of it give null and don't fall back to
        // the nearest one.
        Assert.Null(sweep.GetLevel(1));
        Assert.Null(sweep.GetLevel(3));
        // Posture 2010 belongs to skill 201 and is found there under 0, the last digit of its id.
        SkillPosture posture = sweep.Postures.Get(0)!;
        Assert.Equal(1.1f, posture.GetLastLevel()!.Time);
        Assert.Same(posture, posture.Levels.Get(1)!.Posture);
        Assert.Equal(BlockType.GROUP, posture.TimePoints[0].Next!.blockType);
        // The group's block isn't empty although no action stands in it, since it holds the point
        // that closes it.
        Assert.NotNull(posture.TimePoints[0].Next!.Block);
        // The buff table has only an id column here, so a buff is shown unless its row says
        // otherwise.
        Assert.True(skills.GetBuffData(7)!.Show);
    }

    [Theory]
    [InlineData("skill_level", "SkillId:u16,Level:u8\n999,1", "no skill 999")]
    [InlineData("posture_level", "PostureId:u16,Level:u8\n999,1", "no posture 999")]
    [InlineData("timepoint", "PostureId:u16,StrAction:string\n999,SB", "no posture 999")]
    [InlineData("timepoint", "PostureId:u16,StrAction:string,StrValue1:string\n2010,SB,\n2010,ET,x", "timepoint.csv, row 2")]
    [InlineData("timepoint", "PostureId:u16,StrAction:string,StrValue1:string,StrValue2:string\n2010,MG,NaN,1", "\"NaN\" is no number")]
    [InlineData("timepoint", "PostureId:u16,StrAction:string,StrValue1:string,StrValue2:string\n2010,MG,1,\"1,5\"", "\"1,5\" is no number")]
    public void A_wrong_row_is_named_and_stops_the_loading(string table, string text, string problem)
    {
        using TableFiles files = TableFiles.OfDemo();
        files[$"configs/skill/{table}.csv"] = text;
        // A row that points to a missing skill or posture stops the loading and isn't skipped. The
        // last two cases make sure that NaN and a decimal comma are refused; "1,5" is quoted in
        // the CSV so that it stays one field.
        Assert.Contains(problem, Assert.Throws<TableException>(new SkillDataProvider().Load).Message);
    }

    /// <summary>
    /// None of the 200,000 ifs is closed, so each lies inside the one before. Recursion without a
    /// limit would overflow the stack, which ends the whole test process and can't be caught, so
    /// the linker has to stop with an exception first.
    /// </summary>
    [Fact]
    public void Blocks_that_nest_without_end_are_refused() => Assert.Throws<TableException>(() =>
        SkillBlockLinker.Link([.. Enumerable.Range(0, 200_000).Select(_ => new BaseSkillTimePoint { blockType = BlockType.IF })]));

    [Fact]
    public void What_a_buff_does_is_read_when_it_is_asked_for()
    {
        using TableFiles files = TableFiles.OfDemo();
        files["configs/skill/buff.csv"] = "Id:u32\n7";
        // TableFiles looks names up exactly, and this one ends in _csv without a dot.
        files["configs/skill/buff_effect_csv"] =
            "buffId:u32,effectType:u32,strEffectParam1:string,strEffectParam2:string\n7,1,3,4\n7,5,9,6";
        var skills = new SkillDataProvider();
        skills.Load();

        // Load leaves the effects out. This second call attaches them to the buffs, so the buffs
        // must have been loaded before.
        skills.LoadBuffTimePoints();

        // Which parameters count depends on the effect type: type 1 keeps both 3 and 4, type 5
        // leaves the first at 0 and keeps only the 6.
        Assert.Equal([(3u, 4u), (0u, 6u)], skills.GetBuffData(7)!.timePoints.Select(point => point.effectParam));
    }

    /// <summary>
    /// Fills all eight values, so that the number left in the result tells how many of them an
    /// action takes. Returns null if the converter drops the row.
    /// </summary>
    private static SkillTimePoint? Convert(string condition, string action) =>
        SkillTimePointConverter.Instance.Parse(new CSVDocument(), 0, new SkillTimePointDef
        {
            Time = 350,
            Interval = 100,
            Condition = condition,
            StrAction = action,
            StrValue1 = "1",
            StrValue2 = "2",
            StrValue3 = "3",
            StrValue4 = "4",
            StrValue5 = "5",
            StrValue6 = "6",
            StrValue7 = "7",
            StrValue8 = "8",
        });

    private static BlockType TypeOf(char letter) => letter switch
    {
        'i' => BlockType.IF,
        'e' => BlockType.ELSE,
        'd' => BlockType.END,
        'g' => BlockType.GROUP,
        'h' => BlockType.GROUP_END,
        't' => BlockType.START_NEWTIME,
        'u' => BlockType.END_NEWTIME,
        'b' => BlockType.BULLET_START,
        'c' => BlockType.BULLET_END,
        _ => BlockType.NONE,
    };
}
