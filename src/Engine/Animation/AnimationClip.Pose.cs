/*
 * Turns a time within a clip into local transforms of the bound nodes. AnimationState.Pose calls
 * Pose when one clip alone decides, and Mix with a weight when several share the frame. Both find
 * the key row, have the rotations mixed into one shared buffer, then walk the tracks and blend
 * positions and scales. Tracks and targets are matched by index, so targets must come from this
 * clip's Bind.
 */
using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

public sealed partial class AnimationClip
{
    /// <summary>
    /// Shared by all clips and overwritten by each Pose or Mix, so its rotations must be used
    /// before the next call, and two threads must not pose at once.
    /// </summary>
    private static readonly Rotations s_mixed = new();

    /// <summary>Writes the pose at a time. This clip alone decides.</summary>
    /// <param name="row">The row of keys used last, where the search begins.</param>
    internal void Pose(float time, ref int row, Transform?[] targets)
    {
        // With key times 0, 0.5 and 1, time 0.75 gives row 1 and blend 0.5.
        float blend = FindRow(time, ref row);
        // On the last row next equals row and blend is 0, so nothing is read past the end.
        int next = Math.Min(row + 1, _times.Length - 1);
        _rotations.Mix(row, next, blend, s_mixed);
        ref Quaternion rotations = ref s_mixed.Quaternions;
        ref float matrices = ref s_mixed.Matrices;
        int width = s_mixed.Width;
        // Rows lie one after another: with 3 vectors each, row 2 starts at index 6.
        ReadOnlySpan<Vector4> from = _vectors.AsSpan(row * _vectorCount, _vectorCount);
        ReadOnlySpan<Vector4> to = _vectors.AsSpan(next * _vectorCount, _vectorCount);

        for (int i = 0; i < _tracks.Length && i < targets.Length; i++)
        {
            // Bind leaves null where it found no node, and a node may have been destroyed since.
            if (targets[i] is not { IsDestroyed: false } target)
                continue;
            ref readonly NodeTrack track = ref _tracks[i];
            if (!track.IsWhole)
            {
                PosePart(track, target, Blend(track.Position, track.RestPosition, from, to, blend),
                    Blend(track.Scale, track.RestScale, from, to, blend));
                continue;
            }

            // Unsafe.Add checks no bounds, so a whole track must have a real rotation channel.
            target.Pose(
                Blend(track.Position, track.RestPosition, from, to, blend),
                Unsafe.Add(ref rotations, track.Rotation),
                Blend(track.Scale, track.RestScale, from, to, blend),
                ref Unsafe.Add(ref matrices, track.Rotation),
                width);
        }
    }

    /// <summary>Mixes the pose into what this frame's other clips wrote before.</summary>
    internal void Mix(float time, ref int row, Transform?[] targets, float weight)
    {
        float blend = FindRow(time, ref row);
        int next = Math.Min(row + 1, _times.Length - 1);
        _rotations.Mix(row, next, blend, s_mixed);
        ref Quaternion rotations = ref s_mixed.Quaternions;
        ReadOnlySpan<Vector4> from = _vectors.AsSpan(row * _vectorCount, _vectorCount);
        ReadOnlySpan<Vector4> to = _vectors.AsSpan(next * _vectorCount, _vectorCount);

        for (int i = 0; i < _tracks.Length && i < targets.Length; i++)
        {
            if (targets[i] is not { IsDestroyed: false } target)
                continue;
            ref readonly NodeTrack track = ref _tracks[i];
            if (track.IsWhole)
            {
                target.MixPose(Blend(track.Position, track.RestPosition, from, to, blend), Unsafe.Add(ref rotations, track.Rotation),
                    Blend(track.Scale, track.RestScale, from, to, blend), weight);
                continue;
            }

            // None becomes null, while a constant channel still passes its rest value.
            target.MixPose(
                track.Position == NodeTrack.None ? null : Blend(track.Position, track.RestPosition, from, to, blend).AsVector3(),
                track.Rotation == NodeTrack.None ? null : Unsafe.Add(ref rotations, track.Rotation),
                track.Scale == NodeTrack.None ? null : Blend(track.Scale, track.RestScale, from, to, blend).AsVector3(),
                weight);
        }
    }

    /// <summary>A node of which the clip moves only a part keeps its other values.</summary>
    private static void PosePart(in NodeTrack track, Transform target, Vector4 position, Vector4 scale) =>
        target.SetLocal(
            track.Position == NodeTrack.None ? target.LocalPosition : position.AsVector3(),
            track.Rotation == NodeTrack.None ? target.LocalRotation : Unsafe.Add(ref s_mixed.Quaternions, track.Rotation),
            track.Scale == NodeTrack.None ? target.LocalScale : scale.AsVector3());

    /// <summary>
    /// Constant and None are both negative and yield the rest value, so callers must test for None
    /// themselves.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector4 Blend(int channel, Vector4 rest, ReadOnlySpan<Vector4> from, ReadOnlySpan<Vector4> to, float blend) =>
        channel < 0 ? rest : Vector4.Lerp(from[channel], to[channel], blend);
}
