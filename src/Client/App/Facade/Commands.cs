/*
 * Builds the client's managers and passes connection changes on to them. AppFacade.StartUp sends
 * START_UP, for which the Controller creates a StartUpCommand; that registers the other commands
 * first and then the managers. From then on INIT_MANAGERS and UNINIT_MANAGERS take the same way
 * and end in the facade's loops over the managers.
 */
using Engine;

namespace Corelay.App;

/// <summary>Creates the 18 managers. Their creation steps run in this order, and some rest on the ones before them.</summary>
public class StartUpCommand : ControllerCommand
{
    public override void Execute(IMessage message)
    {
        AppFacade facade = AppFacade.Instance;
        // Without that object the start goes on, only without the view.
        SceneObject.Find("GlobalGenerator")?.AddComponent<AppView>();

        // Registered before the managers, so that a notification sent while they are being created
        // already finds its command.
        facade.RegisterCommand(NotiConst.DISPATCH_MESSAGE, typeof(SocketCommand));
        facade.RegisterCommand(NotiConst.DISPATCH_LUA_MESSAGE, typeof(SocketLuaCommand));
        facade.RegisterCommand(NotiConst.DISPATCH_RAW_MESSAGE, typeof(SocketRawCommand));
        facade.RegisterCommand(NotiConst.INIT_MANAGERS, typeof(InitCommond));
        facade.RegisterCommand(NotiConst.UNINIT_MANAGERS, typeof(UninitCommand));

        // The order here is also the order of Initialize and Uninitialize. Each type must derive
        // from Manager, since those loops cast to it although AddManager accepts any Component. A
        // name that is already registered keeps its manager and adds no second component.
        facade.AddManager<EventManager>(ManagerName.Event);
        facade.AddManager<LuaManager>(ManagerName.Lua);
        facade.AddManager<SettingManager>(ManagerName.Setting);
        facade.AddManager<SoundManager>(ManagerName.Sound);
        facade.AddManager<TimerManager>(ManagerName.Timer);
        facade.AddManager<NetworkManager>(ManagerName.Network);
        facade.AddManager<ResourceManager>(ManagerName.Resource);
        facade.AddManager<ObjectPoolManager>(ManagerName.ObjectPool);
        facade.AddManager<LogicManager>(ManagerName.Logic);
        facade.AddManager<GameManager>(ManagerName.Game);
        facade.AddManager<EffectManager>(ManagerName.Effect);
        facade.AddManager<PlotManager>(ManagerName.Plot);
        facade.AddManager<ShaderManager>(ManagerName.Shader);
        facade.AddManager<QualityManager>(ManagerName.Quality);
        facade.AddManager<UIEffectManager>(ManagerName.UIEffect);
        facade.AddManager<UISoundManager>(ManagerName.UISound);
        facade.AddManager<TaskMgr>(ManagerName.Task);
        facade.AddManager<CustomSceneManager>(ManagerName.Scene);
    }
}

/// <summary>The link to the game server stands.</summary>
public class InitCommond : ControllerCommand
{
    /// <summary>
    /// An exception from one manager ends the loop, so the managers after it are not initialised.
    /// </summary>
    public override void Execute(IMessage message) => AppFacade.Instance.InitializeManagers();
}

/// <summary>The link to the game server is gone.</summary>
public class UninitCommand : ControllerCommand
{
    public override void Execute(IMessage message) => AppFacade.Instance.UninitializeManagers();
}
