/// <summary>
/// Adds nothing to Manager beyond a distinct type of its own.
/// </summary>
public class CustomSceneManager : Manager;
