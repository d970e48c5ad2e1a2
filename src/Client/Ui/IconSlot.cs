using Engine;

namespace Corelay.Ui;

/// <summary>A place that shows one loose icon at a time. The last request wins, and the file before it is given back.</summary>
/// <param name="show">Gets the icon, and null when there is none to show.</param>
public sealed class IconSlot(Action<Texture?> show)
{
    private ResHelper? _shown;
    private ResHelper? _coming;

    /// <summary>The path that was asked for last; null after <see cref="Clear"/>.</summary>
    public string? Path { get; private set; }

    /// <summary>The old icon stays until the new one is there, so that nothing flickers.</summary>
    public void Load(string path)
    {
        if (path == Path)
            return;
        Path = path;
        ResHelper.Put(_coming);
        _coming = ResHelper.Get();
        _coming.LoadIcon(path, icon =>
        {
            ResHelper? before = _shown;
            (_shown, _coming) = (_coming, null);
            if (icon is null)
                Path = null;
            show(icon);
            ResHelper.Put(before);
            return true;
        });
    }

    /// <summary>Shows nothing and gives everything back. The owner calls it at its end.</summary>
    public void Clear()
    {
        if (_shown is not null)
            show(null);
        ResHelper.Put(_shown);
        ResHelper.Put(_coming);
        (_shown, _coming, Path) = (null, null, null);
    }
}
