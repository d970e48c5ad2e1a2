namespace Corelay.Scene;

/// <summary>A change of scene, with the place where the player arrives.</summary>
public class SceneEventArgs(int oldSceneId, int newSceneId, int x, int y) : EventArgs
{
    public int oldSceneId = oldSceneId;
    public int newSceneId = newSceneId;
    public int x = x;
    public int y = y;
}
