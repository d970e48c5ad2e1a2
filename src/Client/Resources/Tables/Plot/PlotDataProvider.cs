namespace Corelay.Resources;

/// <summary>The parameters that the events of cut-scenes take, by event type.</summary>
public sealed class PlotDataProvider : IBaseProvider
{
    private readonly KeyedTable<int, PlotEventDef> _events = new("configs/plot/plotEventTyprInfo.csv", def => def.nId);

    public void Load() => _events.Load(
        def =>
        {
            def.sParam = def.sParamNames.Split(';');
            def.sParamType = def.sParamTypes.Split(';');
        });

    public PlotEventDef? GetPlotEventDef(int type) => _events.Find(type);
}

/// <summary>Cut-scene files list the values only; names and types stand here.</summary>
public sealed class PlotEventDef
{
    /// <summary>A <c>PlotEventType</c>.</summary>
    public int nId;

    public string sParamNames = "";
    public string[] sParam = [];

    /// <summary>A letter for each: I whole number, F number, s text, b truth value.</summary>
    public string sParamTypes = "";

    public string[] sParamType = [];
}
