public partial class Export2Lua
{
    /// <summary>
    /// Has an empty body: it reads no argument and leaves the cursor as it was.
    /// </summary>
    public static void SetCursor(string? path, float x, float y, int mode, bool show) { }
}
