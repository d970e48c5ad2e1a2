using Corelay.Game.Skill;

namespace Corelay.Resources;

/// <summary>
/// Links the time points of a posture, which stand in the table one after the other, into chains. A block opener holds
/// the chain of its block, and its own chain goes on behind the block. A block without an end runs to the end of the posture.
/// </summary>
internal sealed class SkillBlockLinker
{
    // Linking and playing a block both recurse, so a table must not choose the depth.
    private const int MaxDepth = 64;

    private readonly IReadOnlyList<BaseSkillTimePoint> _points;
    private int _index;
    private int _depth;

    private SkillBlockLinker(IReadOnlyList<BaseSkillTimePoint> points) => _points = points;

    public static void Link(IReadOnlyList<BaseSkillTimePoint> points) => new SkillBlockLinker(points).LinkTopLevel();

    private void LinkTopLevel()
    {
        BaseSkillTimePoint? previous = null;
        for (; _index < _points.Count; _index++)
        {
            BaseSkillTimePoint current = _points[_index];
            if (previous is not null)
                previous.Next = current;
            LinkBlockOf(current);
            previous = current;
        }
    }

    /// <summary>Links the block that the point opens and moves to the block's last point. Answers false for a point without one.</summary>
    private bool LinkBlockOf(BaseSkillTimePoint point)
    {
        BlockType? end = point.blockType switch
        {
            BlockType.IF => BlockType.END,
            BlockType.GROUP => BlockType.GROUP_END,
            BlockType.START_NEWTIME => BlockType.END_NEWTIME,
            BlockType.BULLET_START => BlockType.BULLET_END,
            _ => null,
        };
        if (end is null)
            return false;
        if (++_depth > MaxDepth)
            throw new TableException($"configs/skill/timepoint.csv: the blocks of posture {point.PostureId} nest deeper than {MaxDepth}");
        if (point.blockType == BlockType.IF)
            LinkBranches(point);
        else
            LinkEnclosed(point, end.Value);
        _depth--;
        return true;
    }

    private void LinkBranches(BaseSkillTimePoint opener)
    {
        BaseSkillTimePoint? previous = null;
        while (++_index < _points.Count)
        {
            BaseSkillTimePoint current = _points[_index];
            if (previous is not null)
                previous.Next = current;
            else if (opener.TrueBlock is null)
                opener.TrueBlock = current;
            else
                opener.FalseBlock = current;

            previous = current;
            if (LinkBlockOf(current))
                continue;
            if (current.blockType == BlockType.END)
                return;
            if (current.blockType == BlockType.ELSE)
                previous = null;
        }
    }

    private void LinkEnclosed(BaseSkillTimePoint opener, BlockType end)
    {
        BaseSkillTimePoint? previous = null;
        while (++_index < _points.Count)
        {
            BaseSkillTimePoint current = _points[_index];
            if (previous is null)
                opener.Block = current;
            else
                previous.Next = current;
            previous = current;

            // A trace doesn't nest: another start inside it is one more point on its way.
            bool isPlain = opener.blockType == BlockType.START_NEWTIME && current.blockType == BlockType.START_NEWTIME;
            if (!isPlain && LinkBlockOf(current))
                continue;
            if (current.blockType == end)
                return;
        }
    }
}
