/*
 * Turns exposed host types into Lua annotations: an enum becomes a table of its constants, a class
 * an empty table with annotations and a stub per overload. Write takes the types in the order
 * given and passes each to WriteEnum or WriteClass, and all of these append to one LuaText. The
 * order of the lines matters, because an annotation belongs to the declaration that follows it.
 * Type names come from the LuaTypes that the caller supplies.
 */
using Corelay.Bindings;
using Microsoft.CodeAnalysis;

namespace Corelay.Reference;

/// <summary>The bound classes and enumerations, with the members that the binding generator gives them.</summary>
internal sealed class ClassWriter(LuaTypes types)
{
    private static readonly Dictionary<string, string> s_operators = new()
    {
        ["op_Addition"] = "add",
        ["op_Subtraction"] = "sub",
        ["op_Multiply"] = "mul",
        ["op_Division"] = "div",
    };

    public string Write(string title, IEnumerable<ExposedType> exposed)
    {
        var text = new LuaText(title);
        foreach (ExposedType type in exposed)
        {
            text.Comment(Sources.Comment(type.Symbol));
            if (type.Symbol.TypeKind == TypeKind.Enum)
                WriteEnum(text, type);
            else
                WriteClass(text, type, new Members(type, (_, _) => { }));
        }
        return text.ToString();
    }

    private static void WriteEnum(LuaText text, ExposedType type)
    {
        text.Line($"---@enum {type.LuaName}");
        text.Line($"{type.LuaName} = {{");
        foreach (IFieldSymbol value in type.Symbol.GetMembers().OfType<IFieldSymbol>().Where(field => field.IsConst))
        {
            if (Sources.Comment(value) is { Length: > 0 } comment)
                text.Line($"  ---{comment}");
            // The quoted key keeps a constant valid when its name is a Lua keyword: one named
            // "end" with the value 3 gives ["end"] = 3.
            text.Line($"  [\"{value.Name}\"] = {value.ConstantValue},");
        }
        text.Line("}");
    }

    private void WriteClass(LuaText text, ExposedType type, Members members)
    {
        // The members of the value types' objects are those of ValueTypes.lua.
        bool isValueType = Values.IsScriptValueType(type.Symbol);
        text.Line($"---@class {type.LuaName}" + (isValueType ? "" : $" : {types.ParentOf(type.Symbol)}"));
        if (!isValueType)
            WriteClassAnnotations(text, type, members);
        text.Line($"{type.LuaName} = {{}}");

        foreach (Function function in members.Functions.Where(function => !function.LuaName.StartsWith("op_", StringComparison.Ordinal)))
        {
            // Of a value type only the static functions are written here.
            if (function.IsStatic || !isValueType)
                function.Overloads.ForEach(overload => WriteOverload(text, type, function, overload));
        }
    }

    private void WriteClassAnnotations(LuaText text, ExposedType type, Members members)
    {
        foreach (Accessor accessor in members.Accessors)
            WriteField(text, accessor);
        foreach (Function function in members.Functions.Where(function => s_operators.ContainsKey(function.LuaName)))
        {
            foreach (Callable overload in function.Overloads)
            {
                // Index 1 is the right operand, so an entry in s_operators must stand for a binary
                // operator with a result. A product with a float reads "mul(number): " and then
                // the result type.
                string right = types.Result(overload.Arguments[1].Type);
                text.Line($"---@operator {s_operators[function.LuaName]}({right}): {types.Result(overload.Result!)}");
            }
        }
        foreach (Callable constructor in members.Constructor?.Overloads ?? [])
        {
            // Counting is on even for a lone constructor, so a nullable argument without a default
            // reads "T|nil" and not as optional.
            IEnumerable<Parameter> parameters = constructor.Arguments.Select(argument => types.Argument(argument, isCounted: true));
            text.Line($"---@overload {LuaText.FunctionType(parameters, type.LuaName)}");
        }
    }

    private void WriteField(LuaText text, Accessor accessor)
    {
        string?[] notes =
        [
            Sources.Comment(accessor.Member),
            accessor.IsStatic ? "Static." : null,
            !accessor.CanWrite ? "Read only." : !accessor.CanRead ? "Write only." : null,
            accessor.CanCombine ? "Assign { \"+=\", f } to add a function and { \"-=\", f } to remove it." : null,
        ];
        // A member that can combine also accepts the table form that its note describes, so
        // "table" joins its type: "table|(fun())" for a delegate without parameters or result.
        string type = (accessor.CanCombine ? "table|" : "") + types.Result(accessor.Type);
        string note = string.Join(' ', notes.Where(part => !string.IsNullOrEmpty(part)));
        text.Line($"---@field {accessor.LuaName} {type}" + (note.Length > 0 ? $" # {note}" : ""));
    }

    private void WriteOverload(LuaText text, ExposedType type, Function function, Callable overload)
    {
        List<Parameter> parameters = [.. overload.Arguments.Select(argument => types.Argument(argument, function.Overloads.Count > 1))];
        // Returned arguments become further results after the method's own, which is inserted at
        // index 0 below. A bool method with a returned int "count" answers "boolean", then
        // "integer count".
        List<string> results = [.. overload.Arguments.Where(argument => argument.IsReturned)
            .Select(argument => $"{types.Result(argument.Type)} {argument.Name}")];
        text.Comment(Sources.Comment(overload.Member));

        // AddComponent(Engine.Image) and its like answer an object of the class that they are given.
        if (overload is { Arguments: [var first, ..], Result.Name: "Component" } && LuaTypes.IsTypeObject(first.Type))
        {
            // This line has to precede the parameters that use T. The first parameter and the
            // result share T, so an editor can infer the result's class from the class passed.
            text.Line("---@generic T");
            parameters[0] = parameters[0] with { Type = "T" };
            results.Insert(0, "T");
        }
        else if (overload.Result != null)
        {
            results.Insert(0, types.Result(overload.Result));
        }
        // A colon gives the stub its implicit self, so the parameters don't include the object.
        text.Function($"{type.LuaName}{(function.IsStatic ? '.' : ':')}{function.LuaName}", parameters, results);
    }
}
