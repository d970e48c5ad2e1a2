using Engine;
using Sarvil;

namespace Corelay.Platform;

/// <summary>What a crash report would say about who was playing. The desktop has no such service, so it is only kept.</summary>
[CustomLuaClass("CrashReports")]
public sealed class CrashReports
{
    public static CrashReports Instance => Runtime.Current.Get<CrashReports>();

    public string UserId { get; set; } = "";

    public Dictionary<string, string> SceneData { get; } = [];

    /// <summary>How far a start in the stores' review mode got.</summary>
    public List<string> ReviewLog { get; } = [];

    /// <summary>The last telemetry mark that the review mode kept back.</summary>
    internal string ReviewNote { get; set; } = "";
}
