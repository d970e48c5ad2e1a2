using System.Numerics;
using Engine;
using Sarvil;

// The player's skills, transformation, automatic fighting, gathering and drops.
public partial class Export2Lua
{
    private static SkillListener Casts => Runtime.Current.Get<SkillListener>();

    /// <summary>
    /// Puts a skill into a slot: 1 to 6 the bar, 7 to 9 the bar while transformed, 10 the transformation's opening, 100 to 102 the
    /// advanced ones. With release, automatic fighting may cast a skill of the bar once SetSkillReleaseSlot has named it.
    /// </summary>
    public static void UpdateFightSkillInfo(uint slot, uint skillId, uint level, bool release)
    {
        Hero?.skillModule.updateCastedSkill(slot, skillId, level, release);
        Hero?.actorController.UpdateSkillIcon(slot, skillId);
    }

    /// <summary>Swaps the skills of two slots.</summary>
    public static void UpdateFightSkillIndex(uint slotA, uint slotB)
    {
        if (Hero is not { } hero)
            return;
        (uint skillA, uint skillB) = (hero.skillModule.GetSkillId(slotA), hero.skillModule.GetSkillId(slotB));
        hero.skillModule.changeCastedSkillIndex(slotA, slotB);
        hero.actorController.UpdateSkillIcon(slotA, skillB);
        hero.actorController.UpdateSkillIcon(slotB, skillA);
    }

    /// <summary>Empties a slot and shows a skill there, locked, that will open later.</summary>
    public static void UpdateFightReadyInfo(uint slot, uint skillId)
    {
        Hero?.skillModule.updateCastedSkill(slot, 0, 0, false);
        Hero?.actorController.UpdateFightReadyInfo(slot, skillId);
    }

    /// <summary>Names the skill with which he rushes into a fight.</summary>
    public static void UpdateRushSkill(uint skillId, uint level) => Hero?.skillModule.UpdateRushSkill(skillId, level, true);

    /// <summary>Whether a skill of the bar is cooling down. For any other it stays true after the first cast.</summary>
    public static bool IsInSkillCd(uint skillId) => Hero?.skillModule.IsInSkillCD(skillId) ?? false;

    /// <summary>The function gets skill and target of every cast, once for each time that this was called.</summary>
    public static void SetSkillEventListener(LuaFunction? func)
    {
        Casts.playerCastSkillFunc = func;
        Managers.Events.AddEventListener(EventName.OnPlayerCastSkill, Casts.PlayerCastSkill);
    }

    /// <summary>No function hears of casts any more.</summary>
    public static void RemoveSkillEventListener()
    {
        Casts.playerCastSkillFunc = null;
        Managers.Events.RemoveEventListener(EventName.OnPlayerCastSkill, Casts.PlayerCastSkill);
    }

    /// <summary>Gives him a general and the general's skill, with its button. Needs him.</summary>
    public static void SetWuJiangInfo(uint generalId, uint skillId, uint skillLevel)
    {
        RequiredHero.SetSpecialSkillId(skillId, skillLevel);
        RequiredHero.SetEquipHeroId(generalId);
        RequiredHero.actorController.OnUpdateSpecialSkillId();
    }

    /// <summary>Not 0: he draws his weapon before the first cast of a fight.</summary>
    public static void OpenToFight(uint flag) => LocalPlayer.OpenToFightAction = flag != 0;

    /// <summary>Forbids attacks on the monsters of that row of the table.</summary>
    public static void AddPlayerForbitAckMonId(int configId) => Hero?.AddForbitAckMonId(configId);

    /// <summary>Allows attacks on all monsters again.</summary>
    public static void ClearPlayerForbitAckMonId() => Hero?.ClearForbitAckMonId();

    /// <summary>Shows the transformation's button, locked, with the seconds that are left of the total until it opens.</summary>
    public static void UpdateChangePreCD(bool open, uint remaining, uint total) =>
        Hero?.actorController.UpdateChangePreCD(open, remaining, total);

    /// <summary>Opens the transformation into that row of monster.csv; 0 closes it. Call SetDynamicSkillReleaseSlot afterwards.</summary>
    public static void SetChangeShowId(int monsterId) => SetChangeBodyWeaponWing(monsterId, 0, 0);

    /// <summary>Like SetChangeShowId, for a form that carries a weapon and wings.</summary>
    public static void SetChangeBodyWeaponWing(int monsterId, int weaponId, int wingsId)
    {
        if (Hero is not { } hero)
            return;
        hero.bOpenChangeShow = monsterId > 0;
        hero.actorController.SetChangeShowOpenState(hero.bOpenChangeShow);
        hero.SetChangeMonData((ushort)monsterId, (ushort)weaponId, (ushort)wingsId);
        if (!hero.bOpenChangeShow)
            hero.SetChangeShowWaitCD(0);
        hero.ClearAutoReleaseSkillSlot();
    }

