using Corelay.Formats;

namespace Corelay.Net;

/// <summary>Tells the scripts of an event of the link.</summary>
public class SocketCommand : ControllerCommand
{
    public override void Execute(IMessage message)
    {
        if (message.Body is { } body)
        {
            var (ev, buffer) = (KeyValuePair<NetworkEvent, ByteBuffer>)body;
            Util.CallMethod("Network", "OnSocket", (int)ev, buffer);
        }
    }
}

/// <summary>Hands a payload to the scripts as a call.</summary>
public class SocketLuaCommand : ControllerCommand
{
    public override void Execute(IMessage message)
    {
        if (message.Body is { } body)
            LuaRpc.CltLogicLuaRpc?.UnPackProtocol(GameConnection.Instance.GetConnId(), (ByteBuffer)body);
    }
}

/// <summary>Hands a payload to the handlers of scene messages.</summary>
public class SocketRawCommand : ControllerCommand
{
    public override void Execute(IMessage message)
    {
        if (message.Body is { } body)
            MessageDispatcher.CltLogicDispatcher.Dispatch((ByteBuffer)body);
    }
}
