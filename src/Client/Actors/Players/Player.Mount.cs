using Engine;

namespace Corelay.Actors;

// The mount that a player has equipped, and when he may ride it.
public partial class Player
{
    private const float UsualHeight = 2.2f;
    private const uint Riding = 1;

    /// <summary>A row of the mounts' table; below 1 for none.</summary>
    public int equipMountId = -1;

    /// <summary>He would like to ride as soon as he may.</summary>
    public bool tryMount { get; set; }

    /// <summary>When he may mount again.</summary>
    public float canMountTime { get; set; }

    /// <summary>He rides, or his mount is on its way.</summary>
    private bool HasMount => mountId >= 0;

    private protected MountFacadeInfo? EquippedMount => DataManager.mountDataProvider.GetMountFacadeInfoById(equipMountId);

    /// <summary>A rider changes over to the new mount without dismounting.</summary>
    public void SetEquipMountId(int id, bool updateShow)
    {
        equipMountId = id;
        if (!HasMount)
            return;
        int mount = EquippedMountModel();
        if (mount == mountId)
        {
            HangPlate();
            return;
        }
        refreshEquipedMount = mount != 0;
        SetMountId(0);
        refreshEquipedMount = false;
        if (mount != 0)
            SetMountId(mount);
    }

    /// <summary>The server says whether he rides (1) or not.</summary>
    public void UpdateMountState(uint value, bool updateShow)
    {
        if (value == Riding && !HasMount && EquippedMountModel() is not 0 and var mount)
        {
            // He has broken off the cast that one still sees. The rest of it would take him down again.
            StopSkillAttack();
            SetMountId(mount);
        }
        else if (value != Riding && HasMount)
            SetMountId(0);
    }

    /// <summary>He mounts because the player asked for it, and the scripts tell the server.</summary>
    public void EquipMount(bool bShowMsg)
    {
        if (HasMount || !CanEquipMount(bShowMsg, true) || EquippedMountModel() is not (> 0 and var mount))
            return;
        SetMountId(mount);
        sendEquipMountMessage();
        (canMountTime, tryMount) = (Now + GlobalValues.Integer("nMountCd"), false);
        OnEquipMount(true);
    }

    /// <param name="bShowMsg">The scripts say why not.</param>
    /// <param name="bOperation">He is about to mount, so the scripts have a say and the cool-down counts.</param>
    public bool CanEquipMount(bool bShowMsg, bool bOperation)
    {
        if (IsJumping() || IsChangeRoleStateIng() || (bOperation && !ScriptCall.AskBool("ShowMountOpenMsg", false, bShowMsg)))
            return false;
        if (equipMountId < 1 || IsDead() || IsAttacking())
            return false;
        if (!bOperation || canMountTime < Now)
            return true;
        float secondsLeft = canMountTime - Now;
        if (bShowMsg)
            ScriptCall.Run("ShowMountCdMessage", secondsLeft);
        return false;
    }

    /// <summary>He rides, and nothing speaks against it.</summary>
    public bool IsInEquipState() => HasMount && CanEquipMount(false, false);

    public void sendEquipMountMessage() => ScriptCall.Run("OnEquipMountMessage");

    public virtual void sendReleaseMount() { }

    public virtual void OnEquipMount(bool equip) { }

    public override void OnMountIdChange(int id) => UpdateHeadTitlePos(id != 0, 0);

    public override void releaseMount()
    {
        base.releaseMount();
        if (refreshEquipedMount)
            return;
        sendReleaseMount();
        UpdateHeadTitlePos(false, 0);
        OnEquipMount(false);
    }

    public virtual void UpdateHeadTitlePos(bool bMountUp, float offset) =>
        RefreshHeadTitleOffsetPos((bMountUp ? EquippedMount?.nHeight ?? UsualHeight : GetBodyHeight()) + offset);

    internal override void HangPlate() => UpdateHeadTitlePos(HasMount, _modelLift);

    /// <summary>0 when he has none.</summary>
    private int EquippedMountModel()
    {
        if (EquippedMount is { } mount)
            return (ushort)mount.nModel;
        if (equipMountId > 0)
            Runtime.Current.Log.WriteOnce(LogKind.Error, $"configs/mount/mountFacade.csv has no mount {equipMountId}");
        return 0;
    }
}
