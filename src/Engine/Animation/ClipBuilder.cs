/*
 * Collects position, rotation and scale curves for the nodes of a clip and resamples them onto one
 * shared list of row times. The Add methods check and store the keys. Build then picks the rows,
 * sorts the nodes so that parents come before their children, gives each moving curve a channel
 * and reads every channel once per row. Other animated values bypass the rows and keep their own
 * key times.
 */
using System.Numerics;

namespace Engine;

/// <summary>Turns separate curves into the rows of keys that a clip plays.</summary>
internal sealed class ClipBuilder(string name)
{
    /// <summary>Curves that share few key times are read off this often instead.</summary>
    private const float RowsPerSecond = 60;

    private const float StepWidth = 0.0001f;
    private const float LongestSeconds = 3600;
    private readonly List<Curve> _curves = [];
    private readonly List<ValueTrack> _values = [];

    private enum Part
    {
        Position,
        Rotation,
        Scale,
    }

    public void AddPosition(string path, float[] times, IEnumerable<Vector3> keys, bool steps = false) =>
        _curves.Add(new Curve(path, Part.Position, times, [.. keys.Select(k => new Vector4(k, 0))], steps));

    public void AddScale(string path, float[] times, IEnumerable<Vector3> keys, bool steps = false) =>
        _curves.Add(new Curve(path, Part.Scale, times, [.. keys.Select(k => new Vector4(k, 0))], steps));

    public void AddRotation(string path, float[] times, IEnumerable<Quaternion> keys, bool steps = false)
    {
        Vector4[] rotations = [.. keys.Select(k => new Vector4(k.X, k.Y, k.Z, k.W))];
        for (int i = 1; i < rotations.Length; i++)
        {
            // A quaternion and its negative are the same rotation, but a lerp between them would
            // take the long way round. Each key is compared with the one before it after that
            // one's own flip, so the whole curve stays consistent.
            if (Vector4.Dot(rotations[i - 1], rotations[i]) < 0)
                rotations[i] = -rotations[i];
        }

        _curves.Add(new Curve(path, Part.Rotation, times, rotations, steps));
    }

    public void AddValue(string path, AnimatedValue kind, float[] times, Vector4[] keys)
    {
        // ValueTrack makes no check of its own, yet its reading needs at least one key and growing
        // times.
        CheckTimes(path, times, keys);
        _values.Add(new ValueTrack(path, kind, times, keys));
    }

    public AnimationClip Build(float length)
    {
        // The negated form refuses NaN too.
        if (!(length >= 0 && length <= LongestSeconds))
            throw new InvalidDataException($"a clip of {length} s");
        float[] rows = RowTimes(length);

        // Parents first, and neighbours that do not wait for each other's matrices.
        string[] paths = [.. _curves.Select(c => c.Path).Distinct().OrderBy(Depth).ThenBy(p => p, StringComparer.Ordinal)];
        var tracks = new NodeTrack[paths.Length];
        var rotationCurves = new List<Curve>();
        var vectorCurves = new List<Curve>();
        for (int i = 0; i < paths.Length; i++)
        {
            tracks[i] = Place(paths, i);
            foreach (Curve curve in _curves.Where(c => c.Path == paths[i]))
            {
                List<Curve> channels = curve.Part == Part.Rotation ? rotationCurves : vectorCurves;
                // A constant position or scale takes no channel, because its first key travels in
                // the track as the rest value. Rotations have no rest value there, so they take a
                // channel even when constant.
                int channel = curve.IsConstant && curve.Part != Part.Rotation ? NodeTrack.Constant : channels.Count;
                if (channel >= 0)
                    channels.Add(curve);
                Vector4 rest = curve.Keys[0];
                switch (curve.Part)
                {
                    case Part.Position: (tracks[i].Position, tracks[i].RestPosition) = (channel, rest); break;
                    case Part.Rotation: tracks[i].Rotation = channel; break;
                    case Part.Scale: (tracks[i].Scale, tracks[i].RestScale) = (channel, rest); break;
                }
            }

            tracks[i].IsWhole = tracks[i] is { Position: > NodeTrack.None, Rotation: > NodeTrack.None, Scale: > NodeTrack.None };
        }

        var rotations = new RotationKeys(rows.Length, rotationCurves.Count);
        for (int row = 0; row < rows.Length; row++)
        {
            for (int channel = 0; channel < rotationCurves.Count; channel++)
                rotations.Set(row, channel, Vector4.Normalize(rotationCurves[channel].At(rows[row])));
        }

        // Laid out row by row: with 3 channels, channel 1 of row 2 is at 2 * 3 + 1 = 7.
        Vector4[] vectors = [.. rows.SelectMany(t => vectorCurves.Select(c => c.At(t)))];
        return new AnimationClip(length, rows, tracks, rotations, vectors, [.. _values]) { Name = name };
    }

