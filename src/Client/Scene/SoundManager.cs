/// <summary>
/// Declares only a distinct type here; its state and behaviour are Manager's.
/// </summary>
public class SoundManager : Manager;
