/// <summary>Cut-scenes.</summary>
public class PlotManager : Manager
{
    public bool IsPlaying() => false;
}
