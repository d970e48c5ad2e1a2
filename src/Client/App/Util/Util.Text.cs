using System.Globalization;
using System.Text;
using Engine;

// Logging, conversions, texts and times.
public static partial class Util
{
    // Hit sounds and cooldowns need these texts all the time: the digits go into kept buffers.
    private static readonly char[] s_waveName = "00000.wav".ToCharArray();
    private static readonly char[] s_minutesSeconds = "00:00".ToCharArray();

    public static void Log(string str) => Engine.Log.Info(str);

    public static void LogWarning(string str) => Engine.Log.Warning(str);

    public static void LogError(string str) => Engine.Log.Error(str);

    public static int Int(object o) => Convert.ToInt32(o, CultureInfo.InvariantCulture);

    /// <summary>Rounded to two decimals.</summary>
    public static float Float(object o) => (float)Math.Round(Convert.ToSingle(o, CultureInfo.InvariantCulture), 2);

    public static long Long(object o) => Convert.ToInt64(o, CultureInfo.InvariantCulture);

    /// <summary>What follows the last "_".</summary>
    public static string Uid(string uid) => uid[(uid.LastIndexOf('_') + 1)..];

    public static string GetFileText(string path) => File.ReadAllText(path);

    /// <summary>RRGGBB or RRGGBBAA, with or without "0x" or "#" in front.</summary>
    public static Color HexToColor(string hex)
    {
        hex = hex.Replace("0x", "", StringComparison.Ordinal).Replace("#", "", StringComparison.Ordinal);
        float Channel(int at) => byte.Parse(hex.AsSpan(at, 2), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture) / 255f;
        return new Color(Channel(0), Channel(2), Channel(4), hex.Length == 8 ? Channel(6) : 1);
    }

    /// <summary>The name of a sound file: 123 gives 00123.wav.</summary>
    public static string BuildWaveNameString(int id)
    {
        s_waveName[0] = (char)('0' + (id / 10000));
        for (int place = 4; place > 0; place--, id /= 10)
            s_waveName[place] = (char)('0' + (id % 10));
        return new string(s_waveName);
    }

    /// <summary>75 gives 01:15. The minutes end at 99.</summary>
    public static string BuildMinuteSecondsString(int seconds)
    {
        int minutes = seconds >= 6000 ? 99 : seconds / 60;
        seconds %= 60;
        s_minutesSeconds[0] = (char)('0' + (minutes / 10));
        s_minutesSeconds[1] = (char)('0' + (minutes % 10));
        s_minutesSeconds[3] = (char)('0' + (seconds / 10));
        s_minutesSeconds[4] = (char)('0' + (seconds % 10));
        return new string(s_minutesSeconds);
    }

    /// <summary>Seconds that the last frame took, whatever the game's pace.</summary>
    public static float GetTime() => Runtime.Current.Clock.UnscaledDeltaTime;

    /// <summary>Whole seconds since 1970.</summary>
    public static long GetNow() => (long)SecondsSince1970;

    /// <summary>Seconds since 1970, rounded: the stamp of signed requests.</summary>
    public static long GetTimeStamp() => (long)Math.Round(SecondsSince1970);

    private static double SecondsSince1970 => (Runtime.Current.Clock.UtcNow - DateTime.UnixEpoch).TotalSeconds;
}
