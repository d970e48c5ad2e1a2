namespace Corelay.Plot;

/// <summary>Cut-scenes. None can be played yet.</summary>
public class PlotManager : Manager
{
    public bool IsPlaying() => false;
}
