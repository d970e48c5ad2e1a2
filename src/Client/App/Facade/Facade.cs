using Engine;

namespace Corelay.App;

/// <summary>
/// Where everything finds the long-lived managers by their registered names, and sends named notifications.
/// Main thread only.
/// </summary>
public class Facade
{
    private IController? _controller;

    protected IController Commands => _controller ??= Controller.Instance;

    /// <summary>The object "GameManager" of the first scene, which carries every manager.</summary>
    public static SceneObject AppGameManager
    {
        get
        {
            if (!State.GameManager.IsAlive())
                State.GameManager = SceneObject.Find("GameManager");
            return State.GameManager ?? throw new InvalidOperationException("The first scene has no object \"GameManager\".");
        }
    }

    public virtual void InitFramework() => _controller ??= Controller.Instance;

    public virtual void RegisterCommand(string commandName, Type commandType) => Commands.RegisterCommand(commandName, commandType);

    public virtual void RemoveCommand(string commandName) => Commands.RemoveCommand(commandName);

    public virtual bool HasCommand(string commandName) => Commands.HasCommand(commandName);

    public void RegisterMultiCommand(Type commandType, params string[] commandNames)
    {
        foreach (string name in commandNames)
            RegisterCommand(name, commandType);
    }

    public void RemoveMultiCommand(params string[] commandNames)
    {
        foreach (string name in commandNames)
            RemoveCommand(name);
    }

    public void SendMessageCommand(string message, object? body = null) => Commands.ExecuteCommand(new Message(message, body));

    /// <summary>Adds the manager to the object "GameManager", unless one is registered under the name.</summary>
    public T AddManager<T>(string typeName) where T : Component, new()
    {
        if (State.Managers.TryGetValue(typeName, out object? known))
            return (T)known;
        T manager = AppGameManager.AddComponent<T>();
        State.Managers.Add(typeName, manager);
        return manager;
    }

    /// <summary>The manager of that name, or null when none is registered.</summary>
    public T? GetManager<T>(string typeName) where T : class => State.Managers.TryGetValue(typeName, out object? known) ? (T)known : null;

    public void RemoveManager(string typeName)
    {
        if (State.Managers.Remove(typeName, out object? known))
            EngineObject.Destroy(known as Component);
    }

    public void InitializeManagers()
    {
        foreach (object manager in State.Managers.Values.ToArray())
            ((Manager)manager).Initialize();
    }

    /// <summary>In the order of registration too.</summary>
    public void UninitializeManagers()
    {
        foreach (object manager in State.Managers.Values.ToArray())
            ((Manager)manager).Uninitialize();
    }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public SceneObject? GameManager;
        /// <summary>In the order of registration, in which the managers are also initialised.</summary>
        public readonly OrderedDictionary<string, object> Managers = [];
    }
}

/// <summary>The one facade of the client.</summary>
public class AppFacade : Facade
{
    public static AppFacade Instance => Runtime.Current.Get(static () =>
    {
        var facade = new AppFacade();
        facade.InitFramework();
        return facade;
    });

    public override void InitFramework()
    {
        base.InitFramework();
        RegisterCommand(NotiConst.START_UP, typeof(StartUpCommand));
    }

    /// <summary>Creates the managers, once: the command is gone afterwards.</summary>
    public void StartUp()
    {
        SendMessageCommand(NotiConst.START_UP);
        RemoveMultiCommand(NotiConst.START_UP);
    }
}
