/*
 * Destruction takes two steps: Mark flags the target at once, and End runs its last hooks and then
 * takes it out of its tree or releases the asset. Destroy marks the target and queues it in
 * _ending for EndDestroyed, or parks it in _delayed until RunDelayedDestroys finds its time
 * reached and calls Destroy again without a delay. DestroyNow does both steps within the call.
 */
using System.Diagnostics.CodeAnalysis;

namespace Engine;

public sealed partial class Scenes
{
    private readonly List<EngineObject> _ending = [];
    private readonly List<(double Time, EngineObject Target)> _delayed = [];

    internal void Destroy(EngineObject? target, float delaySeconds)
    {
        if (!CanBeDestroyed(target))
            return;
        if (delaySeconds > 0)
        {
            // With Clock.Time at 10 and a delay of 2.5 the entry is due at 12.5; until then the
            // target stays unmarked.
            _delayed.Add((Runtime.Current.Clock.Time + delaySeconds, target));
            return;
        }

        Mark(target);
        _ending.Add(target);
    }

    internal void DestroyNow(EngineObject? target, bool assetsToo)
    {
        if (!CanBeDestroyed(target))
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
        for (int i = 0; i < _delayed.Count; i++)
        {
            if (_delayed[i].Time <= now)
                Destroy(_delayed[i].Target, 0);
        }

        // Besides the entries just carried out, this drops those whose target was destroyed in
        // another way before its time.
        _delayed.RemoveAll(d => d.Target.IsDestroyed);
    }

    /// <summary>Runs the last hooks of everything that was destroyed in this frame, and of what those hooks destroy.</summary>
    internal void EndDestroyed()
    {
        // Count is read anew on each turn, so a target that a hook adds to _ending ends in this
        // same pass; a foreach would throw on the change.
        for (int i = 0; i < _ending.Count; i++)
            End(_ending[i]);
        _ending.Clear();
    }

    /// <summary>Built-in shaders serve every material and every run.</summary>
    private static bool CanBeDestroyed([NotNullWhen(true)] EngineObject? target) =>
        target.IsAlive() && target is not Shader { Source: null };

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
                // Leaving comes after End, so that the hooks still find the object in its place in
                // the tree.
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
