/*
 * Makes the client show or play something: lightning, speech, notices, clips, sounds and effects.
 * None of the records carries health or a state. PlayAction holds strings and so reads and writes
 * itself, while the others are packed records that define only Id. The last three effects name a
 * sponsor and a target in place of a single actor.
 */
using System.Runtime.InteropServices;

namespace Corelay.Formats;

// What is only seen and heard.
public static partial class S2CBattle
{
    /// <summary>A flash of lightning between two actors.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ShanDian(uint ActorId, ushort LineConfigId, uint DestId) : IMessage<ShanDian>
    {
        public static MessageId Id => S2CBattleCMD.eShanDian;
    }

    /// <summary>
    /// The one-byte Count allows at most 255 repeats. TextId has two bytes here but four in Notify.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Say(uint ActorId, ushort TextId, uint Milliseconds, uint IntervalMilliseconds, byte Count) : IMessage<Say>
    {
        public static MessageId Id => S2CBattleCMD.eSay;
    }

    /// <summary>
    /// Unused comes first and keeps TextId at offset 4. No actor is named.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Notify(uint Unused, uint TextId) : IMessage<Notify>
    {
        public static MessageId Id => S2CBattleCMD.eNotify;
    }

    /// <summary>Plays a clip by its name, if the kind is 9. The speed is thousandths.</summary>
    public readonly record struct PlayAction(
        uint ActorId, string Action, uint Speed, Flag Loop, uint HoldTime, uint StartOffset, byte Kind, string ResourcePath,
        string BoneName) : IMessage<PlayAction>
    {
        public static MessageId Id => S2CBattleCMD.ePlayAction;

        /// <summary>
        /// The strings vary in length, so nothing after Action has a fixed offset, and the fields
        /// can only be read one by one in this order. Arguments are evaluated from left to right,
        /// which keeps the reads in step with Write.
        /// </summary>
        public static PlayAction Read(ByteBuffer body) => new(
            body.ReadUInt(), body.ReadString(), body.ReadUInt(), body.ReadPacked<Flag>(), body.ReadUInt(), body.ReadUInt(),
            body.ReadByte(), body.ReadString(), body.ReadString());

        /// <summary>
        /// Writes every field whatever Kind is, because Read expects them all; a string left out
        /// would shift what follows. A normal pace is a Speed of 1000.
        /// </summary>
        public static void Write(ByteBuffer body, in PlayAction message)
        {
            body.WriteUInt(message.ActorId);
            body.WriteString(message.Action);
            body.WriteUInt(message.Speed);
            body.WritePacked(message.Loop);
            body.WriteUInt(message.HoldTime);
            body.WriteUInt(message.StartOffset);
            body.WriteByte(message.Kind);
            body.WriteString(message.ResourcePath);
            body.WriteString(message.BoneName);
        }
    }

    /// <summary>
    /// EffectId is a signed short here, but a uint in the effects with a sponsor.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct PlayEffect(uint ActorId, short EffectId) : IMessage<PlayEffect>
    {
        public static MessageId Id => S2CBattleCMD.ePlayEffect;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct PlaySound(uint ActorId, short SoundId) : IMessage<PlaySound>
    {
        public static MessageId Id => S2CBattleCMD.ePlaySound;
    }

    /// <summary>
    /// Has the same 6 bytes as PlaySound, so only Id separates the two.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SelfFightSound(uint ActorId, short SoundId) : IMessage<SelfFightSound>
    {
        public static MessageId Id => S2CBattleCMD.eSelfFightSound;
    }

    /// <summary>An effect on the ground. Offsets, scale, alpha and duration are hundredths.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct WorldEffect(
        uint SponsorId, uint TargetId, uint EffectId, int OffsetX, int OffsetZ, uint AtTarget, int Scale, int Alpha,
        int Duration) : IMessage<WorldEffect>
    {
        /// <summary>
        /// Nine fields of four bytes make 36. A Scale of 150 means one and a half times the size,
        /// and a Duration of 250 two and a half seconds.
        /// </summary>
        public static MessageId Id => S2CBattleCMD.eWorldEffect;
    }

    /// <summary>An effect that flies from the sponsor. Speed, offsets, scale and alpha are hundredths.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct TraceEffect(
        uint SponsorId, uint TargetId, uint EffectId, int Speed, int OffsetX, int OffsetZ, int Scale, int Alpha) : IMessage<TraceEffect>
    {
        /// <summary>
        /// Speed stands before the offsets, where WorldEffect has OffsetX, and there is no AtTarget
        /// or Duration, so the two layouts part after EffectId.
        /// </summary>
        public static MessageId Id => S2CBattleCMD.eTraceEffect;
    }

    /// <summary>
    /// Holds just the three ids that also open WorldEffect and TraceEffect, with no offset, scale
    /// or alpha to set.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct TargetEffect(uint SponsorId, uint TargetId, uint EffectId) : IMessage<TargetEffect>
    {
        public static MessageId Id => S2CBattleCMD.eTargetEffect;
    }
}
