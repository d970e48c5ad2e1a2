/*
 * Turns one raw row of the time-point table into a typed SkillTimePoint. Four key-word tables
 * drive it: the Condition cell picks the block type, and that decides which table, if any,
 * StrAction is looked up in. The entry found supplies the action number and a list of type names,
 * by which SetValues has StrConvertValue read the row's value cells. The remaining columns are
 * then copied, with times turned from milliseconds to seconds. Besides the tables there is no
 * state, so rows can be parsed in any order.
 */
using System.Globalization;
using Corelay.Game.Skill;
using Corelay.Formats;

namespace Corelay.Resources;

/// <summary>Turns the key words of the time-point table into typed time points.</summary>
public sealed class SkillTimePointConverter
{
    // The types of a key word's values, in order. The key words are exact: "te" is an effect, "TE" ends a group.
    private static readonly Dictionary<string, (SkillActionType Type, string[] Values)> s_actions = new()
    {
        ["ET"] = (SkillActionType.TargetEffect, ["int"]),
        ["SC"] = (SkillActionType.ShockCamera, ["float", "float", "float"]),
        ["ST"] = (SkillActionType.StartTrace, ["float", "int", "float", "float"]),
        ["EE"] = (SkillActionType.EndTrace, []),
        ["SB"] = (SkillActionType.StartBullet, []),
        ["EB"] = (SkillActionType.EndBullet, []),
        ["EW"] = (SkillActionType.WorldEffect, ["int", "float", "float", "uint", "float", "float", "float"]),
        ["te"] = (SkillActionType.TraceEffect, ["float", "int", "float", "float", "float", "float", "float"]),
        ["AS"] = (SkillActionType.AudioSelf, ["int", "float", "float", "uint"]),
        ["AT"] = (SkillActionType.AudioTarget, ["int"]),
        ["OT"] = (SkillActionType.OutOfControl, ["uint", "uint", "uint", "uint"]),
        ["CM"] = (SkillActionType.ShowCamara, ["uint"]),
        ["MG"] = (SkillActionType.ModelGhost, ["float", "float"]),
        ["WR"] = (SkillActionType.WarnRect, ["float", "int", "float", "float", "float", "float", "float"]),
        ["WC"] = (SkillActionType.WarnCircle, ["float", "int", "float", "float", "float"]),
        ["WF"] = (SkillActionType.WarnFan, ["float", "int", "float", "float", "float", "float", "float"]),
        ["SM"] = (SkillActionType.MoveSelf, ["float", "float", "float"]),
        ["ES"] = (SkillActionType.SelfEffect, ["uint", "float", "float", "float", "float", "float"]),
        ["CP"] = (SkillActionType.CastProgress, ["int", "int"]),
        ["BT"] = (SkillActionType.Bullet, ["uint", "uint", "int", "float", "float", "float", "uint", "uint"]),
    };

    /// <summary>
    /// These numbers overlap with those of the actions: 1 is CheckTianFu here and WGAttack there.
    /// An actionType therefore means nothing without the block type beside it. A key word entered
    /// twice would raise no error; the later entry would replace the earlier.
    /// </summary>
    private static readonly Dictionary<string, (SkillConditionType Type, string[] Values)> s_conditions = new()
    {
        ["TF"] = (SkillConditionType.CheckTianFu, ["uint"]),
        ["LC"] = (SkillConditionType.LifeCheck, ["uint"]),
    };

    private static readonly Dictionary<string, (SkillGroupCheckType Type, string[] Values)> s_groupChecks = new()
    {
        ["CR"] = (SkillGroupCheckType.CheckReturn, ["uint"]),
    };

    /// <summary>
    /// Matched against Condition, not StrAction, so "ES" can be ELSE here and SelfEffect among the
    /// actions without a clash.
    /// </summary>
    private static readonly Dictionary<string, BlockType> s_blocks = new()
    {
        ["IF"] = BlockType.IF,
        ["ES"] = BlockType.ELSE,
        ["ED"] = BlockType.END,
        ["TP"] = BlockType.GROUP,
        ["TE"] = BlockType.GROUP_END,
        ["TL"] = BlockType.GROUP_CHECK,
        ["BS"] = BlockType.BULLET_START,
        ["BE"] = BlockType.BULLET_END,
    };

    public static SkillTimePointConverter Instance { get; } = new();

