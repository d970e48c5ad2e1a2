/*
 * Creates, completes and removes actors as the scene server's messages arrive. A handler reads its
 * message from the buffer and finds the actor by id in ActorMgr. A description creates an actor
 * only if IsTaken says the id is free, then looks the id up again, since the manager may have
 * built the actor or just recorded it. Later messages go to the live actor or to that record, and
 * the data-end message closes either one. A new id for the local player clears the manager but
 * keeps the player object.
 */
using System.Numerics;
using Corelay.Formats;

// Actors come and go. One that the factory only recorded for later keeps its facing, its place and the end of its data.
public partial class LogicManager
{
    private static void syncActorDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.ActorDesc>();
        // A repeated description of a live id is dropped whole, so it doesn't refresh level, camp
        // or speed.
        if (IsTaken(m.ActorId))
            return;
        ActorMgr.CreateActor(m.ActorType, 0, m.ActorId, m.ConfigId, 0, 0, m.Level);
        if (ActorMgr.GetActor(m.ActorId) is { } actor)
        {
            actor.SetLevel(m.Level);
            actor.SetCampId(m.Camp);
            actor.Speed = WireUnits.FromHundredths(m.Speed);
            actor.SkillSpeedUp = WireUnits.FromHundredths(m.SkillSpeedUp);
            // The facing lies on the ground plane, so its y is 0. The delayed record has two
            // numbers for it, and its dirY takes the z part.
            actor.SetDirection(new Vector3(m.DirX, 0, m.DirZ), true);
            actor.SetOwnerGlobalId(m.OwnerId);
        }
        else if (ActorMgr.GetDelayCreateActor(m.ActorId) is { } waiting)
        {
            (waiting.dirX, waiting.dirY) = (m.DirX, m.DirZ);
        }
    }

    private static void syncSceneObjDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.SceneObjDesc>();
        CreateSceneObj(m.ActorId, m.ConfigId, m.SubType, m.ConfigType);
    }

    private static void syncSceneNameObjDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.SceneNameObjDesc>();
        CreateSceneObj(m.ActorId, m.ConfigId, m.SubType, m.ConfigType)?.SetName(m.Name.Text);
    }

    private static void syncSceneShowObjDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.SceneShowObjDesc>();
        (CreateSceneObj(m.ActorId, m.ConfigId, m.SubType, m.ConfigType) as SceneShowObj)?.SetDiAppearTime(m.SecondsLeft);
    }

    /// <summary>Null when the id is taken, or the object isn't built now.</summary>
    private static CustomActor? CreateSceneObj(uint id, uint configId, SceneObjType subType, byte configType)
    {
        // Returning null here keeps the callers from naming or timing an object that was there
        // before.
        if (IsTaken(id))
            return null;
        // The config id goes in twice, narrowed to 16 bits and whole, so an id above 65535 is
        // complete only in the second.
        ActorMgr.CreateActor(ActorType.eSceneObj, (byte)subType, id, (ushort)configId, configType, configId, 0);
        return ActorMgr.GetActor(id);
    }

    private static bool IsTaken(uint id)
    {
        // This is more than a test: a drop that holds the id is told to yield it first, and only
        // then does the lookup decide.
        ActorMgr.GetActor<DropObj>(id)?.YieldId();
        return ActorMgr.GetActor(id) is not null;
    }

    /// <summary>A local player who exists already has come to another scene server: nothing of the old one holds.</summary>
    private static void syncSelfGlobalId(ByteBuffer buffer)
    {
        uint id = buffer.Read<S2C.SelfGlobalId>().ActorId;
        if (ActorMgr.localPlayer is { } hero)
        {
            // The pattern above holds the player in a variable, so he can be given his new id
            // after the manager is cleared.
            ActorMgr.Clear();
            hero.globalId = id;
            hero.battleModule.clearBuff();
            hero.battleModule.ClearState();
        }
        // Set on the first arrival too, when no player exists yet. OtherActor compares against
        // this id.
        ActorMgr.localPlayerId = id;
    }

    private static void syncReadyForRun(ByteBuffer buffer)
    {
        ActorMgr.localPlayer?.InitEnd();
        ActorMgr.localPlayer?.OnReadyForRun();
    }

    private static void syncDataEnd(ByteBuffer buffer)
    {
        uint id = buffer.Read<S2C.DataEnd>().ActorId;
        if (ActorMgr.GetActor(id) is { } actor)
        {
            actor.InitEnd();
            actor.FrameInitEnd();
        }
        else
        {
            ActorMgr.GetDelayCreateActor(id)?.initEnd = true;
        }
    }

    private static void syncDestroyFollower(ByteBuffer buffer)
    {
        uint id = buffer.Read<S2C.DestroyFollower>().ActorId;
        // When no live actor was removed, the id may still wait as a record, which must go too or
        // it could be built later.
        if (!ActorMgr.RemoveActor(id, true))
            ActorMgr.DestroyDelayCreateActor(id);
    }

    private static void syncGroupId(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.Group>();
        if (ActorMgr.GetActor(m.ActorId) is not { } actor)
            return;
        // The group comes first, so that OnSidesChanged works with the new one.
        actor.GroupId = m.GroupId;
        actor.OnSidesChanged();
    }

    private static void syncScale(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.Scale>();
        // Handed over undivided: 1500 means one and a half times.
        ActorMgr.GetActor(m.ActorId)?.Scale = m.Thousandths;
    }
}
