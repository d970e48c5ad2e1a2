using Engine;
using Sarvil;

/// <summary>Texts with colours, links and pictures. It shows nothing yet.</summary>
[CustomLuaClass]
public class QyvRichText : Graphic
{
    public static bool editorMode;
    public static Func<string, Type, EngineObject?>? assetDelegate { get => State.AssetDelegate; set => State.AssetDelegate = value; }

    public static void Init() { }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public Func<string, Type, EngineObject?>? AssetDelegate;
    }
}
