/*
 * Checks AppFacade and the Controller for messages. The facade adds its managers as components to
 * the scene object named "GameManager", so a test creates that object first. A message goes to the
 * command registered for its name, or else to the views that asked for it. Two nested classes
 * record what reaches them: Listening as a manager, Listener as a view.
 */
using Engine;

namespace Client.Tests.App;

[Collection("Runtime")]
public sealed class FacadeTests : IDisposable
{
    private readonly TestRun _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void The_start_creates_every_manager_once_under_its_name()
    {
        var carrier = new SceneObject("GameManager");
        AppFacade.Instance.StartUp();
        // The second start must add nothing, or the list of components below would hold names
        // twice.
        AppFacade.Instance.StartUp();

        Assert.Equal(
            [
                "EventManager", "LuaManager", "SettingManager", "SoundManager", "TimerManager", "NetworkManager", "ResourceManager",
                "ObjectPoolManager", "LogicManager", "GameManager", "EffectManager", "PlotManager", "ShaderManager", "QualityManager",
                "UIEffectManager", "UISoundManager", "TaskMgr", "CustomSceneManager",
            ],
            carrier.GetComponents<Manager>().Select(m => m.GetType().Name));
        // The key under which a manager is found can differ from its type: TimerManager answers to
        // "TimeManager" and not to its own name.
        Assert.IsType<TimerManager>(AppFacade.Instance.GetManager<Manager>("TimeManager"));
        Assert.IsType<TaskMgr>(AppFacade.Instance.GetManager<Manager>("TaskManager"));
        Assert.Null(AppFacade.Instance.GetManager<Manager>("TimerManager"));
    }

    [Fact]
    public void Managers_hear_of_the_link_in_the_order_in_which_they_were_added()
    {
        var carrier = new SceneObject("GameManager");
        AppFacade facade = AppFacade.Instance;
        facade.RegisterCommand(NotiConst.INIT_MANAGERS, typeof(InitCommond));
        facade.RegisterCommand(NotiConst.UNINIT_MANAGERS, typeof(UninitCommand));
        // The list is static and would otherwise keep entries from an earlier run in the same
        // process.
        Listening.Heard.Clear();
        Listening first = facade.AddManager<Listening>("b");
        // Added after "b", so that the order of adding differs from the order of the names. Asking
        // for "b" again returns the first one, and the carrier still has two.
        facade.AddManager<Listening>("a");
        Assert.Same(first, facade.AddManager<Listening>("b"));
        Assert.Equal(2, carrier.GetComponents<Listening>().Length);

        // The names are those that the network side sends.
        facade.SendMessageCommand("INIT_MAMANGERS");
        facade.SendMessageCommand("UNINIT_MANAGERS");
        Assert.Equal(["+0", "+1", "-0", "-1"], Listening.Heard);
    }

    [Fact]
    public void Views_hear_what_no_command_answers()
    {
        var controller = new Controller();
        var view = new Listener();
        controller.RegisterCommand("answered", typeof(ControllerCommand));
        controller.RegisterViewCommand(view, ["answered", "news", "news"]);
        controller.RegisterViewCommand(view, ["news", "more"]);

        // A command answers this name, so the view hears nothing of it although it asked. "news"
        // was asked for three times in all but is heard once.
        controller.ExecuteCommand(new Message("answered"));
        controller.ExecuteCommand(new Message("news"));
        controller.ExecuteCommand(new Message("more"));
        controller.ExecuteCommand(new Message("nobody's"));
        Assert.Equal(["news", "more"], view.Heard);

        // The first registration keeps what it was given, so "news" has to be taken back twice.
        controller.RemoveViewCommand(view, ["news", "more"]);
        // One registration of "news" is left and is still heard, while "more", asked for once, is
        // gone.
        controller.ExecuteCommand(new Message("news"));
        controller.ExecuteCommand(new Message("more"));
        Assert.Equal(["news", "more", "news"], view.Heard);
    }

    [Fact]
    public void The_developers_line_shows_the_last_word_of_an_update()
    {
        _ = new SceneObject("GameManager");
        Text line = new SceneObject("GlobalGenerator").AddComponent<Text>();
        AppFacade.Instance.StartUp();
        // The line shows 40 and must keep it when the message named "Other" brings 50.
        AppFacade.Instance.SendMessageCommand("UpdateProgress", 40);
        AppFacade.Instance.SendMessageCommand("Other", 50);
        Assert.Equal("40", line.Value);
    }

    private sealed class Listening : Manager
    {
        public static readonly List<string> Heard = [];

        /// <summary>
        /// The place among the carrier's components tells the instances apart: "b" is 0 and "a" is
        /// 1, so "+0" means that "b" was initialized.
        /// </summary>
        private int Index => Array.IndexOf(SceneObject.GetComponents<Listening>(), this);

        public override void Initialize() => Heard.Add($"+{Index}");
        public override void Uninitialize() => Heard.Add($"-{Index}");
    }

    private sealed class Listener : IView
    {
        public List<string> Heard { get; } = [];

        public void OnMessage(IMessage message) => Heard.Add(message.Name);
    }
}
