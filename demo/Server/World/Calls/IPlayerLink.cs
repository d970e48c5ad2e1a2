namespace Corelay.Demo.Server;

/// <summary>The way to one client. Nothing here waits for him.</summary>
public interface IPlayerLink
{
    /// <summary>A message of the scene server, with its id.</summary>
    void Send(ReadOnlySpan<byte> message);

    void Call(ToClient call);

    /// <summary>Ends the link after all that was sent.</summary>
    void Close();
}
