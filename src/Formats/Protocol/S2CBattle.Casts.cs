/*
 * Tells the client to start, move, refuse, time or break off skills, and to show jumps and changes
 * of form. All the records are fixed in size and packed, and define only Id, so the parameter
 * order is the whole format. Most name their actor first, but SkillError, ChangeCD, SpecialSkillCD
 * and FirePassiveSkill name none. The width of SkillId differs from record to record, two bytes in
 * some and four in others, so check it before copying a field list.
 */
using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>The battle commands of the scene server. Places are pixels. Here: casts, jumps and transformations.</summary>
public static partial class S2CBattle
{
    /// <summary>Another actor casts in a direction. The index -1 plays all postures of the skill.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct LaunchPosture(uint ActorId, ushort SkillId, sbyte PostureIndex, byte Level, int DirX, int DirZ)
        : IMessage<LaunchPosture>
    {
        /// <summary>
        /// PostureIndex has to stay signed, or -1 would arrive as 255, an ordinary index.
        /// </summary>
        public static MessageId Id => S2CBattleCMD.eLaunchPosture;
    }

    /// <summary>Another actor casts at a target.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct LaunchPostureTarget(uint ActorId, ushort SkillId, sbyte PostureIndex, byte Level, uint TargetId)
        : IMessage<LaunchPostureTarget>
    {
        /// <summary>
        /// Matches LaunchPosture up to Level at offset 7; then one TargetId replaces the two
        /// directions, which makes 12 bytes instead of 16.
        /// </summary>
        public static MessageId Id => S2CBattleCMD.eLaunchPostureTarget;
    }

    /// <summary>Any actor, the local player too, is made to cast a whole skill.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct RemoteSkill(uint ActorId, sbyte DirX, sbyte DirZ, uint SkillId, byte Level, uint TargetId)
        : IMessage<RemoteSkill>
    {
        /// <summary>
        /// The direction comes before the skill here and takes one signed byte for each axis, so
        /// its parts stay within -128 to 127. SkillId starts at offset 6 and TargetId at 11.
        /// </summary>
        public static MessageId Id => S2CBattleCMD.eRemoteSkill;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SkillError(ushort SkillId, S2CSkillError Error) : IMessage<SkillError>
    {
        public static MessageId Id => S2CBattleCMD.eSkillError;
    }

    /// <summary>
    /// Unused still fills offsets 12 to 15; without it Milliseconds and all that follows would move
    /// up by four bytes. The single byte of Level puts ActionId at the odd offset 25, which only
    /// Pack = 1 allows.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SkillMove(
        uint ActorId, uint X, uint Z, uint Unused, uint Milliseconds, uint SkillId, byte Level, uint ActionId) : IMessage<SkillMove>
    {
        public static MessageId Id => S2CBattleCMD.eSkillMove;
    }

    /// <summary>
    /// Mask is sent whole, not as a change to an earlier one.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ForbidSkillMask(uint ActorId, uint Mask) : IMessage<ForbidSkillMask>
    {
        public static MessageId Id => S2CBattleCMD.eForbidSkillMask;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct BreakSkill(uint ActorId) : IMessage<BreakSkill>
    {
        public static MessageId Id => S2CBattleCMD.eBreakSkill;
    }

    /// <summary>
    /// Pack = 1 keeps Milliseconds at offset 2, for 6 bytes in all. It is signed here, but unsigned
    /// in SpecialSkillCD.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ChangeCD(ushort SkillId, int Milliseconds) : IMessage<ChangeCD>
    {
        public static MessageId Id => S2CBattleCMD.eChangeCD;
    }

    /// <summary>
    /// Names no skill, so the message id alone says which cooldown is meant.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SpecialSkillCD(uint Milliseconds) : IMessage<SpecialSkillCD>
    {
        public static MessageId Id => S2CBattleCMD.eSpecialSkillCD;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct FirePassiveSkill(uint SkillId) : IMessage<FirePassiveSkill>
    {
        public static MessageId Id => S2CBattleCMD.eFirePassiveSkill;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SyncTarget(uint ActorId, uint TargetId) : IMessage<SyncTarget>
    {
        public static MessageId Id => S2CBattleCMD.eSyncTarget;
    }

    /// <summary>
    /// Both ends are given as X and Z only; a height is sent in BigJump alone.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Jump(uint ActorId, uint StartX, uint StartZ, uint EndX, uint EndZ) : IMessage<Jump>
    {
        public static MessageId Id => S2CBattleCMD.eJump;
    }

    /// <summary>One leg of another player's leaps. The height is thousandths; the client ignores the start.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct BigJump(
        uint ActorId, uint StartX, uint StartZ, uint EndX, uint EndHeight, uint EndZ, uint JumpUpIndex,
        uint JumpReadyIndex) : IMessage<BigJump>
    {
        /// <summary>
        /// EndHeight stands between EndX and EndZ, so the end is in the order x, height, z, while
        /// the start has no height. As all eight fields are uint, a swapped pair would still
        /// compile.
        /// </summary>
        public static MessageId Id => S2CBattleCMD.eBigJump;
    }

    /// <summary>A transformation.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ChangeShow(uint ActorId, uint FormId, uint ShowTime, uint WaitTime, uint Weapon, uint Wings)
        : IMessage<ChangeShow>
    {
        public static MessageId Id => S2CBattleCMD.eChangeShow;
    }

    /// <summary>
    /// Carries the WaitTime of a ChangeShow by itself, without a form or a show time.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ChangeShowWaitCD(uint ActorId, uint WaitTime) : IMessage<ChangeShowWaitCD>
    {
        public static MessageId Id => S2CBattleCMD.eChangeShowWaitCD;
    }
}
