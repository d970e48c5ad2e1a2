using Engine;
using Sarvil;

// Cut-scenes.
public partial class Export2Lua
{
    /// <summary>Plays "configs/plot/plot_ID.txt" and then calls the function; neither while another plays, nor without the file.</summary>
    public static void PlayPlot(int id, LuaFunction? finished = null)
    {
        Main.main?.Rig(RbiType.ePlot, $"{id}", RbiState.eStart);
        Managers.Plot.PlayPlot(id, () =>
        {
            Main.main?.Rig(RbiType.ePlot, $"{id}", RbiState.eCompelete);
            CallOnce(finished);
        });
    }

    /// <summary>Ends the cut-scene at once, with everything where its last events would have left it.</summary>
    public static void StopPlot() => Managers.Plot.Stop();

    /// <summary>Hangs a copy of the object on the cut-scene's camera, if one plays.</summary>
    public static void SetPlotEffect(SceneObject effect) => Managers.Plot.SetEffect(effect);
}
