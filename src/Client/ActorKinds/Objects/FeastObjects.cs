/*
 * Puts two feast props into the scene, a fire and a roast, each built from the table row of its
 * config id. Init refuses an id without a row, keeps the row's height, lets the base class set up
 * the actor, and then names the object and sets its model. The height reported later is the kept
 * one.
 */
using Corelay.Formats;

namespace Corelay.ActorKinds;

/// <summary>The fire that players sit around.</summary>
public class BonFire : SceneObj
{
    private float _height = DefaultHeight;

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (DataManager.bonFireDataProvider.GetConfigInfo(configId) is not { } fire)
            return MissingRow.Refuse("bonFire.csv", configId);
        // Stored before base.Init, so GetOriBodyHeight already answers with the row's height while
        // that runs.
        _height = fire.nHeight;
        // The base gets 0 here, whatever configType the caller passed.
        if (!base.Init(actorType, globalId, configId, 0))
            return false;
        BecomeThing(SceneObjType.eBonFire, "BonFire", showsName: true);
        setModelId(fire.nModelId, true);
        return true;
    }

    public override float GetOriBodyHeight() => _height;
}

/// <summary>The roast at a family's feast.</summary>
public class FamilyRoast : SceneObj
{
    private float _height = DefaultHeight;

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (DataManager.familyRoastDataProvider.GetConfigInfo(configId) is not { } roast)
            return MissingRow.Refuse("FamilyRoast.csv", configId);
        _height = roast.nHeight;
        if (!base.Init(actorType, globalId, configId, configType))
            return false;
        BecomeThing(SceneObjType.eFamilyRoast, "FamilyRoast", showsName: false);
        setModelId(roast.nModelId, true);
        return true;
    }

    public override float GetOriBodyHeight() => _height;
}
