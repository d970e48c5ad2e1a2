/*
 * Builds a gate from its table row and watches the ground around it with a sensor. The sensor
 * calls OnActorEnter and OnActorLeave, which pass the event to the scripts with the gate's id.
 * Entering is held back while the gate is being positioned and shortly after a level load.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.ActorKinds;

/// <summary>A way into another scene. It tells the scripts when the local player steps in, but not when he finds himself inside.</summary>
public class GateObj : CustomActor
{
    public const float GATE_CHECK_DISTANCE = 2.5f;
    private const float Height = 2.2f;
    private const float MinRadius = 0.1f;

    /// <summary>A player who has just come through a gate stands in the one that leads back.</summary>
    private const float QuietSecondsAfterLoad = 1.5f;

    private SensorComponent? _sensor;
    private bool _isBeingPlaced;

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (DataManager.gateDataProvider.GetGateInfo(configId) is not { } gate)
            return MissingRow.Refuse("sceneGate.csv", configId);
        if (!base.Init(actorType, globalId, configId, configType))
            return false;
        sceneObjType = SceneObjType.eGate;
        setModelId(gate.nModelId, true);
        ShowHp(false);
        SetHeaderName(gate.sName);
        // The row gives the scale in thousandths: 1500 becomes 1.5.
        TF.LocalScale = new Vector3(gate.nScale / 1000f);
        // A scope of 0.1 or less counts as unset and falls back to 2.5.
        _sensor = SensorComponent.Add(this, gate.nScope > MinRadius ? gate.nScope : GATE_CHECK_DISTANCE, OnActorEnter, OnActorLeave);
        // For gates with this flag the scripts decide whether they are seen; the others skip the
        // question.
        if (gate.bVisibleTask)
            SetVisible(ScriptCall.AskBool("GetGateVisible", false, configId));
        return true;
    }

    public ushort GetConfigId() => configId;

    public override float GetOriBodyHeight() => Height;

    public override CommonModelType getModelType() => CommonModelType.Other;

    /// <summary>A gate can't be selected.</summary>
    public override void onMouseDown() { }

    public override void onModelLoaded(SceneObject newModel, int modelId)
    {
        base.onModelLoaded(newModel, modelId);
        // Lets the scale that Init puts on the gate reach its particles too, including those still
        // inactive.
        foreach (ParticleSystem particles in newModel.GetComponentsInChildren<ParticleSystem>(inactiveToo: true))
            particles.ScalesWithHierarchy = true;
    }

    public override void _SetPosition(Vector3 pos)
    {
        base._SetPosition(pos);
        _isBeingPlaced = true;
        // Checked at once, while the flag is up, so that a player found inside at the new place
        // isn't reported as entering. Before Init has added the sensor this does nothing.
        _sensor?.ManaulUpdate();
        _isBeingPlaced = false;
    }

    public void OnActorEnter(CustomActor actor)
    {
        if (!_isBeingPlaced && Runtime.Current.Clock.TimeSinceLevelLoad >= QuietSecondsAfterLoad)
            ScriptCall.Run("PlayerEnterGate", globalId, configId);
    }

    /// <summary>
    /// Neither check of OnActorEnter applies here, so the scripts can hear of a leave whose enter
    /// was held back.
    /// </summary>
    public void OnActorLeave(CustomActor actor) => ScriptCall.Run("PlayerLeaveGate", globalId);
}
