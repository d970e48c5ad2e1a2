using System.Numerics;

namespace Corelay.Actors;

// What lies around the local player to be gathered or picked up. Without him there is nothing.
public sealed partial class ActorMgr
{
    /// <summary>The kind of drop that has a quality.</summary>
    private const byte ItemDrop = 1;

    public static CollectionObj? GetNearestCollect(int collectionId) => State.NearestCollection(collectionId);

    /// <summary>Of any kind, but only a visible one that he doesn't pass over.</summary>
    public static CollectionObj? GetNearestCollect() => State.NearestCollection(null);

    /// <summary>The drop of that id if the player wants it, else the nearest one that he wants and may take.</summary>
    /// <param name="autoPickUpDropIdTypes">The qualities that he wants.</param>
    public static DropObj? GetNearestDrop(uint nGlobalId, Dictionary<int, bool> autoPickUpDropIdTypes, float pickDistance)
    {
        ActorList<DropObj> drops = State._drops;
        if (localPlayer is not { } player || drops.Count == 0)
            return null;
        if (drops.Find(nGlobalId) is { } named && (named.configType != ItemDrop || autoPickUpDropIdTypes.ContainsKey(named.Quality)))
            return named;

        // Drops are fetched from much farther away than targets are looked for.
        float reach = SkillModule.MAX_SEARCH_TARGET_DISTANCE * SkillModule.MAX_SEARCH_TARGET_DISTANCE;
        (DropObj? best, float bestDistance, uint bestTurns) = (null, float.MaxValue, int.MaxValue);
        foreach (DropObj drop in drops)
        {
            float distance = Distance(player, drop);
            if (!drop.HasPicked(player.GetServerTimeValue()) && distance <= reach && distance < bestDistance
                && drop.SelectTargetTurns <= bestTurns && autoPickUpDropIdTypes.ContainsKey(drop.Quality) && player.CanPickUp(drop)
                && !player.PassesOver(drop))
            {
                (best, bestDistance, bestTurns) = (drop, distance, drop.SelectTargetTurns);
            }
        }
        return best;
    }

    /// <summary>Adds the drops within the distance that the player wants and may take.</summary>
    public static void GetDrops(Dictionary<int, bool> autoPickUpDropIdTypes, List<DropObj> listDropObj, float pickDistance)
    {
        if (localPlayer is not { } player)
            return;
        foreach (DropObj drop in State._drops)
        {
            if (Distance(player, drop) <= pickDistance && autoPickUpDropIdTypes.ContainsKey(drop.Quality) && player.CanPickUp(drop))
                listDropObj.Add(drop);
        }
    }

    public static int GetAllDropsCount() => localPlayer is null ? 0 : State._drops.Count;

    /// <summary>Every drop takes over the distance that all drops share; the caller has set that before.</summary>
    public static void ChangeDropsDistance(float pickDistance)
    {
        foreach (DropObj drop in State._drops)
            drop.ChangeDropDistance(DropObj.dropDistance);
    }

    /// <summary>The bag has become full, or has room again.</summary>
    public static void ChangePickUpState(bool bCanPickUp)
    {
        foreach (DropObj drop in State._drops)
        {
            drop.ResetPickedState();
            drop.ChangePickUpState(bCanPickUp);
        }
    }

    /// <summary>Looks no further than the first task that has something to gather.</summary>
    private CollectionObj? NearestCollection(int? configId)
    {
        if (_localPlayer is null)
            return null;
        foreach (Dictionary<uint, CollectionObj> things in _collectionsOfTask.Values)
        {
            CollectionObj? nearest = null;
            foreach (CollectionObj thing in things.Values)
            {
                bool isWanted = configId is null ? thing.IsVisible() && !_localPlayer.PassesOver(thing) : thing.configId == configId;
                bool counts = !thing.bIsDispose && isWanted;
                if (counts && (nearest is null || Distance(_localPlayer, thing) < Distance(_localPlayer, nearest)))
                    nearest = thing;
            }
            if (nearest is not null)
                return nearest;
        }
        return null;
    }

    private static float Distance(CustomActor a, CustomActor b) => Vector3.Distance(a.GetPositon(), b.GetPositon());
}