    private static int Depth(string path) => path.Length == 0 ? 0 : 1 + path.Count(c => c == '/');

    /// <summary>A track's path begins at the nearest node above it that has a track too.</summary>
    private static NodeTrack Place(string[] paths, int index)
    {
        string path = paths[index];
        int parent = index - 1;
        // In paths sorted by depth, the first match going backwards is the deepest ancestor. The
        // added slash keeps "arm" from matching "armour/x". After "a", the path "a/b/c" gets
        // parent 0 and the rest "b/c"; without a match the parent is -1 and the path stays whole.
        while (parent >= 0 && (paths[parent].Length == 0 || !path.StartsWith($"{paths[parent]}/", StringComparison.Ordinal)))
            parent--;
        return new NodeTrack
        {
            Parent = parent,
            Path = parent < 0 ? path : path[(paths[parent].Length + 1)..],
            Position = NodeTrack.None,
            Rotation = NodeTrack.None,
            Scale = NodeTrack.None,
        };
    }

    private static void CheckTimes(string path, float[]? times, Vector4[] keys)
    {
        if (times is null || times.Length == 0 || times.Length != keys.Length)
            throw new InvalidDataException($"{times?.Length ?? 0} key times for {keys.Length} keys of node \"{path}\"");
        for (int i = 1; i < times.Length; i++)
        {
            // Equal times fail as well: At divides by the gap between neighbours, and its binary
            // search needs sorted times.
            if (!(times[i] > times[i - 1]))
                throw new InvalidDataException($"the key times of node \"{path}\" do not grow");
        }
    }

    private float[] RowTimes(float length)
    {
        var times = new SortedSet<float> { 0, length };
        foreach (Curve curve in _curves.Where(c => !c.IsConstant))
        {
            foreach (float time in curve.Times.Where(t => t >= 0 && t <= length))
            {
                times.Add(time);
                // Without a row just before the key, mixing rows would smear the jump over the
                // whole gap. A step at 0.5 s gives rows at 0.4999, still with the old value, and
                // at 0.5.
                if (curve.Steps && time > StepWidth)
                    times.Add(time - StepWidth);
            }
        }

        // A clip of 1 s keeps up to 128 exact rows; beyond that it gets 61 even ones. Length 0
        // leaves a single row and returns here, so the division by count - 1 never meets zero.
        int maxRows = (int)(length * RowsPerSecond * 2) + 8;
        if (times.Count <= maxRows)
            return [.. times];
        int count = (int)MathF.Ceiling(length * RowsPerSecond) + 1;
        return [.. Enumerable.Range(0, count).Select(i => i * length / (count - 1))];
    }

    private sealed class Curve
    {
        public Curve(string path, Part part, float[] times, Vector4[] keys, bool steps)
        {
            CheckTimes(path, times, keys);
            (Path, Part, Times, Keys, Steps) = (path, part, times, keys, steps);
            // A single key counts as constant too, and RowTimes takes no rows from such curves.
            IsConstant = keys.All(k => Vector4.DistanceSquared(k, keys[0]) < 1e-12f);
        }

        public string Path { get; }

        public Part Part { get; }

        public float[] Times { get; }

        public Vector4[] Keys { get; }

        public bool Steps { get; }

        public bool IsConstant { get; }

        public Vector4 At(float time)
        {
            int found = Array.BinarySearch(Times, time);
            if (found >= 0)
                return Keys[found];
            // A miss gives the complement of the next later key's index. With times 0, 1 and 2,
            // time 1.25 gives next = 2 and a blend of 0.25; outside the times the nearest end key
            // holds.
            int next = ~found;
            if (next == 0 || next == Times.Length)
                return Keys[Math.Max(0, next - 1)];
            return Steps
                ? Keys[next - 1]
                : Vector4.Lerp(Keys[next - 1], Keys[next], (time - Times[next - 1]) / (Times[next] - Times[next - 1]));
        }
    }
}
