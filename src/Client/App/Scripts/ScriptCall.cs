using Engine;
using Sarvil;

namespace Corelay.App;

/// <summary>
/// Calls a script function by its name, "Function" or "Module.Function". The scripts need not have it: a function that is missing,
/// or that answers with the wrong type, is logged once and the caller gets its fallback. So does one that fails or answers nil.
/// </summary>
public static class ScriptCall
{
    public static void Run(string name, params object?[] args) => Ask(name, args);

    public static bool AskBool(string name, bool fallback, params object?[] args) => First(name, fallback, args);

    public static double AskNumber(string name, double fallback, params object?[] args) => First(name, fallback, args);

    public static string AskText(string name, string fallback, params object?[] args) => First(name, fallback, args);

    /// <summary>All the answers; numbers are doubles. Tables and functions are let go and stand as null, but vectors and colours come through.</summary>
    public static object?[] Ask(string name, params object?[] args)
    {
        if (AppFacade.Instance.GetManager<LuaManager>(ManagerName.Lua)?.Svr.luaState is not { } state)
            return [];
        object? found = state.getObject(name);
        using var handle = found as SarvilVar;
        if (found is not LuaFunction function)
        {
            WarnOnce($"The scripts have no function \"{name}\".");
            return [];
        }

        object?[] answers = function.call(args) switch
        {
            null => [],
            object?[] several => several,
            var one => [one],
        };
        for (int i = 0; i < answers.Length; i++)
        {
            if (answers[i] is SarvilVar kept)
            {
                kept.Dispose();
                answers[i] = null;
            }
        }
        return answers;
    }

    private static T First<T>(string name, T fallback, object?[] args)
    {
        if (Ask(name, args) is not [{ } answer, ..])
            return fallback;
        if (answer is T wanted)
            return wanted;
        WarnOnce($"The script function \"{name}\" answers a {answer.GetType().Name} where a {typeof(T).Name} is wanted.");
        return fallback;
    }

    private static void WarnOnce(string text) => Runtime.Current.Log.WriteOnce(LogKind.Warning, text);
}
