/*
 * Makes a fishing spot out of an effect and a trigger box, without setting a model. Init starts
 * the ripples and shapes the box, a click is handed to the scripts, and OnDestroy ends the effect.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.ActorKinds;

/// <summary>A place to fish: ripples on the water that can be clicked.</summary>
public class FishObj : SceneObj
{
    private const uint RipplesEffect = 653;
    private const float Height = 2.6f;

    private EffectInstance? _ripples;

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (!base.Init(actorType, globalId, configId, configType))
            return false;
        BecomeThing(SceneObjType.eFish, "Fish", showsName: false);
        _ripples = PlayEffect(RipplesEffect, true, Vector3.UnitY);
        // The box is 1.8 high around 1.7, so it spans 0.8 to 2.6, and its top meets Height.
        BoxCollider collider = GetBoxCollider();
        (collider.IsTrigger, collider.Size, collider.Center) = (true, new Vector3(1.3f, 1.8f, 0.5f), new Vector3(0, 1.7f, 0));
        return true;
    }

    public override void OnDestroy()
    {
        _ripples?.Destory();
        // Forgotten once ended, so a repeated OnDestroy doesn't end it twice.
        _ripples = null;
        base.OnDestroy();
    }

    public override float GetOriBodyHeight() => Height;

    public override void onMouseDown() => ScriptCall.Run("OnFishObjClick");
}