    /// <summary>Switches automatic fighting; with a name he attacks only those who bear it.</summary>
    public static void SetAutoFight(bool on, string? targetName)
    {
        if (on)
            Hero?.StartAutoFight(targetName);
        else
            Hero?.StopAutoFight();
    }

    /// <summary>Switches automatic fighting over. Needs him.</summary>
    public static void SwitchAutoFight() => RequiredHero.SwitchAutoFight();

    /// <summary>Whether he fights by himself.</summary>
    public static bool GetAutoFightState() => Hero?.IsOnAutoFight() ?? false;

    /// <summary>Adds a function that gets the new state at every switch of automatic fighting.</summary>
    public static void OnSwitchAutoFight(LuaFunction? func)
    {
        if (func != null)
            Hero?.OnSwitchAutoFightAction += on => func.call(on);
    }

    /// <summary>Shows or removes the badge of digging for treasure.</summary>
    public static void SetAutoWabaoState(bool on)
    {
        if (on)
            Hero?.ShowAutoWabaoUIEffect();
        else
            Hero?.RemoveAutoWabaoUIEffect();
    }

    /// <summary>Shows the badge of trusteeship in place of that of automatic fighting, or ends the trusteeship.</summary>
    public static void SetPlayerTrusteeState(bool on)
    {
        if (on)
            Hero?.ShowTrusteeUIEffect();
        else
            Hero?.RemoveTrusteeUIEffect();
        Hero?.CheckShowAutoFightEffect(!on);
    }

    /// <summary>Says that the transfer panel is open: automatic fighting stops, and his next action calls CloseTransfer.</summary>
    public static void SetTransferState(bool open)
    {
        Hero?.actorController.SetTransferState(open);
        if (open)
            Hero?.StopAutoFight();
    }

    /// <summary>The one function that hears of automatic fighting: true at its start and after any input, false at its end.</summary>
    public static void RegisteAutoFight(LuaFunction? func) => LogicManager.fActionAutoFight = func == null ? null : on => func.call(on);

    /// <summary>The one function that is called when he has stood for long. Unless it answers true, it is asked again.</summary>
    public static void RegisteIdleAutoFight(LuaFunction? func) => LogicManager.fLongIdleAutoHangup = Decision(func);

    /// <summary>The one function that is called once when there has been no input for a while. It answers whether it acted.</summary>
    public static void RegisteAutoDoAction(LuaFunction? func) => LogicManager.fAutoDoAction = Decision(func);

    /// <summary>Names the activity that runs (0 for none), and whether automatic fighting puts monsters before drops.</summary>
    public static void SetFuncType(int playFunc, bool monstersFirst) => Hero?.SetPlayFuncData(playFunc, monstersFirst);

    /// <summary>Sets the fatigue value that some bosses ask for.</summary>
    public static void SetTiredValue(uint value) => Hero?.SetTiredValue(value);

    /// <summary>Sets the value of a special kind of fatigue.</summary>
    public static void SetSpecialTiredValue(int type, int value) => Hero?.SetSpecialTiredValue((byte)type, value);

    /// <summary>Stops him for digging.</summary>
    public static void StartDig() => Hero?.Dig();

    /// <summary>Lets him gather; the script function ReqSyncCollectionDo is called.</summary>
    public static void StartCollect() => Hero?.CollectionDo();

    /// <summary>Goes to a step of fishing, if the script function CheckCanFish allows it: 1 casts the line.</summary>
    public static void StartFish(uint step) => Hero?.Fish(step);

    /// <summary>Ends fishing.</summary>
    public static void StopFish() => Hero?.StopDiaoYu();

    /// <summary>Names the step of fishing that follows the cast of the line.</summary>
    public static void SetNextFishAct(uint step) => Hero?.setNextFishAct(step);

    /// <summary>Hides an actor and lets an effect fly from it to the player.</summary>
    public static void AddEffectFlyToPlay(uint globalId, uint effectId) => Hero?.AddEffectFlyToPlayByGlobalId(globalId, effectId);

    /// <summary>Lets an effect fly from a point to the player.</summary>
    public static void AddEffectFlyToPlay(Vector3 position, uint effectId) =>
        Hero?.AddEffectFlyToPlay(position.X, position.Y, position.Z, effectId);

    /// <summary>Every drop of the scene that he may take flies to him as that effect.</summary>
    public static void SceneDropAllFly(uint effectId) => Hero?.SceneDropAllFly(effectId);

    /// <summary>Sets from how far he picks drops up.</summary>
    public static void SetPickDropDistance(float distance)
    {
        DropObj.SetDropDistance(distance);
        ActorMgr.ChangeDropsDistance(distance);
    }

    private static Func<bool>? Decision(LuaFunction? func) => func == null ? null : () => func.call() is true or object?[] and [true, ..];

    private sealed class SkillListener
    {
        public LuaFunction? playerCastSkillFunc;

        public void PlayerCastSkill(object? sender, EventArgs? args)
        {
            if (args is SkillEventArgs cast)
                playerCastSkillFunc?.call(cast.skillId, cast.targetId);
        }
    }
}
