using System.Numerics;

namespace Corelay.Demo.Recipes;

/// <summary>The path of a foot that doesn't slide: while it is planted, it goes back exactly as fast as the figure goes ahead.</summary>
/// <param name="Speed">Units a second at which the game moves the figure.</param>
/// <param name="Seconds">From one landing of a foot to its next.</param>
/// <param name="Stance">The share of that time for which it is planted.</param>
/// <param name="Lift">How high it swings back to the front.</param>
internal sealed record Gait(float Speed, float Seconds, float Stance, float Lift)
{
    /// <summary>A foot is planted for a few hundredths of a second, and the keys must catch those.</summary>
    public const int Keys = 40;

    /// <summary>Ahead of its hip and above the ground, so many cycles after a landing.</summary>
    public Vector2 Foot(float cycles)
    {
        float t = cycles - MathF.Floor(cycles), cycleLength = Speed * Seconds;
        float swing = Math.Max(0, (t - Stance) / (1 - Stance));

        // Over the ground it eases from one footprint to the next.
        return new Vector2(cycleLength * (Noise.Smooth(swing) - t + (Stance / 2)), Lift * MathF.Sin(MathF.PI * swing));
    }

    /// <summary>A leg without a knee, which hangs on the root: it slides in the body to stay on the ground.</summary>
    public string StiffLeg(string bone, float length, float cycles)
    {
        const float MaxSine = 0.9f;
        Vector2 foot = Foot(cycles);
        float angle = MathF.Asin(Math.Clamp(foot.X / length, -MaxSine, MaxSine));
        return $"{bone} {-float.RadiansToDegrees(angle)} 0 0, {bone} move 0 {foot.Y - (length * (1 - MathF.Cos(angle)))} 0";
    }
}
