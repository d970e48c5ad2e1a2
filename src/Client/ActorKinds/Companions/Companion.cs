/*
 * Builds a companion from its monster row and keeps its name, body and quality up to date. Init
 * puts the row's name and level on the plate; once the owner can be found, RefreshHeaderName
 * replaces them with a text made from both names. Subclasses pass numbered server values to
 * UpdateLook, which hands them to the setters.
 */
using Corelay.Formats;

namespace Corelay.ActorKinds;

/// <summary>A creature that follows a player and is named after him. The server may give it another body.</summary>
public abstract class Companion : MonsterShapedActor
{
    public ushort petBodyId { get; private set; }

    public ushort petQuaValue { get; private set; }

    public byte petSkillEffect { get; private set; }

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        // The row is taken first, and a failure of either call ends Init before monsterInfo is
        // used below.
        if (!TakeRow(configId) || !base.Init(actorType, globalId, configId, configType))
            return false;
        // Starting from the row's model makes a later SetPetBodyId with that same id do nothing.
        petBodyId = monsterInfo.ModelId;
        WearRowModel();
        ShowPlateAtRest();
        actorName = monsterInfo.Name;
        SetHeaderName(PlateText.NameAndLevel(monsterInfo));
        SetLevel(monsterInfo.Level);
        return true;
    }

    public override bool CanClick() => false;

    public override string GetHeadIconPath(out string headIconName) => GetMonsterHeadIcon(out headIconName);

    public override void SetOwnerGlobalId(uint ownGlobalId)
    {
        // RefreshHeaderName finds the owner through the inherited id, so the base call must come
        // first.
        base.SetOwnerGlobalId(ownGlobalId);
        RefreshHeaderName();
    }

    /// <summary>The name stays as it is while the owner isn't known.</summary>
    public void RefreshHeaderName()
    {
        if (ActorMgr.GetActor(ownGlobalId) is { } owner)
            SetHeaderName(PlateText.Companion(owner.actorName, monsterInfo.Name));
    }

    public void SetPetBodyId(ushort bodyId)
    {
        // Zero keeps the present body, and a repeated id doesn't set the model again.
        if (bodyId == 0 || bodyId == petBodyId)
            return;
        petBodyId = bodyId;
        setModelId(bodyId, false);
    }

    public void SetPetQuaValue(ushort quality)
    {
        if (quality == petQuaValue)
            return;
        petQuaValue = quality;
        RefreshHeaderName();
    }

    public void SetPetSkillEffect(byte effect) => petSkillEffect = effect;

    /// <summary>The values that pets and advanced companions get under the same numbers.</summary>
    protected void UpdateLook(Pet.DescType descType, uint value)
    {
        // Numbers without a case, the owner's among them, are ignored. The casts keep the low bits
        // only: 65537 as a body id becomes 1.
        switch (descType)
        {
            case Pet.DescType.eShowBodyId:
                SetPetBodyId((ushort)value);
                break;
            case Pet.DescType.eQuaValue:
                SetPetQuaValue((ushort)value);
                break;
            case Pet.DescType.eSkillEffect:
                SetPetSkillEffect((byte)value);
                break;
        }
    }
}
