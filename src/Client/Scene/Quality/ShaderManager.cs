using System.Collections;
using Engine;

namespace Corelay.Scene;

/// <summary>The shaders of the package. It loads none yet.</summary>
public class ShaderManager : Manager
{
    public IEnumerator LoadShaders()
    {
        yield break;
    }

    public Material? GetMaterialUIFocusMask() => null;
}
