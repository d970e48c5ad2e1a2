namespace Corelay.App;

/// <summary>A named notification with an optional body.</summary>
public interface IMessage
{
    string Name { get; }
    object? Body { get; set; }
    string? Type { get; set; }
    string ToString();
}

/// <summary>Runs when its notification is sent. Every notification gets a fresh one.</summary>
public interface ICommand
{
    void Execute(IMessage message);
}

/// <summary>Is told of the notifications it subscribed to.</summary>
public interface IView
{
    void OnMessage(IMessage message);
}

public class Message(string name, object? body = null, string? type = null) : IMessage
{
    public string Name { get; } = name;
    public object? Body { get; set; } = body;
    public string? Type { get; set; } = type;

    public override string ToString() =>
        $"Notification Name: {Name}\nBody:{Body ?? "null"}\nType:{Type ?? "null"}";
}

/// <summary>The base of the commands.</summary>
public class ControllerCommand : ICommand
{
    public virtual void Execute(IMessage message) { }
}
