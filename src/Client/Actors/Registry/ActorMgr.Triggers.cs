/*
 * Keeps the ground triggers of the loaded scene and acts when the local player enters one.
 * LoadSceneTriggers fills the list, UpdateLocalPlayerPosition arms it by noting where he stands,
 * and UpdateTriggers then compares the trigger under him with the one noted last. Until the list
 * is armed, UpdateTriggers does nothing, so the calls must come in that order for every scene.
 * DestroySceneTriggers removes the markers, drops the list and disarms it.
 */
using System.Globalization;
using System.Numerics;
using Engine;

namespace Corelay.Actors;

// The rectangles on the scene's ground that do something when the local player steps on them.
public sealed partial class ActorMgr
{
    /// <summary>
    /// Negative because 0 already means outside of all triggers; both update methods test for less
    /// than 0.
    /// </summary>
    private const int NotArmed = -1;
    private const float SecondsBetweenTriggerRepeats = 20;

    /// <summary>
    /// Null while no scene is loaded, which also keeps the triggers from being armed. A scene
    /// without triggers has an empty list and can be armed.
    /// </summary>
    private List<TriggerObject>? _triggers;

    /// <summary>Where the player was seen last; 0 is outside of all.</summary>
    private int _lastTriggerId = NotArmed;

    private float _lastTriggerRepeat;

    /// <summary>
    /// Cast from a row's dataType, so the numbers must match the data. A row with another number
    /// does nothing.
    /// </summary>
    private enum TriggerAction
    {
        TurnCamera = 1,
        Guide = 2,
        Event = 3,
        BigJump = 4,
        Buff = 5,
    }

    public static void LoadSceneTriggers(int sceneId)
    {
        DestroySceneTriggers();
        List<TriggerObject> triggers = Instance._triggers = [];
        foreach (TriggerInfo info in DataManager.npcDataProvider.GetSceneTrigger(sceneId) ?? [])
        {
            var trigger = new TriggerObject(info);
            trigger.Init();
            triggers.Add(trigger);
        }
    }

    public static void DestroySceneTriggers()
    {
        ActorMgr manager = State;
        manager._triggers?.ForEach(trigger => trigger.Destroy());
        manager._triggers = null;
        manager._lastTriggerId = NotArmed;
    }

    /// <summary>The player's first place in a scene arms its triggers. The one that he stands in then doesn't fire.</summary>
    public static void UpdateLocalPlayerPosition()
    {
        ActorMgr manager = State;
        if (manager._triggers is not null && manager._lastTriggerId < 0)
            manager._lastTriggerId = getCurrentTriggerId(out _);
    }

    /// <summary>The first valid trigger under the player, or 0.</summary>
    public static int getCurrentTriggerId(out TriggerInfo? info)
    {
        info = null;
        if (State._triggers is not { } triggers || localPlayer is not { } player)
            return 0;
        Vector3 position = player.GetPositon();
        foreach (TriggerObject trigger in triggers)
        {
            // Where rectangles overlap, the order of the rows decides. A trigger that is switched
            // off hides none beneath it.
            if (trigger.IsValid && trigger.Info.Contains(position))
                return (info = trigger.Info).nId;
        }
        return 0;
    }

    /// <summary>The server hears when the player enters a trigger. While he stays, only its action is repeated.</summary>
    public static void UpdateTriggers()
    {
        ActorMgr manager = State;
        if (manager._localPlayer is null || manager._lastTriggerId < 0)
            return;
        int before = manager._lastTriggerId;
        // Noted even when it is 0, so that coming back counts as entering: the ids 7, 0, 7 tell
        // the server twice about 7, while 7, 7 tells it once. Stepping straight from 7 to 9 enters
        // 9.
        int id = manager._lastTriggerId = getCurrentTriggerId(out TriggerInfo? info);
        if (id == 0)
            return;

        if (id != before)
        {
            BattleModule.SendSceneTrigger(id);
            OnFireTrigger(info!);
        }
        else if (Now - manager._lastTriggerRepeat >= SecondsBetweenTriggerRepeats)
        {
            manager._lastTriggerRepeat = Now;
            OnFireTrigger(info!);
        }
    }

