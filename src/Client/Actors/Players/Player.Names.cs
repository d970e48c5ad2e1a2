using System.Globalization;

namespace Corelay.Actors;

// What a player's plate says about him: name, family, ranks and marks.
public partial class Player
{
    private const string FirstDamageImage = "dropOwner";

    /// <summary>As the server sent it, with the tag of his home server in front: "[S12]Alice".</summary>
    public string realName = "";

    public string familyName = "";
    public string familyPosName = "";
    public byte playerFamilyPos = 1;
    public string sMilitaryName = "";

    /// <summary>The icon of his rank.</summary>
    public uint touxianId;

    public uint titleId;
    public ushort playerCeleBrity;
    public uint nEvil;

    /// <summary>-1 shows none.</summary>
    public sbyte anger = -1;

    /// <summary>A picture that the server puts over his head; 0 for none.</summary>
    public uint showHeadImgVal;

    private float _nextFirstDamageCheck;

    public string GetRealName() => realName;

    public string GetFamilyName() => familyName;

    public byte GetFamilyPos() => playerFamilyPos;

    public ushort GetPlayerCeleBrity() => playerCeleBrity;

    /// <summary>What his family calls his position, or else what the scripts do.</summary>
    public string GetFamilyPosName() =>
        familyPosName.Length == 0 && playerFamilyPos != 0 ? Util.GetFamilyPosName(playerFamilyPos) : familyPosName;

    public override HeadTitleShowType headTitleShowType() => HeadTitleShowType.eNameHpHuDunMask;

    public override string GetHeadIconPath(out string headIconName)
    {
        headIconName = "Head";
        return "UI/Textures/Head";
    }

    public override void SetName(string name)
    {
        realName = name;
        UpdateNameByIsWorldStatusChange(ActorMgr.bIsWorld);
    }

    /// <summary>The server's tag shows only where players of several servers meet.</summary>
    public void UpdateNameByIsWorldStatusChange(bool bIsWorld) =>
        SetName(bIsWorld ? realName : realName[(realName.IndexOf(']', StringComparison.Ordinal) + 1)..], title, null);

    /// <summary>Players choose their names and those of their families, so these are never markup.</summary>
    public override void SetHeaderName(string name, string? title = null, string? celebrityname = null) =>
        base.SetHeaderName(PlateText.Escape(name), title is null ? null : PlateText.Escape(title), celebrityname);

    public void SetFamilyName(string name)
    {
        familyName = name;
        UpdataPlayerExtNameInfo();
    }

    public void SetFamilyPosName(string name)
    {
        familyPosName = name;
        UpdataPlayerExtNameInfo();
    }

    public void SetFamilyPos(byte familyPos)
    {
        playerFamilyPos = familyPos;
        UpdataPlayerExtNameInfo();
    }

    public void UpdataFamilyInfo() => UpdataPlayerExtNameInfo();

    /// <summary>Writes name, family line and celebrity title anew.</summary>
    public void UpdataPlayerExtNameInfo()
    {
        string? celebrity = playerCeleBrity == 0 ? null : ScriptCall.AskText("GetCeleBrityTitle", "", playerCeleBrity);
        string? family = playerFamilyId == 0 ? null : $"{familyName}·{GetFamilyPosName()}";
        SetName(ActorMgr.bIsWorld ? realName : actorName, family, celebrity);
    }

    public void SetEvil(uint nEvil)
    {
        this.nEvil = nEvil;
        SetNameColor(ScriptCall.AskText("GetEvilColor", "", nEvil));
    }

    public void SetCeleBrity(ushort nCeleBrity)
    {
        playerCeleBrity = nCeleBrity;
        if (ScriptCall.Ask("GetCelebrityColors", nCeleBrity) is [string top, string bottom, ..])
            headTitleComp?.SetGradientColor(top, bottom);
        UpdataPlayerExtNameInfo();
    }

    public void SetTitleId(uint title)
    {
        if (title == titleId)
            return;
        titleId = title;
        headTitleComp?.SetTitleEffect(title);
    }

    public void SetTouxianId(uint touxianId)
    {
        this.touxianId = touxianId;
        UpdateTouxianInfo();
    }

    public void UpdateTouxianInfo()
    {
        if (touxianId != 0)
            headTitleComp?.SetTouxianIconId(touxianId);
    }

    public void SetAnger(sbyte anger)
    {
        this.anger = anger;
        headTitleComp?.ShowAnger(anger);
    }

    public void SetMilitaryNameId(uint nMilitaryId) =>
        SetMilitaryName(DataManager.militaryDataProvide.GetMilitaryInfo(nMilitaryId)?.sName ?? "");

    public void SetMilitaryName(string name)
    {
        sMilitaryName = name;
        headTitleComp?.ShowMilitaryName(name);
    }

    public void ChangeHeadImage(uint value)
    {
        showHeadImgVal = value;
        if (value == 0)
            HideOtherImage();
        else
            ShowOtherImage(value.ToString(CultureInfo.InvariantCulture));
    }

    public void ShowOtherImage(string name) => headTitleComp?.ShowOtherImage(name);

    public void HideOtherImage() => headTitleComp?.HideOtherImg();

    /// <summary>Once a second: marks him while he or his team has struck somebody first and so owns the loot.</summary>
    public void checkShowFirstDamage(float time)
    {
        if (showHeadImgVal != 0 || headTitleComp is null || time <= _nextFirstDamageCheck)
            return;
        _nextFirstDamageCheck = time + 1;
        if (logicMgr.CheckActorFirstDamageInfo(this))
            ShowOtherImage(FirstDamageImage);
        else
            HideOtherImage();
    }
}
