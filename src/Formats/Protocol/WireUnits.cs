using System.Numerics;

namespace Corelay.Formats;

/// <summary>
/// Between the world's units and the whole numbers of the wire. Always convert here: the end of a move is compared for exact
/// equality, so two roundings of one number must agree.
/// </summary>
public static class WireUnits
{
    public const float UnitsPerPixel = 0.01f;
    public const float PixelsPerUnit = 100;

    public static float FromPixels(uint pixels) => pixels * UnitsPerPixel;

    public static float FromPixels(int pixels) => pixels * UnitsPerPixel;

    /// <summary>Cut toward zero; a negative number travels as its two's complement.</summary>
    public static uint ToPixels(float units) => Truncate(units * PixelsPerUnit);

    public static float FromHundredths(long hundredths) => hundredths * 0.01f;

    /// <summary>Rounded, for speeds and factors.</summary>
    public static int ToHundredths(float value) => (int)MathF.Round(value * 100);

    public static float FromThousandths(long thousandths) => thousandths * 0.001f;

    /// <summary>Cut toward zero, like <see cref="ToPixels"/>.</summary>
    public static uint ToThousandths(float value) => Truncate(value * 1000);

    /// <summary>Divides, so that whole seconds stay whole.</summary>
    public static float FromMilliseconds(long milliseconds) => milliseconds / 1000f;

    /// <summary>One component of a unit vector, as -100 to 100.</summary>
    public static sbyte ToDirectionByte(float component) => (sbyte)(int)(component * 100);

    /// <summary>The direction of the server's whole degrees. False for 0, which leaves a facing as it is.</summary>
    public static bool TryFacing(short degrees, out Vector3 direction)
    {
        double angle = degrees / 180.0 * Math.PI;
        direction = new Vector3((float)Math.Cos(angle), 0, (float)Math.Sin(angle));
        return degrees != 0;
    }

    /// <summary>The server's facing, from 1 to 360.</summary>
    public static short ToDegrees(float x, float z)
    {
        int degrees = (int)Math.Round(Math.Atan2(z, x) * 180 / Math.PI);
        return (short)(degrees > 0 ? degrees : degrees + 360);
    }

    /// <summary>The client's facing: radians cut toward zero, from -3 to 3.</summary>
    public static short ToWholeRadians(Vector3 direction) => (short)Math.Atan2(direction.Z, direction.X);

    private static uint Truncate(float value) => value < 0 ? (uint)(int)value : (uint)value;
}
