/// <summary>
/// Adds no members of its own, so all its behaviour comes from Manager.
/// </summary>
public class QualityManager : Manager;
