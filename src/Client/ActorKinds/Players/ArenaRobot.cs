using Corelay.Formats;

namespace Corelay.ActorKinds;

/// <summary>A fighter of the server in a player's shape. One without a camp doesn't fight and can be talked to.</summary>
public class ArenaRobot : Player
{
    private const float DissolveSeconds = 2.5f;

    /// <summary>The first camp fights for the local player, so its wounds show like his own.</summary>
    public override bool UseLocalPlayerShow() => campId == CampDefine.PvpA;

    public override void SetHpBarColor()
    {
        HpBarType? color = campId switch
        {
            CampDefine.Player or CampDefine.PvpA => HpBarType.eGreen,
            CampDefine.Monster or CampDefine.PvpB => HpBarType.eRed,
            CampDefine.GvGA or CampDefine.GvGB => ActorMgr.localPlayer?.campId == campId ? HpBarType.eGreen : HpBarType.eRed,
            _ => null,
        };
        if (color != null)
            headTitleComp?.SetHpBarColor(color.Value);
    }

    public override void SetCampId(CampDefine campId)
    {
        base.SetCampId(campId);
        if (campId != CampDefine.None)
            return;
        ShowHp(false);
        ScriptCall.Run("BigCrossModule.CheckCanTalk", globalId);
    }

    public override void Die(uint sponsorId, bool immediately)
    {
        base.Die(sponsorId, immediately);
        startMaterialDissolve(DissolveSeconds);
    }

    /// <summary>A robot that has an owner is seen all the same.</summary>
    public override void CheckOwnerState(uint ownGlobalId) { }
}

/// <summary>The copy of a player who is not online.</summary>
public class OffLinePlayer : ArenaRobot
{
    public override void SetHpBarColor() => headTitleComp?.SetHpBarColor(HpBarType.eGreen);
}
