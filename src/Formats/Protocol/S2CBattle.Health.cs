/*
 * Reports what fights do to actors: blows, healing, absorbed damage, knockback, death, revival,
 * states, camps and buffs. Health and shield messages come in like pairs, SyncHP with SyncHuDun
 * and RecoverHP with RecoverHuDun, whose bodies match field for field, so a change to one usually
 * concerns its partner. Amounts are longs and stand next to the current and the highest value
 * where both are sent. Only SyncBuff varies in size and so reads and writes itself; the other
 * messages are packed records that define just Id.
 */
using System.Runtime.InteropServices;

namespace Corelay.Formats;

// Hits, health, shields (HuDun), states and buffs.
public static partial class S2CBattle
{
    /// <summary>
    /// Damage travels beside Hp and MaxHp, so the health is given outright and need not be worked
    /// out from the blow. The sizes of the two Flag fields set the offsets after Critical.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Struck(
        uint ActorId, uint SponsorId, long Hp, long MaxHp, long Damage, Flag Critical, byte DamageStyle, Flag Stagger) : IMessage<Struck>
    {
        public static MessageId Id => S2CBattleCMD.eStruck;
    }

    /// <summary>
    /// Unused fills offsets 4 to 7 and puts Hp at 8, for 24 bytes in all. RecoverHP has no such gap
    /// and starts Hp at 4, so one cannot be read as the other.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SyncHP(uint ActorId, uint Unused, long Hp, long MaxHp) : IMessage<SyncHP>
    {
        public static MessageId Id => S2CBattleCMD.eSyncHP;
    }

    /// <summary>
    /// Healed is the amount of this one recovery, while Hp is the health itself: 28 bytes with the
    /// id.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct RecoverHP(uint ActorId, long Hp, long MaxHp, long Healed) : IMessage<RecoverHP>
    {
        public static MessageId Id => S2CBattleCMD.eRecoverHP;
    }

    /// <summary>A blow that did nothing, and why.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SyncSkillEffect(uint ActorId, uint SponsorId, SkillEffect Effect) : IMessage<SyncSkillEffect>
    {
        public static MessageId Id => S2CBattleCMD.eSkillEffect;
    }

    /// <summary>Damage that was absorbed.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct XiShou(uint ActorId, uint SponsorId, long Absorbed) : IMessage<XiShou>
    {
        public static MessageId Id => S2CBattleCMD.eXiShou;
    }

    /// <summary>Knocks the target away from the attacker: for how many hundredths of a second, and how far.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct BreakOut(uint AttackerId, uint TargetId, int Hundredths, int Pixels) : IMessage<BreakOut>
    {
        /// <summary>
        /// The attacker comes first here, while most records of this class start with the actor
        /// that is affected. Hundredths of 50 mean half a second.
        /// </summary>
        public static MessageId Id => S2CBattleCMD.eBreakOut;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Die(uint ActorId, uint KillerId) : IMessage<Die>
    {
        public static MessageId Id => S2CBattleCMD.eDie;
    }

    /// <summary>A revival.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Reviviscent(uint ActorId) : IMessage<Reviviscent>
    {
        public static MessageId Id => S2CBattleCMD.eReviviscent;
    }

    /// <summary>The shield took a blow.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct HuDunDiDang(uint ActorId, uint SponsorId, long Shield, long MaxShield, long Absorbed)
        : IMessage<HuDunDiDang>
    {
        public static MessageId Id => S2CBattleCMD.eHuDunDiDang;
    }

    /// <summary>
    /// Needs its unused field for the same reason as SyncHP: Shield must start at offset 8.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SyncHuDun(uint ActorId, uint Unused, long Shield, long MaxShield) : IMessage<SyncHuDun>
    {
        public static MessageId Id => S2CBattleCMD.SyncHuDun;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct RecoverHuDun(uint ActorId, long Shield, long MaxShield, long Restored) : IMessage<RecoverHuDun>
    {
        public static MessageId Id => S2CBattleCMD.RecoverHuDun;
    }

    /// <summary>
    /// Has the same fields as RemoveBattleState, so only Id tells whether State is put on or taken
    /// off.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct AddBattleState(uint ActorId, BattleState State) : IMessage<AddBattleState>
    {
        public static MessageId Id => S2CBattleCMD.eAddBattleState;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct RemoveBattleState(uint ActorId, BattleState State) : IMessage<RemoveBattleState>
    {
        public static MessageId Id => S2CBattleCMD.eRemoveBattleState;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ChangeCampId(uint ActorId, CampDefine Camp) : IMessage<ChangeCampId>
    {
        public static MessageId Id => S2CBattleCMD.eChangeCampId;
    }

    /// <summary>
    /// Reports a single buff, with its Event between the ids and the time; SyncBuff sends the full
    /// set without events. BuffId and BuffGlobalId are both uint, so the compiler will not notice
    /// if they are swapped.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SyncBuffEvent(uint ActorId, uint BuffId, uint BuffGlobalId, BuffEvent Event, long MillisecondsLeft)
        : IMessage<SyncBuffEvent>
    {
        public static MessageId Id => S2CBattleCMD.eBuffEvent;
    }

    /// <summary>
    /// An element of SyncBuff and no message itself, so it has no Id. It takes 4 + 4 + 8 = 16
    /// bytes.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Buff(uint BuffId, uint BuffGlobalId, long MillisecondsLeft);

    /// <summary>All of an actor's buffs.</summary>
    public readonly record struct SyncBuff(uint ActorId, Buff[] Buffs) : IMessage<SyncBuff>
    {
        public static MessageId Id => S2CBattleCMD.SyncBuff;

        /// <summary>
        /// The count is read as the argument of ReadArray, so it leaves the buffer just before the
        /// elements. Three buffs make 4 + 2 + 48 = 54 bytes, and a count of 0 means that the actor
        /// has none.
        /// </summary>
        public static SyncBuff Read(ByteBuffer body) => new(body.ReadUInt(), body.ReadArray<Buff>(body.ReadUShort()));

        public static void Write(ByteBuffer body, in SyncBuff message)
        {
            body.WriteUInt(message.ActorId);
            // Sixteen bits hold the count, so at most 65535 buffs fit. An actor without buffs
            // needs an empty array, as null fails here after the id is already written.
            body.WriteUShort((ushort)message.Buffs.Length);
            body.WriteArray<Buff>(message.Buffs);
        }
    }
}
