namespace Corelay.Scene;

/// <summary>Draws the shadows of the actors. Nobody makes one yet.</summary>
public class ShadowCamera
{
    public static ShadowCamera? instance;

    public void UpdateOnce() { }
}
