using Sarvil;

/// <summary>Pictures of characters for the screens.</summary>
[CustomLuaClass]
public class ActorShowImageUtil
{
    public static void Export(nint l) { }
}
