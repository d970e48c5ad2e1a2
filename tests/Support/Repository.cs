namespace Corelay.TestSupport;

public static class Repository
{
    public static string Root { get; } = Find();

    /// <summary>The folder of the demo's readable sources.</summary>
    public static string DemoContent => Path.Combine(Root, "demo", "Content");

    private static string Find()
    {
        string folder = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(folder, "Corelay.slnx")))
            folder = Path.GetDirectoryName(folder)!;
        return folder;
    }
}
