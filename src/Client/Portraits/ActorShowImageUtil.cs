using Sarvil;

/// <summary>Pictures of characters for the screens. It makes none yet.</summary>
[CustomLuaClass]
public class ActorShowImageUtil
{
    public static void Export(nint l) { }
}
