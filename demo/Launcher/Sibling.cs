using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Corelay.Demo.Launcher;

/// <summary>A program that was built into this one's folder.</summary>
internal static class Sibling
{
    /// <summary>Runs it on the same .NET as this program. What it writes as errors is the caller's to read.</summary>
    public static ProcessStartInfo StartInfo(string program, string workingFolder, IEnumerable<string> arguments, bool readsOutput = false)
    {
        string dotnet = Path.GetFullPath(Path.Combine(RuntimeEnvironment.GetRuntimeDirectory(), "..", "..", "..", "dotnet"));
        return new ProcessStartInfo(dotnet, [Path.Combine(AppContext.BaseDirectory, program + ".dll"), .. arguments])
        {
            WorkingDirectory = workingFolder,
            RedirectStandardOutput = readsOutput,
            RedirectStandardError = true,
        };
    }
}
