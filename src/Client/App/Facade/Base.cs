/*
 * Gives components lazily cached access to the registered managers and lets views subscribe to
 * notifications. A manager property goes through Cached, which asks the facade by name and keeps
 * the answer in this component's own field. RegisterMessage and RemoveMessage pass a view's names
 * to the Controller, which later calls OnMessage on it. The facade calls Initialize and
 * Uninitialize on the registered managers in the order of their registration.
 */
using Engine;

namespace Corelay.App;

/// <summary>A component with short ways to the managers. They exist from the start of the client to its end.</summary>
public class Base : Component
{
    private AppFacade? _facade;
    private LuaManager? _lua;
    private ResourceManager? _resources;
    private NetworkManager? _network;
    private SoundManager? _sound;
    private TimerManager? _timer;
    private ObjectPoolManager? _objectPool;
    private EventManager? _events;
    private LogicManager? _logic;
    private GameManager? _game;
    private EffectManager? _effect;
    private PlotManager? _plot;
    private ShaderManager? _shader;
    private QualityManager? _quality;
    private SettingManager? _setting;
    private CustomSceneManager? _scene;

    protected AppFacade facade => _facade ??= AppFacade.Instance;
    protected LuaManager LuaManager => Cached(ref _lua, ManagerName.Lua);
    protected ResourceManager ResManager => Cached(ref _resources, ManagerName.Resource);
    protected NetworkManager NetManager => Cached(ref _network, ManagerName.Network);
    protected SoundManager SoundManager => Cached(ref _sound, ManagerName.Sound);
    protected TimerManager TimerManager => Cached(ref _timer, ManagerName.Timer);
    protected ObjectPoolManager ObjPoolManager => Cached(ref _objectPool, ManagerName.ObjectPool);
    protected EventManager EventMgr => Cached(ref _events, ManagerName.Event);
    protected LogicManager LogicManager => Cached(ref _logic, ManagerName.Logic);
    protected GameManager GameManager => Cached(ref _game, ManagerName.Game);
    protected EffectManager EffectManager => Cached(ref _effect, ManagerName.Effect);
    protected PlotManager PlotManager => Cached(ref _plot, ManagerName.Plot);
    protected ShaderManager ShaderManager => Cached(ref _shader, ManagerName.Shader);
    protected QualityManager QualityManager => Cached(ref _quality, ManagerName.Quality);
    protected SettingManager SettingManager => Cached(ref _setting, ManagerName.Setting);
    protected CustomSceneManager CustomSceneManager => Cached(ref _scene, ManagerName.Scene);

    public void RegisterMessage(IView view, List<string>? messages)
    {
        // An empty list must stop here: the Controller would otherwise store an unknown view with
        // no names and keep a reference to it.
        if (messages is { Count: > 0 })
            Controller.Instance.RegisterViewCommand(view, messages);
    }

    public void RemoveMessage(IView view, List<string>? messages)
    {
        // Removing names from a view that was never registered does nothing, so a view can remove
        // before it registers, as AppView does to avoid subscribing twice.
        if (messages is { Count: > 0 })
            Controller.Instance.RemoveViewCommand(view, messages);
    }

    /// <summary>
    /// T must fit the type registered under the name, because GetManager casts and a mismatch
    /// throws.
    /// </summary>
    private T Cached<T>(ref T? manager, string name) where T : Component
    {
        // Looks the manager up on first use, and again once the cached component is no longer
        // alive.
        if (!manager.IsAlive())
            manager = facade.GetManager<T>(name);
        // A name that isn't registered gives null here in spite of the non-null type, and the next
        // read asks again. Managers.Get throws in that case.
        return manager!;
    }
}

/// <summary>A long-lived service on the object "GameManager".</summary>
public class Manager : Base
{
    /// <summary>The link to the game server stands.</summary>
    public virtual void Initialize() { }

    /// <summary>The link to the game server is gone.</summary>
    public virtual void Uninitialize() { }
}

/// <summary>A component that notifications reach.</summary>
public class View : Base, IView
{
    /// <summary>
    /// Called on the sender's stack, outside the Controller's lock and from a copied list:
    /// subscriptions changed in here count from the next notification on, and an exception keeps
    /// the message from the views that follow.
    /// </summary>
    public virtual void OnMessage(IMessage message) { }
}
