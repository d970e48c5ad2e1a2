using System.Globalization;
using Corelay.Formats;

namespace Corelay.Plot;

/// <summary>A monster model that acts in one plot. Neither the server nor the actor manager knows him; his event steps him.</summary>
public sealed class PlotActor : CustomActor
{
    public bool HasModelFailed { get; private set; }

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (!base.Init(actorType, globalId, configId, configType))
            return false;
        setModelId(configId, true);
        actorName = configId.ToString(CultureInfo.InvariantCulture);
        return true;
    }

    public override float GetOriBodyHeight() => DataManager.monsterDataProvider.GetModelHeight(configId);

    public override void SetRemotePos(float x, float z) => SetPosition(x, z);

    protected override void OnModelFailed() => HasModelFailed = true;
}

/// <summary>The same in the plain look of a player's job.</summary>
public sealed class PlotPlayer : Player
{
    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (!base.Init(actorType, globalId, configId, configType))
            return false;
        actorName = configId.ToString(CultureInfo.InvariantCulture);
        return true;
    }

    public override float GetOriBodyHeight() => DataManager.monsterDataProvider.GetModelHeight(configId);

    /// <summary>It isn't shown on a plate.</summary>
    public override void SetName(string name) => actorName = name;

    public override void SetRemotePos(float x, float z) => SetPosition(x, z);

    /// <summary>Only the plot shows and hides him.</summary>
    public override void CheckOwnerState(uint ownGlobalId) { }
}
