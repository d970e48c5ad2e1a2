namespace Corelay.Resources;

/// <summary>The many providers that read one table and find its rows by id.</summary>
public abstract class KeyedTableProvider<TRecord> : IBaseProvider
    where TRecord : class, new()
{
    private readonly KeyedTable<uint, TRecord> _table;

    private protected KeyedTableProvider(string file, Func<TRecord, uint> key, DuplicateKey duplicates = DuplicateKey.LastRowWins) =>
        _table = new(file, key, duplicates);

    public void Load() => _table.Load();

    private protected int Count => _table.Records.Count;

    private protected TRecord? Find(uint key) => _table.Find(key);
}
