/*
 * Turns the bytes of table cells into typed arrays, with one reader for each column. The parser
 * finds a type by its name in the heading, has Create make a reader with an upper bound of rows,
 * passes it one cell for each row through Read, and takes the array with Finish. When Read answers
 * false the parser gives up the whole table, so it doesn't matter what a refused cell left in the
 * array.
 */
using System.Globalization;
using System.Numerics;
using System.Text;

namespace Corelay.Formats;

/// <summary>
/// Reads the cells of one column, from text into an array of the column's type. An empty cell is 0, false or the empty text.
/// </summary>
internal abstract class CellReader
{
    /// <summary>
    /// The order must match the numbers of ValueType, because NameOf and Create use them as
    /// indexes: Integer32 is 5 and finds "i32" in the sixth entry.
    /// </summary>
    private static readonly (string Name, CSVDocument.ValueType Type, Func<int, CellReader> Create)[] s_types =
    [
        ("float", CSVDocument.ValueType.Float, rows => new FloatReader(rows)),
        ("i8", CSVDocument.ValueType.Integer8, rows => new IntegerReader<sbyte>(rows)),
        ("u8", CSVDocument.ValueType.UInteger8, rows => new IntegerReader<byte>(rows)),
        ("i16", CSVDocument.ValueType.Integer16, rows => new IntegerReader<short>(rows)),
        ("u16", CSVDocument.ValueType.UInteger16, rows => new IntegerReader<ushort>(rows)),
        ("i32", CSVDocument.ValueType.Integer32, rows => new IntegerReader<int>(rows)),
        ("u32", CSVDocument.ValueType.UInteger32, rows => new IntegerReader<uint>(rows)),
        ("i64", CSVDocument.ValueType.Integer64, rows => new IntegerReader<long>(rows)),
        ("u64", CSVDocument.ValueType.UInteger64, rows => new IntegerReader<ulong>(rows)),
        ("string", CSVDocument.ValueType.String, rows => new TextReader(rows)),
        ("bool", CSVDocument.ValueType.Boolean, rows => new BooleanReader(rows)),
    ];

    public static string TypeNames => string.Join(", ", s_types.Select(known => known.Name));

    /// <summary>
    /// Names match exactly, case included. A miss sets the type to Float, the default, so only the
    /// result tells the two apart.
    /// </summary>
    public static bool TryFindType(string name, out CSVDocument.ValueType type)
    {
        int index = Array.FindIndex(s_types, known => known.Name == name);
        type = index < 0 ? default : s_types[index].Type;
        return index >= 0;
    }

    public static string NameOf(CSVDocument.ValueType type) => s_types[(int)type].Name;

    public static CellReader Create(CSVDocument.ValueType type, int rows) => s_types[(int)type].Create(rows);

    /// <summary>Answers false when the text isn't of the column's type.</summary>
    public abstract bool Read(int row, ReadOnlySpan<byte> cell);

    /// <summary>The cells of that many rows.</summary>
    public abstract Array Finish(int rows);

    private abstract class Reader<T>(int rows) : CellReader
    {
        protected T[] Cells = new T[rows];

        public override Array Finish(int rows)
        {
            // A column takes its RowCount from the array's length, so the spare cells have to go.
            Array.Resize(ref Cells, rows);
            return Cells;
        }
    }

    private sealed class IntegerReader<T>(int rows) : Reader<T>(rows)
        where T : IBinaryInteger<T>
    {
        /// <summary>
        /// Eighteen nines are below the largest long, about 9.2e18, so the loop in Read can't
        /// overflow.
        /// </summary>
        private const int DigitsOfEveryLong = 18;

        public override bool Read(int row, ReadOnlySpan<byte> cell)
        {
            if (cell.Length > DigitsOfEveryLong)
                return T.TryParse(cell, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out Cells[row]!);

            // A lone minus isn't taken as a sign, so the loop meets it and refuses the cell. An
            // empty cell skips the loop and stores 0.
            bool isNegative = cell is [(byte)'-', _, ..];
            long number = 0;
            for (int i = isNegative ? 1 : 0; i < cell.Length; i++)
            {
                // Bytes below '0' wrap round to huge unsigned numbers, so one comparison refuses
                // everything but digits.
                uint digit = cell[i] - (uint)'0';
                if (digit > 9)
                    return false;
                number = (number * 10) + digit;
            }
            if (isNegative)
                number = -number;
            Cells[row] = T.CreateTruncating(number);
            // A number that doesn't fit changes on the way there and back: 300 becomes 44 in a
            // byte. In a ulong, -1 does come back as -1, so the sign is compared too.
            return long.CreateTruncating(Cells[row]) == number && (number >= 0 || T.IsNegative(Cells[row]));
        }
    }

