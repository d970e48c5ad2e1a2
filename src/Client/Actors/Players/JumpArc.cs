namespace Corelay.Actors;

/// <summary>The height of a jump over its time, from the start's height on.</summary>
/// <param name="Speed">Upwards at the start.</param>
/// <param name="RiseSeconds">From then on the jumper is shown falling.</param>
internal readonly record struct JumpArc(float Speed, float Acceleration, float RiseSeconds, float Seconds)
{
    /// <summary>Even a leap that climbs to its very end shows a short fall.</summary>
    private const float MaxShareOfRising = 0.8f;

    public float FallSeconds => Seconds - RiseSeconds;

    /// <summary>Lands as high as it began.</summary>
    public static JumpArc Hop(float seconds) => new(-Player.fJumpAccelerator * seconds / 2, Player.fJumpAccelerator, seconds / 2, seconds);

    /// <summary>Lands so much higher, or lower. Gravity is whatever it takes.</summary>
    /// <param name="boost">How much harder he pushes off for the square root of a climb.</param>
    public static JumpArc Leap(float seconds, float climb, float boost)
    {
        float speed = Player.BigJumpV0 * (1 + (boost * MathF.Sqrt(Math.Max(climb, 0))));
        float acceleration = 2 * (climb - (speed * seconds)) / (seconds * seconds);
        float top = acceleration < 0 ? -speed / acceleration : seconds;
        return new JumpArc(speed, acceleration, top < seconds ? top : MaxShareOfRising * seconds, seconds);
    }

    public float HeightAt(float seconds) => (Speed * seconds) + (Acceleration * seconds * seconds / 2);
}
