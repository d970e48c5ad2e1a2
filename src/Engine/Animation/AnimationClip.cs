using System.Numerics;

namespace Engine;

public enum ClipEnd
{
    /// <summary>Stops; the pose stays, time goes back to 0.</summary>
    Once,
    Loop,

    /// <summary>Holds the last frame and counts as playing.</summary>
    Hold,
}

/// <summary>Movement of the nodes below an object. Any number of components may play it at the same time.</summary>
/// <remarks>
/// All tracks share one row of key times, so that a pose is two neighbouring rows of keys and one blend between them.
/// Positions and scales that never change are stored once.
/// </remarks>
public sealed partial class AnimationClip : EngineObject
{
    private readonly float[] _times;
    private readonly NodeTrack[] _tracks;
    private readonly RotationKeys _rotations;
    private readonly Vector4[] _vectors;
    private readonly int _vectorCount;

    internal AnimationClip(float length, float[] times, NodeTrack[] tracks, RotationKeys rotations, Vector4[] vectors, ValueTrack[] values)
    {
        (Length, _times, _tracks, _rotations, _vectors, Values) = (length, times, tracks, rotations, vectors, values);
        _vectorCount = vectors.Length / times.Length;
    }

    public float Length { get; }

    public ClipEnd End { get; set; }

    /// <summary>What is not a transform: alpha, colour, field of view, active flag.</summary>
    internal ValueTrack[] Values { get; }

    /// <summary>A clip of its own name and end rule with the same movement.</summary>
    public AnimationClip Copy() => new(Length, _times, _tracks, _rotations, _vectors, Values) { Name = Name, End = End };

    /// <summary>Finds the nodes that the tracks move, below <paramref name="root"/>.</summary>
    internal Transform?[] Bind(Transform root)
    {
        var targets = new Transform?[_tracks.Length];
        for (int i = 0; i < _tracks.Length; i++)
        {
            Transform? parent = _tracks[i].Parent < 0 ? root : targets[_tracks[i].Parent];
            targets[i] = _tracks[i].Path.Length == 0 ? root : parent?.Find(_tracks[i].Path);
        }

        return targets;
    }

    /// <summary>The row before the time, and how far the time is on the way to the next.</summary>
    private float FindRow(float time, ref int row)
    {
        if (row >= _times.Length - 1 || time < _times[row])
            row = 0;
        if (row + 2 < _times.Length && time >= _times[row + 2])
        {
            int found = Array.BinarySearch(_times, time);
            row = found >= 0 ? found : Math.Max(0, ~found - 1);
        }
        else if (row + 1 < _times.Length && time >= _times[row + 1])
        {
            row++;
        }

        if (row + 1 >= _times.Length)
            return 0;
        float span = _times[row + 1] - _times[row];
        return span > 0 ? Math.Clamp((time - _times[row]) / span, 0, 1) : 0;
    }
}

/// <summary>One node of a clip. Channels are places in a row of keys, or tell that the value is constant or not animated.</summary>
internal struct NodeTrack
{
    public const int Constant = -1;
    public const int None = -2;

    /// <summary>From the parent track's node, or from the component's object.</summary>
    public string Path;
    public int Parent;
    public int Position;
    public int Rotation;
    public int Scale;

    /// <summary>Position, rotation and scale are all given.</summary>
    public bool IsWhole;
    public Vector4 RestPosition;
    public Vector4 RestScale;
}
