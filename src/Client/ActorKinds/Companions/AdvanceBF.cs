/*
 * Adds an owner-only aura and a vanishing effect to a companion. Updates from UpdatePetDesc either
 * refresh the aura or go to the look handling shared with pets.
 */
using System.Numerics;

namespace Corelay.ActorKinds;

/// <summary>An advanced battle companion. Only its owner sees its aura; everybody sees it vanish.</summary>
public class AdvanceBF : Companion
{
    private const uint AuraEffect = 2261;
    private const uint VanishEffect = 2263;

    public new enum DescType
    {
        eShowEffect = 1,
        /// <summary>
        /// These share Pet's numbers so that UpdatePetDesc can cast. Number 1 means the owner in
        /// Pet, so eShowEffect is handled before the cast.
        /// </summary>
        eShowBodyId = Pet.DescType.eShowBodyId,
        eQuaValue = Pet.DescType.eQuaValue,
        eSkillEffect = Pet.DescType.eSkillEffect,
    }

    public override void OnDestroy()
    {
        // Read before the base call, which may take the plate away.
        bool wasInWorld = headTitleComp != null;
        base.OnDestroy();
        if (wasInWorld)
            m_EffectMgr.PlayEffect(VanishEffect, null, false, GetPositon());
    }

    public void UpdatePetDesc(DescType descType, uint value)
    {
        if (descType == DescType.eShowEffect)
            SethowEffect(value);
        else
            UpdateLook((Pet.DescType)descType, value);
    }

    /// <summary>There is one aura, whatever id the server names.</summary>
    public void SethowEffect(uint id)
    {
        if (model != null)
            CheckShowEffect();
    }

    /// <summary>
    /// False while there is no local player.
    /// </summary>
    public bool GetIsOwnAdvanceBFObj() => ActorMgr.localPlayer?.globalId == ownGlobalId;

    public void CheckShowEffect()
    {
        // Clearing first keeps repeated calls from stacking auras.
        ClearEffect();
        if (GetIsOwnAdvanceBFObj() && model != null)
            descEffect = PlayEffect(AuraEffect, true, Vector3.Zero);
    }
}
