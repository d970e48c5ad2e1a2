using System.Globalization;
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Resources;

/// <summary>A mistake in the configuration tables. The game can't start with it.</summary>
public sealed class TableException(string message, Exception? cause = null) : Exception(message, cause)
{
    /// <summary>A cell of text should hold numbers and doesn't. Rows count from 1, below the heading.</summary>
    internal static TableException InRow(string file, int row, Exception cause) => new($"{file}, row {row}: {cause.Message}", cause);
}

internal static class Table
{
    /// <summary>Opens a table that the game can't do without.</summary>
    public static CSVDocument Open(string file, string? failure = null, bool keep = false) =>
        DataManager.GetCSVLoader(file, keep) ?? throw new TableException(failure ?? $"load {file} failure");

    /// <summary>Every row as a record, in file order.</summary>
    public static IEnumerable<T> Read<T>(string file, string? failure = null)
        where T : class, new() =>
        Open(file, failure).Read<T>(file);

    /// <summary>The same for a table that is open.</summary>
    public static IEnumerable<T> Read<T>(this CSVDocument document, string file)
        where T : class, new()
    {
        try
        {
            return document.Read<T>();
        }
        catch (ArgumentException e)
        {
            throw new TableException($"{file}: {e.Message}", e);
        }
    }

    /// <summary>The column, if the getter of that type reads it. That of texts reads every column.</summary>
    public static CSVDocument.Column Of<T>(this CSVDocument.Column column, string file) =>
        column.CellType == typeof(T) || typeof(T) == typeof(string)
            ? column
            : throw new TableException($"{file}: column {column.Name} holds {column.Type}, not {typeof(T).Name}");

    /// <summary>A number inside a text cell, as strict as in a number's own column: finite, and without separators.</summary>
    public static bool TryParse<T>(string text, out T number)
        where T : struct, INumber<T> =>
        T.TryParse(text, typeof(T) == typeof(float) ? NumberStyles.Float : NumberStyles.Integer, CultureInfo.InvariantCulture, out number)
        && T.IsFinite(number);

    public static float ParseFloat(string text) =>
        TryParse(text, out float number) ? number : throw new FormatException($"\"{text}\" is no number");

    /// <summary>Puts the item at the end of the key's list.</summary>
    public static void AddToList<TKey, T>(this Dictionary<TKey, List<T>> lists, TKey key, T item)
        where TKey : notnull
    {
        if (!lists.TryGetValue(key, out List<T>? list))
            lists.Add(key, list = []);
        list.Add(item);
    }
}
