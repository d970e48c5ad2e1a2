/*
 * Keeps effects in flight in two lists and ends those that a scene change or a pooled figure would
 * leave behind. TraceEffect and MoveTargetEffect start a play as unmanaged and add a flight that
 * holds its handle. UpdateFlights then moves each flight or ends it. A flight must leave its list
 * when its effect is destroyed, because a later play may get the same handle.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Engine;

namespace Corelay.Scene;

// Effects that the manager moves: in a straight line, or after an actor.
public sealed partial class EffectManager
{
    private const float ShortestFlight = 0.1f;

    private readonly List<StraightFlight> _straightFlights = [];
    private readonly List<HomingFlight> _homingFlights = [];

    /// <summary>Lets an effect fly from one point to another, at a speed in units a second.</summary>
    public void TraceEffect(
        Vector3 start, Vector3 target, uint effectId, float speed, QualityLevels quality = QualityLevels.None,
        Action<EffectInstance>? loaded = null)
    {
        float distance = Vector3.Distance(start, target);
        // Both values are divided by below. A refused flight plays nothing and never runs the
        // callback.
        if (Util.IsZero(speed) || distance < ShortestFlight)
            return;
        // The clock starts with the request, so loading uses up flight time: 10 units at speed 5
        // end after 2 seconds, loaded or not.
        double now = Runtime.Current.Clock.Time;
        if (PlayEffect(effectId, unmanaged: true, loaded: loaded, quality: quality, position: start)
            is { state: not LoadState.Destoryed } effect)
            _straightFlights.Add(new StraightFlight(effect, start, (target - start) / distance, speed, now, now + (distance / speed)));
    }

    /// <summary>Lets an effect leap up and fly after an actor.</summary>
    public void MoveTargetEffect(Vector3 start, CustomActor target, uint effectId, float speed)
    {
        // A play that comes back already discarded may be added here: HasEnded sees its state and
        // drops it.
        if (!Util.IsZero(speed) && PlayEffect(effectId, unmanaged: true, offset: start) is { } effect)
            _homingFlights.Add(new HomingFlight(effect, start, target, speed, Runtime.Current.Clock.Time));
    }

    /// <summary>Ends what would go on at its old place in the new scene: flights, loops, and plays that still load.</summary>
    public void OnSwitchScene()
    {
        releaseTraceEffects();
        // Discarding only marks an instance and leaves the used list as it is, so the loop may go
        // on.
        foreach (EffectInstance instance in _pool.Values.SelectMany(effect => effect.used))
        {
            // A world effect on an active target goes on, as does a UI effect with any target.
            bool staysBehind = instance
                is { EffectTarget: null } or { EffectData.uiEffect: false, EffectTarget.SceneObject.IsActive: false };
            // The "or" belongs to the pattern, so staysBehind applies to both cases. Homing
            // flights are unmanaged and match neither.
            if (staysBehind && instance is { IsUnheldLoop: true } or { IsUnmanaged: false, state: LoadState.Loading })
                instance.__Discard();
        }
    }

    /// <summary>Ends what nobody holds on a figure that goes into a pool, so that it doesn't glow in its next life.</summary>
    public void EndOn(Transform figure)
    {
        foreach (Effect effect in _pool.Values)
        {
            foreach (EffectInstance instance in effect.used)
            {
                // A discarded instance has lost its target and is passed over.
                if (instance is { IsUnmanaged: false, EffectTarget: { } target } && target.IsChildOf(figure))
                    instance.__Discard();
            }
        }
    }

    /// <summary>Ends the straight flights. Homing ones go on.</summary>
    public void releaseTraceEffects()
    {
        foreach (StraightFlight flight in _straightFlights)
            flight.Effect.Destory();
        _straightFlights.Clear();
    }

    /// <summary>
    /// With onlyCheck, finished flights still end but the others stay where they are.
    /// </summary>
    private void UpdateFlights(double now, bool onlyCheck)
    {
        // Runs backwards so that a removal doesn't shift flights still to be visited.
        for (int i = _straightFlights.Count - 1; i >= 0; i--)
        {
            StraightFlight flight = _straightFlights[i];
            if (now >= flight.EndTime || !flight.Effect.IsPlaying())
            {
                flight.Effect.Destory();
                _straightFlights.RemoveAt(i);
            }
            else if (!onlyCheck)
            {
                flight.Move(now);
            }
        }

        for (int i = 0; i < _homingFlights.Count; i++)
        {
            // Move stores the leap's end in the struct, so it needs the list's own element; with a
            // copy, a new random end would be chosen on every call. The reference must not be used
            // after a removal.
            ref HomingFlight flight = ref CollectionsMarshal.AsSpan(_homingFlights)[i];
            if (flight.Effect.state == LoadState.Loading)
                continue;
            if (flight.HasEnded(now))
            {
                flight.Effect.Destory();
                // Steps back because the next flight has moved into this slot.
                _homingFlights.RemoveAt(i--);
            }
            else if (!onlyCheck)
            {
                flight.Move(now);
            }
        }
    }

    private readonly record struct StraightFlight(
        EffectInstance Effect, Vector3 Start, Vector3 Direction, float Speed, double StartTime, double EndTime)
    {
        public void Move(double now)
        {
            if (Effect.obj?.Transform is not { } node)
                return;
            node.Rotation = Quaternion.LookRotation(Direction);
            // EffectOffset gets the same point, since ChangeParentPos places an effect without a
            // target there.
            node.LocalPosition = Effect.EffectOffset = Start + ((float)(now - StartTime) * Speed * Direction);
        }
    }

    private struct HomingFlight(EffectInstance effect, Vector3 start, CustomActor target, float speed, double startTime)
    {
        private const float LongestSeconds = 2;
        private const float LeapSeconds = 0.2f;
        private const float LeapsPerSecond = 6;
        private const float ArrivalDistance = 0.5f;
        private const float ShortestLeap = 2;
        private const float DegreesPerSecond = 500;

        /// <summary>
        /// Chosen at the first Move and then kept for the whole flight.
        /// </summary>
        private Vector3? _leapEnd;

        public readonly EffectInstance Effect => effect;

        private readonly Vector3 Aim => target.TF.Position + Vector3.UnitY;

        /// <summary>
        /// The target is checked for life before Aim reads its position.
        /// </summary>
        public readonly bool HasEnded(double now) =>
            effect.state != LoadState.OK || !target.TF.IsAlive() || now - startTime > LongestSeconds
            || Vector3.Distance(Aim, effect.GetPosition()) < ArrivalDistance;

        public void Move(double now)
        {
            Transform node = effect.obj!.Transform;
            _leapEnd ??= ChooseLeapEnd(node);
            float age = (float)(now - startTime);
            if (age < LeapSeconds)
            {
                // The centre lies one unit below the midpoint, which makes the arc bulge upwards.
                Vector3 centre = ((start + _leapEnd.Value) / 2) - Vector3.UnitY;
                // At 0.1 seconds the effect is 0.6 along the arc. It arrives after about 0.17
                // seconds and waits there until the leap ends at 0.2.
                Vector3 point = centre + Vector3.Slerp(start - centre, _leapEnd.Value - centre, Math.Min(1, age * LeapsPerSecond));
                node.LookAt(point);
                node.Position = point;
                return;
            }
            float step = Runtime.Current.Clock.DeltaTime;
            // Turns first and then moves along the new heading: a frame of 0.02 seconds allows 10
            // degrees, so the path curves towards the target.
            node.Rotation = Quaternion.RotateTowards(node.Rotation, Quaternion.LookRotation(Aim - node.Position), DegreesPerSecond * step);
            node.Position += node.Forward * speed * step;
        }

        private readonly Vector3 ChooseLeapEnd(Transform node)
        {
            // Facing the target first makes the random direction below relative to it.
            node.LookAt(Aim);
            // A target nearer than 2 units is leapt at directly.
            if (Vector3.Distance(Aim, node.Position) < ShortestLeap)
                return Aim;
            node.Position = start;
            RandomSource random = Runtime.Current.Random;
            var ahead = new Vector3(random.Range(-1f, 1f), 0, random.Range(0.5f, 1f));
            // The factor stretches the 0.5 to 1 ahead to between 0.5 and 2, and the sideways part
            // to at most 2.
            return start + (node.TransformDirection(ahead) * random.Range(1f, 2f)) + Vector3.UnitY;
        }
    }
}
