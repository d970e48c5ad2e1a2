using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>A cooldown that the player counts himself.</summary>
public sealed class Cooldown
{
    /// <summary>0 while none runs.</summary>
    public float EndTime { get; set; }

    public float Seconds { get; set; }
}

// The skills beside the bar (three advanced ones, the general's, the passive ones), and the choice of a skill for automatic fighting.
public partial class LocalPlayer
{
    private const float SecondsToLoadTransformation = 2;
    private const uint PassiveSkillLevels = 100;
    private const float PassiveTipDegrees = 30;

    /// <summary>When the general's skill is ready again; -1 when its button has shown that.</summary>
    public float SpecialSkillCD;

    private readonly List<uint> releaseSkillIndexSlot = [];

    /// <summary>The order while transformed; its last skill is the normal attack.</summary>
    private readonly List<uint> autoReleaseChangeSkillIndexSlot = [];

    private readonly int nFireSkillOffsetX = GlobalValues.Integer("nFireSkillOffsetX");
    private readonly int nFireSkillOffsetY = GlobalValues.Integer("nFireSkillOffsetY");
    private readonly int nFireSkillRandomRangeX = GlobalValues.Integer("nFireSkillRandomRangeX");
    private readonly int nFireSkillRandomRangeY = GlobalValues.Integer("nFireSkillRandomRangeY");
    private readonly int nFireSkillRandomAngle = GlobalValues.Integer("nFireSkillRandomAngle");
    private readonly int nFireSkillDistanceX = GlobalValues.Integer("nFireSkillDistanceX");

    public Cooldown BFCooldown { get; } = new();

    public Cooldown AQCooldown { get; } = new();

    public Cooldown JNCooldown { get; } = new();

    public float BFSkillCD { get => BFCooldown.EndTime; set => BFCooldown.EndTime = value; }

    public float nBFSkillCD { get => BFCooldown.Seconds; set => BFCooldown.Seconds = value; }

    public float AQSkillCD { get => AQCooldown.EndTime; set => AQCooldown.EndTime = value; }

    public float nAQSkillCD { get => AQCooldown.Seconds; set => AQCooldown.Seconds = value; }

    public float JNSkillCD { get => JNCooldown.EndTime; set => JNCooldown.EndTime = value; }

    public float nJNSkillCD { get => JNCooldown.Seconds; set => JNCooldown.Seconds = value; }

    private uint BFSkillId => skillModule.GetSkillId((uint)AdvanceSkillDefine.eBFSkill);

    private uint AQSkillId => skillModule.GetSkillId((uint)AdvanceSkillDefine.eAQSkill);

    private uint JNSkillId => skillModule.GetSkillId((uint)AdvanceSkillDefine.eJNSkill);

    private uint? NormalSkillId => DataManager.skillDataProvider.GetBornSkill(configId) is { } born
        ? bMagicJob ? born.nMagicNormalSkillId : born.NormalSkillId
        : null;

    /// <param name="isAutoUse">Casts nothing, but answers whether automatic fighting could use the skill now.</param>
    /// <param name="isShowTip">Tells the player when he hasn't got the skill.</param>
    public bool StartBFSkill(bool isAutoUse, bool isShowTip) => (!isAutoUse || MayChoose(BFSkillId, ActorMgr.autoBFSkill))
        && IsReady(BFSkillId, BFCooldown, isShowTip, (3, 512))
        && (isAutoUse || (skillModule.StartBFSkill(false) && StartCooldown(BFSkillId, BFCooldown)));

    /// <inheritdoc cref="StartBFSkill"/>
    public bool StartAQSkill(bool isAutoUse, bool isShowTip) => (!isAutoUse || MayChoose(AQSkillId, ActorMgr.autoAQSkill))
        && IsReady(AQSkillId, AQCooldown, isShowTip, (8, 201))
        && (isAutoUse || (skillModule.StartAQSkill(false) && StartCooldown(AQSkillId, AQCooldown)));

    /// <inheritdoc cref="StartBFSkill"/>
    public bool StartJNSkill(bool isAutoUse, bool isShowTip) => (!isAutoUse || MayChoose(JNSkillId, ActorMgr.autoJNSkill))
        && IsReady(JNSkillId, JNCooldown, isShowTip, (8, 202))
        && (isAutoUse || (skillModule.StartJNSkill(false) && StartCooldown(JNSkillId, JNCooldown)));

