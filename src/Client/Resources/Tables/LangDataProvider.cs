using Corelay.Formats;

namespace Corelay.Resources;

/// <summary>The numbered texts that the host itself shows, by table and number.</summary>
public sealed class LangDataProvider : IBaseProvider
{
    private static readonly uint[] s_tables = [3, 8];

    private readonly Dictionary<uint, LangDataDefine> _files = [];

    public void Load()
    {
        foreach (uint number in s_tables)
        {
            // The loader has logged a missing table. The game runs on with texts missing.
            if (DataManager.GetCSVLoader($"configs/lang/Lang{number}.csv", false) is not { } document)
                continue;
            var file = new LangDataDefine();
            foreach (LangDataDefine.LanguageData row in document.Read<LangDataDefine.LanguageData>())
                file.Set(row.nIndex, row);
            _files[number] = file;
        }
    }

    /// <summary>The table, or null when the host doesn't load that number.</summary>
    public LangDataDefine? GetLangFile(uint number) => _files.GetValueOrDefault(number);
}

/// <summary>One table of numbered texts.</summary>
public sealed class LangDataDefine
{
    private readonly DictionaryContainer<LanguageData> _rows = new();

    /// <summary>The text, or null when the table has no such number.</summary>
    public string? this[uint index] => _rows.Get(index)?.sString;

    public void Set(uint index, LanguageData row) => _rows.Set(index, row);

    public sealed class LanguageData
    {
        public uint nIndex;
        public string? sString;
    }
}
