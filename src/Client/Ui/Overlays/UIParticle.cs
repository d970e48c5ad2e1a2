using Engine;

namespace Corelay.Ui;

/// <summary>Clips effects to the masked panel they lie in. It knows its camera, but clips nothing yet.</summary>
public class UIParticle : Component
{
    public static Camera? uiCamera { get => State.UiCamera; private set => State.UiCamera = value; }

    public static void SetUICamera(Camera? camera) => uiCamera = camera;

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public Camera? UiCamera;
    }
}
