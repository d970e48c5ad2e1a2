/// <summary>
/// Three distinct command types that take all their behaviour from ControllerCommand.
/// </summary>
public class SocketCommand : ControllerCommand;

public class SocketLuaCommand : ControllerCommand;

public class SocketRawCommand : ControllerCommand;
