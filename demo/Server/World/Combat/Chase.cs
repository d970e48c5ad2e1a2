using System.Numerics;

namespace Corelay.Demo.Server;

/// <summary>Goes after something that moves, with a new way a few times a second.</summary>
internal sealed class Chase(Fighter chaser)
{
    private const float SecondsBetweenWays = 0.3f;

    private double _nextWay;

    /// <summary>False when there is no way.</summary>
    public bool Approach(Vector2 point)
    {
        if (!chaser.CanAct || chaser.World.Now < _nextWay)
            return true;
        _nextWay = chaser.World.Now + SecondsBetweenWays;
        return chaser.WalkTo(point);
    }

    /// <summary>True in the moment in which it casts.</summary>
    public bool Fight(Fighter target, Skill skill, int posture = 0)
    {
        if (chaser.World.Combat.Casts.TryCastAt(chaser, skill, target, posture))
            return true;
        if (chaser.DistanceTo(target) > skill.Reach - Casts.WithinReach)
            Approach(target.Position);
        return false;
    }
}
