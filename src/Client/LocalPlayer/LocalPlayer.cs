namespace Corelay.LocalPlay;

/// <summary>The player's own actor. Nobody makes one yet.</summary>
public class LocalPlayer : CustomActor, IDisposable
{
    public static float MaxAutoFighDist = 10;

    public int targetType;

    public void SetPickUpTypes(string types) { }

    public void Dispose() { }
}
