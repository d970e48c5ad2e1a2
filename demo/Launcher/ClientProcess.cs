using System.Diagnostics;
using System.Text.RegularExpressions;
using Corelay.Demo.Server;

namespace Corelay.Demo.Launcher;

/// <summary>Runs the client in a folder, keeps its log there, and shows on the terminal what goes wrong as it happens.</summary>
public static partial class ClientProcess
{
    /// <summary>Lua's longest traceback has 23 lines.</summary>
    private const int LinesOfAnEntry = 30;
    private const int NotStarted = 1, BadOptions = 2, Interrupted = 130;

    /// <summary>After a script's traceback the log tells the variables of each level.</summary>
    private const string FirstVariables = "- stack1";

    public static bool IsRunning { get; private set; }

    /// <summary>Answers the client's exit code.</summary>
    public static int Run(string folder, IEnumerable<string> options, TextWriter terminal)
    {
        string logFile = Path.Combine(folder, "log.txt");

        // Without a buffer nothing is left over that a full disk would refuse at the end.
        var unbuffered = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write, BufferSize = 0 };
        using var log = new StreamWriter(logFile, unbuffered) { AutoFlush = true };
        terminal.TryWriteLine($"Starting the game. Its log is {Path.GetRelativePath(".", logFile)}");
        using Process client = Process.Start(Sibling.StartInfo("Corelay", folder, options))!;
        IsRunning = true;

        // What the client says before its first log entry is meant for the user: its usage, a missing library.
        int linesToShow = int.MaxValue;
        bool hasLogged = false;
        while (client.StandardError.ReadLine() is { } line)
        {
            log.TryWriteLine(line);
            if (Entry().IsMatch(line))
                (hasLogged, linesToShow) = (true, Trouble().IsMatch(line) ? LinesOfAnEntry : 0);
            else if (line.StartsWith(FirstVariables, StringComparison.Ordinal))
                linesToShow = 0;
            if (!OnlyForTheLog().IsMatch(line) && linesToShow-- > 0)
                terminal.TryWriteLine(line);
        }
        client.WaitForExit();
        IsRunning = false;

        // A client that couldn't begin has said all that there is to say.
        bool wasRefused = client.ExitCode is BadOptions || (client.ExitCode is NotStarted && !hasLogged);
        if (client.ExitCode is not (0 or Interrupted) && !wasRefused)
            terminal.TryWriteLine("The game ended badly. Send its log with your report.");
        return client.ExitCode == Interrupted ? 0 : client.ExitCode;
    }

    [GeneratedRegex(@"^(\d\d:\d\d:\d\d\.\d+ \w+: |Unhandled exception)")]
    private static partial Regex Entry();

    [GeneratedRegex(@"^(\S+ (Error|Assertion|Exception): |\S+ Warning: The start has stopped|Unhandled exception)")]
    private static partial Regex Trouble();

    /// <summary>The client's own frames, and the sound library, which has much to say on a machine without a sound card.</summary>
    [GeneratedRegex(@"^( +at | *--- End of |ALSA lib )")]
    private static partial Regex OnlyForTheLog();
}
