using System.Numerics;

namespace Corelay.ActorKinds;

// The way to an NPC, the opening of his dialogue, and the mark that says he has something to tell.
public partial class NPC
{
    private const float ArrivalTolerance = 1.8f;

    /// <summary>The table names a cell's corner.</summary>
    private const float ToCellMiddle = 0.5f;

    private const int TaskMarkPlateBit = 1;

    private EffectInstance? _taskMark;
    private int _taskState;
    private bool _isDialogOpen;

    /// <summary>A task state that came before his position did; 0 is none.</summary>
    private int _stateUntilPlaced;

    /// <summary>Opens the dialogue of an NPC who is in the local player's reach. False while the request is still open.</summary>
    public static bool fireNpcEvent(uint npcId)
    {
        if (ActorMgr.localPlayer is not { } player)
            return true;
        if (ActorMgr.GetNpc(npcId) is not { } npc || !npc.CheckExistActor(player))
            return false;
        if (player.trackNpcId == npcId)
            player.trackNpcId = 0;
        if (npc.Info.bFacePlayer)
            npc.FaceTo((player.GetPositon() - npc.GetPositon()) with { Y = 0 });
        ScriptCall.Run("OpenNpcDialoguePanel", npcId);
        return true;
    }

    /// <summary>Has the local player walk to an NPC, also in another scene, as soon as he is free to.</summary>
    public static void TraceNpc(uint nNpcId, bool boOpenDialogue, byte reason)
    {
        if (ActorMgr.localPlayer is not { } player)
            return;
        player.SetAutoDoActionWait(reason);
        player.InputWaitAction = () =>
            DataManager.npcDataProvider.GetNPCInfo((int)nNpcId) is { } npc
            && Approach.Start(
                player, npc.nSceneId, new Vector2(npc.nPosX + ToCellMiddle, npc.nPosZ + ToCellMiddle), ArrivalTolerance,
                onArrival: () => OnArrival(player, nNpcId, boOpenDialogue), tryAgain: () => TraceNpc(nNpcId, boOpenDialogue, 0));
    }

    public void TrackNpc() => TraceNpc(configId, true, 0);

    /// <summary>Whether the actor is near enough to talk.</summary>
    public bool CheckExistActor(CustomActor actor) => _talkSensor?.CheckDistance(actor) ?? false;

    public override void onMouseDown()
    {
        if (Info.bNotInteractive)
            return;
        base.onMouseDown();
        if (!fireNpcEvent(configId))
            TrackNpc();
        if (configId != 0)
            ScriptCall.Run("OnClickNpcDown", configId);
    }

    public void UpdateNpcDialog(bool bOpenDialog)
    {
        if (bOpenDialog != _isDialogOpen)
            UpdateNpcState(_taskState, bOpenDialog);
    }

    /// <summary>Task states 1 and 3 put a mark over his head, which looks different while the dialogue is open.</summary>
    public void UpdateNpcState(int nState, bool bOpenDialog)
    {
        if (TF.Position == Vector3.Zero)
        {
            if (nState != _taskState || bOpenDialog == _isDialogOpen)
                _stateUntilPlaced = nState;
            return;
        }

        _stateUntilPlaced = 0;
        if (nState == _taskState && bOpenDialog == _isDialogOpen)
            return;
        (_taskState, _isDialogOpen) = (nState, bOpenDialog);
        RemoveTaskMark();
        if (nState is 1 or 3 && GlobalValues.Integer(bOpenDialog ? "nNpcTaskOpen" : "nNpcTaskClose") is > 0 and var mark)
            _taskMark = PlayEffect((uint)mark, true, new Vector3(0, GlobalValues.Real("dNpcTaskY"), 0));
    }

    private static void OnArrival(LocalPlayer player, uint npcId, bool opensDialogue)
    {
        if (!opensDialogue || fireNpcEvent(npcId))
            return;
        player.trackNpcId = npcId;
        player.StopMove(true);
    }

    private void RemoveTaskMark()
    {
        headTitleComp?.ShowCustom(TaskMarkPlateBit, false);
        _taskMark?.Destory();
        _taskMark = null;
    }
}
