using Engine;
using Sarvil;

/// <summary>What scripts start from: the managers, and a few helpers.</summary>
[CustomLuaClass]
public static class LuaHelper
{
    public static ResourceManager? GetResManager() => Manager<ResourceManager>(ManagerName.Resource);
    public static NetworkManager? GetNetManager() => Manager<NetworkManager>(ManagerName.Network);
    public static GameManager? GetGameManager() => Manager<GameManager>(ManagerName.Game);
    public static SoundManager? GetSoundManager() => Manager<SoundManager>(ManagerName.Sound);
    public static TimerManager? GetTimerManager() => Manager<TimerManager>(ManagerName.Timer);
    public static LuaManager? GetLuaManager() => Manager<LuaManager>(ManagerName.Lua);
    public static QualityManager? GetQualityManager() => Manager<QualityManager>(ManagerName.Quality);
    public static SettingManager? GetSettingManager() => Manager<SettingManager>(ManagerName.Setting);

    /// <summary>Makes the object a UI rectangle, whatever the kind.</summary>
    public static Transform AddComponent(SceneObject go, int type)
    {
        _ = type;
        go.Transform.MakeRect();
        return go.Transform;
    }

    /// <summary>The object's UI rectangle, whatever the kind; null when it is none.</summary>
    public static Transform? GetComponent(SceneObject go, int type)
    {
        _ = type;
        return go.Transform.IsRect ? go.Transform : null;
    }

    /// <summary>One of the client's own classes by its name.</summary>
    public static Type? GetType(string classname) =>
        typeof(LuaHelper).Assembly.GetType(classname)
        ?? Array.Find(typeof(LuaHelper).Assembly.GetExportedTypes(), type => type.Name == classname);

    public static void OnCallLuaFunc(LuaByteBuffer data, LuaFunction? func)
    {
        func?.call(data);
        Log.Warning($"OnCallLuaFunc length:>>{data.buffer?.Length ?? 0}");
    }

    public static void OnJsonCallFunc(string data, LuaFunction? func)
    {
        Log.Warning($"OnJsonCallback data:>>{data} lenght:>>{data.Length}");
        func?.call(data);
    }

    private static T? Manager<T>(string name) where T : Manager => AppFacade.Instance.GetManager<T>(name);
}
