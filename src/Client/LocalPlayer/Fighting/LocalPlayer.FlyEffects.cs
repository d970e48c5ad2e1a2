/*
 * Two kinds of flight start here. AddEffectFlyToPlay loads an effect, and once that has loaded,
 * InitFlyEffectData puts it in FlyEfxList; UpdateFlyEffect must then run once a frame to move it
 * and drop it on arrival. PlayGetItemEffect hands its flight to the effect manager instead, so
 * ClearFlyEffect doesn't reach it.
 */
using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

// Rewards that fly to the player.
public partial class LocalPlayer
{
    private const float ItemFlightSpeed = 10;

    private readonly List<FlyToPlayerEffectData> FlyEfxList = [];

    /// <summary>
    /// Worked out anew at each call, so flights under way follow a player who moves.
    /// </summary>
    private Vector3 Chest => GetPositon() + new Vector3(0, GetBodyHeight() * 0.5f, 0);

    /// <summary>Every drop of the scene that the player may take flies to him.</summary>
    public void SceneDropAllFly(uint effectId)
    {
        List<DropObj> drops = [];
        PickAllDrop(drops, float.PositiveInfinity);
        foreach (DropObj drop in drops)
            AddEffectFlyToPlayByActor(drop, effectId);
    }

    public void AddEffectFlyToPlayByGlobalId(uint globalId, uint effectId)
    {
        if (ActorMgr.GetActor(globalId) is { } actor)
            AddEffectFlyToPlayByActor(actor, effectId);
    }

    /// <summary>The actor is hidden; the effect flies in its place.</summary>
    public void AddEffectFlyToPlayByActor(CustomActor actor, uint effectId)
    {
        // Stays hidden even if the start turns out too near for an effect to fly.
        actor.SetVisible(false);
        Vector3 start = actor.GetPositon();
        AddEffectFlyToPlay(start.X, start.Y, start.Z, effectId);
    }

    public void AddEffectFlyToPlay(float x, float y, float z, uint effectId)
    {
        var start = new Vector3(x, y, z);
        if (IsWorthAFlight())
        {
            Managers.Effect.PlayEffect(effectId, unmanaged: true, offset: start, loaded: effect =>
            {
                // Asked again because the player may have come close, stopped or been destroyed
                // before the effect loaded.
                if (IsWorthAFlight())
                    InitFlyEffectData(effect);
                else
                    effect.Destory();
            });
        }

        // Measured from the player's position, not his chest: a start 0.6 and 0.8 away on two axes
        // gives 1 and still flies.
        bool IsWorthAFlight() => !IsDestroyed() && !stop && Vector3.DistanceSquared(start, GetPositon()) >= 1;
    }

    public void InitFlyEffectData(EffectInstance effect)
    {
        var flight = new FlyToPlayerEffectData(effect);
        flight.Start(Chest);
        FlyEfxList.Add(flight);
    }

    public void UpdateFlyEffect()
    {
        // Backwards, so that RemoveAt shifts only flights already updated.
        for (int i = FlyEfxList.Count - 1; i >= 0; i--)
        {
            if (FlyEfxList[i].Update(Chest, Runtime.Current.Clock.DeltaTime))
                FlyEfxList.RemoveAt(i);
        }
    }

    public void ClearFlyEffect()
    {
        for (int i = FlyEfxList.Count - 1; i >= 0; i--)
            FlyEfxList[i].Destory();
        FlyEfxList.Clear();
    }

    /// <param name="showWayId">A row of the table that tells how drops look.</param>
    public void PlayGetItemEffect(uint showWayId, float x, float y, float z)
    {
        if (DataManager.itemDataProvider.GetDropShowWayInfo(showWayId) is { } look)
            Managers.Effect.MoveTargetEffect(new Vector3(x, y, z), this, look.nFlyEffectID, ItemFlightSpeed);
    }

    public void PlayGetItemEffect(IEnumerable<uint> showWayIds, float x, float z)
    {
        foreach (uint id in showWayIds)
            PlayGetItemEffect(id, x, GetPositon().Y, z);
    }
}
