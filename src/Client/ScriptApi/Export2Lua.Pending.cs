public partial class Export2Lua
{
    /// <summary>
    /// Starts true, so the first flip in SMap hides the scenery.
    /// </summary>
    public static bool smapShow = true;
}
