namespace Corelay.Formats;

public sealed partial class CSVDocument
{
    /// <summary>
    /// One column: its cells lie in the one array that fits its type. A getter of another type is refused,
    /// so that a table whose types have changed is noticed at once.
    /// </summary>
    public sealed class Column
    {
        private readonly Array _cells;

        internal Column(string name, ValueType type, bool commented, Array cells)
        {
            Name = name;
            Type = type;
            Commented = commented;
            _cells = cells;
        }

        public string Name { get; }

        public ValueType Type { get; }

        public bool Commented { get; }

        public int RowCount => _cells.Length;

        public object? GetValue(int row) => Type == ValueType.Boolean ? GetBoolean(row) : _cells.GetValue(row);

        public sbyte GetInteger8(int row) => Cells<sbyte>()[row];

        public byte GetUInteger8(int row) => Cells<byte>()[row];

        public short GetInteger16(int row) => Cells<short>()[row];

        public ushort GetUInteger16(int row) => Cells<ushort>()[row];

        public int GetInteger32(int row) => Cells<int>()[row];

        public uint GetUInteger32(int row) => Cells<uint>()[row];

        public long GetInteger64(int row) => Cells<long>()[row];

        public ulong GetUInteger64(int row) => Cells<ulong>()[row];

        public float GetFloat(int row) => Cells<float>()[row];

        public bool GetBoolean(int row) => GetInteger8(row) != 0;

        /// <summary>The number of any numeric column; 64-bit integers lose their last digits.</summary>
        public double GetNumber(int row) => Type switch
        {
            // The cast makes the whole switch a double. Of a float and whole numbers it would be a float.
            ValueType.Float => (double)GetFloat(row),
            ValueType.UInteger64 => GetUInteger64(row),
            _ => GetKey(row),
        };

        /// <summary>The text, or the empty text when the column holds something else.</summary>
        public string GetString(int row) => _cells is string[] texts ? texts[row] : "";

        /// <summary>An index from key to row, for integer columns only.</summary>
        public CSVKeyIndexer? CreateIndexer() =>
            Type is >= ValueType.Integer8 and <= ValueType.UInteger64 ? new CSVKeyIndexer(this) : null;

        /// <summary>The cells themselves. Truth values lie in signed bytes, 0 and 1.</summary>
        internal T[] Cells<T>() =>
            // Arrays of signed and unsigned numbers pass for each other, so the exact type is asked for.
            _cells.GetType() == typeof(T[]) ? (T[])_cells : throw new InvalidOperationException("Invalid Requested Value Type");

        internal Array Cells() => _cells;

        /// <summary>What the getters go by. Truth values lie in signed bytes.</summary>
        public Type CellType => _cells.GetType().GetElementType()!;

        internal long GetKey(int row) => Type switch
        {
            ValueType.Integer8 => GetInteger8(row),
            ValueType.UInteger8 => GetUInteger8(row),
            ValueType.Integer16 => GetInteger16(row),
            ValueType.UInteger16 => GetUInteger16(row),
            ValueType.Integer32 => GetInteger32(row),
            ValueType.UInteger32 => GetUInteger32(row),
            ValueType.Integer64 => GetInteger64(row),
            _ => (long)GetUInteger64(row),
        };
    }

    /// <summary>Finds the row of an integer key. Of rows with one key, the last one is found.</summary>
    public sealed class CSVKeyIndexer
    {
        private readonly Dictionary<long, int> _rows;

        internal CSVKeyIndexer(Column column)
        {
            _rows = new Dictionary<long, int>(column.RowCount);
            for (int row = 0; row < column.RowCount; row++)
                _rows[column.GetKey(row)] = row;
        }

        /// <summary>The row, or -1.</summary>
        public int FindIndex(long key) => _rows.GetValueOrDefault(key, -1);

        /// <summary>Gives the index's memory back. It finds nothing afterwards.</summary>
        public void Destroy()
        {
            _rows.Clear();
            _rows.TrimExcess();
        }
    }
}
