/// <summary>
/// Has an empty body: whatever an instance does is inherited from Manager.
/// </summary>
public class ShaderManager : Manager;
