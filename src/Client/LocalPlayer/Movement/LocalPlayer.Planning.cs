using System.Numerics;

namespace Corelay.LocalPlay;

// Plans the next leg of a path. Tracing and following come here in every frame, so nothing is allocated within one area.
public partial class LocalPlayer
{
    private const int MaxCorners = 2048;
    private const float SamePointSquared = 0.001f;

    private readonly List<Vector2> breaks = [];
    private readonly JumpRoutes _jumpRoutes = new();

    /// <summary>The corners that were planned last end short of their goal: at a closed area, or where their room ran out.</summary>
    private bool _isWayCut;

    private static MateScene Ground => TerrainUtil.Ground!;

    /// <summary>True when there is a leg to walk, none is needed, or the scripts load the target's scene.</summary>
    /// <param name="isSamePoint">The player stands where the leg would end.</param>
    public bool continuePath(out bool isSamePoint, bool bCheckAloneArea)
    {
        isSamePoint = false;
        if (!UnderPathing)
            return false;
        ForgetLeg();
        if (pathTargetSceneId != LogicManager.sceneId)
        {
            GateInfo? gate = DataManager.gateDataProvider.GetFirstGateTo(LogicManager.sceneId, pathTargetSceneId);
            return (gate != null && calculateWaypoints(gate.nPosX, gate.nPosZ, out isSamePoint)) || isSamePoint
                || ScriptCall.AskBool("LoadingGoToScene", false, pathTargetSceneId, true);
        }

        (float x, float z) = (pathTargetPos.X, pathTargetPos.Z);
        if (IsBlocked(pathTargetPos, bCheckAloneArea))
            return false;
        if (calculateWaypoints(x, z, out isSamePoint) || isSamePoint)
        {
            (lastWay, _isDirectWay) = (!_isWayCut, true);
            return true;
        }

        Vector3 target = pathTargetPos with { Y = Ground.GetPositionHeight(x, z, float.NaN) };
        return _jumpRoutes.FirstJump(GetPositon(), target, Ground) is { } jump
            && calculateWaypoints(jump.center.X, jump.center.Y, out isSamePoint);
    }

    /// <summary>Makes way points of the corners on the way to (x, z). False when there are none.</summary>
    public bool calculateWaypoints(float x, float z, out bool isSamePoint)
    {
        pathWayPoints.Clear();
        if (!CreatePath(x, z, breaks, true))
        {
            isSamePoint = IsInCellOf(x, z);
            return false;
        }

        Vector2 here = Planar(GetPositon());
        for (int i = 1; i < breaks.Count; i++)
        {
            if (Vector2.DistanceSquared(breaks[i], here) >= SamePointSquared)
                pathWayPoints.Add(breaks[i]);
        }
        isSamePoint = pathWayPoints.Count == 0;
        return !isSamePoint;
    }

    /// <summary>The corners of the way to (x, z), the player's own place first. The mesh is asked before the grid.</summary>
    /// <param name="checkBreak">Ends the way at the first closed area; the mesh knows nothing of those.</param>
    public bool CreatePath(float x, float z, List<Vector2> breaks, bool checkBreak)
    {
        breaks.Clear();
        _isWayCut = false;
        Vector3 here = GetPositon();
        int count = NavMesh.QueryPathSimple(-here.X, here.Y, here.Z, -x, Ground.GetPositionHeight(x, z, float.NaN), z, out float[] points);
        if (count < 1)
        {
            // 0 ends on the point, 2 beside it.
            return Ground.CreatePath(Planar(here), new Vector2(x, z), MateScene.FindPathType.Normal, 0, breaks) is 0 or 2;
        }

        for (int i = 0; i < Math.Min(count, MaxCorners); i++)
            breaks.Add(new Vector2(-points[3 * i], points[(3 * i) + 2]));
        _isWayCut = (checkBreak && CutAtClosedArea(breaks)) || count >= MaxCorners;
        if (breaks.Count < 2)
            breaks.Clear();
        return breaks.Count > 0;
    }

    private static bool IsBlocked(Vector3 place, bool asksForClosedArea = false) =>
        Ground.IsBlock((uint)(int)place.X, (uint)(int)place.Z, asksForClosedArea);

    private static bool CutAtClosedArea(List<Vector2> corners)
    {
        for (int i = 1; i < corners.Count; i++)
        {
            (Vector2 from, Vector2 to) = (corners[i - 1], corners[i]);
            if (CellOf(from) == CellOf(to))
                continue;
            bool getsAway = Ground.BresenhamLine(new Vector3(from.X, 0, from.Y), new Vector3(to.X, 0, to.Y), out Vector3 last, true);
            if (getsAway && CellOf(Planar(last)) == CellOf(to))
                continue;
            corners.RemoveRange(i, corners.Count - i);
            if (getsAway)
                corners.Add(Planar(last));
            return true;
        }
        return false;
    }

    private static (int X, int Y) CellOf(Vector2 point) => ((int)point.X, (int)point.Y);

    /// <summary>Whether he could get within reach of that place. This only asks: he walks on where he is walking to.</summary>
    private bool HasWayTo(Vector3 place, float reach)
    {
        // A dash or a blow may have carried him out of his limits. He may then go as far outside them as he is.
        bool isOutsideLimits = HasMoveLimit && DistanceToLimit(Planar(place)) > MathF.Max(DistanceToLimit(Planar(GetPositon())), reach);
        if (isOutsideLimits || IsBlocked(place))
            return false;
        return CreatePath(place.X, place.Z, breaks, true) || IsInCellOf(place.X, place.Z)
            || (!HasMoveLimit && _jumpRoutes.FirstJump(GetPositon(), place, Ground) != null);
    }

    private bool IsInCellOf(float x, float z) => CellOf(new Vector2(x, z)) == CellOf(Planar(GetPositon()));
}
