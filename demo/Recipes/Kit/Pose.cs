using System.Globalization;
using System.Numerics;

namespace Corelay.Demo.Recipes;

/// <summary>
/// How a skeleton differs from its bind pose, written as text: "chest 10 0 0, hips move 0 -0.1 0, head scale 1 2 1". Rotations are Euler
/// angles in degrees: x leans forward, y turns right, z lifts the right side. Adding a text to a pose replaces what the text names.
/// </summary>
internal sealed class Pose
{
    private readonly Dictionary<(string Bone, Channel Channel), Vector3> _values;

    private Pose(Dictionary<(string, Channel), Vector3> values) => _values = values;

    public static Pose Bind { get; } = new([]);

    public IEnumerable<(string Bone, Channel Channel)> Keys => _values.Keys;

    public Vector3 this[string bone, Channel channel = Channel.Rotation] =>
        _values.GetValueOrDefault((bone, channel), channel == Channel.Scale ? Vector3.One : Vector3.Zero);

    public static implicit operator Pose(string text) => Bind + text;

    public static Pose operator +(Pose pose, string text)
    {
        Dictionary<(string, Channel), Vector3> values = new(pose._values);
        foreach (string entry in text.Split(',', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            string[] words = entry.Split(' ');
            Channel channel = words[1] switch { "move" => Channel.Position, "scale" => Channel.Scale, _ => Channel.Rotation };
            values[(words[0], channel)] = new Vector3([.. words[^3..].Select(word => float.Parse(word, CultureInfo.InvariantCulture))]);
        }
        return new Pose(values);
    }

    public static Pose Lerp(Pose from, Pose to, float share) => new(from.Keys.Union(to.Keys)
        .ToDictionary(key => key, key => Vector3.Lerp(from[key.Bone, key.Channel], to[key.Bone, key.Channel], share)));
}

/// <param name="At">The pose by the share of the clip that has played, from 0 to 1.</param>
internal sealed record Clip(string Name, float Seconds, Func<float, Pose> At)
{
    private const int KeysPerSecond = 30, MaxKeys = 48;

    /// <summary>For a quick movement that must be exact.</summary>
    public int MinKeys { get; init; } = 2;

    /// <summary>Eases from key pose to key pose. Their times are in seconds; the last one ends the clip.</summary>
    public static Clip Keyed(string name, params (float Time, Pose Pose)[] keys) => new(name, keys[^1].Time, share =>
    {
        float time = share * keys[^1].Time;
        int next = Math.Max(1, Array.FindIndex(keys, key => key.Time >= time));
        ((float start, Pose from), (float end, Pose to)) = (keys[next - 1], keys[next]);
        return Pose.Lerp(from, to, Noise.Smooth((time - start) / (end - start)));
    });

    /// <summary>A track for each of the channels, also those that stay still: else they would keep what the clip before left.</summary>
    public IEnumerable<Track> Sample(IReadOnlyList<Bone> bones, IEnumerable<(string Bone, Channel Channel)> channels)
    {
        int steps = Math.Clamp((int)MathF.Round(Seconds * KeysPerSecond), MinKeys, MaxKeys);
        Pose[] poses = [.. Enumerable.Range(0, steps + 1).Select(step => At((float)step / steps))];
        foreach ((string name, Channel channel) in channels)
        {
            int index = bones.Index().First(bone => bone.Item.Name == name).Index;
            Bone bone = bones[index];
            Vector3 rest = channel != Channel.Position ? default
                : bone.Position - (bone.Parent < 0 ? default : bones[bone.Parent].Position);
            (float, Vector3 Value)[] keys = [.. poses.Select((pose, step) => (Seconds * step / steps, rest + pose[name, channel]))];
            yield return new Track(index, channel, keys.All(key => key.Value == keys[0].Value) ? [keys[0], keys[^1]] : keys);
        }
    }

    public static (string Bone, Channel Channel)[] ChannelsOf(IEnumerable<Clip> clips) =>
        [.. clips.SelectMany(clip => clip.At(0).Keys.Concat(clip.At(0.4f).Keys).Concat(clip.At(0.7f).Keys)).Distinct().Order()];
}
