/*
 * Translates calls by reflection: Read builds a ToServer record from a name and an argument array,
 * and Write takes a ToClient record apart into the same form. Both rely on each record having
 * exactly one public constructor, whose parameter order is the order of the arguments.
 */
using System.Globalization;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Corelay.Demo.Server;

/// <summary>Between the gate's plain values and the records of the calls: same name, arguments in the same order.</summary>
public static class CallRecords
{
    /// <exception cref="InvalidDataException">No record fits the call.</exception>
    public static ToServer Read(string name, object?[] arguments)
    {
        // An unknown name gives null here and ends in the same exception as a wrong number of
        // arguments.
        ConstructorInfo? record = typeof(ToServer).GetNestedType(name)?.GetConstructors().Single();
        if (record?.GetParameters() is not { } parameters || parameters.Length != arguments.Length)
            throw new InvalidDataException($"the call {name} with {arguments.Length} arguments is none of the world's");
        return (ToServer)record.Invoke(
            [.. arguments.Select((value, i) => Convert.ChangeType(value, parameters[i].ParameterType, CultureInfo.InvariantCulture))]);
    }

    public static (string Name, object?[] Arguments) Write(ToClient call)
    {
        Type record = call.GetType();
        ParameterInfo[] parameters = record.GetConstructors().Single().GetParameters();
        return (record.Name, [.. parameters.Select(parameter => Plain(record.GetProperty(parameter.Name!)!.GetValue(call)))]);
    }

    /// <summary>
    /// A table becomes an array of arrays: [(3, 2, true)] turns into [[3, 2, true]]. The cells of a
    /// row are passed on as they are.
    /// </summary>
    private static object? Plain(object? value) => value switch
    {
        Array table => table.Cast<object>().Select(Plain).ToArray(),
        ITuple row => Enumerable.Range(0, row.Length).Select(i => row[i]).ToArray(),
        _ => value,
    };
}
