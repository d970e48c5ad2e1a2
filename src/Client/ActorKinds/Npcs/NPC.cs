/*
 * Sets up an NPC from his row and lets distance sensors drive him: one for talking, and one for a
 * greeting if he has a voice. Init must come before InitEnd, which reads the voices from Info.
 * OnUpdate lets go of a finished voice and retries a task state that arrived before his position.
 * SetDirection records his own facing, while FaceTo turns him without recording it, so that
 * FaceBack can undo the turn. The dialogue half of the class relies on _talkSensor and OwnFacing's
 * partner methods here.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.ActorKinds;

/// <summary>Somebody who stands in the scene to be talked to. The scripts give him his task mark and his dialogue.</summary>
public partial class NPC : CustomActor
{
    public const float NPC_CHECK_DISTANCE = 2;
    public const float NPC_SOUND_DISTANCE = 4;
    private const int Layer = 11;

    /// <summary>
    /// Null until InitEnd; up to then CheckExistActor finds nobody in reach.
    /// </summary>
    private SensorComponent? _talkSensor;
    private SensorComponent? _voiceSensor;
    private SoundManager.AudioSession? _voice;

    /// <summary>A blank row until <c>Init</c> has found the real one.</summary>
    public NPCInfo Info { get; private set; } = new();

    /// <summary>The scripts have shown this NPC of a task. From then on they can't hide him again.</summary>
    public bool bShowNpc { get; set; }

    /// <summary>Where he looks when nobody talks to him.</summary>
    internal Vector3 OwnFacing { get; private set; } = Vector3.UnitZ;

    /// <summary>
    /// A slot with 0 holds no voice.
    /// </summary>
    private int[] NearVoices => [Info.nNearVoice1, Info.nNearVoice2, Info.nNearVoice3];

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (DataManager.npcDataProvider.GetNPCInfo(configId) is not { } info)
            return MissingRow.Refuse("sceneNpc.csv", configId);
        // Set before base.Init, so that height, scale and the other overrides already answer from
        // the real row if they are asked.
        Info = info;
        if (!base.Init(actorType, globalId, configId, configType))
            return false;
        updateHeadInfo();
        setModelId(info.nModelId, true);
        TF.LocalScale = new Vector3(info.nScale / 1000f);
        return true;
    }

    public override void InitEnd()
    {
        // The talk sensor also marks that this has run. The voice sensor couldn't: Greet sets it
        // to null, and a second call would bring the greeting back.
        if (_talkSensor != null)
            return;
        _talkSensor = SensorComponent.Add(this, NPC_CHECK_DISTANCE, null, OnPlayerLeft);
        if (NearVoices.Any(voice => voice != 0))
            _voiceSensor = SensorComponent.Add(this, NPC_SOUND_DISTANCE, Greet);

        // The player may have arrived before the NPC did.
        if (ActorMgr.localPlayer is { trackNpcId: not 0 } player)
            fireNpcEvent(player.trackNpcId);
    }

    public override void OnAddToManager() => ScriptCall.Run("NpcAppear", globalId, configId);

    public override void OnRemoveFromManager() => ScriptCall.Run("NpcDisappear", globalId, configId);

    public override void OnUpdate(float time)
    {
        base.OnUpdate(time);
        if (_voice != null && !_voice.IsPlaying())
            EndVoice();
        // UpdateNpcState resets the waiting state to 0 once he has a position, which ends the
        // retries.
        if (_stateUntilPlaced > 0)
            UpdateNpcState(_stateUntilPlaced, false);
    }

    public override void OnDestroy()
    {
        RemoveTaskMark();
        EndVoice();
        base.OnDestroy();
    }

    public ushort GetNpcId() => configId;

    public override float GetBodyHeight() => Info.nHeight * GetBodyScale();

    public override float GetOriBodyHeight() => Info.nHeight;

    /// <summary>
    /// In thousandths: 1200 gives 1.2, and 0 counts as 1.
    /// </summary>
    public override float GetBodyScale() => Info.nScale == 0 ? 1 : Info.nScale / 1000f;

    public override CommonModelType getModelType() => CommonModelType.NPC;

    public override void setLayer(SceneObject obj) => obj.Layer = Layer;

    public override bool HideHeadTitle() => Info.bHideName;

    public override string GetIdleActionName() => Info.sIdleClip.Length > 0 ? Info.sIdleClip : base.GetIdleActionName();

    public override void updateHeadInfo()
    {
        ShowHp(false);
        if (Info.bHideName)
        {
            ShowName(false);
            return;
        }

        string title = Info.sTitle.Length == 0 ? "" : $"<color=#{Info.sTitleColor}><size={Info.nTitleSize}>{Info.sTitle}</size></color>";
        SetName(Info.sName, title, null);
    }

    public override void SetDirection(Vector3 dir, bool immediately)
    {
        base.SetDirection(dir, immediately);
        // A zero vector names no direction, so the last real one is kept for FaceBack.
        if (!dir.IsZero())
            OwnFacing = dir;
    }

    /// <summary>
    /// Goes to the base method on purpose: the override here would store the turn as his own
    /// facing.
    /// </summary>
    public void FaceTo(Vector3 direction) => base.SetDirection(direction, false);

    public void FaceBack() => base.SetDirection(OwnFacing, false);

    private void OnPlayerLeft(CustomActor player)
    {
        FaceBack();
        ScriptCall.Run("PlayerLeaveNpc", configId);
    }

    /// <summary>Once in his life, with one of his voices.</summary>
    private void Greet(CustomActor player)
    {
        // A hidden NPC keeps his sensor, so the greeting isn't used up unseen.
        if (!IsVisible())
            return;
        EngineObject.Destroy(_voiceSensor);
        _voiceSensor = null;

        int[] voices = NearVoices;
        int first = Util.Random(0, voices.Length);
        // Begins at a random slot and wraps round to the first voice that isn't 0: for 0, 7, 0 and
        // a start at 2 it reads 0, 0, 7 and takes 7. One always exists, because InitEnd adds the
        // sensor only then.
        int voice = voices.Skip(first).Concat(voices).First(id => id != 0);
        // The number is padded to five digits, so voice 42 plays 00042.ogg.
        _voice = m_SoundMgr.PlaySound(SoundType.NPC, $"{voice:00000}.ogg", false, TF);
    }

    private void EndVoice()
    {
        // Does nothing without a voice, so OnDestroy can call it at any time.
        _voice?.Destroyed = true;
        _voice = null;
    }
}
