using Corelay.Formats;

namespace Corelay.LocalPlay;

/// <summary>Where the scripts last saw a member of the team.</summary>
public sealed class TeamMemPos
{
    /// <summary>0 for a free entry.</summary>
    public int nGlobalId;

    public float nPosX;
    public float nPosY;

    /// <summary>The map has placed this member from his live actor.</summary>
    public bool bSet;
}

// Team, family and battle mode. Who is friend and who is foe follows from them, and with it the colour of every health bar.
public partial class LocalPlayer
{
    private readonly List<TeamMemPos> tTeamPosData = [];

    public delegate void ForEachTeamMemPointDelegate(uint globalId, float x, float z);

    public override void SetTeamId(uint id)
    {
        base.SetTeamId(id);
        if (id == 0)
            RestTeamMemPos();
    }

    public override void SetHpBarColor() =>
        headTitleComp?.SetHpBarColor(userBattleMode == BattleMode.eCamp || playerTeamId == 0 ? HpBarType.eGreen : HpBarType.eYellow);

    public override void onUserBattleModeChanged(bool initiative)
    {
        base.onUserBattleModeChanged(initiative);
        if (!initiative)
            ScriptCall.Run("CBattleModule.SetUserBattleMode", (int)userBattleMode);
    }

    internal override void OnSidesChanged()
    {
        SetHpBarColor();
        ActorItor.UpdateAllActorHPBarColor();
        ActorMgr.GetCurrentTarget()?.UpdateSelectedEffect();
    }

    /// <summary>Any index past the end adds one entry.</summary>
    public void SetTeamMemPos(int nIndex, int nGlobal, float nPosX, float nPosY)
    {
        if (nIndex >= tTeamPosData.Count)
            tTeamPosData.Add(new TeamMemPos());
        TeamMemPos member = tTeamPosData[Math.Min(nIndex, tTeamPosData.Count - 1)];
        (member.nGlobalId, member.nPosX, member.nPosY) = (nGlobal, nPosX, nPosY);
    }

    public void RestTeamMemPos()
    {
        foreach (TeamMemPos member in tTeamPosData)
            member.nGlobalId = 0;
    }

    public List<TeamMemPos> GetTeamMemPos() => tTeamPosData;

    /// <summary>Visits the members of the team that are in view.</summary>
    public void ForEachTeamMemPoint(ForEachTeamMemPointDelegate fun) => ActorItor.ForEachTeamMemPoint(fun);
}
