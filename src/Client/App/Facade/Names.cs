/*
 * Keeps the strings that join those who register with those who look up or send. Manager names are
 * keys of the facade's dictionary, notification names are keys of the Controller's commands and
 * entries in its views' lists. Both are compared exactly, including case.
 */
namespace Corelay.App;

/// <summary>The names under which the managers are registered. Two differ from their class: Timer and Task.</summary>
public static class ManagerName
{
    /// <summary>
    /// Values must differ from each other: AddManager would return the manager already held under a
    /// shared name, and its cast to another type would throw.
    /// </summary>
    public const string Lua = "LuaManager";
    public const string Game = "GameManager";
    public const string Timer = "TimeManager";
    public const string Setting = "SettingManager";
    public const string Sound = "SoundManager";
    public const string Network = "NetworkManager";
    public const string Resource = "ResourceManager";
    public const string ObjectPool = "ObjectPoolManager";
    public const string Logic = "LogicManager";
    public const string Event = "EventManager";
    public const string Effect = "EffectManager";
    public const string Plot = "PlotManager";
    public const string Shader = "ShaderManager";
    public const string Quality = "QualityManager";
    public const string UIEffect = "UIEffectManager";
    public const string UISound = "UISoundManager";
    public const string Task = "TaskManager";
    public const string Scene = "CustomSceneManager";
}

/// <summary>The names of the notifications.</summary>
public static class NotiConst
{
    /// <summary>
    /// Has a command only until AppFacade.StartUp has sent it once.
    /// </summary>
    public const string START_UP = "StartUp";
    public const string DISPATCH_MESSAGE = "DispatchMessage";
    public const string DISPATCH_LUA_MESSAGE = "DispatchLuaMessage";
    public const string DISPATCH_RAW_MESSAGE = "DispatchRawMessage";
    public const string INIT_MANAGERS = "INIT_MAMANGERS";
    public const string UNINIT_MANAGERS = "UNINIT_MANAGERS";
    /// <summary>
    /// StartUpCommand gives this name and the three below no command, so they reach views such as
    /// AppView; registering a command for one would cut its views off.
    /// </summary>
    public const string UPDATE_MESSAGE = "UpdateMessage";
    public const string UPDATE_EXTRACT = "UpdateExtract";
    public const string UPDATE_DOWNLOAD = "UpdateDownload";
    public const string UPDATE_PROGRESS = "UpdateProgress";
}
