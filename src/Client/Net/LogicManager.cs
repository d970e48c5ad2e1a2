/// <summary>
/// Gives Manager a distinct type and adds no members to it.
/// </summary>
public class LogicManager : Manager;
