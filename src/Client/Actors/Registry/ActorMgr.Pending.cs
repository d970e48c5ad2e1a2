/*
 * Answers questions about actors with nobody: the lookup yields null, the walk is empty and the
 * other methods do nothing, while CustomActor holds an id and nullable scene references.
 */
using Engine;

namespace Corelay.Actors;

public partial class ActorMgr
{
    public static bool bDisableCameraRotateCache;

    public static IEnumerable<CustomActor> Actors => [];

    public static CustomActor? GetActor(uint globalId) => null;

    public static void LateUpdateActor(float time) { }

    public static void ShowStaticShadow(bool show) { }

    public static void DestroySceneTriggers() { }
}

public class CustomActor
{
    public uint globalId;
    public Transform? TF;
    public SceneObject? model;
    public SceneObject? mountModel;
}
