using System.Linq.Expressions;
using System.Reflection;

namespace Corelay.Formats;

public sealed partial class CSVDocument
{
    /// <summary>Every row as a record, in file order.</summary>
    public IEnumerable<T> Read<T>()
        where T : new()
    {
        CSVDataFactory<T> factory = CSVDataReader<T>.Build(this);
        for (int row = 0; row < RowCount; row++)
            yield return factory.Parse(this, row);
    }

    /// <summary>
    /// Pairs the public fields of a record with the columns of the same names. A field without a column keeps
    /// what the record's constructor gave it.
    /// </summary>
    public static class CSVDataReader<T>
        where T : new()
    {
        public static CSVDataFactory<T> Build(CSVDocument document)
        {
            ParameterExpression record = Expression.Parameter(typeof(T), "record");
            ParameterExpression row = Expression.Parameter(typeof(int), "row");
            var copies = new List<Expression>();
            foreach (FieldInfo field in typeof(T).GetFields(BindingFlags.Public | BindingFlags.Instance))
            {
                if (!field.IsInitOnly && document.GetColumn(field.Name) is { } column)
                    copies.Add(Expression.Assign(Expression.Field(record, field), CellAs(field, column, row)));
            }

            Action<T, int> fill = copies.Count == 0
                ? static (_, _) => { }
                : Expression.Lambda<Action<T, int>>(Expression.Block(copies), record, row).Compile();
            return new CSVDataFactory<T>(document, fill);
        }

        /// <summary>The cell in the field's type. Wider numbers and enumerations take the column's number.</summary>
        private static Expression CellAs(FieldInfo field, Column column, Expression row)
        {
            Array cells = column.Cells();
            Expression cell = Expression.ArrayIndex(Expression.Constant(cells, cells.GetType()), row);
            if (column.Type == ValueType.Boolean)
                cell = Expression.NotEqual(cell, Expression.Constant((sbyte)0));

            Type wanted = field.FieldType.IsEnum ? Enum.GetUnderlyingType(field.FieldType) : field.FieldType;
            if (cell.Type != wanted && !Widens(cell.Type, wanted))
                throw new ArgumentException($"column {column.Name} holds {column.Type}, which doesn't fit {typeof(T).Name}.{field.Name}");
            return cell.Type == field.FieldType ? cell : Expression.Convert(cell, field.FieldType);
        }

        private static bool Widens(Type from, Type to)
        {
            int rank = Rank(from), wantedRank = Rank(to);
            return rank > 0 && wantedRank > rank && (IsUnsigned(from) || !IsUnsigned(to));
        }

        private static int Rank(Type type) => Type.GetTypeCode(type) switch
        {
            TypeCode.SByte or TypeCode.Byte => 1,
            TypeCode.Int16 or TypeCode.UInt16 => 2,
            TypeCode.Int32 or TypeCode.UInt32 => 3,
            TypeCode.Int64 or TypeCode.UInt64 => 4,
            TypeCode.Single => 5,
            TypeCode.Double => 6,
            _ => 0,
        };

        private static bool IsUnsigned(Type type) =>
            Type.GetTypeCode(type) is TypeCode.Byte or TypeCode.UInt16 or TypeCode.UInt32 or TypeCode.UInt64;
    }

    /// <summary>Makes records of one table's rows.</summary>
    public sealed class CSVDataFactory<T>
        where T : new()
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
