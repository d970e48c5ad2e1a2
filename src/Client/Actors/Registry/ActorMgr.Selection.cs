using System.Numerics;
using Corelay.Formats;

namespace Corelay.Actors;

// The actor whom the player has selected, and the HUD's frame that shows him.
public sealed partial class ActorMgr
{
    private uint _selectedId;
    private uint _selectTurns;

    /// <summary>His global id; 0 for nobody.</summary>
    public static uint SelectedTarget => State._selectedId;

    /// <summary>Counts the selections. Each actor remembers his last turn, so that switching targets goes round.</summary>
    public static uint CurrentSelectTurns { get => State._selectTurns; set => State._selectTurns = value; }

    public static CustomActor? GetCurrentTarget() => SelectedTarget == 0 ? null : GetActor(SelectedTarget);

    /// <summary>Nothing changes while the server has locked the player's target. Selecting the local player selects nobody.</summary>
    public static void SetCurrentSelectTarget(CustomActor? actor, bool isDie)
    {
        if (localPlayer is not { } player || player.GetLockTargetId() == 0)
            State.Select(actor, isDie);
    }

    public static void SetCurrentSelectTarget(uint globalId) => SetCurrentSelectTarget(GetActor(globalId), false);

    public static void RefreshHeadOnSelectState(bool bSelect) => GetCurrentTarget()?.RefreshHeadOnSelectState(bSelect);

    /// <summary>Fills the target frame, or clears it.</summary>
    public static void SetSelectTargetInfo(uint SelectedTarget, CustomActor? actor, bool isDie)
    {
        if (localPlayer?.actorController is not { IsDestroyed: false } controller || (SelectedTarget != 0 && actor is null))
            return;
        if (SelectedTarget == 0 || !actor!.IsShowInTargetHead())
        {
            controller.ClearTargetInfo(isDie);
            return;
        }

        if (controller.targetHead?.IsTargetHeadVisible() != true)
            TargetHead.TellScripts(isShown: true);
        if (controller.bShowTargetHead && controller.targetHead is { } frame)
            Show(frame, actor);
    }

    /// <summary>Selects the next or the nearest target around the player.</summary>
    public static CustomActor? SwitchTarget(bool useNearest, int targetType)
    {
        if (localPlayer is not { } player)
            return null;
        CustomActor? next = GetNextTarget(player.GetPositon(), useNearest, targetType);
        SetCurrentSelectTarget(next, false);
        return next;
    }

    /// <summary>The selected actor if the player may attack him, else the nearest one that he may.</summary>
    public static CustomActor? GetSkillTarget(int targetType) =>
        GetCurrentTarget() is { } current && localPlayer?.CanAttack(current, true) == true ? current : SwitchTarget(true, targetType);

    public static CustomActor? GetNextTarget(Vector3 currPos, bool useNearest, int targetType) =>
        ActorItor.GetNextTarget(currPos, useNearest, targetType);

    public static Player? GetPlayerByName(string playerName) => ActorItor.GetPlayerByName(playerName);

    public static CustomActor? GetSkillTargetByName(string? targetName, int targetType) =>
        ActorItor.GetSkillTargetByName(targetName, targetType);

    private void Select(CustomActor? actor, bool isDie)
    {
        uint id = 0;
        if (actor is not null && actor != _localPlayer)
        {
            id = actor.globalId;
            actor.SelectTargetTurns = ++_selectTurns;
        }
        if (id != _selectedId)
        {
            RefreshHeadOnSelectState(false);
            _selectedId = id;
            RefreshHeadOnSelectState(true);
        }
        SetSelectTargetInfo(_selectedId, actor, isDie);
    }

    private static void Show(TargetHead frame, CustomActor actor)
    {
        string iconPath = actor.GetHeadIconPath(out string iconName);
        ushort level = DataManager.monsterDataProvider.GetMonsterInfo(actor.configId) is { bNotShowLevel: true } ? default : actor.level;
        string name = bIsWorld && actor is Player { actorType: ActorType.ePlayer } player ? player.realName : actor.actorName;
        BattleModule battle = actor.battleModule;

        frame.SetTargetInfo(actor.globalId, actor.actorType, name, level, iconPath, iconName, actor.modelId, false, actor.configId);
        frame.SetTargetHp(battle.CurrentHP, battle.MaxHP);
        frame.SetTargetHuDun(battle.CurrentHuDun, battle.MaxHuDun);
    }
}
