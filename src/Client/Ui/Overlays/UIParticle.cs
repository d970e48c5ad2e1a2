using Engine;

namespace Corelay.Ui;

/// <summary>Clips effects to the masked panel they lie in. It knows its camera, but clips nothing yet.</summary>
public class UIParticle
{
    public static Camera? uiCamera { get; private set; }

    public static void SetUICamera(Camera? camera) => uiCamera = camera;
}
