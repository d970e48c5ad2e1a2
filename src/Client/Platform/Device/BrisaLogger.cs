using Sarvil;

/// <summary>Lets scripts write straight to the system's log, past the game's log and its error upload.</summary>
[CustomLuaClass]
public class BrisaLogger
{
    private const string Tag = "Corelay";

    public static void Log(string? msg) => Write("i", msg);

    public static void LogWarning(string? msg) => Write("w", msg);

    public static void LogError(string? msg) => Write("e", msg);

    private static void Write(string level, string? message) =>
        AndroidTool.CallStatic<object>("android.util.Log", level, Tag, message ?? "");
}
