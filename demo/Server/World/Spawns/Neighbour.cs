/*
 * Walks a villager from corner to corner of a closed round, with OnArrival setting the pause that
 * Tick waits out; a round of one point keeps him where he is.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Somebody who repeats a round: strolls, rides or fishes.</summary>
public sealed class Neighbour : Person
{
    private readonly Vector2[] _round;
    private int _corner;
    private double _goesOnAt;

    internal Neighbour(GameWorld world, int sceneId, string name, NeighbourRow row, Vector2[] round)
        : base(world, sceneId, round[0], name)
    {
        _round = round;
        Hp = MaxHp = 300;
        SetSpeed(row.Speed);
        SetLook(Slot.Body, row.Body);
        SetRiding(row.Pastime == "Ride");
        if (row.Pastime == "Fish")
            SetState(PlayerState.eFish, FishingStep.Wait);
    }

    internal override void Tick(float seconds)
    {
        base.Tick(seconds);
        // The index is raised first because he starts on corner 0: three corners give 1, 2, 0, 1.
        if (_round.Length > 1 && !IsWalking && World.Now >= _goesOnAt)
            WalkTo(_round[++_corner % _round.Length]);
    }

    private protected override void OnArrival()
    {
        base.OnArrival();
        _goesOnAt = World.Now + World.Between(0.5f, 3);
    }
}
