using System.Numerics;
using Corelay.Formats;

namespace Corelay.ActorKinds;

/// <summary>What a skill has set up for a while: a monster's model without a plate.</summary>
public class Totem : CustomActor
{
    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (DataManager.monsterDataProvider.GetMonsterInfo(configId) is not { } row)
            return MissingRow.Refuse("monster.csv", configId);
        if (!base.Init(actorType, globalId, configId, configType))
            return false;
        ShowHeadInfo(false);
        setModelId(row.ModelId, false);
        TF.LocalScale = new Vector3(row.Scale / 1000f);
        return true;
    }

    public override float GetOriBodyHeight() => 0;
}
