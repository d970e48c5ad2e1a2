using Corelay.Formats;

namespace Corelay.Actors;

/// <summary>
/// An actor in the shape of a player's character: dressed from parts, with a mount, jumps, postures and a place in team and family.
/// Other players are of this very class; the local player, robots, brides and transformed bodies derive from it.
/// </summary>
public partial class Player : CustomActor
{
    /// <summary>Seconds that a player takes from standing to his speed.</summary>
    public const float MoveAcceleratorTime = 0.2f;

    /// <summary>The character's id in the game's database; 0 for a figure that has none.</summary>
    public ulong nCharId;

    public uint tealorLv;
    public bool bMagicJob;

    /// <summary>The general that he has with him, and the skill that this gives him.</summary>
    public uint equipHeroId, SpecialSkillId, SpecialSkillLevel;

    /// <summary>The single values of a player that the server can change.</summary>
    public new enum DescType
    {
        eBody = 1,
        eWeapon = 2,
        eMount = 3,
        eMountState = 4,
        ePlayerState = 5,
        eTeam = 6,
        eFamily = 7,
        eFamilyPos = 8,
        eTouxian = 9,
        eEvil = 10,
        eLockTarget = 11,
        eCamp = 12,
        eBack = 13,
        eCelebrity = 14,
        eFlyback = 15,
        eTitle = 16,
        eWings = 17,
        eJianQi = 18,
        eFootPrint = 19,
        eAnQi = 20,
        eShowHeadImg = 21,
        eMagicJobState = 22,
        dressFootPrint = 23,
        eTealorLevel = 24,
    }

    /// <summary>The row is his job, which is also the id of his model.</summary>
    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        if (!base.Init(actorType, globalId, configId, configType))
            return false;
        CheckInitVisibility();
        setModelId(configId, true);
        return true;
    }

    public override void OnUpdate(float time)
    {
        if (IsDestroyed())
            return;

        // With the digits that a float has lost.
        double exactTime = time + (ExactNow - Now);
        processJump(exactTime);
        processJumpReady(exactTime);
        processJumpMove(exactTime);
        processJumpRest(exactTime);
        base.OnUpdate(time);
        FollowWingsSetting();
        processDressFootPrint();
        checkShowFirstDamage(time);
    }

    public override void OnDestroy()
    {
        _lookRequest++;
        bUpDateModelOnReset = false;
        if (nChangeMonId != 0)
            SetChangeModelId(0, 0, 0, 0, 0, false);
        DestroyAttachments();
        PutFishingGearAway();
        _footprint.Clear();
        base.OnDestroy();
    }

    /// <summary>State and locked target have messages of their own, and change nothing here.</summary>
    public void UpdatePlayerDesc(DescType descType, uint value)
    {
        ushort id = (ushort)value;
        switch (descType)
        {
            case DescType.eBody: SetBodyId(id, true); break;
            case DescType.eWeapon: SetWeaponId(id, true); break;
            case DescType.eBack: SetBackId(id, true); break;
            case DescType.eWings: SetWingsId(id, true); break;
            case DescType.eJianQi: SetJianQiId(id, true); break;
            case DescType.eAnQi: SetAnQiId(id, true); break;
            case DescType.eFootPrint: SetFootPrintId(id, true); break;
            case DescType.dressFootPrint: SetDressFootPrintId(value); break;
            case DescType.eFlyback: SetFlyBackId(id); break;
            case DescType.eMount: SetEquipMountId((int)value, false); break;
            case DescType.eMountState: UpdateMountState(value, false); break;
            case DescType.eTeam: SetTeamId(value); break;
            case DescType.eFamily: SetFamilyId(value); break;
            case DescType.eFamilyPos: SetFamilyPos((byte)value); break;
            case DescType.eCamp: SetCampId((CampDefine)value); break;
            case DescType.eTouxian: SetTouxianId(value); break;
            case DescType.eEvil: SetEvil(value); break;
            case DescType.eCelebrity: SetCeleBrity(id); break;
            case DescType.eTitle: SetTitleId(value); break;
            case DescType.eShowHeadImg: ChangeHeadImage(value); break;
            case DescType.eMagicJobState: SetMagicJobState(value); break;
            case DescType.eTealorLevel: SetTealorLv(value); break;
        }
    }

    public ulong GetCharId() => nCharId;

    public void SetCharId(ulong id) => nCharId = id;

    public bool GetMagicJobState() => bMagicJob;

    public void SetMagicJobState(uint n) => bMagicJob = n != 0;

    public void SetTealorLv(uint n) => tealorLv = n;

    /// <summary>The membership doesn't show on him.</summary>
    public void UpdateTealorInfo() { }

    public void SetEquipHeroId(uint id) => equipHeroId = id;

    public void SetSpecialSkillId(uint id, uint level) => (SpecialSkillId, SpecialSkillLevel) = (id, level);

    public virtual bool IsMale() => ScriptCall.AskBool("IsMale", false, configId);
}
