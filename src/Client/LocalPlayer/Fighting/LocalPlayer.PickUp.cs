using System.Numerics;

namespace Corelay.LocalPlay;

// Which drops the player may take, and fetching them. Their protection runs on the server's clock.
public partial class LocalPlayer
{
    /// <summary>The kind of drop that has a quality; all others are always wanted.</summary>
    private const byte ItemDrop = 1;

    private const uint SecondsOfGrace = 2;
    private const uint SecondsBetweenClockReads = 30;

    private readonly Dictionary<int, bool> autoPickUpDropIdTypes = [];
    private GlobalInteger _autoPickMaxId = new("nAutoPickMaxId");
    private uint m_AutoPickUpDropId;
    private uint m_AutoCollectionId;
    private bool bagFull;
    private ulong nServerTime;
    private uint nServerSynTick;

    /// <summary>Drops with a lower big id need no room in the bag.</summary>
    public int AutoPickMaxId => _autoPickMaxId.Read();

    /// <param name="value">A digit for each quality from 1 on; "1" means wanted.</param>
    public void SetPickUpTypes(string value)
    {
        autoPickUpDropIdTypes.Clear();
        for (int i = 0; i < value.Length; i++)
        {
            if (value[i] == '1')
                autoPickUpDropIdTypes[i + 1] = true;
        }
        m_AutoPickUpDropId = 0;
    }

    public override bool InPickUpType(byte configType, int quality) =>
        configType != ItemDrop || autoPickUpDropIdTypes.ContainsKey(quality);

    public void SetBagFull(bool full)
    {
        bool hasRoomAgain = bagFull && !full;
        bagFull = full;
        if (hasRoomAgain)
            ActorMgr.ChangePickUpState(true);
    }

    public bool CanPickUp(DropObj drop)
    {
        if (drop.HasPicked(nServerTime) || (bagFull && drop.ConfigBigId >= AutoPickMaxId))
            return false;
        bool isFree = GetServerTime() >= drop.GetDropProtectTime() + SecondsOfGrace;
        if (drop.nCharId != 0)
            return drop.nCharId == nCharId || (drop.bTeamPersonal && isFree);
        if (isFree)
            return true;
        return drop.nTeamId != 0 ? drop.nTeamId == playerTeamId : drop.nTeamCharId == 0 || drop.nTeamCharId == nCharId;
    }

    /// <summary>Adds the drops within the distance that the player wants and may take.</summary>
    public void PickAllDrop(List<DropObj> list, float distance) => ActorMgr.GetDrops(autoPickUpDropIdTypes, list, distance);

    /// <summary>One decision of automatic fighting. False when there is nothing to fetch or gather.</summary>
    public bool AutoPickUpAndCollect()
    {
        if (FindDrop() is { } drop)
        {
            if (!IsUnderWay(drop, m_AutoPickUpDropId))
                Fetch(drop);
            return true;
        }
        if (ActorMgr.GetNearestCollect() is not { } thing || !KeepsFetching(thing, m_AutoCollectionId, reach: 0))
            return false;
        if (!IsUnderWay(thing, m_AutoCollectionId))
        {
            m_AutoCollectionId = thing.globalId;
            WalkTo(thing.GetPositon(), AutoCollection);
        }
        return true;
    }

    public void AutoCollection() => (ActorMgr.GetActor(m_AutoCollectionId) as CollectionObj)?.Collection(1);

    /// <summary>Seconds on the server's clock. The scripts are asked twice a minute.</summary>
    public ulong GetServerTime()
    {
        if (nServerSynTick != 0 && Now - nServerSynTick <= SecondsBetweenClockReads)
            return nServerTime + (uint)Now - nServerSynTick;
        nServerSynTick = (uint)Now;
        return nServerTime = (ulong)ScriptCall.AskNumber("GetServerTime2Host", 0);
    }

    /// <summary>The server's clock as it was last read.</summary>
    public ulong GetServerTimeValue() => nServerTime != 0 ? nServerTime : GetServerTime();

    /// <summary>The drop that he is walking to, or else the nearest one that he wants. Null also when he doesn't get there.</summary>
    private DropObj? FindDrop()
    {
        // The server may refuse a pick-up and leave the drop lying.
        if (m_AutoPickUpDropId != 0 && ActorMgr.GetActor(m_AutoPickUpDropId) is DropObj chosen && chosen.HasPicked(GetServerTimeValue()))
            m_AutoPickUpDropId = 0;
        DropObj? drop = ActorMgr.GetNearestDrop(m_AutoPickUpDropId, autoPickUpDropIdTypes, 0);
        if (drop == null || IsAtHand(drop) || KeepsFetching(drop, m_AutoPickUpDropId, DropObj.dropDistance))
            return drop;
        m_AutoPickUpDropId = 0;
        return null;
    }

    /// <summary>
    /// He needn't set out for it now: he is on his way, or it waits until he has been where the player has sent him, or until the monster
    /// that the player has clicked has fallen.
    /// </summary>
    private bool IsUnderWay(CustomActor thing, uint chosenId) =>
        (UnderPathing && thing.globalId == chosenId) || (lockTarget && getSkillTarget() is { } clicked && Now >= clicked.UnreachableUntil);

    private bool KeepsFetching(CustomActor thing, uint chosenId, float reach)
    {
        bool isWalkingThere = IsWalkingTo(thing.GetPositon());
        if (isWalkingThere || !IsUnderWay(thing, chosenId))
            return KeepsAt(thing, isWalkingThere, reach);

        // While it waits he gets no nearer to it, which says nothing of the way there.
        if (_pursuit.Id == thing.globalId)
            _pursuit = default;
        return true;
    }

    private bool IsAtHand(DropObj drop) => Vector3.Distance(drop.GetPositon(), GetPositon()) <= DropObj.dropDistance;

    private void Fetch(DropObj drop)
    {
        if (IsAtHand(drop))
        {
            drop.PickUp(this);
            return;
        }
        m_AutoPickUpDropId = drop.globalId;
        WalkTo(drop.GetPositon(), () =>
        {
            drop.SelectTargetTurns++;
            m_fAutoFightWait = m_fAutoFightTick = 0;
        });
    }
}
