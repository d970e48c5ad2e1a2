/*
 * Turns an arrow at the player's position toward the next corner of the path to a set place. Set
 * stores the place, creates the root object and the effect if they are missing, and plans at once.
 * Update then ends the tip on arrival, plans again when due and turns the root. While Place is
 * null, Plan and Update do nothing. Clear keeps the root for the next Set; Dispose destroys it.
 */
using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>The arrow at the player's feet. It points to the next corner of the way to a place, not to the place itself.</summary>
internal sealed class TargetTip : IDisposable
{
    private const uint ArrowEffect = 109;
    private const float SecondsBetweenPlans = 0.2f;
    private const float TurnRate = 7;

    private readonly List<Vector2> _corners = [];
    private SceneObject? _root;
    private EffectInstance? _arrow;
    private Vector2 _nextCorner;
    private float _nextPlanTime;
    private bool _staysOnArrival;
    private bool _snaps;

    public Vector2? Place { get; private set; }

    public void Set(LocalPlayer player, Vector2 place, bool staysOnArrival)
    {
        if (place.AlmostEquals(Vector2.Zero))
        {
            Clear();
            return;
        }
        (Place, _staysOnArrival, _snaps) = (place, staysOnArrival, true);
        if (_root == null)
        {
            _root = new SceneObject("TargetTipRoot");
            _root.Transform.SetParent(player.TF, keepWorldPlacement: false);
        }
        _root.Transform.Rotation = Quaternion.Identity;
        _arrow ??= Managers.Effect.PlayEffect(ArrowEffect, _root.Transform, unmanaged: true);
        Plan(player);
    }

    public void Plan(LocalPlayer player)
    {
        if (Place is not { } place)
            return;
        // Corner 0 is skipped: a path of (0,0), (4,0), (4,9) aims at (4,0). Without a second
        // corner the arrow aims straight at the place.
        _nextCorner = player.CreatePath(place.X, place.Y, _corners, false) && _corners.Count > 1 ? _corners[1] : place;
        _nextPlanTime = GameTime.Now + SecondsBetweenPlans;
    }

    public void Update(LocalPlayer player)
    {
        if (Place is not { } place)
            return;
        Vector2 here = Planar(player.GetPositon());
        if (!_staysOnArrival && Vector2.DistanceSquared(here, place) < 1)
        {
            Clear();
            return;
        }
        if (GameTime.Now > _nextPlanTime)
            Plan(player);

        Vector2 way = _nextCorner - here;
        if (!way.AlmostEquals(Vector2.Zero))
        {
            Quaternion wanted = Quaternion.LookRotation(new Vector3(way.X, 0, way.Y));
            Transform root = _root!.Transform;
            // The first turn after Set is a jump; later a frame of 0.02 s covers 0.14 of the
            // remaining turn.
            root.Rotation = _snaps ? wanted : Quaternion.SlerpClamped(root.Rotation, wanted, Runtime.Current.Clock.DeltaTime * TurnRate);
        }
        _snaps = false;
        // Within one unit the corner counts as reached, so the next one is sought without waiting
        // for the plan time.
        if (way.LengthSquared() < 1)
            Plan(player);
    }

    public void Dispose()
    {
        Clear();
        EngineObject.Destroy(_root);
        _root = null;
    }

    private void Clear()
    {
        Place = null;
        _arrow?.Destory();
        _arrow = null;
    }
}
