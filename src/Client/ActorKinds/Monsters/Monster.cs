/*
 * Carries a creature through its life: Init takes its row, puts on a model and fills the plate,
 * InitEnd plays the born effect, and Die, OnReviviscent and Reset end or renew it. A model arrives
 * through onModelLoaded or is kept from the pool by PutOnModel, and both ways must lead to the
 * same effects and look. SetFirstShowEffect has to come before InitEnd to be seen, while
 * SetFirstShow works before or after the model is there. The plate rules in the other half of the
 * class share _lastStruckTime and the row.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;
using static Corelay.Resources.MonsterInfo;

namespace Corelay.ActorKinds;

/// <summary>A creature of the server. All but bosses are pooled, so <see cref="Reset"/> must leave nothing of a life behind.</summary>
public partial class Monster : MonsterShapedActor
{
    private const int Layer = 13;
    private const float HitFlash = 0.5f;

    private MonsterState _state;
    /// <summary>
    /// True while a model with an id above 0 is on. Reset leaves it alone, because PutOnModel asks
    /// it whether the pooled model can be worn again.
    /// </summary>
    private bool _hasOwnModel;
    private bool _isFirstShow;
    private ushort _bornEffectId;

    public new enum DescType
    {
        eOwnerGlobalId = 1,
        eMonsterState = 2,
        eMonFollowerId = 3,
        eDynamicValue = 4,
        eShowHeadImg = 5,
    }

    public enum MonsterType
    {
        eOfficialArrest = 1,
        eMarryMon = 2,

        /// <summary>Its HP runs down with a countdown that the scripts know.</summary>
        eWuLinMon = 3,
    }

    /// <summary>Gets the config id of every monster that dies, and x and y of its place in the UI camera's world.</summary>
    public static Action<ushort, float, float>? OnMonDie
    {
        get => Runtime.Current.Get<DeathListeners>().All;
        set => Runtime.Current.Get<DeathListeners>().All = value;
    }

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        // The row comes first, since all later steps read monsterInfo. An unknown id ends here,
        // before the base class has set up anything.
        if (!TakeRow(configId) || !base.Init(actorType, globalId, configId, configType))
            return false;
        Scale = monsterInfo.Scale;
        PutOnModel();
        // The pattern matches only an answer of exactly four numbers; with any other the HP is
        // left as it was.
        if (GetMonsterType() == MonsterType.eWuLinMon
            && ScriptCall.AskNumbers("CWuLinModule.GetWuLinMasterHpInfo", 4) is [var seconds, var perSecond, var spread, var max])
        {
            SetHpInfoWithTime((int)seconds, (int)perSecond, (int)spread, (int)max);
        }

        actorName = monsterInfo.Name;
        SetLevel(monsterInfo.Level);
        // Besides filling the plate this starts the fade clock, so a plate meant only for fights
        // is still seen for the first seconds of life.
        RefreshHeadInfo();
        return true;
    }

    public override void InitEnd()
    {
        gameObject.Name = $"{globalId}";
        if (_bornEffectId != 0)
            m_EffectMgr.PlayEffect(_bornEffectId, TF, direction: GetDir());
    }

    public override void Reset()
    {
        (_state, _isFirstShow, _bornEffectId, _lastStruckTime) = (MonsterState.eNone, false, 0, null);
        (title, campId, userBattleMode, sceneAreaId) = (null, CampDefine.None, default, 0);
        StopMove(true);
        // A loaded model stays on for the next life. Without one, ClearModel leaves the next Init
        // a clean start.
        if (!_hasOwnModel)
            ClearModel();
        // The base class also ends the lasting effect and nulls descEffect, which is what lets
        // CheckShowEffect play the effect of the next row.
        base.Reset();
    }

    /// <summary>
    /// The row counts in thousandths, and 0 means unscaled: 1500 gives 1.5, 0 gives 1.
    /// </summary>
    public override float GetBodyScale() => ScaleFactor;

    public override void setLayer(SceneObject obj) => obj.Layer = Layer;

    public override string GetHeadIconPath(out string headIconName) => GetMonsterHeadIcon(out headIconName);

    public override bool IsJudgeTiredValue() => monsterInfo.nDucTiredValue != 0;

    public override int GetnBossFatigueValue() => monsterInfo.nBossFatigueValue;

    public override byte GetJudgeSpcTiredType() => monsterInfo.nSpecialTiredType;

    public override byte GetJudgeSpcTiredValue() => monsterInfo.nSpecialTiredValue;

    public override ushort GetCanFightLevel() => monsterInfo.nCanFightLevel;

    public override bool IsShowInTargetHead() => monsterInfo.bShowTargetInfo;

    /// <summary>
    /// A number without a name in the enum passes the cast unchanged and simply equals none of the
    /// named types.
    /// </summary>
    public MonsterType GetMonsterType() => (MonsterType)monsterInfo.nMonsterType;

    public bool IsOfficialArrestMonster() => GetMonsterType() == MonsterType.eOfficialArrest;

    public bool IsBoss() => HasFlag(FlagType.eBoss);

    public bool IsSuperBody() => HasFlag(FlagType.eSuperBody);

    public bool IsInvicibility() => HasFlag(FlagType.eInvicibility);

    /// <summary>
    /// One common bit is enough: state 3 answers true for eCantSelect as well as for eCantAttack.
    /// Asking for eNone is always false.
    /// </summary>
    public bool HasMonsterState(MonsterState anyOf) => (_state & anyOf) != 0;

    public bool MonsterCantSelecteState() => HasMonsterState(MonsterState.eCantSelect);

    public void SetHpInfoWithTime(int seconds, int hpPerSecond, int spread, int maxHp) =>
        battleModule.SetCurHpInfoWithTime(seconds, hpPerSecond, spread, maxHp);

    /// <summary>
    /// What value holds depends on descType: an actor's id for owner and follower, a set of bits
    /// for the state.
    /// </summary>
    public void UpdateMonsterDesc(DescType descType, uint value)
    {
        switch (descType)
        {
            case DescType.eOwnerGlobalId:
                SetOwnerGlobalId(value);
                break;
            case DescType.eMonsterState:
                UpdateMonsterState((MonsterState)value);
                break;
            case DescType.eMonFollowerId:
                UpdateMonsterFollow(value);
                break;
        }
    }

    /// <summary>A plain monster carries nobody.</summary>
    public virtual void UpdateMonsterFollow(uint followerId) { }

    public void UpdateMonsterState(MonsterState state)
    {
        // Read before _state is overwritten, so that the bar is refreshed only when selectability
        // flips: from 2 to 3 it is hidden, from 0 to 2 nothing is redrawn.
        bool wasUnselectable = MonsterCantSelecteState();
        _state = state;
        if (MonsterCantSelecteState() != wasUnselectable)
            RefreshMonsterHpState();
    }

    /// <summary>The monster comes into the world now, not merely into view: it plays its born action as soon as it has a model.</summary>
    public void SetFirstShow()
    {
        _isFirstShow = true;
        // A model kept from the pool brings no onModelLoaded, so the action starts here; otherwise
        // the flag makes onModelLoaded start it. The time is cut to whole seconds here only: 1800
        // ms gives 1, but 1.8 there.
        if (_hasOwnModel)
            SetAction(ActionType.Born, monsterInfo.nBornActionId, MathF.Floor(BornSeconds));
    }

    /// <summary>The effect waits for <see cref="InitEnd"/>, when the monster stands in its place.</summary>
    public void SetFirstShowEffect() => _bornEffectId = monsterInfo.nBornEffectId;

    public override void onModelLoaded(SceneObject newModel, int modelId)
    {
        // Has to run first: the row's effect is played only once model is set.
        base.onModelLoaded(newModel, modelId);
        _hasOwnModel = modelId > 0;
        if (!_hasOwnModel)
            return;
        // Stands before the test for death, so a corpse whose model loads late still wears its
        // effect, though it plays no born action.
        CheckShowEffect();
        if (IsDead())
            return;
        if (_isFirstShow)
            SetAction(ActionType.Born, monsterInfo.nBornActionId, BornSeconds);
        RefreshRunAction();
    }

    public override void destroyModel()
    {
        // Ends the effect while its model still exists. With descEffect null again, the next model
        // gets a new one.
        ClearEffect();
        _hasOwnModel = false;
        base.destroyModel();
    }

    public void CheckShowEffect()
    {
        // PlayRowEffect overwrites descEffect, so a second call without this test would leave the
        // first effect running with nothing to end it.
        if (descEffect == null)
            PlayRowEffect();
    }

    /// <summary>Starts over what hangs on a bone.</summary>
    public override void SetDynamicBoneState(string boneName)
    {
        if (model?.FindInTree(boneName) is not { } bone)
            return;
        bone.SetActive(false);
        bone.SetActive(true);
    }

    public override void onMouseDown()
    {
        // Monsters of the official arrest type can be clicked even while the state forbids
        // selection.
        if (!MonsterCantSelecteState() || IsOfficialArrestMonster())
            base.onMouseDown();
    }

    public override void Die(uint sponsorId, bool immediately)
    {
        base.Die(sponsorId, immediately);
        startMaterialDissolve(DissolveSeconds);
        // Without a listener or one of the two cameras only the report is dropped; the dissolve
        // has already begun.
        if (OnMonDie is not { } listeners || Camera.Main is not { } camera || UiRoots.Instance.UiCamera is not { } uiCamera)
            return;
        // The place goes from the world to the screen and on into the UI camera's world. Z is
        // replaced by 1 because the depth measured by the main camera means nothing to the other
        // one.
        Vector3 place = uiCamera.ScreenToWorld(camera.WorldToScreen(GetPositon()) with { Z = 1 });
        listeners(configId, place.X, place.Y);
    }

    public override void OnReviviscent()
    {
        base.OnReviviscent();
        RefreshHeadInfo();
    }

    protected override void OnStruckByOwnSide(CustomActor sponsor, long damage, DamageSource source)
    {
        // A blow that takes all the HP left doesn't bring up name and bar: with CurrentHP at 100,
        // damage of 99 shows them and 100 doesn't. Clock, flash and voice follow either way.
        if (damage < battleModule.CurrentHP)
            base.OnStruckByOwnSide(sponsor, damage, source);
        // Restarts the countdown that FadePlate measures from.
        _lastStruckTime = Now;
        setMaterialHighLight(HitFlash);
        ushort voice = monsterInfo.nHurtVoiceId;
        // Companions' blows also reach this method and flash the monster, but only the local
        // player's own are heard, and not the ticks of a debuff. Voice 0 is none.
        if (voice != 0 && sponsor == ActorMgr.localPlayer && source != DamageSource.eDebuff && m_SoundMgr.GetCurrentPlayHurtState())
            m_SoundMgr.PlaySound(SoundType.Mon, Util.BuildWaveNameString(voice), false, sponsor.TF, funcType: SoundFuncType.eHurt);
    }

    private float BornSeconds => WireUnits.FromMilliseconds(monsterInfo.nBornActionTime);

    /// <summary>
    /// A monster from the pool keeps its model if that is the right one. No load follows then, so its steps are taken here.
    /// </summary>
    private void PutOnModel()
    {
        // _hasOwnModel also vouches that model isn't null below. A pooled monster wearing model 12
        // keeps it for a row with ModelId 12; for 15 it drops it and loads the new one.
        if (_hasOwnModel && modelId == monsterInfo.ModelId)
        {
            CreateBoxColldier();
            // The quality level may have changed while it lay in the pool.
            ApplyQuality(globalId, model!);
            ActorMgr.ApplyShadow(this);
            Recover();
            CheckShowEffect();
            return;
        }

        ClearModel();
        setModelId(monsterInfo.ModelId, false);
    }

    /// <summary>
    /// Wraps the delegate in a type of its own, by which the runtime can look it up.
    /// </summary>
    private sealed class DeathListeners
    {
        public Action<ushort, float, float>? All { get; set; }
    }
}
