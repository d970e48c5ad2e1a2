using Engine;

namespace Corelay.Resources;

/// <summary>Reads values of the table of global keys. One that is missing leaves an error line and the value that stood before.</summary>
internal static class GlobalValues
{
    public static int Integer(string key, int fallback = 0) => Find(key)?.IntegerValue ?? fallback;

    public static float Real(string key, float fallback = 0) => (float?)Find(key)?.DoubleValue ?? fallback;

    private static GlobalInfo? Find(string key)
    {
        GlobalInfo? info = DataManager.globalDataProvider.GetGlobalInfo(key);
        if (info == null)
            Log.Error($"configs/global.csv has no key {key}");
        return info;
    }
}
