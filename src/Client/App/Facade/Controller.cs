using Engine;

namespace Corelay.App;

public interface IController
{
    void RegisterCommand(string messageName, Type commandType);
    void RegisterViewCommand(IView view, List<string> commandNames);
    void ExecuteCommand(IMessage message);
    void RemoveCommand(string messageName);
    void RemoveViewCommand(IView view, List<string> commandNames);
    bool HasCommand(string messageName);
}

/// <summary>
/// Maps a notification's name to the command that it runs, or else to the views that want to hear of it.
/// A name with a command never reaches views.
/// </summary>
public class Controller : IController
{
    private readonly Lock _lock = new();
    private readonly Dictionary<string, Type> _commands = [];

    /// <summary>In the order in which the views came. A view stays here even when it has unsubscribed from everything.</summary>
    private readonly List<(IView View, List<string> Names)> _views = [];

    public static IController Instance => Runtime.Current.Get<Controller>();

    public virtual void RegisterCommand(string messageName, Type commandType)
    {
        lock (_lock)
            _commands[messageName] = commandType;
    }

    public virtual bool HasCommand(string messageName)
    {
        lock (_lock)
            return _commands.ContainsKey(messageName);
    }

    public virtual void RemoveCommand(string messageName)
    {
        lock (_lock)
            _commands.Remove(messageName);
    }

    public virtual void RegisterViewCommand(IView view, List<string> commandNames)
    {
        lock (_lock)
        {
            if (NamesOf(view) is not { } names)
                _views.Add((view, [.. commandNames]));
            else
                names.AddRange(commandNames.Distinct().Except(names).ToList());
        }
    }

    public virtual void RemoveViewCommand(IView view, List<string> commandNames)
    {
        lock (_lock)
        {
            if (NamesOf(view) is { } names)
                commandNames.ForEach(name => names.Remove(name));
        }
    }

    public virtual void ExecuteCommand(IMessage message)
    {
        Type? command;
        List<IView>? views = null;
        lock (_lock)
        {
            if (!_commands.TryGetValue(message.Name, out command))
                views = [.. _views.Where(v => v.Names.Contains(message.Name)).Select(v => v.View)];
        }
        if (command != null)
            (Activator.CreateInstance(command) as ICommand)?.Execute(message);
        views?.ForEach(view => view.OnMessage(message));
    }

    private List<string>? NamesOf(IView view) => _views.Find(v => ReferenceEquals(v.View, view)).Names;
}
