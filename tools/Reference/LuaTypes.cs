/*
 * Translates host types into annotation types, for both directions: Result for what scripts
 * receive, Argument for what they pass. Both rely on Name, which takes the first rule that fits
 * and ends with "any". The directions differ for arrays and type objects, where scripts may pass
 * other forms than they receive. Callback turns the direction round for a delegate's parameters
 * and result.
 */
using Corelay.Bindings;
using Microsoft.CodeAnalysis;

namespace Corelay.Reference;

/// <summary>What scripts call a host type.</summary>
internal sealed class LuaTypes(IEnumerable<ExposedType> exposed)
{
    private static readonly Dictionary<string, string> s_handles = new()
    {
        ["global::Sarvil.LuaFunction"] = "function",
        ["global::Sarvil.LuaDelegate"] = "function",
        ["global::Sarvil.LuaTable"] = "table",
        ["global::Sarvil.LuaThread"] = "thread",
    };

    /// <summary>
    /// Keyed by the type's code name, which must be unique among the exposed types, since
    /// ToDictionary throws on a repeated key.
    /// </summary>
    private readonly Dictionary<string, string> _bound = exposed.ToDictionary(type => Names.Code(type.Symbol), type => type.LuaName);

    public static bool IsTypeObject(ITypeSymbol type) => Names.Code(type) == "global::System.Type";

    /// <summary>The nearest bound ancestor.</summary>
    public string ParentOf(INamedTypeSymbol type) =>
        type.BaseType is not { } parent ? "HostObject" : _bound.GetValueOrDefault(Names.Code(parent)) ?? ParentOf(parent);

    /// <summary>As scripts receive it.</summary>
    public string Result(ITypeSymbol type) =>
        Name(type, isPassed: false) + (type.NullableAnnotation == NullableAnnotation.Annotated ? "?" : "");

    /// <summary>As scripts pass it.</summary>
    /// <param name="isCounted">The number of arguments chooses the overload, so that a missing value has to be passed as nil.</param>
    public Parameter Argument(Argument argument, bool isCounted)
    {
        // This comes first because an out argument is passed as a LuaOut whatever its type.
        if (argument.IsOut)
            return new Parameter(argument.Name, "LuaOut");
        if (argument.IsVariadic)
            return new Parameter("...", Name(Element(argument.Type)!, isPassed: true));
        string type = Name(argument.Type, isPassed: true);
        bool takesNil = argument.Type.NullableAnnotation == NullableAnnotation.Annotated;
        // A "string? name" without a default reads "name string|nil" when the count matters and
        // "name? string" otherwise. With a default it is optional in either case.
        return argument.Default == null && takesNil && isCounted
            ? new Parameter(argument.Name, type + "|nil")
            : new Parameter(argument.Name, type, argument.Default != null || takesNil);
    }

    private static ITypeSymbol? Element(ITypeSymbol type) => Values.SpanElement(type) ?? (type as IArrayTypeSymbol)?.ElementType;

    /// <summary>
    /// The order of the cases matters. Nullable values are unwrapped first, and Result or Argument
    /// adds the mark for nil. Handles and bound types come before the enum and delegate cases, so a
    /// bound enum keeps its name and only an unbound one becomes "integer". The parentheses around
    /// a callback keep a following "?" or "[]" from applying to its result alone.
    /// </summary>
    private string Name(ITypeSymbol type, bool isPassed) => type switch
    {
        INamedTypeSymbol { OriginalDefinition.SpecialType: SpecialType.System_Nullable_T } nullable =>
            Name(nullable.TypeArguments[0], isPassed),
        { SpecialType: SpecialType.System_Boolean } => "boolean",
        { SpecialType: SpecialType.System_String } => "string",
        { SpecialType: SpecialType.System_Object } => "any",
        _ when Values.IsWholeNumber(type) || type.SpecialType == SpecialType.System_Char => "integer",
        _ when Values.IsFloatingPoint(type) => "number",
        _ when (s_handles.GetValueOrDefault(Names.Code(type)) ?? _bound.GetValueOrDefault(Names.Code(type))) is { } known => known,
        { TypeKind: TypeKind.Enum } => "integer",
        INamedTypeSymbol { DelegateInvokeMethod: { } invoke } => $"({Callback(invoke)})",
        _ when Element(type) is { } element => isPassed ? PassedArray(element) : "HostArray",
        _ when isPassed && IsTypeObject(type) => "table|string",

        // The members of unbound objects are found by reflection, so an editor must not object to any name.
        _ => "any",
    };

    /// <summary>
    /// A byte array is passed as "string|HostArray" and an int array as "integer[]|HostArray".
    /// </summary>
    private string PassedArray(ITypeSymbol element) =>
        element.SpecialType is SpecialType.System_Byte or SpecialType.System_Char
            ? "string|HostArray"
            : $"{Name(element, true)}[]|HostArray";

    /// <summary>
    /// The host calls the callback, so its parameters are what the script receives and its result
    /// is what the script passes back. Func&lt;int, string&gt; gives "fun(arg: integer): string".
    /// </summary>
    private string Callback(IMethodSymbol invoke) => LuaText.FunctionType(
        invoke.Parameters.Select(parameter => new Parameter(parameter.Name, Result(parameter.Type))),
        invoke.ReturnsVoid ? null : Name(invoke.ReturnType, isPassed: true));
}
