namespace Corelay.Demo.Server;

public static class LogLines
{
    /// <summary>With a full disk or a closed terminal the line is lost, and the game goes on.</summary>
    public static void TryWriteLine(this TextWriter log, string line)
    {
        try
        {
            log.WriteLine(line);
        }
        catch (IOException)
        {
            // There is nowhere left to tell it.
        }
    }
}
