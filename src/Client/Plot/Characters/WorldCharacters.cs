using System.Numerics;
using Engine;

namespace Corelay.Plot;

/// <summary>A character who is in the world already, or about to come. The plot borrows him, and goes on without if he doesn't.</summary>
public abstract class PlotEventCharacterAdopt : PlotEventCharacterLoad
{
    private float _firedAt;
    private uint _globalId;

    /// <summary>His row in the table of his kind.</summary>
    private protected int RowId { get; private set; }

    private protected abstract string RowParameter { get; }

    private protected abstract float SecondsToAppear { get; }

    /// <summary>An actor who has left the world may have come out of a pool again as somebody else.</summary>
    public override CustomActor? GetActor() => Actor is not null && ActorMgr.GetActor(_globalId) == Actor ? Actor : null;

    public override bool ActorNeedUpdate() => false;

    public override void OnFire()
    {
        ReadCharId();
        (RowId, _firedAt) = (event_data.GetInt(RowParameter), GameTime.Now);
    }

    public override void OnUpdate()
    {
        if (event_data.IsComplete())
            return;
        Actor = RowId > 0 ? FindInWorld() : null;
        if (HasModel)
        {
            _globalId = Actor!.globalId;
            OnAdopted(Actor);
            manager.SetChar(CharId, this);
            event_data.Complete();
        }
        else if ((Actor is null && RowId > 0 && GameTime.Now - _firedAt >= SecondsToAppear) || HasWaitedTooLong)
        {
            LogMissing();
            GiveUp();
        }
    }

    private protected abstract CustomActor? FindInWorld();

    private protected virtual void OnAdopted(CustomActor actor) { }

    private protected abstract void LogMissing();
}

/// <summary>At the end he stands as before, unless a move or turn of the plot is released after him.</summary>
public sealed class PlotEventCharacterLoadSceneNPC : PlotEventCharacterAdopt
{
    private Vector3 _ownPlace;
    private Vector3 _ownFacing;

    private protected override int? WorldLayer => PlotStage.NpcLayer;

    private protected override string RowParameter => "npc_id";

    private protected override float SecondsToAppear => 3;

    public NPC? GetNPC() => ActorMgr.GetNpc((uint)RowId);

    public override string GetName() => (Actor as NPC)?.Info.sName ?? "";

    public override void OnRelease()
    {
        if (GetActor() is not NPC npc)
            return;
        npc.StopRemoteMove();
        npc.SetPosition(_ownPlace);
        npc.SetDirection(_ownFacing, true);
    }

    private protected override CustomActor? FindInWorld() => GetNPC();

    private protected override void OnAdopted(CustomActor actor) =>
        (_ownPlace, _ownFacing, Height) = (actor.GetPositon(), ((NPC)actor).OwnFacing, actor.GetBodyHeight());

    private protected override void LogMissing() => Log.Error($"NPC load failed. {RowId}");
}

/// <summary>The first monster of its row.</summary>
public sealed class PlotEventCharacterLoadMonster : PlotEventCharacterAdopt
{
    private protected override int? WorldLayer => PlotStage.MonsterLayer;

    private protected override string RowParameter => "monster_id";

    private protected override float SecondsToAppear => 2;

    public Monster? GetMonster() => ActorMgr.GetMonster((uint)RowId);

    public override string GetName() => event_data.GetString("name") ?? "";

    private protected override CustomActor? FindInWorld() => GetMonster();

    private protected override void LogMissing() => Log.Warning($"{manager.playingId} load charid {CharId} fail");
}
