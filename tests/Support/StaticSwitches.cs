using System.Collections;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Corelay.TestSupport;

/// <summary>
/// The client's static fields. Plain switches (numbers, flags, texts) are put back for each test; all else that changes belongs
/// into an object of the run.
/// </summary>
public static class StaticSwitches
{
    private static readonly FieldInfo[] s_fields =
    [
        .. from type in typeof(GameClient).Assembly.GetTypes()
           where !type.ContainsGenericParameters && !type.IsEnum && !type.Name.Contains('<')
               && !type.IsDefined(typeof(CompilerGeneratedAttribute))
           from field in type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
           where !field.IsLiteral
           select field,
    ];

    private static readonly (FieldInfo Field, object? First)[] s_switches =
        [.. s_fields.Where(f => IsPlain(f) && !f.IsInitOnly).Select(f => (f, f.GetValue(null)))];

    public static void PutBack()
    {
        foreach ((FieldInfo field, object? first) in s_switches)
            field.SetValue(null, first);
    }

    /// <summary>Every other static field by its name: which object it holds, and how many items that has.</summary>
    public static Dictionary<string, string> DescribeOthers() => s_fields.Where(f => !IsPlain(f)).ToDictionary(
        field => $"{field.DeclaringType}.{field.Name}",
        field => field.GetValue(null) is { } held
            ? $"#{RuntimeHelpers.GetHashCode(held)} {(held as IEnumerable)?.Cast<object>().Count()}" : "null");

    private static bool IsPlain(FieldInfo field) => field.FieldType.IsValueType || field.FieldType == typeof(string);
}
