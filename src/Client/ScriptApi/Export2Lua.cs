/// <summary>The host functions that scripts call by their global names.</summary>
public static class Export2Lua
{
    public static void Export(nint l) { }

    public static bool IsSimulate() => false;
}
