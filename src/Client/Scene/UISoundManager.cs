/// <summary>
/// A distinct type over Manager without members, so changes to Manager reach it directly.
/// </summary>
public class UISoundManager : Manager;
