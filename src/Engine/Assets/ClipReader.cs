/*
 * Turns a clip's JSON into an AnimationClip: Read passes each track to AddTrack, which picks the
 * builder's method by "of" and converts the keys, and then builds the clip. Nothing is caught
 * here, so one malformed track throws and AssetCollection.MakeOnce marks the whole clip broken.
 */
using System.Numerics;
using System.Text.Json.Nodes;

namespace Engine;

/// <summary>
/// Clips as JSON: "length", "end", and "tracks" with "path", "of" (position, rotation, scale, or one of <see cref="AnimatedValue"/>),
/// "times" and "keys".
/// </summary>
internal static class ClipReader
{
    public static AnimationClip Read(JsonObject json, string name)
    {
        var builder = new ClipBuilder(name);
        foreach (JsonNode? track in json["tracks"]?.AsArray() ?? [])
            AddTrack(builder, track!.AsObject());
        // Without "length" the builder is given 1, whatever the key times are.
        AnimationClip clip = builder.Build((float?)json["length"] ?? 1);
        if (json["end"] is { } end)
            clip.End = (ClipEnd)ValueReader.Read(end, typeof(ClipEnd))!;
        return clip;
    }

    private static void AddTrack(ClipBuilder builder, JsonObject track)
    {
        string path = (string?)track["path"] ?? "";
        string of = (string?)track["of"] ?? "";
        float[] times = (float[])ValueReader.Read(track["times"], typeof(float[]))!;
        JsonArray keys = track["keys"]!.AsArray();
        switch (of)
        {
            case "position":
                builder.AddPosition(path, times, keys.Select(Vector));
                break;
            case "rotation":
                // A rotation key holds three Euler angles, not the four parts of a quaternion.
                builder.AddRotation(path, times, keys.Select(key => Quaternion.Euler(Vector(key))));
                break;
            case "scale":
                builder.AddScale(path, times, keys.Select(Vector));
                break;
            default:
                // Case is ignored only here; the three names above must be lower case. An empty or
                // unknown "of" throws.
                builder.AddValue(path, Enum.Parse<AnimatedValue>(of, ignoreCase: true), times, [.. keys.Select(Value)]);
                break;
        }
    }

    private static Vector3 Vector(JsonNode? key) => (Vector3)ValueReader.Read(key, typeof(Vector3))!;

    /// <summary>
    /// A plain number fills X alone, so 0.5 becomes (0.5, 0, 0, 0); anything else is read as a
    /// color, with R, G, B, A in X, Y, Z, W.
    /// </summary>
    private static Vector4 Value(JsonNode? key)
    {
        if (key!.GetValueKind() == System.Text.Json.JsonValueKind.Number)
            return new Vector4((float)key!, 0, 0, 0);
        Color color = ValueReader.ReadColor(key!);
        return new Vector4(color.R, color.G, color.B, color.A);
    }
}
