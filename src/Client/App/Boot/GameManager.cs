/// <summary>
/// Adds no behaviour to Manager; the type alone gives the component a registration of its own.
/// </summary>
public class GameManager : Manager;
