namespace Corelay.Resources;

/// <summary>Writes files so that a crash leaves the old one or the new one, and never half of it.</summary>
internal static class SafeFile
{
    private const string UnfinishedExtension = ".part";

    private static int s_count;

    /// <summary>
    /// Lets <paramref name="write"/> fill a file beside the target, which then takes the target's place. Of two at a time
    /// for one target, the later one to finish stays.
    /// </summary>
    public static async Task WriteAsync(string path, Func<Stream, Task> write)
    {
        string unfinished = $"{path}.{Interlocked.Increment(ref s_count)}{UnfinishedExtension}";
        try
        {
            await using (var file = new FileStream(unfinished, FileMode.Create, FileAccess.Write, FileShare.None, 1 << 16, useAsync: true))
                await write(file);
            File.Move(unfinished, path, overwrite: true);
        }
        catch
        {
            File.Delete(unfinished);
            throw;
        }
    }

    /// <summary>The same for a small file, within the call.</summary>
    public static void Write(string path, byte[] bytes) =>
        Task.Run(() => WriteAsync(path, file => file.WriteAsync(bytes).AsTask())).GetAwaiter().GetResult();

    /// <summary>Removes what an earlier run didn't finish.</summary>
    public static void RemoveUnfinished(string folder)
    {
        foreach (string file in Directory.EnumerateFiles(folder, "*" + UnfinishedExtension))
            File.Delete(file);
    }
}