    /// <summary>Asks the server to let the general strike.</summary>
    public bool SelfUseSpecialSkill(bool isAutoUse)
    {
        if ((isAutoUse && !ActorMgr.autoSpecialSkill) || AreControlsDisabled || SpecialSkillCD >= Now || SpecialSkillId == 0)
            return false;
        BattleModule.SendSpecialSkillAttack(SpecialSkillId);
        return true;
    }

    public void SetSpecialSkillCd(float seconds) => SpecialSkillCD = seconds == 0 ? -1 : Now + seconds;

    /// <summary>Lets the name of a passive skill fly up.</summary>
    public void OnFirePassiveSkill(uint skillId)
    {
        if (skillId == 0)
            return;
        int x = nFireSkillOffsetX + Util.Random(0, nFireSkillRandomRangeX), y = nFireSkillOffsetY + Util.Random(0, nFireSkillRandomRangeY);
        float radians = (PassiveTipDegrees + Util.Random(0, nFireSkillRandomAngle)) * Maths.RadiansPerDegree;
        var way = new Vector3(nFireSkillDistanceX, nFireSkillDistanceX / MathF.Tan(radians), 0);
        PanelFloatTip.Show(FloatTipType.eFireSkill, new Vector3(x, y, 0), way, skillId, NumTextType.eRed);
    }

    public void BreakPassiveSkillIndex(uint index, out uint skillId, out uint level) =>
        (skillId, level) = Math.DivRem(index, PassiveSkillLevels);

    public void updateReleaseSkillSlot(IEnumerable<uint> list) => Refill(releaseSkillIndexSlot, [.. list]);

    public void UpdateReleaseDynamicSkillSlot(IEnumerable<uint> list) => Refill(autoReleaseChangeSkillIndexSlot, [.. list]);

    public void ClearAutoReleaseSkillSlot() => autoReleaseChangeSkillIndexSlot.Clear();

    /// <summary>
    /// The skill to cast next while fighting by himself or following; 0 for none. This is more than a question: the player
    /// transforms or calls his general when that is the better move.
    /// </summary>
    public uint GetNextSkill()
    {
        bool isTransforming = bChangeModelIng && Now - nChangeModelIngTick <= SecondsToLoadTransformation;
        if ((!m_bIsOnAutoFight && followPlayerName == null) || isTransforming || TryToChangeShow())
            return 0;
        foreach (uint skill in bChangeModel ? autoReleaseChangeSkillIndexSlot : releaseSkillIndexSlot)
        {
            if (skillModule.GetNextAutoFightSkillId(skill))
                return skill;
        }

        if (bChangeModel || SelfUseSpecialSkill(true))
            return 0;
        if (StartJNSkill(true, false))
            return JNSkillId;
        if (StartBFSkill(true, false))
            return BFSkillId;
        return StartAQSkill(true, false) ? AQSkillId : NormalSkillId ?? 0;
    }

    public uint GetChangeShowNormalSkill() =>
        autoReleaseChangeSkillIndexSlot is [.., var last] && skillModule.GetNextAutoFightSkillId(last) ? last : 0;

    private static void Refill(List<uint> order, ReadOnlySpan<uint> skills)
    {
        order.Clear();
        order.AddRange(skills);
    }

    private static bool StartCooldown(uint skillId, Cooldown cooldown)
    {
        cooldown.Seconds = (DataManager.skillDataProvider.GetSkillData(skillId)?.Levels.Get(1)?.CD ?? 0) / 1000;
        cooldown.EndTime = Now + cooldown.Seconds;
        return true;
    }

    /// <summary>A forbidden skill never cools down, so he would choose it again and again and never strike.</summary>
    private bool MayChoose(uint skillId, bool isSwitchedOn) => isSwitchedOn && !battleModule.HasForbid(skillId);

    private bool IsReady(uint skillId, Cooldown cooldown, bool showsTip, (uint File, uint Item) missingTip)
    {
        if (IsChangeRoleStateIng() || cooldown.EndTime > Now || AreControlsDisabled)
            return false;
        if (skillId == 0 && showsTip)
            ScriptCall.Run("ScrollMsgForHost", HudText.Get(missingTip.File, missingTip.Item));
        return skillId != 0;
    }

    /// <summary>Advanced skills go the way that counts their cooldown.</summary>
    private bool CastChosen(uint skill)
    {
        if (skill != 0 && skill == JNSkillId)
            return StartJNSkill(false, false);
        if (skill != 0 && skill == BFSkillId)
            return StartBFSkill(false, false);
        if (skill != 0 && skill == AQSkillId)
            return StartAQSkill(false, false);
        return skillModule.StartAutoAttack(skill) == SkillError.eOK;
    }
}
