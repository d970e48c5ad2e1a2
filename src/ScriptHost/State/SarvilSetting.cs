using System.Text.Json;
using Engine;

namespace Sarvil;

public enum EOL { Native, CRLF, CR, LF }

public enum JITBUILDTYPE { none, X86, X64, GC64 }

/// <summary>
/// Settings for tools that write wrappers: the built-in JSON text "setting", or the defaults. The running game reads none.
/// </summary>
public sealed class SarvilSetting
{
    public static SarvilSetting Instance => Runtime.Current.Get(Load);

    public EOL eol { get; set; }

    public bool exportExtensionMethod { get; set; } = true;

    public string GeneratedFolder { get; set; } = "Assets/Tolk/LuaObject/";

    public bool PrintTrace { get; set; } = true;

    public JITBUILDTYPE jitType { get; set; }

    private static SarvilSetting Load() =>
        (Runtime.Current.Assets.BuiltIn<TextAsset>("setting") is { } stored ? JsonSerializer.Deserialize<SarvilSetting>(stored.Text) : null)
            ?? new();
}
