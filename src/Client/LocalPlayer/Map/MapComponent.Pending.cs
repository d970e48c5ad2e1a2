/*
 * Lets callers hold a map component and call it, while its methods take their arguments and change
 * nothing.
 */
using Engine;

public class MapInfo : Component;

public class MapComponent : Component
{
    public static float cameraAngle;

    public void SetSceneId(int sceneId) { }
    public void OnRenderForRun() { }
    public void SetMapInfo(MapInfo? info) { }
    public void LoadBg(Image? image) { }
}
