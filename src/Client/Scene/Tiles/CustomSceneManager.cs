namespace Corelay.Scene;

/// <summary>Looks after the things of a scene. It does nothing yet.</summary>
public class CustomSceneManager : Manager;
