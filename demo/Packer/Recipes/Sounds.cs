/*
 * Turns an order's wishes into a sound: Tone mixes a fading wave into a SoundWriter and returns
 * the bytes of its file.
 */
using System.Text.Json.Nodes;

namespace Corelay.Demo.Packer;

/// <summary>Recipes for sounds.</summary>
internal static class Sounds
{
    /// <summary>A plucked tone: "hertz" (440), "seconds" (1), "volume" (0.5).</summary>
    public static byte[] Tone(JsonObject wishes)
    {
        float hertz = (float?)wishes["hertz"] ?? 440, seconds = (float?)wishes["seconds"] ?? 1, volume = (float?)wishes["volume"] ?? 0.5f;
        var sound = new SoundWriter(seconds);
        // Fades to e^-4, about 2 % of its start, by the end, however long the tone is.
        sound.Add(t => volume * MathF.Exp(-4 * t / seconds) * (MathF.Sin(MathF.Tau * hertz * t) + (0.3f * MathF.Sin(2 * MathF.Tau * hertz * t))));
        return sound.ToFile((string)wishes["file"]!);
    }
}
