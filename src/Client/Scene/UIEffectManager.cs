/// <summary>
/// Adds nothing to Manager but a type of its own; its behaviour is all inherited.
/// </summary>
public class UIEffectManager : Manager;
