using System.Numerics;

namespace Corelay.Demo.Recipes;

/// <summary>Chance that is always the same for the same thing, and the curves that recipes shape things with.</summary>
internal static class Noise
{
    /// <summary>From 0 to 1.</summary>
    public static float Hash(int a, int b, int c = 0)
    {
        uint bits = ((uint)a * 0x9E3779B1) ^ ((uint)b * 0x85EBCA77) ^ ((uint)c * 0xC2B2AE3D) ^ 0x27D4EB2F;
        bits = (bits ^ (bits >> 15)) * 0x2C1B3C6D;
        bits = (bits ^ (bits >> 12)) * 0x297A2D39;
        return ((bits ^ (bits >> 15)) >> 8) / 16777216f;
    }

    /// <summary>Value noise from 0 to 1, with hills about one unit apart.</summary>
    public static float Value(Vector2 at, int seed = 0)
    {
        int x = (int)MathF.Floor(at.X), y = (int)MathF.Floor(at.Y);
        float u = Smooth(at.X - x), v = Smooth(at.Y - y);
        return float.Lerp(
            float.Lerp(Hash(x, y, seed), Hash(x + 1, y, seed), u), float.Lerp(Hash(x, y + 1, seed), Hash(x + 1, y + 1, seed), u), v);
    }

    /// <summary>Smoothstep: eases from 0 to 1, and stays there.</summary>
    public static float Smooth(float share)
    {
        share = Math.Clamp(share, 0, 1);
        return share * share * (3 - (2 * share));
    }

    /// <summary>A sine whose period is 1.</summary>
    public static float Wave(float phase) => MathF.Sin(phase * MathF.Tau);

    /// <summary>A point of the unit circle on the ground, by its share of the way round.</summary>
    public static Vector3 Circle(float share) => new(MathF.Cos(share * MathF.Tau), 0, MathF.Sin(share * MathF.Tau));

    public static float Between(this Random random, float from, float to) => float.Lerp(from, to, random.NextSingle());
}
