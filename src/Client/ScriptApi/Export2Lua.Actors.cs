using System.Numerics;
using Corelay.Formats;
using Engine;
using Sarvil;

// Actors by their global id, NPCs and gates by their config id, drops, and the clips of any object.
public partial class Export2Lua
{
    /// <summary>Whether the actor is dead; false for an unknown id.</summary>
    public static bool IsDead(uint globalId) => ActorMgr.GetActor(globalId)?.IsDead() ?? false;

    /// <summary>Stops a walk that the actor started itself, not one of the server's.</summary>
    public static void StopMove(uint globalId) => ActorMgr.GetActor(globalId)?.StopLocalMove();

    /// <summary>Where the actor stands; the zero vector for an unknown id.</summary>
    public static Vector3 GetActorPos(uint globalId) => ActorMgr.GetActor(globalId)?.GetPositon() ?? Vector3.Zero;

    /// <summary>Shows or hides the actor now. The crowd limit may undo that; see <see cref="SetVisibleGlobalId"/>.</summary>
    public static void CheckActorAndSetVisible(uint globalId, bool show) => ActorMgr.GetActor(globalId)?.SetVisible(show);

    /// <summary>Whether there is such an actor and it is shown.</summary>
    public static bool CheckActorIsExistAndVisible(uint globalId) => ActorMgr.GetActor(globalId)?.IsVisible() ?? false;

    /// <summary>Keeps an actor hidden, also one that is yet to come, or lifts that.</summary>
    public static void SetVisibleGlobalId(uint globalId, bool visible) => ActorMgr.Instance.SetVisibleGlobalId(globalId, visible);

    /// <summary>Shows a speech bubble for some seconds, count times (0: for ever) with pauses between; sound 0 is none.</summary>
    public static void ActorSay(uint globalId, string text, float time, float interval, uint count, uint soundId) =>
        ActorMgr.GetActor(globalId)?.Say(text, time, interval, count, soundId);

    /// <summary>Makes the ring under the selected target anew, as after a change in whom the player may attack.</summary>
    public static void UpdateSelectedEffect()
    {
        if (ActorMgr.SelectedTarget != 0)
            ActorMgr.GetActor(ActorMgr.SelectedTarget)?.UpdateSelectedEffect();
    }

    /// <summary>Says whether this is a world of several servers, where names keep their server's tag.</summary>
    public static void SetIsWorldVal(bool isWorld) => ActorMgr.SetIsWorldFlagAndUpdatePlayName(isWorld);

    /// <summary>Sets the one function that gets the config id and the UI position (x, y) of every monster that dies.</summary>
    public static void SetMonDieNofity(LuaFunction? callback) => LogicManager.Instance?.monDieCallBack = callback;

    /// <summary>Sets an NPC's task mark (states 1 and 3 have one). With show, an NPC of a task appears, and then stays.</summary>
    public static void UpdateNpcState(uint globalId, int taskState, bool show)
    {
        if (ActorMgr.localPlayer == null)
            return;
        NPC? npc = ActorMgr.GetActor(globalId) as NPC ?? (show ? ActorMgr.CreateDelayCreateActor(globalId, true) as NPC : null);
        if (npc == null)
            return;
        npc.UpdateNpcState(taskState, false);
        if (npc.bShowNpc)
            return;
        npc.SetVisible(show);
        npc.bShowNpc = show;
    }

    /// <summary>Tells an NPC whether his dialogue is open, which changes his task mark.</summary>
    public static void UpdateNpcDialog(uint npcId, bool isOpen)
    {
        if (ActorMgr.localPlayer != null)
            ActorMgr.GetNpc(npcId)?.UpdateNpcDialog(isOpen);
    }

    /// <summary>Walks to an NPC, also in another scene, and opens his dialogue.</summary>
    public static void TrackNpc(uint npcId) => NPC.TraceNpc(npcId, true, 0);

    /// <summary>Walks to an NPC, and opens his dialogue if asked to.</summary>
    public static void TrackNpc(uint npcId, bool openDialogue) => NPC.TraceNpc(npcId, openDialogue, 0);

    /// <summary>Walks to an NPC for a reason that the player's automation gets to know.</summary>
    public static void TrackNpc(uint npcId, bool openDialogue, byte reason) => NPC.TraceNpc(npcId, openDialogue, reason);

    /// <summary>The global id of a gate; 0 when it isn't in view.</summary>
    public static uint GetGateGlobalId(uint gateId) => ActorMgr.GetGate(gateId)?.globalId ?? 0;

    /// <summary>Shows or hides a gate. A hidden one lets nobody through.</summary>
    public static void SetGateState(uint gateId, bool visible) => ActorMgr.GetGate(gateId)?.SetVisible(visible);

    /// <summary>Calls a function, without arguments, when a drop is removed.</summary>
    public static void AddDropDestroyHandle(uint globalId, LuaFunction? callback)
    {
        if (callback == null || ActorMgr.GetActor(globalId) is not { actorType: ActorType.eSceneObj } thing)
            return;
        if (thing is not DropObj drop)
            throw new ArgumentException($"The scene object {globalId} is no drop.");
        drop.AddDestroyHandle(_ => CallOnce(callback));
    }

    /// <summary>Plays a clip, if the animation has it.</summary>
    public static void PlayAnima(Animation? animation, string clip)
    {
        if (animation?[clip] != null)
            animation.Play(clip);
    }

    /// <summary>Plays a clip from its beginning, if the animation has it.</summary>
    public static void RePlayAnimation(Animation? animation, string clip)
    {
        animation?[clip]?.Time = 0;
        PlayAnima(animation, clip);
    }

    /// <summary>The state of a clip, with its time and speed; nil when the animation lacks it.</summary>
    public static AnimationState? GetAnimationState(Animation? animation, string clip) => animation?[clip];
}