    public static void OnFireTrigger(TriggerInfo info)
    {
        switch ((TriggerAction)info.dataType)
        {
            case TriggerAction.TurnCamera:
                localPlayer?.actorController?.MainCamera?.SetTargetRot(new Vector3(Real(0), Real(1), 0), Real(2));
                break;
            // A missing or unreadable item reads as 0, so the guard also keeps incomplete rows
            // from reaching the scripts.
            case TriggerAction.Guide when Integer(0) is > 0 and var guideId:
                ScriptCall.Run("SceneTriggerGuide", guideId);
                break;
            case TriggerAction.Event when Integer(0) is > 0 and var eventId:
                ScriptCall.Run("SceneTriggerEvent", eventId);
                break;
            case TriggerAction.BigJump when info.posSize > 0 && localPlayer is { } player:
                player.BigJump(info.destPos, info.tJumpUpIndex, info.tJumpReadyIndex, info.tJumpRestIndex, info.posSize);

                // Only the end of a leap takes this back.
                if (player.IsLeaping)
                    ScriptCall.Run("Player.SetIsJumping", true);
                break;
            case TriggerAction.Buff when Integer(0) is > 0 and var buffId:
                int seconds = Integer(1);
                ScriptCall.Run("SceneTriggerBuff", buffId, seconds);
                break;
        }

        // Items past the end, or a row without datas, give null, which fails to parse and yields
        // 0. The invariant culture keeps the point as decimal sign on all systems: "1.5" is 1.5
        // for Real, but 0 for Integer.
        int Integer(int item) => int.TryParse(info.datas?.ElementAtOrDefault(item), CultureInfo.InvariantCulture, out int n) ? n : 0;
        float Real(int item) => float.TryParse(info.datas?.ElementAtOrDefault(item), CultureInfo.InvariantCulture, out float n) ? n : 0;
    }

    /// <summary>Adds the valid triggers that make the player leap.</summary>
    public static void GetSceneTriggerJump(List<TriggerObject> sceneTriggerInfos) =>
        sceneTriggerInfos.AddRange(State._triggers?.Where(t => t is { IsValid: true, Info.dataType: (int)TriggerAction.BigJump }) ?? []);

    /// <summary>Every trigger is on or off as its row says.</summary>
    public static void ResetTriggers() => State._triggers?.ForEach(trigger => trigger.Reset());

    /// <summary>
    /// Switches all triggers that share the id. Switching off the one under the player counts as
    /// leaving it, so switching it on again while he stands there fires it anew.
    /// </summary>
    public static void SetTriggerValid(int triggerId, bool value)
    {
        foreach (TriggerObject trigger in State._triggers?.Where(t => t.Info.nId == triggerId) ?? [])
            trigger.IsValid = value;
    }

    /// <summary>A trigger of the present scene, with the model that marks its place.</summary>
    public sealed class TriggerObject(TriggerInfo info)
    {
        private readonly ModelSlot _marker = new();

        public TriggerInfo Info { get; } = info;

        public SceneObject? Model => _marker.Model;

        public bool IsDestroy { get; private set; }

        /// <summary>It fires, and its marker shows.</summary>
        public bool IsValid
        {
            get;
            set
            {
                field = value;
                // Without a loaded marker this does nothing; PlaceMarker applies the state later.
                Model?.SetActive(value);
            }
        }

        public void Init()
        {
            // Comes before the loading, since PlaceMarker reads IsValid. A row without a model
            // still fires, just unmarked.
            Reset();
            if (Info.nShowRes != 0)
                _marker.Load(ModelKey.Of(CommonModelType.Other, Info.nShowRes), PlaceMarker);
        }

        public void Reset() => IsValid = !Info.bDisableOnInit;

        public void Destroy()
        {
            IsDestroy = true;
            _marker.Clear();
        }

        private void PlaceMarker(SceneObject marker)
        {
            (float x, float z) = (Info.center.X, Info.center.Y);
            // The rectangle lies flat, so its Y is the world's z, and the height comes from the
            // scene.
            marker.Transform.Position = new Vector3(x, LogicManager.Instance!.MateScene.GetPositionHeight(x, z, float.NaN), z);
            marker.Transform.Rotation = Quaternion.Euler(0, Info.fDirDeg, 0);
            marker.SetActive(IsValid);
        }
    }
}
