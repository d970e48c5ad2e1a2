using System.Globalization;

namespace Corelay.Ui;

/// <summary>Writes numbers with the characters that the digit sprites have.</summary>
internal static class NumberFormat
{
    /// <summary>Enough for the largest float with its sign and point.</summary>
    public const int MaxLength = 48;

    public static ReadOnlySpan<char> Integer(long number, bool showSign, Span<char> text)
    {
        int signs = 0;
        if (showSign && number > 0)
            text[signs++] = '+';
        number.TryFormat(text[signs..], out int digits, default, CultureInfo.InvariantCulture);
        return text[..(signs + digits)];
    }

    /// <summary>Rounds down to hundredths. Below 10 both decimals stay, below 100 one does; other zeros at the end go.</summary>
    public static ReadOnlySpan<char> Fraction(float number, bool showSign, Span<char> text)
    {
        // In single precision 0.29 * 100 is 29; in double precision it is a little less.
        float hundredths = float.IsNaN(number) ? 0 : MathF.Floor(Math.Clamp(number * 100, float.MinValue, float.MaxValue));
        (UInt128 whole, UInt128 cents) = UInt128.DivRem((UInt128)MathF.Abs(hundredths), 100);

        int length = 0;
        if (hundredths < 0 || (showSign && hundredths > 0))
            text[length++] = hundredths < 0 ? '-' : '+';
        whole.TryFormat(text[length..], out int digits, default, CultureInfo.InvariantCulture);
        length += digits;

        (int tenths, int last) = Math.DivRem((int)cents, 10);
        bool hasLast = last != 0 || whole < 10;
        if (hasLast || tenths != 0 || whole < 100)
        {
            text[length++] = '.';
            text[length++] = (char)('0' + tenths);
        }
        if (hasLast)
            text[length++] = (char)('0' + last);
        return text[..length];
    }
}
