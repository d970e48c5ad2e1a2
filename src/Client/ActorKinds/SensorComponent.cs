using System.Numerics;
using Engine;

namespace Corelay.ActorKinds;

/// <summary>Watches who is within a radius of its owner, and tells of each entry and exit once.</summary>
/// <remarks>
/// The handlers may hide the owner, remove actors or make new ones. Nobody is told of an actor that is removed while inside.
/// </remarks>
public sealed class SensorComponent : Component
{
    private readonly List<CustomActor> _inside = [];
    private CustomActor? _owner;
    private float _radius;
    private ActorMgr.CheckOption _watched = ActorMgr.CheckOption.eLocalPlayer;
    private ActorMgr.ForEachActorDelegate? _test;
    private bool _isTickedByOwner;

    public delegate void ActorEnter(CustomActor actor);

    public delegate void ActorLeave(CustomActor actor);

    [NotStored]
    public ActorEnter? OnActorEnter { get; set; }

    [NotStored]
    public ActorLeave? OnActorLeave { get; set; }

    /// <summary>Gives an actor a sensor that watches the local player.</summary>
    public static SensorComponent Add(CustomActor owner, float radius, ActorEnter? onEnter, ActorLeave? onLeave = null)
    {
        SensorComponent sensor = owner.AddComponent<SensorComponent>();
        sensor.SetSensorInfo(owner, radius);
        (sensor.OnActorEnter, sensor.OnActorLeave) = (onEnter, onLeave);
        return sensor;
    }

    public void SetSensorInfo(CustomActor owner, float radius) => (_owner, _radius) = (owner, radius);

    public void SetCheckOption(ActorMgr.CheckOption option) => _watched = option;

    /// <summary>From now on the owner calls <see cref="ManaulUpdate"/>, which it can do while it is hidden too.</summary>
    public void SetManualUpdate() => _isTickedByOwner = true;

    /// <summary>Whether the actor is still in reach, which is twice the radius.</summary>
    public bool CheckDistance(CustomActor actor) => IsWithin(actor, 2 * _radius);

    /// <summary>One pass over the watched actors.</summary>
    public void ManaulUpdate()
    {
        if (_owner == null)
            return;
        if (_inside.Count > 0)
            _inside.RemoveAll(static actor => ActorMgr.GetActor(actor.globalId) != actor);
        if (_watched != ActorMgr.CheckOption.eLocalPlayer)
            ActorMgr.ForEachActor(_test ??= Test, _watched);
        else if (ActorMgr.localPlayer is { } player)
            Test(player);
    }

    protected override void OnFrame()
    {
        if (!_isTickedByOwner)
            ManaulUpdate();
    }

    /// <summary>An owner that hides because somebody came must still see him go.</summary>
    protected override void OnDisabled()
    {
        if (!_isTickedByOwner || !Enabled)
            _inside.Clear();
    }

    private bool IsWithin(CustomActor actor, float distance) =>
        _owner != null && !IsDestroyed && Vector3.Distance(actor.GetPositon(), _owner.GetPositon()) <= distance;

    /// <summary>Answers true, which ends the pass, when a handler has destroyed the owner.</summary>
    private bool Test(CustomActor actor)
    {
        bool isInside = IsWithin(actor, _radius);
        if (isInside == _inside.Contains(actor))
            return false;
        actor.bInSensorList = isInside;
        if (isInside)
        {
            _inside.Add(actor);
            OnActorEnter?.Invoke(actor);
        }
        else
        {
            _inside.Remove(actor);
            OnActorLeave?.Invoke(actor);
        }

        return IsDestroyed;
    }
}
