/*
 * Loads each plot_*.txt beside the event table into a dictionary by file path, with the table's
 * rows as the definitions of the event types.
 */
using Corelay.Formats;

namespace Corelay.Demo.Packer;

/// <summary>Reads the cut-scenes with the client's reader, and lets less pass than the client does.</summary>
internal static class PlotFiles
{
    /// <summary>The plot of each file.</summary>
    public static Dictionary<string, PlotScript> ReadChecked(string content)
    {
        string tableFile = Path.Combine(content, PlotEventDef.Table);
        // Content without the table has no plots; that is no mistake.
        if (!File.Exists(tableFile))
            return [];
        var table = new CSVDocument();
        table.LoadFromBytes(File.ReadAllBytes(tableFile));
        List<PlotEventDef> rows = [.. table.Read<PlotEventDef>()];
        rows.ForEach(row => row.Build());
        try
        {
            // GetFiles promises no order; sorting makes the first mistake reported the same each
            // time.
            return Directory.GetFiles(Path.GetDirectoryName(tableFile)!, "plot_*.txt").Order().ToDictionary(file => file, Read);
        }
        catch (PlotFormatException mistake)
        {
            throw new ContentException(mistake.Message);
        }

        // An event type without a row gives the reader null.
        PlotScript Read(string file) =>
            PlotScript.Load(new PlotReader(File.ReadAllBytes(file), file, type => rows.Find(row => row.nId == type)) { IsStrict = true });
    }
}
