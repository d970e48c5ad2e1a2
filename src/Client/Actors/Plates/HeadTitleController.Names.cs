using Engine;

namespace Corelay.Actors;

// The three lines of text and their colours. They understand markup: see PlateText.Escape for what players chose.
public sealed partial class HeadTitleController
{
    private const string DefaultNameColor = "0xFEF0CB";

    private static readonly Color32[] s_qualityColors =
    [
        new(221, 214, 214, 255), new(41, 248, 55, 255), new(115, 169, 253, 255),
        new(200, 67, 223, 255), new(255, 160, 10, 255), new(227, 88, 85, 255),
    ];

    private string _name = "";
    private string _militaryName = "";
    private string _unionName = "";
    private string _celebrityName = "";
    private string? _nameColor;
    private (string? Top, string? Bottom) _gradient;

    /// <summary>White for a quality that items don't have.</summary>
    public static Color GetColorByQuality(int quality) =>
        quality >= 0 && quality < s_qualityColors.Length ? s_qualityColors[quality] : Color.White;

    /// <summary>The union name stands above the name, and the celebrity name above both.</summary>
    public void UpdateName(string? name, string? unionName, string? celebrityName)
    {
        (_name, _unionName, _celebrityName) = (name ?? "", unionName ?? "", celebrityName ?? "");
        if (IsLoaded)
            RefreshNames();
        else if (Shows(HeadTitleShowType.eName))
            Load();
    }

    /// <summary>The rank follows the name in the same line.</summary>
    public void ShowMilitaryName(string? name)
    {
        _militaryName = name ?? "";
        RefreshNames();
    }

    /// <summary>RRGGBB or RRGGBBAA. A new colour also ends a fade.</summary>
    public void UpdateNameColor(string? color)
    {
        if (color == _nameColor)
            return;
        _nameColor = color;
        SetShowCanvasGroupAlpha(1);
        ApplyNames();
    }

    /// <summary>The colours of the celebrity name.</summary>
    public void SetGradientColor(string? top, string? bottom)
    {
        _gradient = (top, bottom);
        ApplyNames();
    }

    /// <summary>Colours come from tables and scripts, which may give none or a bad one.</summary>
    private static Color? ReadColor(string? hex)
    {
        if (string.IsNullOrEmpty(hex))
            return null;
        try
        {
            return Util.HexToColor(hex);
        }
        catch (Exception e) when (e is FormatException or ArgumentException)
        {
            Runtime.Current.Log.WriteOnce(LogKind.Warning, $"A name plate was given \"{hex}\" for a colour");
            return null;
        }
    }

    private void ClearNames() =>
        (_name, _militaryName, _unionName, _celebrityName, _nameColor, _gradient) = ("", "", "", "", DefaultNameColor, default);

    private void RefreshNames()
    {
        if (!IsLoaded)
            return;
        ApplyNames();
        updateView();
    }

    private void ApplyNames()
    {
        if (!IsLoaded || View is not { } view)
            return;
        view.Name.Value = _name + _militaryName;
        view.Name.Color = ReadColor(_nameColor) ?? Util.HexToColor(DefaultNameColor);
        view.Union.Value = _unionName;
        view.Celebrity.Value = _celebrityName;
        if (ReadColor(_gradient.Top) is { } top)
            view.Gradient?.SetNewColor(top, ReadColor(_gradient.Bottom) ?? top);
        else
            view.Gradient?.SetNewColor(view.DefaultGradient.Top, view.DefaultGradient.Bottom);
    }
}
