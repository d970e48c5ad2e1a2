/// <summary>Pictures of characters for the screens.</summary>
public class ActorShowImageUtil
{
    public static void Export(nint l) { }
}
