namespace Corelay.Scene;

/// <summary>Effects on the screens. It shows none yet.</summary>
public class UIEffectManager : Manager;
