using System.Buffers;
using System.Numerics;
using System.Runtime.InteropServices;
using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

/// <summary>Questions to all actors at once: who is shown, who is the next target, where the team stands.</summary>
public static class ActorItor
{
    private const int AnyTarget = 0;
    private const int NoPlayers = 1;
    private const int NoMonsters = 2;

    /// <summary>
    /// Shows the nearest other players up to the limit of the settings, and companions with their owners. Team mates are always shown
    /// and take no place; whom the scripts have hidden stays hidden.
    /// </summary>
    public static void UpdatePlayerVisibility()
    {
        if (ActorMgr.localPlayer is not { } me)
            return;
        List<CustomActor> others = Runtime.Current.Get<Scratch>().Players;
        others.Clear();
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (actor is not Player { actorType: ActorType.ePlayer } player || IsHiddenByScripts(actor))
                continue;
            if (AreTeamMates(me, player))
                Show(player, true);
            else
                others.Add(player);
        }

        SortActorsWithCenterPos(me.GetPositon(), others);
        ActorMgr.LeftViewPlayer = ActorMgr.MaxViewPlayer - others.Count;
        for (int i = 0; i < others.Count; i++)
            Show(others[i], i < ActorMgr.MaxViewPlayer);
        others.Clear();

        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (IsCompanion(actor) && !actor.IsLocalPlayerGroup())
                Show(actor, !ActorMgr.bHidePet && !IsHiddenByScripts(actor) && ActorMgr.GetActor(actor.ownGlobalId)?.IsVisible() != false);
        }
    }

    /// <summary>Those who came while pets were hidden. The pass that shows other players' companions leaves them alone.</summary>
    internal static void ShowOwnCompanions()
    {
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (IsCompanion(actor) && actor.IsLocalPlayerGroup() && !IsHiddenByScripts(actor))
                Show(actor, true);
        }
    }

    /// <summary>
    /// The nearest one who can be attacked, or else the one who has waited longest for his turn, so that cycling meets them all.
    /// </summary>
    /// <param name="targetType">1 leaves out players and 2 monsters, unless there is nobody else.</param>
    public static CustomActor? GetNextTarget(Vector3 center, bool useNearest, int targetType)
    {
        CustomActor? target = FindTarget(center, !useNearest, targetType, null);
        if (target == null && targetType != AnyTarget)
            target = FindTarget(center, !useNearest, AnyTarget, null);

        // A newcomer has the counter's present value, so the chosen one must get a higher one to fall behind him.
        if (target != null && !useNearest)
            target.SelectTargetTurns = ++ActorMgr.CurrentSelectTurns;
        return target;
    }

    /// <summary>The nearest of that name who can be attacked. Without a name it is the present target or the next one.</summary>
    public static CustomActor? GetSkillTargetByName(string? name, int targetType)
    {
        if (ActorMgr.localPlayer is not { } me)
            return null;
        if (!string.IsNullOrEmpty(name))
            return FindTarget(me.GetPositon(), byTurns: false, AnyTarget, name);
        CustomActor? target = ActorMgr.GetSkillTarget(targetType);
        return target != null && me.PassesOver(target) ? ActorMgr.SwitchTarget(true, targetType) : target;
    }

    /// <summary>Never the local player.</summary>
    public static Player? GetPlayerByName(string? name)
    {
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (actor is Player { actorType: ActorType.ePlayer } player && player.realName == name)
                return player;
        }

        return null;
    }

    public static void ForEachTeamMemPoint(LocalPlayer.ForEachTeamMemPointDelegate visit)
    {
        if (ActorMgr.localPlayer is not { playerTeamId: not 0 } me)
            return;
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (actor is Player { actorType: ActorType.ePlayer } player && AreTeamMates(me, player))
                visit(player.globalId, player.GetPositon().X, player.GetPositon().Z);
        }
    }

    /// <summary>For when the local player's friends and foes may have changed.</summary>
    public static void UpdateAllActorHPBarColor()
    {
        foreach (CustomActor actor in ActorMgr.Actors)
            actor.SetHpBarColor();
    }

    /// <summary>Who has a master is judged as his master is, so bar and ring change with him.</summary>
    internal static void UpdateFollowers(uint masterId)
    {
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (actor.ownGlobalId != masterId)
                continue;
            actor.SetHpBarColor();
            actor.UpdateSelectedEffect();
        }
    }

    /// <summary>The nearest first.</summary>
    public static void SortActorsWithCenterPos(Vector3 center, List<CustomActor>? actors) =>
        Sort(actors, center, static (actor, from) => Vector3.DistanceSquared(actor.GetPositon(), from));

    /// <summary>By the distances that the last search for a target has left on them.</summary>
    public static void SortActorsWithSelectTargetDist(List<CustomActor>? actors) =>
        Sort(actors, default, static (actor, _) => actor.SelectTargetDist);

    private static void Sort(List<CustomActor>? actors, Vector3 center, Func<CustomActor, Vector3, float> keyOf)
    {
        Span<CustomActor> items = CollectionsMarshal.AsSpan(actors);
        float[] keys = ArrayPool<float>.Shared.Rent(items.Length);
        for (int i = 0; i < items.Length; i++)
            keys[i] = keyOf(items[i], center);
        keys.AsSpan(0, items.Length).Sort(items);
        ArrayPool<float>.Shared.Return(keys);
    }

    private static CustomActor? FindTarget(Vector3 center, bool byTurns, int targetType, string? name)
    {
        if (ActorMgr.localPlayer is not { } me)
            return null;
        CustomActor? best = null;
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            bool isWanted = actor.actorType == ActorType.ePlayer
                ? targetType != NoPlayers
                : actor.actorType == ActorType.eMonster && targetType != NoMonsters;
            if (!isWanted || (name != null && actor.actorName != name))
                continue;
            float distance = Vector3.Distance(actor.GetPositon(), center);
            if (distance > SkillModule.MAX_SEARCH_TARGET_DISTANCE || !me.CanAttack(actor, true))
                continue;
            actor.SelectTargetDist = distance;
            if (best == null || ComesBefore(me, actor, best, byTurns))
                best = actor;
        }

        return best;
    }

    private static bool ComesBefore(LocalPlayer me, CustomActor a, CustomActor b, bool byTurns)
    {
        if (byTurns && a.SelectTargetTurns != b.SelectTargetTurns)
            return a.SelectTargetTurns < b.SelectTargetTurns;
        bool isLastChoice = me.PassesOver(a);
        return isLastChoice == me.PassesOver(b) ? a.SelectTargetDist < b.SelectTargetDist : !isLastChoice;
    }

    private static bool IsCompanion(CustomActor actor) => actor.actorType is ActorType.ePet or ActorType.eWujiang or ActorType.eAdvanceBF;

    private static bool AreTeamMates(Player a, Player b) => a.playerTeamId != 0 && a.playerTeamId == b.playerTeamId;

    private static bool IsHiddenByScripts(CustomActor actor) => !ActorMgr.Instance.GetVisibleInfo(actor.globalId);

    /// <summary>One who came when there was no room has an active root but has kept back his model, so he must be told too.</summary>
    private static void Show(CustomActor actor, bool show)
    {
        if (!show || !actor.IsVisible() || !actor.bInitVisible)
            actor.SetVisible(show);
    }

    private sealed class Scratch
    {
        public List<CustomActor> Players { get; } = [];
    }
}
