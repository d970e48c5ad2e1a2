/*
 * Plays one animated value of a node that is no part of its transform. Apply finds the node by its
 * path below the root, reads the value at the given time from the track's own keys and writes it
 * to the matching component, or switches the object on or off.
 */
using System.Numerics;

namespace Engine;

/// <summary>What a clip can animate besides transforms.</summary>
internal enum AnimatedValue
{
    /// <summary>Of a canvas group, or else of a graphic.</summary>
    Alpha,

    /// <summary>Of a graphic.</summary>
    Color,
    FieldOfView,

    /// <summary>The object is active while the value is above one half.</summary>
    Active,
}

/// <summary>One value of one node over time.</summary>
internal sealed class ValueTrack(string path, AnimatedValue kind, float[] times, Vector4[] values)
{
    public void Apply(Transform root, float time)
    {
        // Looked up anew on each call; an empty path means the root itself, and a missing node is
        // skipped.
        SceneObject? node = path.Length == 0 ? root.SceneObject : root.SceneObject.FindChild(path);
        if (node is null)
            return;
        Vector4 value = At(time);
        switch (kind)
        {
            // The order matters: a canvas group wins over a graphic on the same node. Without a
            // fitting component nothing is written.
            case AnimatedValue.Alpha when node.GetComponent<CanvasGroup>() is { } group:
                group.Alpha = value.X;
                break;
            case AnimatedValue.Alpha when node.GetComponent<Graphic>() is { } graphic:
                graphic.Color = graphic.Color with { A = value.X };
                break;
            case AnimatedValue.Color when node.GetComponent<Graphic>() is { } graphic:
                graphic.Color = new Color(value.X, value.Y, value.Z, value.W);
                break;
            case AnimatedValue.FieldOfView when node.GetComponent<Camera>() is { } camera:
                camera.FieldOfView = value.X;
                break;
            case AnimatedValue.Active:
                node.SetActive(value.X > 0.5f);
                break;
        }
    }

    private Vector4 At(float time)
    {
        int next = 0;
        while (next < times.Length && times[next] <= time)
            next++;
        // Before the first key its value holds, and from the last key's time on the last one does.
        if (next == 0 || next == times.Length)
            return values[Math.Max(0, next - 1)];
        float span = times[next] - times[next - 1];
        // Activity is held, not blended: between keys 1 and 0 a lerp would switch the object off
        // halfway instead of at the second key.
        return kind == AnimatedValue.Active
            ? values[next - 1]
            : Vector4.Lerp(values[next - 1], values[next], (time - times[next - 1]) / span);
    }
}
