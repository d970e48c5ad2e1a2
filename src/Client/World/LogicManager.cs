using System.Collections;
using Engine;
using Sarvil;

/// <summary>What the scene server says, and what it is told.</summary>
[CustomLuaClass]
public class LogicManager : Manager
{
    public static float packetInvalidDistance;

    /// <summary>Draws the screens.</summary>
    public static Camera? UiCamera => SceneObject.Find("UICamera")?.GetComponent<Camera>();

    public static WWWSpeechManager SpeechManager { get; } = new();
}
