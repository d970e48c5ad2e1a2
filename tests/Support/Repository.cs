/*
 * Finds the repository's top folder once, on first use, by climbing from the test binaries to the
 * folder with the solution file, and gives the demo's content from there.
 */
namespace Corelay.TestSupport;

public static class Repository
{
    public static string Root { get; } = Find();

    /// <summary>The folder of the demo's readable sources.</summary>
    public static string DemoContent => Path.Combine(Root, "demo", "Content");

    /// <summary>Begins a content folder with the demo's tables alone, and so without preloads.</summary>
    public static void CopyDemoTables(string content)
    {
        foreach (string file in Directory.GetFiles(Path.Combine(DemoContent, "configs"), "*", SearchOption.AllDirectories))
        {
            string copy = Path.Combine(content, Path.GetRelativePath(DemoContent, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
        string preloads = Path.Combine(content, "configs", "preload.csv");
        // Keeps the heading alone, so the table still parses but has no rows.
        File.WriteAllText(preloads, File.ReadAllLines(preloads)[0] + "\n");
    }

    private static string Find()
    {
        // The base directory ends in a separator, so the first step up may only strip that.
        string folder = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(folder, "Corelay.slnx")))
            folder = Path.GetDirectoryName(folder)!;
        return folder;
    }
}
