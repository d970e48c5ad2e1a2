namespace Corelay.Scene;

/// <summary>Sounds of the screens. It plays none yet.</summary>
public class UISoundManager : Manager;
