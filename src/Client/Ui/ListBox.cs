/// <summary>A list of rows that are made as they come into view.</summary>
public class ListBox
{
    public static bool bShowListOnCreate;
    public static int nListBoxStaticBreakTime;
}
