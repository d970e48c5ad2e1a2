using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

/// <summary>Tunes in numbered notation.</summary>
internal static class Music
{
    /// <summary>Semitones above the key note, for the numbers 1 to 7.</summary>
    private static readonly int[] s_scale = [0, 2, 4, 5, 7, 9, 11];

    /// <summary>
    /// A tune that loops: "key" (hertz of note 1), "steps" (a minute), "peak" (0.3), "reverb" (0.15), and "parts", each with
    /// "instrument", "octave" (0), "volume" (1) and "notes" (lines of steps). A step is a number from 1 to 7, with ' or , for each octave
    /// up or down; - holds the note before and 0 is a rest. Bars are for the reader. A part that is shorter than the longest repeats.
    /// </summary>
    [Recipe("tune")]
    public static byte[] Tune(JsonObject parameters)
    {
        float key = (float?)parameters["key"] ?? 293.66f, step = 60 / ((float?)parameters["steps"] ?? 160);
        (JsonNode Part, string[] Steps)[] parts = [.. (parameters["parts"]?.AsArray() ?? []).Select(part => (part!, StepsOf(part!)))];
        int length = parts.Max(part => part.Steps.Length);
        var sound = new SoundWriter(length * step, loops: true);
        foreach ((JsonNode part, string[] steps) in parts)
        {
            for (int i = 0; i < length; i++)
            {
                string note = steps[i % steps.Length];
                if (note is "-" or "0")
                    continue;
                float seconds = step * (1 + steps.Skip((i % steps.Length) + 1).TakeWhile(next => next == "-").Count());
                // No two notes are equally loud, and those on the beat are louder.
                float volume = ((float?)part["volume"] ?? 1) * (i % 2 == 0 ? 1 : 0.8f) * (0.85f + (0.15f * Noise.Hash(i, steps.Length)));
                float hertz = key * MathF.Pow(2, ((int?)part["octave"] ?? 0) + OctavesOf(note));
                (Func<float, float> wave, float lasts) = Play((string?)part["instrument"], hertz, volume, seconds);
                sound.Add(wave, i * step, lasts);
            }
        }
        sound.AddReverb((float?)parameters["reverb"] ?? 0.15f);
        sound.Normalize((float?)parameters["peak"] ?? 0.3f);
        return sound.ToFile((string)parameters["file"]!);
    }

    private static string[] StepsOf(JsonNode part) =>
        [.. (part["notes"]?.AsArray() ?? []).SelectMany(line => ((string)line!).Split([' ', '|'], StringSplitOptions.RemoveEmptyEntries))];

    private static float OctavesOf(string note) => note[0] is >= '1' and <= '7'
        ? (s_scale[note[0] - '1'] / 12f) + note.Count(mark => mark == '\'') - note.Count(mark => mark == ',')
        : throw new ArgumentException($"\"{note}\" is no note");

    private static (Func<float, float> Wave, float Lasts) Play(
        string? instrument, float hertz, float volume, float seconds) => instrument switch
        {
            "flute" => (Instruments.Flute(hertz, volume, seconds + 0.05f), seconds + 0.05f),
            "zither" => (Instruments.Zither(hertz, volume), 2),
            "bell" => (Instruments.Bell(hertz, volume), 1),
            "gong" => (Instruments.Gong(hertz, volume), 3),
            "drum" => (Instruments.Drum(hertz, volume), 0.5f),
            "wood" => (Instruments.Wood(hertz, volume), 0.15f),
            _ => throw new ArgumentException($"there is no instrument \"{instrument}\", only flute, zither, bell, gong, drum and wood"),
        };
}
