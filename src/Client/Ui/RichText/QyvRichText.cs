using Engine;
using Sarvil;

/// <summary>Texts with colours, links and pictures. It shows nothing yet.</summary>
[CustomLuaClass]
public class QyvRichText : Graphic
{
    public static bool editorMode;
    public static Func<string, Type, EngineObject?>? assetDelegate;

    public static void Init() { }
}
