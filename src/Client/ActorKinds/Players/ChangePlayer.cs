using Engine;

namespace Corelay.ActorKinds;

/// <summary>Puts together a monster's model with a weapon and wings, for a player who is transformed. It is in no registry.</summary>
public class ChangePlayer : Player
{
    private Player? _owner;

    public override CommonModelType getModelType() => CommonModelType.Monster;

    public void SetChangeOwner(Player owner)
    {
        _owner = owner;
        ShowName(false);
    }

    public override void onModelLoaded(SceneObject newModel, int modelId)
    {
        base.onModelLoaded(newModel, modelId);
        if (modelId > 0)
            _owner?.onChangePlayerLoaded(newModel, modelId);
    }

    public void destroyChange()
    {
        OnDestroy();
        _owner = null;
    }
}
