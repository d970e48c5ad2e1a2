using Corelay.Formats;

namespace Corelay.Resources;

/// <summary>The parameters that the events of cut-scenes take, by event type.</summary>
public sealed class PlotDataProvider : IBaseProvider
{
    private readonly KeyedTable<int, PlotEventDef> _events = new(PlotEventDef.Table, def => def.nId);

    public void Load() => _events.Load(def => def.Build());

    public PlotEventDef? GetPlotEventDef(int type) => _events.Find(type);
}
