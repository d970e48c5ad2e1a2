using Engine;
using Sarvil;

/// <summary>A list of rows that are made as they come into view. It has its switches, but no rows yet.</summary>
[CustomLuaClass]
public class ListBox : Component
{
    public static bool bShowListOnCreate;
    public static int nListBoxStaticBreakTime;
}
