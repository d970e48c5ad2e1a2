using System.Numerics;
using Engine;

namespace Corelay.Actors;

// Clicking an actor selects him, and a ring shows under his feet.
public abstract partial class CustomActor
{
    private const uint FriendRingEffect = 104;
    private const uint EnemyRingEffect = 107;
    private const uint HostTexts = 3;
    private const uint TargetIsLockedText = 58;

    public BoxCollider? boxCollider;

    /// <summary>The local player doesn't get to him, and doesn't try again before this time.</summary>
    internal float UnreachableUntil;

    private bool _listensForClicks;

    /// <summary>Also when the effect couldn't be played: that isn't tried again in every frame.</summary>
    private bool _hasRing;

    /// <summary>The count of selections when he came or was last selected.</summary>
    public uint SelectTargetTurns { get; set; }

    /// <summary>His distance at the last search for targets.</summary>
    public float SelectTargetDist { get; set; }

    public EffectInstance? selectedEffectIns { get; set; }

    private bool IsSelected => globalId == ActorMgr.SelectedTarget && ActorMgr.GetCurrentTarget() == this;

    public virtual bool CanClick() => true;

    public virtual bool IsShowInTargetHead() => true;

    public virtual void RefreshHeadOnSelectState(bool bSelect) { }

    public virtual void onMouseDown()
    {
        LocalPlayer? player = ActorMgr.localPlayer;
        if (player?.GetLockTargetId() is > 0 and var locked && locked != globalId)
        {
            string? text = DataManager.langDataProvider.GetLangFile(HostTexts)?[TargetIsLockedText];
            ScriptCall.Run("ScrollMsgForHost", text);
            return;
        }

        if (!IsDead())
        {
            ActorMgr.SetCurrentSelectTarget(this, false);
            if (this is Monster monster && monster.IsOfficialArrestMonster())
                ScriptCall.Run("COfficialArrestModule.OnSelectOfficialArrestMonster", globalId);
        }
        if (player is not null)
        {
            player.CheckTargetSelectNotify(this);

            // A click is worth a new search.
            UnreachableUntil = 0;
            if (player.CanAttack(this, true))
                player.SetSkillTarget(globalId, 0, true);
            else
                player.SetSkillTarget(0, -1, false);
        }
        battleModule.OnActorClick();
    }

    public virtual void createSelectedEffect()
    {
        if (_hasRing || !Export2Lua.smapShow || ActorMgr.localPlayer is not { } player)
            return;
        _hasRing = true;
        selectedEffectIns = PlayEffect(player.CanAttack(this, true) ? EnemyRingEffect : FriendRingEffect, isUnmanaged: true);
    }

    public virtual void destorySelectedEffect()
    {
        selectedEffectIns?.Destory();
        (selectedEffectIns, _hasRing) = (null, false);
    }

    /// <summary>After he has turned from friend to foe, or back.</summary>
    public void UpdateSelectedEffect()
    {
        destorySelectedEffect();
        if (IsSelected)
            createSelectedEffect();
    }

    /// <summary>Fits the box that takes the clicks to his height.</summary>
    public virtual void CreateBoxColldier()
    {
        if (!CanClick() || GetModelRendered() is null)
            return;
        float height = GetBodyHeight() / GetBodyScale();
        BoxCollider box = GetBoxCollider();
        (box.IsTrigger, box.Size, box.Center) = (true, new Vector3(1, height, 1), new Vector3(0, height / 2, 0));
    }

    public BoxCollider GetBoxCollider() => boxCollider ??= AddComponent<BoxCollider>();

    private void ListenForClicks()
    {
        if (_listensForClicks || !CanClick())
            return;
        _listensForClicks = true;
        AddComponent<MouseComponent>().OnMouseDownHandle = onMouseDown;
    }

    private void UpdateSelectionRing()
    {
        if (IsSelected && IsVisible() && !IsDead())
            createSelectedEffect();
        else
            destorySelectedEffect();
    }
}