    private sealed class FloatReader(int rows) : Reader<float>(rows)
    {
        // A float holds every whole number up to here, and these powers of ten. One division of two exact numbers rounds right.
        private const int ExactWholeNumbers = 1 << 24;
        private static readonly float[] s_powersOfTen = [1f, 1e1f, 1e2f, 1e3f, 1e4f, 1e5f, 1e6f, 1e7f, 1e8f, 1e9f, 1e10f];

        public override bool Read(int row, ReadOnlySpan<byte> cell)
        {
            if (cell.IsEmpty)
                return true;

            bool isNegative = cell[0] == '-';
            int number = 0, decimals = 0, point = -1;
            for (int i = isNegative ? 1 : 0; i < cell.Length; i++)
            {
                uint digit = cell[i] - (uint)'0';
                // The limit is 1677721, so the number reaches 16777209 at most and stays exact.
                // Further digits, exponents and a second point are left to TryParse.
                if (digit <= 9 && number < ExactWholeNumbers / 10)
                    number = (number * 10) + (int)digit;
                else if (cell[i] == '.' && point < 0)
                    point = i;
                else
                    return TryParse(cell, out Cells[row]);
            }
            // In "-12.5" the point is at index 3 of 5 bytes, which leaves 1 decimal: 125 / 10,
            // then the sign.
            if (point >= 0)
                decimals = cell.Length - 1 - point;
            // The table of powers ends at ten decimals. A cell of only a sign, a point or both has
            // no digits, and TryParse refuses it.
            if (decimals >= s_powersOfTen.Length || cell.Length == (isNegative ? 1 : 0) + (point >= 0 ? 1 : 0))
                return TryParse(cell, out Cells[row]);
            float value = number / s_powersOfTen[decimals];
            Cells[row] = isNegative ? -value : value;
            return true;
        }

        // "NaN" and "Infinity" would pass as numbers, and scripts can't have the first as a key.
        private static bool TryParse(ReadOnlySpan<byte> cell, out float value) =>
            float.TryParse(cell, NumberStyles.AllowLeadingSign | NumberStyles.AllowDecimalPoint | NumberStyles.AllowExponent,
                CultureInfo.InvariantCulture, out value)
            && float.IsFinite(value);
    }

    private sealed class BooleanReader(int rows) : Reader<sbyte>(rows)
    {
        public override bool Read(int row, ReadOnlySpan<byte> cell)
        {
            // Only true needs a store; empty, 0 and false keep the zero of the new array.
            if (cell is [(byte)'1'] || Ascii.EqualsIgnoreCase(cell, "true"u8))
                Cells[row] = 1;
            else if (cell is not ([] or [(byte)'0']) && !Ascii.EqualsIgnoreCase(cell, "false"u8))
                return false;
            return true;
        }
    }

    private sealed class TextReader(int rows) : Reader<string>(rows)
    {
        // Names of bones, archives and colours repeat from row to row; the game keeps one copy of each.
        private readonly string[] _known = new string[64];

        public override bool Read(int row, ReadOnlySpan<byte> cell)
        {
            // A new array holds null, and the slot's formula reads the last byte, which an empty
            // cell doesn't have.
            if (cell.IsEmpty)
            {
                Cells[row] = "";
                return true;
            }
            // Length, last byte and middle byte choose the slot: "Arm" gives 3 + 763 + 3534 =
            // 4300, slot 12. Another text in the slot is replaced, so equal texts often share a
            // string but needn't. Ascii.Equals is false for bytes beyond ASCII, so such texts are
            // decoded each time.
            ref string known = ref _known[(cell.Length + (7 * cell[^1]) + (31 * cell[cell.Length / 2])) % _known.Length];
            if (known is null || !Ascii.Equals(cell, known))
                known = Encoding.UTF8.GetString(cell);
            Cells[row] = known;
            return true;
        }
    }
}
