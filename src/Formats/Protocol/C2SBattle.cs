/*
 * Describes the battle requests of the client, each as a struct whose fields in declared order are
 * the bytes of its body. ByteBuffer.Write takes the Id of the struct, which converts a
 * C2SBattleCMD into message 3, that command and a length, then copies the fields and fills in the
 * length. Reordering, retyping or adding a field therefore changes the packet itself.
 */
using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>The battle commands of the client. Places are pixels, directions hundredths.</summary>
public static class C2SBattle
{
    /// <summary>
    /// Pack = 1 keeps padding out of the copied bytes: 1 + 1 + 1 + 4 + 4 gives a body of 11, so the
    /// packet has 15 bytes and begins 3, 1, 11, 0.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct NormalAttack(sbyte DirX, sbyte DirZ, byte PostureIndex, uint TargetId, uint SceneMemId)
        : IMessage<NormalAttack>
    {
        public static MessageId Id => C2SBattleCMD.eNormalAttack;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SkillAttack(sbyte DirX, sbyte DirZ, ushort SkillId, byte PostureIndex, uint TargetId, uint SceneMemId)
        : IMessage<SkillAttack>
    {
        public static MessageId Id => C2SBattleCMD.eSkillAttack;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Trigger(int TriggerId) : IMessage<Trigger>
    {
        public static MessageId Id => C2SBattleCMD.eTrigger;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Jump(uint StartX, uint StartZ, uint EndX, uint EndZ) : IMessage<Jump>
    {
        public static MessageId Id => C2SBattleCMD.eJump;
    }

    /// <summary>One leg of a chain of leaps. The height is thousandths.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct BigJump(
        uint StartX, uint StartZ, uint EndX, uint EndHeight, uint EndZ, Flag LastLeg, uint JumpUpIndex,
        uint JumpReadyIndex) : IMessage<BigJump>
    {
        public static MessageId Id => C2SBattleCMD.eBigJump;
    }

    /// <summary>Asks for a transformation.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ChangeShow(uint FormId) : IMessage<ChangeShow>
    {
        public static MessageId Id => C2SBattleCMD.eChangeShow;
    }

    /// <summary>
    /// The body is 2 + 4 = 6 bytes. With default packing, two bytes of padding would come before
    /// SceneMemId and shift it.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SpecialSkill(ushort SkillId, uint SceneMemId) : IMessage<SpecialSkill>
    {
        public static MessageId Id => C2SBattleCMD.eSpecialSkill;
    }
}
