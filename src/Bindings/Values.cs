/*
 * Sorts host types, seen as Roslyn symbols, by how they cross the script bridge, and returns the
 * names and snippets that generated code uses for them. Refusal says whether a type can cross;
 * Reader and ParamsReader choose how an argument is read, Push builds the whole statement that
 * sends a value back, and Default writes the expression for an omitted argument. They test cases
 * in order and the first match wins, so moving a test can change the result. The only shared data
 * is a fixed set of type names.
 */
using System.Globalization;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;

namespace Corelay.Bindings;

/// <summary>How a host type crosses to scripts and back: which reader and which pusher of the bridge serves it.</summary>
internal static class Values
{
    /// <summary>
    /// Matched against ToDisplayString, so the names carry their namespace but no "global::". A
    /// nullable form ends in "?" and doesn't match.
    /// </summary>
    private static readonly HashSet<string> ScriptValueTypes =
        ["System.Numerics.Vector2", "System.Numerics.Vector3", "System.Numerics.Vector4", "System.Numerics.Quaternion", "Engine.Color"];

    /// <summary>Null when scripts can hold the type, else the reason why they can't.</summary>
    public static string? Refusal(ITypeSymbol type, bool asArgument)
    {
        // A span is ref-like and would be refused below, so it is unwrapped only for arguments:
        // ReadOnlySpan<int> passes as an argument but is refused as a return value.
        if (asArgument && SpanElement(type) is { } element)
            return Refusal(element, asArgument: false);
        // An array is judged by its element, so int*[] is "a pointer". The type arguments of other
        // generic types aren't looked at.
        return type switch
        {
            IArrayTypeSymbol array => Refusal(array.ElementType, asArgument: false),
            IPointerTypeSymbol or IFunctionPointerTypeSymbol => "a pointer",
            ITypeParameterSymbol => "a type parameter",
            { TypeKind: TypeKind.Error } => "an unknown type",
            { IsRefLikeType: true } => "a type that lives on the stack only",
            { IsStatic: true } => "a static type",
            INamedTypeSymbol { DelegateInvokeMethod: { } invoke } when !CanBeScript(invoke) => "a delegate that no script function can be",
            _ => null,
        };
    }

    /// <summary>
    /// A script function can't serve ref, in or out parameters, ref returns, pointers or ref-like
    /// types. The return type is appended to the parameter types so that one check covers both.
    /// </summary>
    private static bool CanBeScript(IMethodSymbol invoke) => !invoke.ReturnsByRef && !invoke.ReturnsByRefReadonly
        && invoke.Parameters.All(parameter => parameter.RefKind == RefKind.None)
        && invoke.Parameters.Select(parameter => parameter.Type).Append(invoke.ReturnType)
            .All(type => type is { IsRefLikeType: false } and not (IPointerTypeSymbol or IFunctionPointerTypeSymbol));

    /// <summary>Whether a parameter, property or field of this type is declared never to be null.</summary>
    public static bool RefusesNull(ISymbol declaration, ITypeSymbol type) => IsNeverNull(type)
        && !declaration.GetAttributes().Concat((declaration as IPropertySymbol)?.SetMethod?.Parameters.Last().GetAttributes() ?? [])
            .Any(mark => mark.AttributeClass?.Name == "AllowNullAttribute");

    /// <summary>
    /// NotAnnotated is required, so a type from code without nullable annotations doesn't count as
    /// never null.
    /// </summary>
    public static bool IsNeverNull(ITypeSymbol type) =>
        type is { IsReferenceType: true, NullableAnnotation: NullableAnnotation.NotAnnotated } and not ITypeParameterSymbol;

    /// <summary>Spans are read as arrays.</summary>
    public static ITypeSymbol? SpanElement(ITypeSymbol type) =>
        type is INamedTypeSymbol { Name: "ReadOnlySpan" or "Span", ContainingNamespace.Name: "System", TypeArguments.Length: 1 } span
            ? span.TypeArguments[0]
            : null;

    /// <summary>The type of the local variable that holds a read argument.</summary>
    public static string Variable(ITypeSymbol type) => SpanElement(type) is { } element ? Names.Code(element) + "[]" : Names.Code(type);

    public static bool IsScriptValueType(ITypeSymbol type) => ScriptValueTypes.Contains(type.ToDisplayString());

    public static bool IsDelegate(ITypeSymbol type) => type.TypeKind == TypeKind.Delegate;

    /// <summary>
    /// Relies on SpecialType listing the integer types side by side. Bool, char and enums fall
    /// outside the range.
    /// </summary>
    public static bool IsWholeNumber(ITypeSymbol type) => type.SpecialType is >= SpecialType.System_SByte and <= SpecialType.System_UInt64;

    public static bool IsFloatingPoint(ITypeSymbol type) => type.SpecialType is SpecialType.System_Single or SpecialType.System_Double;

