using Engine;

namespace Corelay.Plot;

/// <summary>Files may name their scene, but a plot always plays in the one that is loaded.</summary>
public sealed class PlotEventSceneLoad : PlotEventBase
{
    public override void OnFire() => LoadSceneById(event_data.GetInt("res_id"), null);

    public void LoadSceneById(int id, Action? finish) { }
}

/// <summary>Plays a clip of an object of the scene. Nothing happens when either is missing.</summary>
public sealed class PlotEventSceneObjectAnim : PlotEventBase
{
    public override void OnFire()
    {
        if (event_data.GetString("obj_path") is { Length: > 0 } path && event_data.GetString("clip_name") is { Length: > 0 } clip)
            SceneObject.Find(path)?.GetComponent<Animation>()?.Play(clip);
    }
}

/// <summary>Tells the dungeon's scripts ahead of the end that the plot is done.</summary>
public sealed class PlotEventPreEnd : PlotEventBase
{
    public override void OnFire()
    {
        // The script comes last: it may end this plot and start another.
        event_data.Complete();
        manager.SetPreStop();
        ScriptCall.Run("DupModule.CompletePlot");
    }
}
