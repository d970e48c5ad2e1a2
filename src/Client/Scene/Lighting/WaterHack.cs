using Engine;

namespace Corelay.Scene;

/// <summary>Gives the water on its object the shader that draws the upper side only.</summary>
public sealed class WaterHack : Component
{
    protected override void OnFirstFrame()
    {
        if (Shader.Find(ShaderManager.ShaderWaterOneSided) is { } shader)
            GetComponent<MeshRenderer>()?.Material?.Shader = shader;
    }
}