    /// <summary>The time point of a row, or null for a row with an unknown key word, which the script goes on without.</summary>
    public SkillTimePoint? Parse(CSVDocument loader, int row, SkillTimePointDef def)
    {
        var point = new SkillTimePoint();
        // Stays empty for blocks that carry no key word of their own, such as ELSE or END, which
        // leaves all eight values null.
        string[] valueTypes = [];
        if (def.Condition.Length > 0)
        {
            if (!s_blocks.TryGetValue(def.Condition, out point.blockType))
                return null;
            if (point.blockType == BlockType.GROUP_CHECK)
            {
                // A group check without a known check drops the whole row, whereas an IF with an
                // unknown condition is kept, with actionType 0 and no values.
                if (!s_groupChecks.TryGetValue(def.StrAction, out (SkillGroupCheckType Type, string[] Values) check))
                    return null;
                (point.actionType, valueTypes) = ((uint)check.Type, check.Values);
            }
            else if (point.blockType == BlockType.IF
                && s_conditions.TryGetValue(def.StrAction, out (SkillConditionType Type, string[] Values) condition))
            {
                (point.actionType, valueTypes) = ((uint)condition.Type, condition.Values);
            }
        }

        // Only a plain row, whose Condition is empty, and the start of a bullet can carry an
        // action. For the other blocks StrAction isn't looked up among the actions.
        if (point.blockType is BlockType.NONE or BlockType.BULLET_START)
        {
            if (s_actions.TryGetValue(def.StrAction, out (SkillActionType Type, string[] Values) action))
            {
                (point.actionType, valueTypes) = ((uint)action.Type, action.Values);
                // A trace opens and closes a block by its action alone, so the block type is set
                // from it here. This also replaces BULLET_START if such a row holds "ST" or "EE".
                if (action.Type == SkillActionType.StartTrace)
                    point.blockType = BlockType.START_NEWTIME;
                else if (action.Type == SkillActionType.EndTrace)
                    point.blockType = BlockType.END_NEWTIME;
            }
            else if (point.blockType == BlockType.NONE)
            {
                // A bullet start gets past this without a known action and keeps actionType 0; a
                // plain row would have nothing left to do.
                return null;
            }
        }

        SetValues(point, def, valueTypes);
        point.PostureId = def.PostureId;
        point.Level = def.Level;
        // The f matters: both columns are whole numbers, and dividing by an integer would cut 1500
        // to 1 instead of giving 1.5.
        point.Time = def.Time / 1000f;
        point.Repeat = def.Repeat;
        point.Interval = def.Interval / 1000f;
        point.RangeType = def.RangeType;
        point.RangeValue1 = def.RangeValue1;
        point.RangeValue2 = def.RangeValue2;
        point.RangeValue3 = def.RangeValue3;
        point.RangeValue4 = def.RangeValue4;
        point.Filter = def.Filter;
        point.TargetCenter = def.TargetCenter;
        point.EffectCount = def.EffectCount;
        point.EffectCountExt = def.EffectCountExt;
        return point;
    }

    /// <summary>The text read as a type that the key-word tables name, in any case.</summary>
    public CombineValue StrConvertValue(string type, string text)
    {
        var value = new CombineValue();
        // Upper case by invariant rules, since under a Turkish culture "int" would not become
        // "INT" and would match no case.
        switch (type.ToUpperInvariant())
        {
            case "INT":
                // Text that is no number, or one out of range, throws here and in the cases below;
                // Parse doesn't catch it, so a bad cell isn't skipped like an unknown key word.
                value.n.i = int.Parse(text, CultureInfo.InvariantCulture);
                break;
            case "UINT":
                value.n.u = uint.Parse(text, CultureInfo.InvariantCulture);
                break;
            case "FLOAT":
                value.n.f = Table.ParseFloat(text);
                break;
            case "BOOLEAN":
                value.b = bool.Parse(text);
                break;
        }
        return value;
    }

    private void SetValues(SkillTimePoint point, SkillTimePointDef def, string[] types)
    {
        point.value1 = Value(1, def.StrValue1);
        point.value2 = Value(2, def.StrValue2);
        point.value3 = Value(3, def.StrValue3);
        point.value4 = Value(4, def.StrValue4);
        point.value5 = Value(5, def.StrValue5);
        point.value6 = Value(6, def.StrValue6);
        point.value7 = Value(7, def.StrValue7);
        point.value8 = Value(8, def.StrValue8);

        // Cells beyond the type list are never read, so stray text there does no harm. "SC" names
        // three floats: value1 to value3 are parsed, value4 to value8 are null.
        CombineValue? Value(int number, string text) => number <= types.Length ? StrConvertValue(types[number - 1], text) : null;
    }
}
