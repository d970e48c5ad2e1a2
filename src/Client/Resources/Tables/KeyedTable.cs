using Corelay.Formats;

namespace Corelay.Resources;

/// <summary>What a second row with the same key means.</summary>
internal enum DuplicateKey
{
    LastRowWins,
    FirstRowWins,
    Forbidden,
}

/// <summary>The records of one table, found by key.</summary>
internal sealed class KeyedTable<TKey, TRecord>(string file, Func<TRecord, TKey> key, DuplicateKey duplicates = DuplicateKey.LastRowWins)
    where TKey : notnull
    where TRecord : class, new()
{
    private readonly Dictionary<TKey, TRecord> _records = [];

    /// <summary>Whether the table stays parsed for later readers.</summary>
    public bool KeepsDocument { get; init; }

    /// <summary>
    /// Reads the table, in place of what was read before. <paramref name="complete"/> fills in what a record works out from its cells.
    /// </summary>
    public void Load(Action<TRecord>? complete = null, string? failure = null) =>
        Load((_, _, record) => complete?.Invoke(record), failure);

    /// <summary>The same for records that also take cells which no field is named after.</summary>
    public void Load(Action<CSVDocument, int, TRecord> complete, string? failure = null)
    {
        _records.Clear();
        CSVDocument document = Table.Open(file, failure, KeepsDocument);
        int row = 0;
        foreach (TRecord record in document.Read<TRecord>(file))
        {
            try
            {
                complete(document, row++, record);
            }
            catch (Exception e) when (e is FormatException or OverflowException)
            {
                throw TableException.InRow(file, row, e);
            }
            if (duplicates == DuplicateKey.LastRowWins)
                _records[key(record)] = record;
            else if (!_records.TryAdd(key(record), record) && duplicates == DuplicateKey.Forbidden)
                throw new TableException($"{file}: two rows have the key {key(record)}");
        }
    }

    public IReadOnlyCollection<TRecord> Records => _records.Values;

    public TRecord? Find(TKey key) => _records.GetValueOrDefault(key);
}
