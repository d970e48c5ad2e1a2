using System.Numerics;

namespace Corelay.LocalPlay;

/// <summary>
/// Finds the way between areas of a scene that only jump triggers connect. Areas are numbered along the way through the scene,
/// and a point belongs to the area of the triggers that can be walked to from it.
/// </summary>
internal sealed class JumpRoutes
{
    private const int NoArea = 0;

    private readonly List<ActorMgr.TriggerObject> _triggers = [];
    private readonly HashSet<int> _triedAreas = [];

    /// <summary>The nearest trigger in the start's area that lands in the target's area or on the way to it.</summary>
    public TriggerInfo? FirstJump(Vector3 start, Vector3 target, MateScene ground)
    {
        _triggers.Clear();
        ActorMgr.GetSceneTriggerJump(_triggers);
        if (_triggers.Count == 0)
            return null;

        int targetArea = AreaOf(target, ground, except: null);
        int startArea = AreaOf(start, ground, except: targetArea);
        foreach (ActorMgr.TriggerObject trigger in _triggers)
        {
            TriggerInfo jump = trigger.Info;
            if (jump.fromArea == startArea && (jump.destArea - targetArea) * (jump.destArea - startArea) <= 0)
                return jump;
        }
        return null;
    }

    /// <summary>Leaves the triggers sorted by their distance from the point.</summary>
    private int AreaOf(Vector3 point, MateScene ground, int? except)
    {
        Vector2 place = Planar(point);
        _triggers.Sort((a, b) => Vector2.DistanceSquared(a.Info.center, place).CompareTo(Vector2.DistanceSquared(b.Info.center, place)));
        _triedAreas.Clear();
        foreach (ActorMgr.TriggerObject trigger in _triggers)
        {
            (int area, Vector2 centre) = (trigger.Info.fromArea, trigger.Info.center);
            if (area == except || !_triedAreas.Add(area))
                continue;
            float height = ground.GetPositionHeight(centre.X, centre.Y, float.NaN);
            if (NavMesh.QueryPathSimple(-point.X, point.Y, point.Z, -centre.X, height, centre.Y, out _) > 0)
                return area;
        }
        return NoArea;
    }
}
