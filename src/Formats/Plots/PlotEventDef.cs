namespace Corelay.Formats;

/// <summary>The parameters of one type of event. Plot files give the values by position; names and kinds stand here.</summary>
public sealed class PlotEventDef
{
    public const string Table = "configs/plot/plotEventTyprInfo.csv";

    /// <summary>A <see cref="PlotEventType"/>.</summary>
    public int nId;

    public string sParamNames = "";
    public string[] sParam = [];

    /// <summary>A letter for each: I integer, F float, s text, b boolean.</summary>
    public string sParamTypes = "";

    public string[] sParamType = [];

    /// <summary>Splits the two lists, once the row is read.</summary>
    public void Build() => (sParam, sParamType) = (sParamNames.Split(';'), sParamTypes.Split(';'));
}