    /// <summary>The reader's name; all readers take the state, a position and an out value.</summary>
    public static string Reader(ITypeSymbol type)
    {
        // Only one-dimensional arrays go here; int[,] falls through to checkType, being a
        // reference type.
        if (type is IArrayTypeSymbol { Rank: 1 } || SpanElement(type) != null)
            return "checkArray";
        // Enums and nullables are value types too, so both must be caught before the last line,
        // which would name checkValueType.
        if (type.TypeKind == TypeKind.Enum)
            return "checkEnum";
        if (IsDelegate(type))
            return "checkDelegate";
        // Asks the original definition, because a constructed type such as int? doesn't keep the
        // special type of Nullable<T>.
        if (type.OriginalDefinition.SpecialType == SpecialType.System_Nullable_T)
            return "checkNullable";
        return type.IsValueType && !IsPrimitive(type) && !IsScriptValueType(type) ? "checkValueType" : "checkType";
    }

    /// <summary>The reader that takes every argument from a position to the last.</summary>
    public static string ParamsReader(ITypeSymbol type)
    {
        // The type must be a span or an array; the cast throws for anything else.
        ITypeSymbol element = SpanElement(type) ?? ((IArrayTypeSymbol)type).ElementType;
        bool hasOwnReader = element.SpecialType is SpecialType.System_Single or SpecialType.System_Int32 or SpecialType.System_Char
            || element.ToDisplayString() is "System.Numerics.Vector2" or "System.Numerics.Vector4";
        // Reference types and the listed value types use checkParams: params int[] and params
        // string[] do, while params long[] gets checkValueParams.
        return element.IsValueType && !hasOwnReader ? "checkValueParams" : "checkParams";
    }

    public static string Push(ITypeSymbol type, string value)
    {
        // Unchecked makes an enum value beyond int wrap: uint.MaxValue is pushed as -1.
        if (type.TypeKind == TypeKind.Enum)
            return $"pushEnum(l, unchecked((int){value}));";
        if (type.OriginalDefinition.SpecialType == SpecialType.System_Nullable_T)
        {
            ITypeSymbol inner = ((INamedTypeSymbol)type).TypeArguments[0];
            // The value text is written twice, so it should be an expression that is cheap and
            // free of side effects. For an int? named x this gives "if (x == null)
            // LuaDLL.lua_pushnil(l); else pushValue(l, x.Value);".
            return $"if ({value} == null) LuaDLL.lua_pushnil(l); else {Push(inner, $"{value}.Value")}";
        }
        return IsPrimitive(type) || IsScriptValueType(type) || HasOwnPusher(type) ? $"pushValue(l, {value});" : $"pushVar(l, {value});";
    }

    private static bool HasOwnPusher(ITypeSymbol type)
    {
        if (type.SpecialType == SpecialType.System_String || type is IArrayTypeSymbol)
            return true;
        // Starts at the type itself and climbs, so subclasses at any depth count. An interface has
        // no base type and ends after one step.
        for (ITypeSymbol? ancestor = type; ancestor != null; ancestor = ancestor.BaseType)
            if (ancestor.ToDisplayString() is "Engine.EngineObject" or "Sarvil.SarvilVar")
                return true;
        return false;
    }

    /// <summary>
    /// "and" binds tighter than "or": the range from bool to double without decimal, plus IntPtr.
    /// Decimal is therefore read by checkValueType and pushed by pushVar.
    /// </summary>
    private static bool IsPrimitive(ITypeSymbol type) => type.SpecialType is >= SpecialType.System_Boolean and <= SpecialType.System_Double
        and not SpecialType.System_Decimal or SpecialType.System_IntPtr;

    /// <summary>What a missing argument stands for.</summary>
    public static string Default(IParameterSymbol parameter)
    {
        // The constant is also null for "= null" and for a struct's "= default", and "default"
        // fits both.
        if (!parameter.HasExplicitDefaultValue || parameter.ExplicitDefaultValue is not { } value)
            return "default";
        // NaN and the infinities have no C# literal, so their constants are named. The invariant
        // culture keeps the decimal point a dot, and the suffix keeps the type: 1.5f gives "1.5f".
        string literal = value switch
        {
            float number when float.IsNaN(number) => "float.NaN",
            float number when float.IsInfinity(number) => number > 0 ? "float.PositiveInfinity" : "float.NegativeInfinity",
            float number => number.ToString("R", CultureInfo.InvariantCulture) + "f",
            double number when double.IsNaN(number) || double.IsInfinity(number) =>
                double.IsNaN(number) ? "double.NaN" : number > 0 ? "double.PositiveInfinity" : "double.NegativeInfinity",
            decimal number => number.ToString(CultureInfo.InvariantCulture) + "m",
            _ => SymbolDisplay.FormatPrimitive(value, quoteStrings: true, useHexadecimalNumbers: false)!,
        };
        // An enum's default arrives as its underlying number, so it is cast back. The parentheses
        // round the literal keep a negative number from being parsed as a subtraction.
        return parameter.Type.SpecialType == SpecialType.System_String ? literal : $"unchecked(({Names.Code(parameter.Type)})({literal}))";
    }
}
