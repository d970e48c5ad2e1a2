using System.Collections;
using Engine;

namespace Corelay.App;

/// <summary>Ends its object some seconds of game time after it appeared. Templates carry it.</summary>
public class DelayDestroy : Component
{
    public float delay;

    protected override void OnFirstFrame() => StartRoutine(WaitAndDestroy());

    private IEnumerator WaitAndDestroy()
    {
        yield return new WaitSeconds(delay);
        Destroy(SceneObject);
    }
}
