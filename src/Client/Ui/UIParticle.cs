using Engine;

/// <summary>Clips effects to the masked panel they lie in.</summary>
public class UIParticle
{
    public static Camera? uiCamera { get; private set; }

    public static void SetUICamera(Camera? camera) => uiCamera = camera;
}
