using System.Reflection;
using Engine;

namespace Sarvil;

/// <summary>Marks a public static method as the opener of a script module.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class LualibRegAttribute(string luaName) : Attribute
{
    public string luaName { get; } = luaName;
}

/// <summary>Names the types that bring script modules along: a text asset "lua3rdmeta" with a type name in each line.</summary>
public sealed class Sarvil3rdMeta
{
    public List<string> typesWithAttribtues { get; init; } = [];

    public static Sarvil3rdMeta? Instance => Runtime.Current.Get<RunState>().Meta ??= Load();

    private static Sarvil3rdMeta? Load()
    {
        const StringSplitOptions clean = StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries;
        return Runtime.Current.Assets.BuiltIn<TextAsset>("lua3rdmeta") is { } names
            ? new Sarvil3rdMeta { typesWithAttribtues = [.. names.Text.Split('\n', clean)] }
            : null;
    }

    private sealed class RunState
    {
        public Sarvil3rdMeta? Meta;
    }
}

/// <summary>Script modules that the game's own code brings along. The server opens them only when it is started with LSF_3RDDLL.</summary>
public static class Sarvil3rdDLL
{
    public static Dictionary<string, LuaCSFunction> DLLRegFuncs => Runtime.Current.Get<Dictionary<string, LuaCSFunction>>();

    public static void open(nint l)
    {
        Sarvil3rdMeta meta = Sarvil3rdMeta.Instance ?? throw new LuaException("Can't find lua3rdmeta");
        foreach (Type? type in meta.typesWithAttribtues.Select(SarvilObject.FindType))
            foreach (MethodInfo method in type?.GetMethods(BindingFlags.Public | BindingFlags.Static) ?? [])
                if (method.GetCustomAttribute<LualibRegAttribute>() is { } mark)
                    DLLRegFuncs.Add(mark.luaName, method.CreateDelegate<LuaCSFunction>());
        if (DLLRegFuncs.Count == 0) return;
        LuaDLL.lua_getglobal(l, "package");
        LuaDLL.lua_getfield(l, -1, "preload");
        foreach ((string name, LuaCSFunction opener) in DLLRegFuncs)
        {
            LuaDLL.lua_pushcfunction(l, opener);
            LuaDLL.lua_setfield(l, -2, name);
        }
        LuaDLL.lua_settop(l, 0);
    }
}
