using Engine;

/// <summary>Texts with colours, links and pictures.</summary>
public class QyvRichText
{
    public static bool editorMode;
    public static Func<string, Type, EngineObject?>? assetDelegate;

    public static void Init() { }
}
