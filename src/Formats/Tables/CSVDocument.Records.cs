using System.Collections.Concurrent;
using System.Reflection;
using System.Reflection.Emit;

namespace Corelay.Formats;

public sealed partial class CSVDocument
{
    /// <summary>Every row as a record, in file order. A column that doesn't fit its field is refused at once.</summary>
    public IEnumerable<T> Read<T>()
        where T : class, new()
    {
        CSVDataFactory<T> factory = CSVDataReader<T>.Build(this);
        return Enumerable.Range(0, RowCount).Select(row => factory.Parse(this, row));
    }

    /// <summary>
    /// Pairs the public fields of a record with the columns of the same names. A field without a column keeps
    /// what the record's constructor gave it.
    /// </summary>
    public static class CSVDataReader<T>
        where T : class, new()
    {
        private static readonly FieldInfo[] s_fields =
            [.. typeof(T).GetFields(BindingFlags.Public | BindingFlags.Instance).Where(field => !field.IsInitOnly)];

        /// <summary>By the types of the fields' columns: many files have one layout, and compiling takes longer than reading.</summary>
        private static readonly ConcurrentDictionary<string, DynamicMethod> s_fillers = [];

        public static CSVDataFactory<T> Build(CSVDocument document)
        {
            Column?[] columns = Array.ConvertAll(s_fields, field => document.GetColumn(field.Name));
            DynamicMethod fill = s_fillers.GetOrAdd(string.Join(',', columns.Select(column => column?.Type)), _ => Compile(columns));
            Array?[] cells = Array.ConvertAll(columns, column => column?.Cells());
            return new CSVDataFactory<T>(document, fill.CreateDelegate<Action<T, int>>(cells));
        }

        // void Fill(Array[] columns, T record, int row): a load and a store for each field, and nothing else. A start-up
        // reads fifty tables, so the method also has to be quick to make.
        private static DynamicMethod Compile(Column?[] columns)
        {
            var fill = new DynamicMethod("Fill", null, [typeof(Array[]), typeof(T), typeof(int)], typeof(CSVDocument),
                skipVisibility: true);
            ILGenerator code = fill.GetILGenerator();
            for (int i = 0; i < columns.Length; i++)
            {
                if (columns[i] is not { } column)
                    continue;
                code.Emit(OpCodes.Ldarg_1);
                code.Emit(OpCodes.Ldarg_0);
                code.Emit(OpCodes.Ldc_I4, i);
                code.Emit(OpCodes.Ldelem_Ref);
                code.Emit(OpCodes.Ldarg_2);
                code.Emit(OpCodes.Ldelem, column.CellType);
                Widen(code, column, s_fields[i]);
                code.Emit(OpCodes.Stfld, s_fields[i]);
            }
            code.Emit(OpCodes.Ret);
            return fill;
        }

        /// <summary>Fits the cell to the field. Wider numbers and enumerations take the column's number.</summary>
        private static void Widen(ILGenerator code, Column column, FieldInfo field)
        {
            TypeCode from = column.Type == ValueType.Boolean ? TypeCode.Boolean : Type.GetTypeCode(column.CellType);
            TypeCode to = Type.GetTypeCode(field.FieldType);
            if (from == to)
                return;

            // Signed numbers don't fit unsigned fields of any width.
            if (Width(from) == 0 || Width(to) <= Width(from) || (IsUnsigned(to) && !IsUnsigned(from)))
                throw new ArgumentException($"column {column.Name} holds {column.Type}, which doesn't fit {typeof(T).Name}.{field.Name}");
            if (to == TypeCode.Single || to == TypeCode.Double)
            {
                if (IsUnsigned(from))
                    code.Emit(OpCodes.Conv_R_Un);
                code.Emit(to == TypeCode.Single ? OpCodes.Conv_R4 : OpCodes.Conv_R8);
            }
            else if (Width(to) == Width(TypeCode.Int64))
            {
                code.Emit(IsUnsigned(from) ? OpCodes.Conv_U8 : OpCodes.Conv_I8);
            }
        }

        private static int Width(TypeCode type) => type switch
        {
            TypeCode.SByte or TypeCode.Byte => 1,
            TypeCode.Int16 or TypeCode.UInt16 => 2,
            TypeCode.Int32 or TypeCode.UInt32 => 3,
            TypeCode.Int64 or TypeCode.UInt64 => 4,
            TypeCode.Single => 5,
            TypeCode.Double => 6,
            _ => 0,
        };

        private static bool IsUnsigned(TypeCode type) => type is TypeCode.Byte or TypeCode.UInt16 or TypeCode.UInt32 or TypeCode.UInt64;
    }

    /// <summary>Makes records of one table's rows.</summary>
    public sealed class CSVDataFactory<T>
        where T : class, new()
    {
        private readonly CSVDocument _document;
        private readonly Action<T, int> _fill;

        internal CSVDataFactory(CSVDocument document, Action<T, int> fill)
        {
            _document = document;
            _fill = fill;
        }

        /// <summary>A new record of the row. The document is the one that the factory was built for.</summary>
        public T Parse(CSVDocument document, int row)
        {
            if (document != _document)
                throw new ArgumentException("the factory belongs to another table", nameof(document));
            var record = new T();
            _fill(record, row);
            return record;
        }
    }
}
