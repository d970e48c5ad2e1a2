namespace Engine;

public sealed partial class Scenes
{
    private readonly List<EngineObject> ending = [];
    private readonly List<(double Time, EngineObject Target)> delayed = [];

    internal void Destroy(EngineObject? target, float delaySeconds)
    {
        if (!target.IsAlive())
            return;
        if (delaySeconds > 0)
        {
            delayed.Add((Runtime.Current.Clock.Time + delaySeconds, target));
            return;
        }

        Mark(target);
        ending.Add(target);
    }

    internal void DestroyNow(EngineObject? target, bool assetsToo)
    {
        if (!target.IsAlive())
            return;
        if (target is not (SceneObject or Component) && !assetsToo)
        {
            Log.Warning($"{target} is an asset and was not destroyed: the call did not ask for assets.");
            return;
        }

        Mark(target);
        End(target);
    }

    /// <summary>Destroy calls whose delay has passed take effect.</summary>
    internal void RunDelayedDestroys()
    {
        double now = Runtime.Current.Clock.Time;
        for (int i = 0; i < delayed.Count; i++)
        {
            if (delayed[i].Time <= now)
                Destroy(delayed[i].Target, 0);
        }

        delayed.RemoveAll(d => d.Target.IsDestroyed);
    }

    /// <summary>Runs the last hooks of everything that was destroyed in this frame, and of what those hooks destroy.</summary>
    internal void EndDestroyed()
    {
        for (int i = 0; i < ending.Count; i++)
            End(ending[i]);
        ending.Clear();
    }

    private static void Mark(EngineObject target)
    {
        switch (target)
        {
            case Transform transform: transform.SceneObject.MarkDestroyed(); break;
            case SceneObject o: o.MarkDestroyed(); break;
            case Component component: component.MarkDestroyed(); break;
            default: target.IsDestroyed = true; break;
        }
    }

    private static void End(EngineObject target)
    {
        switch (target)
        {
            case Transform transform:
                End(transform.SceneObject);
                break;
            case SceneObject o:
                o.End();
                o.Transform.Leave();
                break;
            case Component component:
                component.End();
                component.SceneObject.Detach(component);
                break;
            default:
                target.ReleaseAsset();
                break;
        }
    }
}
