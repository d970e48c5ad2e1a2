using Corelay.Formats;

namespace Corelay.ActorKinds;

/// <summary>
/// An actor that the server has announced but that is built only when a task wants it. It keeps what comes for it meanwhile.
/// </summary>
public class DelayCreateActor
{
    public ActorType type;
    public byte subType;
    public uint globalId;
    public ushort configId;
    public ActorMoveInfo? actorMoveInfo;

    /// <summary>The server has told all about it.</summary>
    public bool initEnd;

    /// <summary>With <see cref="dirY"/> the facing; both 0 is none.</summary>
    public float dirX;
    public float dirY;

    internal bool IsBeingBuilt { get; set; }

    public virtual void OnCreate() { }

    /// <summary>Also when the record goes because the actor is built.</summary>
    public virtual void OnDestroy() { }
}

/// <summary>The scripts hear of the NPC as if it stood there, and ask for it when it is to be shown.</summary>
public sealed class DelayCreateNPC : DelayCreateActor
{
    public override void OnCreate() => ScriptCall.Run("NpcAppear", globalId, configId);

    public override void OnDestroy() => ScriptCall.Run("NpcDisappear", globalId, configId);
}

/// <summary>Waits under its task until the scripts allow the thing.</summary>
public sealed class DelayCreateCollection : DelayCreateActor
{
    private int TaskId => DataManager.collectionDataProvider.GetConfigInfo(configId)?.nShowTaskId ?? 0;

    public override void OnCreate()
    {
        if (TaskId < 1)
            return;
        ActorMgr.AddTaskDelayCollection(TaskId, globalId, this);
        if (ScriptCall.AskBool("CollAddCheck", false, TaskId, globalId))
            ActorMgr.CreateDelayCreateActor(globalId, true);
    }

    public override void OnDestroy()
    {
        if (TaskId < 1)
            return;
        ActorMgr.RemoveTaskDelayCollection(TaskId, globalId);
        ScriptCall.Run("CollRemoveCheck", TaskId, globalId);
    }
}
