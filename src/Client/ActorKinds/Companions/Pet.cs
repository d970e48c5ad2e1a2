namespace Corelay.ActorKinds;

/// <summary>A pet. It loads no model until it is first shown, since in a crowd most never are.</summary>
public class Pet : Companion
{
    public Pet() => bInitVisible = false;

    public new enum DescType
    {
        eOwnerGlobalId = 1,
        eShowBodyId = 2,
        eQuaValue = 3,
        eSkillEffect = 4,
    }

    public override void SetOwnerGlobalId(uint ownGlobalId)
    {
        base.SetOwnerGlobalId(ownGlobalId);
        CheckInitVisibility();
        SetVisible(bInitVisible);
    }

    public override bool SetVisible(bool show)
    {
        LoadModelOnlyIf(show);
        return base.SetVisible(show);
    }

    public void UpdatePetDesc(DescType descType, uint value)
    {
        if (descType == DescType.eOwnerGlobalId)
            SetOwnerGlobalId(value);
        else
            UpdateLook(descType, value);
    }
}
