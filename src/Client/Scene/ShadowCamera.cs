/// <summary>Draws the shadows.</summary>
public class ShadowCamera
{
    public static ShadowCamera? instance;

    public void UpdateOnce() { }
}
