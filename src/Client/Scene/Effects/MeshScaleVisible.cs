using Engine;

namespace Corelay.Scene;

/// <summary>Hides the meshes of its tree while a clip scales the object to almost nothing.</summary>
public sealed class MeshScaleVisible : Component
{
    private const float SmallestShown = 0.01f;

    private bool _isShown = true;

    public void SetMeshEnable(bool enable)
    {
        _isShown = enable;
        foreach (MeshRenderer mesh in SceneObject.GetComponentsInChildren<MeshRenderer>())
            mesh.Enabled = enable;
    }

    protected override void OnFrame()
    {
        if (Transform.LocalScale.X > SmallestShown != _isShown)
            SetMeshEnable(!_isShown);
    }
}
