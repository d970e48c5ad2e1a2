using System.Collections;
using System.Reflection;
using Engine;
using Sarvil;

namespace Tolk;

/// <summary>What scripts can do with engine objects beyond the engine's own members.</summary>
[OverloadLuaClass(typeof(EngineObject))]
[OverloadLuaClass(typeof(Component))]
public static class EngineExtension
{
    /// <summary>Scripts compare two objects of one type with "==" only when the type has this operator.</summary>
    [LuaOverride("op_Equality")]
    public static bool IsSame(this EngineObject? first, EngineObject? second) => ReferenceEquals(first, second);

    /// <summary>
    /// Runs a script function as a routine of the component. What the function yields is what the routine waits for; a host routine
    /// that it yields runs to its end first.
    /// </summary>
    [LuaOverride(nameof(Component.StartRoutine))]
    public static Routine StartCoroutine(this Component component, LuaFunction func) => component.StartRoutine(LuaCoroutine(func));

    /// <summary>Runs a method of the component that gives a routine.</summary>
    [LuaOverride(nameof(Component.StartRoutine))]
    public static Routine StartCoroutine(this Component component, string method, object? value = null)
    {
        MethodInfo found = component.GetType().GetMethod(method, BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance)
            ?? throw new MissingMethodException(component.GetType().Name, method);
        return component.StartRoutine((IEnumerator)found.Invoke(component, found.GetParameters().Length == 0 ? null : [value])!);
    }

    public static IEnumerator LuaCoroutine(LuaFunction func)
    {
        using LuaThreadWrapper thread = new(func);
        object?[]? arguments = null;
        while (thread.Resume(out object? value, arguments))
        {
            if (value is not IEnumerator nested)
            {
                yield return value;
                continue;
            }
            while (nested.MoveNext())
            {
                if (nested.Current is YieldBreak end)
                {
                    arguments = end.values;
                    break;
                }
                arguments = null;
                yield return nested.Current;
            }
        }
    }

    /// <summary>Yielded by a host routine that a script waits for: ends it and gives the script these values.</summary>
    public class YieldBreak(params object?[] values)
    {
        public readonly object?[] values = values;
    }
}
