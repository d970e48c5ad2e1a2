/*
 * Supplies random arguments, as pieces of Lua source, for calls made by a test. For picks an
 * expression to suit a parameter's type, and Keep stores host objects under Lua globals so that
 * Object can name them in later calls. The choices are drawn from the Random passed in, so the
 * same seed and the same kept objects give the same arguments.
 */
using System.Numerics;
using Engine;
using Sarvil;

namespace Client.Tests.ScriptApi;

/// <summary>
/// Arguments that no script should pass, as Lua expressions. Most have the wanted type, or they would never get past the wrapper.
/// Host objects come from the world and from the answers of earlier calls, and may have been destroyed since.
/// </summary>
internal sealed class Junk(Random random)
{
    /// <summary>
    /// The doubled "1" is drawn twice as often as its neighbours.
    /// </summary>
    private static readonly string[] s_smallNumbers = ["0", "1", "1", "2", "3", "20", "101", "102", "201", "0.5"];
    private static readonly string[] s_wildNumbers =
        ["-1", "255", "65535", "2^31 - 1", "-2^31", "1e30", "-1e30", "1e-30", "0/0", "1/0", "-1/0"];
    private static readonly string[] s_texts =
        ["nil", "''", "'a'", "'1'", "'Stand'", "'{0}%s<b'", "'a/b.c'", "'\\255\\0'", "('長'):rep(3000)"];
    private static readonly string[] s_tables = ["{}", "{ 1, 2, 3 }", "{ 'a', {}, x = 0/0 }", "{ {}, { 1 } }"];
    private static readonly string[] s_functions =
        ["function() end", "function() return {}, 'a' end", "function() return -1 end", "function() error('junk') end"];
    private static readonly string[] s_anything =
        ["nil", "true", "io.stdout", "Engine.Vector3.one", .. s_wildNumbers, .. s_texts, .. s_tables, .. s_functions];

    private readonly List<object> _objects = [];

    public void Keep(object? found)
    {
        // Plain values can be written as literals and need no global. Objects are compared by
        // reference, so two that call themselves equal are both kept.
        if (found is null or string or SarvilVar || found.GetType().IsPrimitive
            || _objects.Contains(found, ReferenceEqualityComparer.Instance))
            return;
        _objects.Add(found);
        // The name uses the count after adding, so the object at index 0 is object1. Object adds 1
        // to the index for the same reason.
        SarvilState.main![$"object{_objects.Count}"] = found;
    }

    /// <summary>One of the kept objects of that type; null when there is none.</summary>
    public string? Object(Type type)
    {
        int[] fitting = [.. Enumerable.Range(0, _objects.Count).Where(i => type.IsInstanceOfType(_objects[i]))];
        return fitting.Length == 0 ? null : $"object{fitting[random.Next(fitting.Length)] + 1}";
    }

    public string Anything() => Any(s_anything);

    public string For(Type type)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        // One argument in twelve ignores the type. The order of the cases matters: bool comes
        // before the primitives and byte[] before the arrays, since each would also match the
        // later case.
        return random.Next(12) == 0 ? Anything() : type switch
        {
            { IsByRef: true } => For(type.GetElementType()!),
            _ when type == typeof(bool) => Any(["true", "false"]),
            { IsPrimitive: true } or { IsEnum: true } => Number(),
            _ when type == typeof(string) || type == typeof(byte[]) => Any(s_texts),
            _ when type == typeof(Vector2) || type == typeof(Vector3) || type == typeof(Vector4) || type == typeof(Quaternion)
                || type == typeof(Color) =>
                $"Engine.{type.Name}({Number()}, {Number()}, {Number()}, {Number()})",
            _ when type == typeof(LuaTable) => Any(s_tables),
            _ when type == typeof(LuaFunction) || type.IsSubclassOf(typeof(Delegate)) => Any(s_functions),
            _ when type == typeof(Type) => Any(["Engine.Image", "Engine.Transform", "Engine.Component", "'System.String'"]),
            { IsArray: true } => $"{{ {string.Join(", ", Enumerable.Range(0, random.Next(4)).Select(_ => For(type.GetElementType()!)))} }}",
            _ when type == typeof(object) => Anything(),
            _ => Object(type) ?? "nil",
        };
    }

    /// <summary>
    /// A third of the numbers are wild. Many calls thus get past their first checks with small,
    /// plausible values.
    /// </summary>
    private string Number() => Any(random.Next(3) == 0 ? s_wildNumbers : s_smallNumbers);

    private string Any(string[] choices) => choices[random.Next(choices.Length)];
}
