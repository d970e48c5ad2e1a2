using System.Numerics;

namespace Corelay.Scene;

/// <summary>A swing along one direction whose amplitude, in world units, falls evenly to nothing.</summary>
public readonly record struct CameraShake(Vector3 Direction, float Amplitude, float Frequency, float Seconds)
{
    /// <summary>How far the camera is from its place, so many seconds after the start.</summary>
    public Vector3 OffsetAt(float age) =>
        age >= Seconds || Seconds <= 0 ? Vector3.Zero
            : Direction * (MathF.Sin(age * Frequency * MathF.Tau) * Amplitude * (1 - (age / Seconds)));
}
