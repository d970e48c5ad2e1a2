using Engine;

namespace Corelay.Actors;

/// <summary>The lines of a name plate, put together from the formats of language table 8.</summary>
public static class PlateText
{
    private const uint Table = 8;
    private const uint NameAndLevelItem = 1;
    private const uint OwnerAndCompanionItem = 2;
    private const uint FirstQualityItem = 9;
    private const uint CountdownItem = 19;
    private const uint CountdownOverItem = 20;
    private const uint GeneralItem = 21;
    private const uint FirstSignItem = 22;

    public static string CountdownOver => Item(CountdownOverItem) ?? "";

    /// <summary>Makes a text that a player chose harmless to labels, which take what stands in angle brackets for markup.</summary>
    public static string Escape(string? text) => text?.Replace('<', '‹') ?? "";

    public static string NameAndLevel(MonsterInfo monster) => Format(NameAndLevelItem, "{0}", monster.Name, monster.Level);

    public static string Companion(string? owner, string name) => Format(OwnerAndCompanionItem, "{1}", Escape(owner), name);

    /// <summary>Sign and quality count from 1; 0 leaves that word out.</summary>
    public static string General(byte sign, byte quality, string name) => Format(
        GeneralItem,
        "{0}{1}{2}",
        sign == 0 ? "" : Item(FirstSignItem + sign - 1),
        quality == 0 ? "" : Item(FirstQualityItem + quality - 1),
        name);

    public static string Countdown(int seconds) => Format(CountdownItem, "{0}:{1}:{2}", seconds / 3600, seconds % 3600 / 60, seconds % 60);

    private static string? Item(uint index)
    {
        string? text = DataManager.langDataProvider.GetLangFile(Table)?[index];
        if (text == null)
            Runtime.Current.Log.WriteOnce(LogKind.Warning, $"Lang{Table}.csv has no text {index}");
        return text;
    }

    private static string Format(uint index, string fallback, params ReadOnlySpan<object?> values)
    {
        try
        {
            return Language.Fill(Item(index) ?? fallback, values);
        }
        catch (FormatException)
        {
            Runtime.Current.Log.WriteOnce(LogKind.Warning, $"Lang{Table}.csv: text {index} is no format for {values.Length} values");
            return Language.Fill(fallback, values);
        }
    }
}
