/*
 * Carries an actor's health, shield, abilities, values and lines to the client, either whole or
 * one piece at a time. The ids come from several command sets, so a record's Id also decides which
 * set it belongs to. Records of fixed size rely on their packed layout, while those with arrays
 * read and write themselves. ValueSync, SkillValueSync and LineList put a count before their
 * elements, but AbilitySync works its count out from the bytes that are left. IndexedValue and
 * Line are no messages, only elements of them.
 */
using System.Runtime.InteropServices;

namespace Corelay.Formats;

// Health, abilities, values and lines. Values are thousandths.
public static partial class S2C
{
    /// <summary>
    /// The size of BattleMode, which starts at offset 22, decides where Shield begins, so a change
    /// to its underlying type changes the body.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct BattleData(
        uint ActorId, long Hp, long MaxHp, ushort SceneAreaId, BattleMode BattleMode, long Shield, long MaxShield) : IMessage<BattleData>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncBattleData;
    }

    /// <summary>Who struck the actor first: a player (type 0) or a team (1). The id 0 takes the mark away.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct FirstDamageInfo(uint ActorId, uint TargetType, uint TargetId) : IMessage<FirstDamageInfo>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncFirstDamageInfo;
    }

    /// <summary>
    /// Has no ActorId, unlike the other messages here: its one field is the target.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct LockTarget(uint TargetId) : IMessage<LockTarget>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncLockTarget;
    }

    /// <summary>The abilities fill the rest of the message.</summary>
    public readonly record struct AbilitySync(uint ActorId, long Hp, long[] Abilities) : IMessage<AbilitySync>
    {
        public static MessageId Id => AbilityCommand.Abilities;

        /// <summary>
        /// The two reads before it run first, so UnReadCount covers only the abilities. The
        /// division rounds up: 16 bytes left give 23 / 8 = 2 elements, and 17 give 3.
        /// </summary>
        public static AbilitySync Read(ByteBuffer body) => new(
            body.ReadUInt(), body.ReadLong(), body.ReadArray<long>((body.UnReadCount + sizeof(long) - 1) / sizeof(long)));

        public static void Write(ByteBuffer body, in AbilitySync message)
        {
            body.WriteUInt(message.ActorId);
            body.WritePacked(message.Hp);
            // No count goes before the array, so it must stay last; a field added after it would
            // be read as abilities.
            body.WriteArray<long>(message.Abilities);
        }
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ShieldSync(uint ActorId, long Shield) : IMessage<ShieldSync>
    {
        public static MessageId Id => AbilityCommand.Shield;
    }

    /// <summary>
    /// Packed to 6 bytes, not 8, so that an array of them has no gaps. Thousandths of 1500 stand
    /// for 1.5.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct IndexedValue(ushort Index, int Thousandths);

    /// <summary>All the values that are set, in an array of the given length.</summary>
    public readonly record struct ValueSync(uint ActorId, ushort Length, IndexedValue[] Values) : IMessage<ValueSync>
    {
        public static MessageId Id => ValueCommand.Values;

        /// <summary>
        /// Length is the size of the full array and the second ushort the number of pairs that
        /// follow. With a Length of 100 and two values set, the body is 4 + 2 + 2 + 12 = 20 bytes.
        /// </summary>
        public static ValueSync Read(ByteBuffer body) => new(
            body.ReadUInt(), body.ReadUShort(), body.ReadArray<IndexedValue>(body.ReadUShort()));

        public static void Write(ByteBuffer body, in ValueSync message)
        {
            body.WriteUInt(message.ActorId);
            body.WriteUShort(message.Length);
            // The count has 16 bits, so Values may hold at most 65535 entries. It must not be
            // null, even when nothing is set.
            body.WriteUShort((ushort)message.Values.Length);
            body.WriteArray<IndexedValue>(message.Values);
        }
    }

    public readonly record struct SkillValueSync(uint ActorId, (ushort SkillId, int[] Thousandths)[] Skills) : IMessage<SkillValueSync>
    {
        public static MessageId Id => ValueCommand.SkillValues;

        public static SkillValueSync Read(ByteBuffer body)
        {
            uint actorId = body.ReadUInt();
            var skills = new (ushort, int[])[body.ReadByte()];
            // Each skill has its own count, so one can be found only by reading all those before
            // it. One skill with three values takes 2 + 1 + 12 bytes.
            for (int i = 0; i < skills.Length; i++)
                skills[i] = (body.ReadUShort(), body.ReadArray<int>(body.ReadByte()));
            return new(actorId, skills);
        }

        public static void Write(ByteBuffer body, in SkillValueSync message)
        {
            body.WriteUInt(message.ActorId);
            // One byte holds the count, so at most 255 skills fit, and at most 255 values in each.
            body.WriteByte((byte)message.Skills.Length);
            foreach ((ushort skillId, int[] values) in message.Skills)
            {
                body.WriteUShort(skillId);
                body.WriteByte((byte)values.Length);
                body.WriteArray<int>(values);
            }
        }
    }

    /// <summary>A visible link to another actor.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Line(uint LineId, ushort ConfigId, uint DestId);

    /// <summary>
    /// Line is packed too, so it nests without gaps: 4 + 10 = 14 bytes.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct AddLine(uint ActorId, Line Line) : IMessage<AddLine>
    {
        public static MessageId Id => LineCommand.Add;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct RemoveLine(uint ActorId, uint LineId) : IMessage<RemoveLine>
    {
        public static MessageId Id => LineCommand.Remove;
    }

    public readonly record struct LineList(uint ActorId, Line[] Lines) : IMessage<LineList>
    {
        public static MessageId Id => LineCommand.List;

        public static LineList Read(ByteBuffer body) => new(body.ReadUInt(), body.ReadArray<Line>(body.ReadShort()));

        public static void Write(ByteBuffer body, in LineList message)
        {
            body.WriteUInt(message.ActorId);
            // The count is a signed short, so a list may hold at most 32767 lines.
            body.WriteShort((short)message.Lines.Length);
            body.WriteArray<Line>(message.Lines);
        }
    }
}
