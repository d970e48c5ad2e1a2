using System.Numerics;
using Engine;

namespace Corelay.Actors;

public enum ActorExtendPartType
{
    /// <summary>The sword aura.</summary>
    eJianQi = 1,
    eHiddenWeapon = 2,
}

/// <summary>A model from the cache that a player wears beside his body for as long as he has it.</summary>
/// <param name="bNoFind">On foot it hangs on the player's root, and on its bone only while he rides.</param>
public sealed class ActorExtendPart(CommonModelType commonModelType, bool bNoFind)
{
    private readonly ModelSlot _slot = new();
    private bool _isVisible = true;
    private bool _isDestroyed;

    public Player? oPlayer { get; set; }

    public string sParentBone { get; set; } = "";

    public Vector3 initPos { get; set; }

    public bool bShowMount { get; set; }

    public void Init(Player player, ResHelper? resHelper = null) => oPlayer = player;

    public void SetParentBone(string bone) => sParentBone = bone;

    public void SetInitPos(Vector3 position) => initPos = position;

    public void SetShowMountPos(bool isRiding) => bShowMount = isRiding;

    /// <summary>The model before stays until the new one is there; 0 takes it off.</summary>
    public void SetModelId(uint modelId)
    {
        if (modelId == 0 || _isDestroyed)
        {
            Clear();
            return;
        }

        _slot.Load(ModelKey.Of(commonModelType, (ushort)modelId), model =>
        {
            UpdateActorExtTransform(bShowMount);
            model.SetActive(_isVisible);

            // The quality level holds for all that hangs on his body, also for what comes later.
            if (oPlayer?.model is { } body)
                oPlayer.ApplyQuality(oPlayer.globalId, body);
        });
    }

    /// <summary>Holds for a model that is still on its way too.</summary>
    public void SetModelVisible(bool visible)
    {
        _isVisible = visible;
        _slot.Model?.SetActive(visible);
    }

    /// <summary>Hangs the model anew, after the player's body or mount has changed.</summary>
    public void UpdateActorExtTransform(bool isRiding)
    {
        bShowMount = isRiding;
        if (oPlayer == null || _slot.Model?.Transform is not { } part)
            return;
        SceneObject? bone = sParentBone.Length == 0 || (bNoFind && !isRiding)
            ? null
            : oPlayer.model?.FindChild(sParentBone) ?? oPlayer.model?.FindInTree(sParentBone);
        part.SetParent(bone?.Transform ?? oPlayer.TF, keepWorldPlacement: false);
        (part.LocalPosition, part.LocalRotation, part.LocalScale) = (initPos, Quaternion.Identity, Vector3.One);
    }

    public void Clear() => _slot.Clear();

    public void OnDestroy()
    {
        Clear();
        (oPlayer, _isDestroyed) = (null, true);
    }

    public bool IsDestroyed() => _isDestroyed;
}
