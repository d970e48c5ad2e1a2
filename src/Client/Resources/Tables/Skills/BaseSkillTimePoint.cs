using System.Runtime.InteropServices;

namespace Corelay.Game.Skill;

/// <summary>What a row means for the flow of a posture's script.</summary>
public enum BlockType
{
    NONE = 0,
    IF = 1,
    ELSE = 2,
    END = 3,
    GROUP = 4,
    GROUP_END = 5,
    GROUP_CHECK = 6,
    START_NEWTIME = 7,
    END_NEWTIME = 8,
    BULLET_START = 9,
    BULLET_END = 10,
}

/// <summary>A node of a posture's script. The nodes are linked once, while the tables load, and shared by all casts.</summary>
public class BaseSkillTimePoint
{
    public ushort PostureId;

    /// <summary>Seconds from the time base of the chain that holds the node.</summary>
    public float Time;

    /// <summary>A group runs once more than this.</summary>
    public byte Repeat;

    /// <summary>Seconds between the runs of a group.</summary>
    public float Interval;

    public BlockType blockType;

    /// <summary>The next node of the same chain. Behind an opener, that is the node after its whole block.</summary>
    public BaseSkillTimePoint? Next;

    public BaseSkillTimePoint? TrueBlock;
    public BaseSkillTimePoint? FalseBlock;

    /// <summary>The first node inside a group, a trace or a bullet.</summary>
    public BaseSkillTimePoint? Block;
}

/// <summary>One parameter of a time point. Its number can be read under another type than it was written: the bytes stay.</summary>
public sealed class CombineValue
{
    public Number n;
    public string? s;
    public bool b;

    [StructLayout(LayoutKind.Explicit)]
    public struct Number
    {
        [FieldOffset(0)] public byte b1;
        [FieldOffset(1)] public byte b2;
        [FieldOffset(2)] public byte b3;
        [FieldOffset(3)] public byte b4;
        [FieldOffset(0)] public short w1;
        [FieldOffset(2)] public short w2;
        [FieldOffset(0)] public int i;
        [FieldOffset(0)] public uint u;
        [FieldOffset(0)] public float f;
        [FieldOffset(0)] public double d;
    }
}
