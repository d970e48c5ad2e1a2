namespace Corelay.Resources;

/// <summary>The footsteps within one cycle of a run.</summary>
public sealed class ActorFootPrint
{
    public const int MaxFootCount = 4;

    public byte FootCount;

    /// <summary>Seconds within the cycle.</summary>
    public readonly float[] StartTime = new float[MaxFootCount];

    public readonly float[] StartOffsetX = new float[MaxFootCount];
    public readonly float[] StartOffsetY = new float[MaxFootCount];
    public readonly uint[] EffectId = new uint[MaxFootCount];
}
