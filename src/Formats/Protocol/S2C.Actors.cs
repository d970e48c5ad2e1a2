using System.Runtime.InteropServices;

namespace Corelay.Formats;

/// <summary>What the scene server sends, but for battle commands. Here: actors come and go.</summary>
public static partial class S2C
{
    /// <summary>Makes an actor. Speed and skill speed-up are hundredths; the direction is a vector of any length.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct ActorDesc(
        uint ActorId, ActorType ActorType, CampDefine Camp, ushort Level, ushort Speed, ushort ConfigId, sbyte DirX, sbyte DirZ,
        byte SkillSpeedUp, uint OwnerId) : IMessage<ActorDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eActorDesc;
    }

    /// <summary>Makes a scene object.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SceneObjDesc(uint ActorId, uint ConfigId, SceneObjType SubType, byte ConfigType) : IMessage<SceneObjDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eSceneObjDesc;
    }

    /// <summary>Makes a scene object with a name of its own.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SceneNameObjDesc(uint ActorId, uint ConfigId, SceneObjType SubType, byte ConfigType, FixedName Name)
        : IMessage<SceneNameObjDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eSceneNameObjDesc;
    }

    /// <summary>Makes a scene object that counts down.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SceneShowObjDesc(
        uint ActorId, uint ConfigId, SceneObjType SubType, byte ConfigType, uint Unused, int SecondsLeft) : IMessage<SceneShowObjDesc>
    {
        public static MessageId Id => Logic2CltProtocol.eSceneShowObjDesc;
    }

    /// <summary>The id of the local player from now on.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct SelfGlobalId(uint ActorId) : IMessage<SelfGlobalId>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncSelfGlobalId;
    }

    /// <summary>The local player's first data is complete.</summary>
    public readonly record struct ReadyForRun : IMessage<ReadyForRun>
    {
        public static MessageId Id => Logic2CltProtocol.eReadyForRun;

        public static ReadyForRun Read(ByteBuffer body) => default;

        public static void Write(ByteBuffer body, in ReadyForRun message) { }
    }

    /// <summary>An actor's first data is complete.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct DataEnd(uint ActorId) : IMessage<DataEnd>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncDataEnd;
    }

    /// <summary>Removes an actor.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct DestroyFollower(uint ActorId) : IMessage<DestroyFollower>
    {
        public static MessageId Id => Logic2CltProtocol.eDestroyFollower;
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Group(uint ActorId, uint GroupId) : IMessage<Group>
    {
        public static MessageId Id => Logic2CltProtocol.eGroupId;
    }

    /// <summary>The size of an actor's model: 1000 is as it was built.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct Scale(uint ActorId, ushort Thousandths) : IMessage<Scale>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncScale;
    }

    /// <summary>A place that only the scripts read.</summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public readonly record struct CityPoint(ushort SceneId, float X, float Y) : IMessage<CityPoint>
    {
        public static MessageId Id => Logic2CltProtocol.eSyncCityPoint;
    }
}
