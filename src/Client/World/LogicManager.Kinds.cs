/*
 * Applies the server's later changes to monsters, pets, generals, escorts, scene objects and
 * drops. A handler reads one message, looks the actor up by id and narrows it to the class or
 * actor type the message is meant for. If that fails, the null-conditional call does nothing. Most
 * updates are a pair of kind and value, which the actor's own update method interprets.
 * PlainMonster is the shared filter for messages that concern ordinary monsters only.
 */
using Corelay.Formats;

// The values and names of all that are no players.
public partial class LogicManager
{
    /// <summary>
    /// Both class and actorType must match, so an object of the Monster class with another
    /// actorType gives null, just as a missing id does.
    /// </summary>
    private static Monster? PlainMonster(uint id) =>
        ActorMgr.GetActor(id) is Monster { actorType: ActorType.eMonster } monster ? monster : null;

    private static void syncUpdateActorDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.UpdateActorDesc>();
        // The cast doesn't check the number, so a kind that the enum lacks still reaches the
        // actor's method. The other updates of this form work the same way.
        ActorMgr.GetActor(m.ActorId)?.UpdateActorDesc((CustomActor.DescType)m.DescType, m.Value);
    }

    private static void syncUpdatePetDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.UpdatePetDesc>();
        ActorMgr.GetActor<Pet>(m.ActorId)?.UpdatePetDesc((Pet.DescType)m.DescType, m.Value);
    }

    private static void syncUpdateWuJiangDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.UpdateWuJiangDesc>();
        ActorMgr.GetActor<Wujiang>(m.ActorId)?.UpdateWuJiangDesc((Wujiang.DescType)m.DescType, m.Value);
    }

    private static void syncUpdateMonsterDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.UpdateMonsterDesc>();
        CustomActor? actor = ActorMgr.GetActor(m.ActorId);
        // Wedding objects share this message and the Monster.DescType numbers but have their own
        // update method, so actorType is asked first. The other branch tests only the class, so it
        // also reaches monsters that PlainMonster would refuse.
        if (actor is { actorType: ActorType.eActorWeddingObj })
            (actor as PlayerWeddingObj)?.UpdateWeddingObjDesc((Monster.DescType)m.DescType, m.Value);
        else
            (actor as Monster)?.UpdateMonsterDesc((Monster.DescType)m.DescType, m.Value);
    }

    private static void syncUpdateEscortDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.UpdateEscortDesc>();
        ActorMgr.GetActor<EcsortObject>(m.ActorId)?.UpdateEscortDesc((EcsortObject.DescType)m.DescType, m.Value);
    }

    private static void syncUpdateAdvanceBFDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.UpdateAdvanceBFDesc>();
        ActorMgr.GetActor<AdvanceBF>(m.ActorId)?.UpdatePetDesc((AdvanceBF.DescType)m.DescType, m.Value);
    }

    private static void syncPetExtDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.PetExtDesc>();
        if (ActorMgr.GetActor<Pet>(m.ActorId) is not { } pet)
            return;
        // The casts keep body and quality intact only up to 65535.
        pet.SetPetBodyId((ushort)m.BodyId);
        pet.SetPetQuaValue((ushort)m.Quality);
        pet.SetPetSkillEffect(m.SkillEffect);
    }

    private static void syncFirstShow(ByteBuffer buffer) => PlainMonster(buffer.Read<S2C.FirstShow>().ActorId)?.SetFirstShow();

    private static void syncFirstShowEffect(ByteBuffer buffer) =>
        PlainMonster(buffer.Read<S2C.FirstShowEffect>().ActorId)?.SetFirstShowEffect();

    private static void syncRunActinName(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.MonRunActionName>();
        PlainMonster(m.ActorId)?.SetRunName(m.Name);
    }

    private static void syncIdleActinName(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.MonIdleName>();
        PlainMonster(m.ActorId)?.SetIdleName(m.Name);
    }

    private static void syncMonName(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.MonName>();
        // Wider than PlainMonster, because wedding objects take names as well.
        if (ActorMgr.GetActor(m.ActorId) is { actorType: ActorType.eMonster or ActorType.eActorWeddingObj } actor)
            actor.SetName(m.Name);
    }

    private static void syncMonTitleName(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.MonTitleName>();
        // This overload sets name and title together, so the present name is passed back in to
        // keep it.
        if (PlainMonster(m.ActorId) is { } monster)
            monster.SetName(monster.actorName, m.Title, null);
    }

    private static void syncSceneObjNameChange(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.SceneObjNameChange>();
        // No class is asked for, so whichever actor has the id is renamed.
        ActorMgr.GetActor(m.ActorId)?.SetName(m.Name.Text);
    }

    private static void syncSceneObjModuleId(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.SceneObjModuleId>();
        // The assignment happens only when the id belongs to a SceneObj.
        ActorMgr.GetActor<SceneObj>(m.ActorId)?.moduleId = m.ModuleId;
    }

    private static void syncDropDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.DropDesc>();
        // The values go over in a single call, so the drop never holds half of them.
        ActorMgr.GetActor<DropObj>(m.ActorId)?.SetDropExt(m.TeamId, m.ProtectTime, m.CharId, m.TeamCharId, m.FlagCreate, m.TeamPersonal);
    }
}
