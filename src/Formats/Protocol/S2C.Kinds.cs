/*
 * Gives each server-to-client message about an actor that is no player a record whose parameter
 * order is its field order and whose static Id tells it from the others. The records of fixed size
 * rely on their packed layout and define nothing but Id. The four that hold a string have no fixed
 * size, so they bring their own Read and Write, which must go through the fields in the same
 * order. Nothing is shared or kept between messages: each one names its actor by the ActorId at
 * its front.
 */
using System.Runtime.InteropServices;

namespace Corelay.Formats;

// The values and names of all that are no players. What a desc type means is the matter of the kind that gets it.
public static partial class S2C
{
    /// <summary>
    /// Pack = 1 leaves out padding: ActorId at 0, Value at 4 and DescType at 8 make 9 bytes, where
    /// default alignment would round the size up to 12. The layout follows the parameter order, so
    /// swapping two parameters changes the body.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct UpdateActorDesc(uint ActorId, uint Value, byte DescType) : IMessage<UpdateActorDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eUpdateActorDesc;
    }

    /// <summary>
    /// Has the same 9 bytes as UpdateActorDesc, so a body alone cannot tell the two apart; only Id
    /// does.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct UpdatePetDesc(uint ActorId, uint Value, byte DescType) : IMessage<UpdatePetDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eUpdatePetDesc;
    }

    /// <summary>One value of a general.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct UpdateWuJiangDesc(uint ActorId, uint Value, byte DescType) : IMessage<UpdateWuJiangDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eUpDateWuJiangDesc;
    }

    /// <summary>One value of a monster or of a wedding object.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct UpdateMonsterDesc(uint ActorId, uint Value, byte DescType) : IMessage<UpdateMonsterDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eUpdateMonsterDesc;
    }

    /// <summary>
    /// DescType follows the Value it explains, so Value means nothing until the whole record is
    /// read.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct UpdateEscortDesc(uint ActorId, uint Value, byte DescType) : IMessage<UpdateEscortDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eUpdateEscortDesc;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct UpdateAdvanceBFDesc(uint ActorId, uint Value, byte DescType) : IMessage<UpdateAdvanceBFDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eUpdateAdvanceBFActorDesc;
    }

    /// <summary>The client uses the low 16 bits of body and quality.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct PetExtDesc(uint ActorId, uint BodyId, uint Quality, byte SkillEffect) : IMessage<PetExtDesc>
    {
        /// <summary>
        /// Both values still take four bytes each, so SkillEffect sits at offset 12; narrowing them
        /// to ushort would move it. A BodyId of 0x10005, for example, counts as 5.
        /// </summary>
        public static MessageId Id => Logic2CltProtocol.ePetExtDesc;
    }

    /// <summary>
    /// Holds nothing but the actor, so the message id carries all the rest of the meaning.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct FirstShow(uint ActorId) : IMessage<FirstShow>
    {
        public static MessageId Id => Logic2CltProtocol.eFirstShow;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct FirstShowEffect(uint ActorId) : IMessage<FirstShowEffect>
    {
        public static MessageId Id => Logic2CltProtocol.eFirstShowEffect;
    }

    /// <summary>
    /// A string is a reference and has no place in a packed layout, hence the hand-written Read and
    /// Write.
    /// </summary>
    public readonly record struct MonRunActionName(uint ActorId, string Name) : IMessage<MonRunActionName>
    {
        public static MessageId Id => Logic2CltProtocol.SyncMonRunActionName;

        /// <summary>
        /// C# evaluates arguments from left to right, so the id leaves the buffer before the name.
        /// </summary>
        public static MonRunActionName Read(ByteBuffer body) => new(body.ReadUInt(), body.ReadShortName());

        /// <summary>
        /// Must mirror Read: the id first, then the name in the short form that ReadShortName
        /// expects.
        /// </summary>
        public static void Write(ByteBuffer body, in MonRunActionName message)
        {
            body.WriteUInt(message.ActorId);
            body.WriteShortName(message.Name);
        }
    }

    public readonly record struct MonIdleName(uint ActorId, string Name) : IMessage<MonIdleName>
    {
        public static MessageId Id => Logic2CltProtocol.SyncMonIdleName;

        public static MonIdleName Read(ByteBuffer body) => new(body.ReadUInt(), body.ReadShortName());

        public static void Write(ByteBuffer body, in MonIdleName message)
        {
            body.WriteUInt(message.ActorId);
            body.WriteShortName(message.Name);
        }
    }

    public readonly record struct MonName(uint ActorId, string Name) : IMessage<MonName>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncMonName;

        public static MonName Read(ByteBuffer body) => new(body.ReadUInt(), body.ReadShortName());

        public static void Write(ByteBuffer body, in MonName message)
        {
            body.WriteUInt(message.ActorId);
            body.WriteShortName(message.Name);
        }
    }

    public readonly record struct MonTitleName(uint ActorId, string Title) : IMessage<MonTitleName>
    {
        public static MessageId Id => Logic2CltProtocol.SyncMonTitleName;

        public static MonTitleName Read(ByteBuffer body) => new(body.ReadUInt(), body.ReadShortName());

        public static void Write(ByteBuffer body, in MonTitleName message)
        {
            body.WriteUInt(message.ActorId);
            body.WriteShortName(message.Title);
        }
    }

    /// <summary>
    /// FixedName is part of the packed record, so no Read or Write is needed here. The monster
    /// names above use the short string form instead, and the two are not interchangeable.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SceneObjNameChange(uint ActorId, FixedName Name) : IMessage<SceneObjNameChange>
    {
        public static MessageId Id => Logic2CltProtocol.eSceneObjNameChange;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SceneObjModuleId(uint ActorId, ushort ModuleId) : IMessage<SceneObjModuleId>
    {
        public static MessageId Id => Logic2CltProtocol.SceneObjModuleId;
    }

    /// <summary>Whose a drop is, and for how long.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct DropDesc(
        uint ActorId, uint TeamId, uint ProtectTime, ulong CharId, ulong TeamCharId, byte FlagCreate,
        byte TeamPersonal) : IMessage<DropDesc>
    {
        /// <summary>
        /// Pack = 1 puts CharId at offset 12, where default alignment would move it to 16.
        /// TeamCharId follows at 20 and the two flag bytes at 28 and 29, 30 bytes in all.
        /// </summary>
        public static MessageId Id => Logic2CltProtocol.eDropDesc;
    }
}
