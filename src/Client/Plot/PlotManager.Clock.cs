using Corelay.Formats;
using Engine;

namespace Corelay.Plot;

// The plot's clock, which runs on game time, and the firing of what is due.
public sealed partial class PlotManager
{
    /// <summary>It outlasts the play: until the next plot is ready, the clock goes on counting from here.</summary>
    private double _readyAt;

    private static double Now => Runtime.Current.Clock.Time;

    /// <summary>Seconds since the plot became ready, without its holds. During a hold it runs on, and is set back afterwards.</summary>
    public float GetTime() => (float)(Now - _readyAt + (_play?.Skipped ?? 0));

    public void SkipTime(float length) => _play?.Skipped += length;

    /// <summary>Holds the plot until <see cref="ResumeTime"/>. Holds nest.</summary>
    public void PauseTime() => _play?.Holds.Push(Now);

    public void ResumeTime()
    {
        if (_play is { } play && play.Holds.TryPop(out double began) && play.Holds.Count == 0)
            play.Skipped -= Now - began;
    }

    /// <summary>The event that was last fired as a component.</summary>
    public PlotEvent? GetFiringEvent() => _play?.Firing;

    /// <summary>Whether an event of one of these types has fired and isn't complete.</summary>
    public bool HasLiveEvents(PlotEventType[] types)
    {
        if (Script is null)
            return false;
        foreach (PlotEvent e in Script.GetEvents())
        {
            if (e.IsFired() && !e.IsComplete() && Array.IndexOf(types, e.Type) >= 0)
                return true;
        }
        return false;
    }

    /// <returns>The event's component, if its type has one.</returns>
    public PlotEventBase? FirePlotEvent(PlotEvent plotEvent, int index)
    {
        if (_play is not { } play)
            return null;
        if (plotEvent.Type == PlotEventType.End)
        {
            // It never counts as fired, so it comes up again until the film is over.
            if (!HasLiveEvents(s_film))
                Stop();
            return null;
        }

        plotEvent.Fire();
        if (PlotEventComponents.Of(plotEvent.Type) is { } component)
            return FireComponent(play, plotEvent, index, component);
        if (plotEvent.Type == PlotEventType.CameraSave)
            SaveCamera();
        else
            ScriptCall.Run("PlotLua.OnFirePlotEvent", plotEvent.Type.ToString(), this, plotEvent);
        return null;
    }

    /// <summary>The hold is looked at once: what is due together with a blocking event still fires.</summary>
    private void FireDueEvents(Play play)
    {
        float time = GetTime();
        if (play.Holds.Count > 0)
        {
            FireWhileHeld(play.Script!, time);
            return;
        }
        foreach (PlotEvent e in play.Script!.GetEvents())
        {
            if (!play.IsRunning || e.GetTime() > time)
                return;
            if (!e.IsFired())
                FirePlotEvent(e, e.index);
        }
    }

    /// <summary>Only walks and turns go on, one after the other.</summary>
    private void FireWhileHeld(PlotScript script, float time)
    {
        foreach (PlotEvent e in script.GetEvents())
        {
            if (e.IsFired() || e.GetTime() > time || !e.CanWait)
                continue;
            if (script.IsWaitEventsComplete(e.index))
                FirePlotEvent(e, e.index);
            return;
        }
    }

    private PlotEventBase FireComponent(Play play, PlotEvent e, int index, Type component)
    {
        if (e.Type == PlotEventType.FullAnimation)
            CheckChars();
        play.Firing = e;
        PlotEventBase part = AddPart(play, $"event {index}", component);
        part.event_data = e;
        part.OnFire();
        play.ControlsCamera = e.Type switch
        {
            (>= PlotEventType.CameraMove and <= PlotEventType.CameraShock) or PlotEventType.FullAnimation => true,
            PlotEventType.CameraRelease => false,
            _ => play.ControlsCamera,
        };
        return part;
    }

    private PlotEventBase AddPart(Play play, string name, Type component)
    {
        var part = (PlotEventBase)PlotStage.AddChild(Transform, name).AddComponent(component);
        part.manager = this;
        play.Parts.Add(part);
        return part;
    }
}
