using Engine;
using Sarvil;

namespace Corelay.App;

/// <summary>
/// Calls a script function by its name, "Function" or "Module.Function". The scripts need not have it: a function that is missing,
/// or that answers with the wrong type, is logged once and the caller gets its fallback. So does one that fails or answers nil.
/// </summary>
public static class ScriptCall
{
    private static SarvilState? State => AppFacade.Instance.GetManager<LuaManager>(ManagerName.Lua)?.Svr.luaState;

    /// <summary>Leaves no garbage, so it serves for calls in every frame.</summary>
    public static void Run(string name)
    {
        if (State?.TryRun(name) == false)
            WarnMissing(name);
    }

    public static void Run(string name, params object?[] args) => Ask(name, args);

    public static bool AskBool(string name, bool fallback, params object?[] args) => First(name, fallback, args);

    public static double AskNumber(string name, double fallback, params object?[] args) => First(name, fallback, args);

    public static string AskText(string name, string fallback, params object?[] args) => First(name, fallback, args);

    /// <summary>All the answers; numbers are doubles. Tables and functions stand as null, but vectors and colours come through.</summary>
    public static object?[] Ask(string name, params object?[] args) => Call(name, args, unpacksTable: false);

    /// <summary>Like <see cref="Ask"/>, for a function that may give its answers one by one or as a list in one table.</summary>
    public static object?[] AskList(string name, params object?[] args) => Call(name, args, unpacksTable: true);

    /// <summary>The first so many answers, as for <see cref="AskList"/>. Null, and a log line, unless they are all numbers.</summary>
    public static double[]? AskNumbers(string name, int count, params object?[] args)
    {
        double[] numbers = [.. AskList(name, args).Take(count).OfType<double>()];
        if (numbers.Length == count)
            return numbers;
        WarnOnce($"The script function \"{name}\" doesn't answer {count} numbers.");
        return null;
    }

    private static object?[] Call(string name, object?[] args, bool unpacksTable)
    {
        if (State is not { } state)
            return [];
        object? found = state.getObject(name);
        using var handle = found as SarvilVar;
        if (found is not LuaFunction function)
        {
            WarnMissing(name);
            return [];
        }

        object?[] answers = function.call(args) switch
        {
            null => [],
            object?[] several => several,
            LuaTable list when unpacksTable => Unpack(list),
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

    private static object?[] Unpack(LuaTable list)
    {
        using (list)
            return [.. Enumerable.Range(1, list.length()).Select(index => list[index])];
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

    private static void WarnMissing(string name) => WarnOnce($"The scripts have no function \"{name}\".");

    private static void WarnOnce(string text) => Runtime.Current.Log.WriteOnce(LogKind.Warning, text);
}
