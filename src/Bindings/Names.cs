using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;

namespace Corelay.Bindings;

internal static class Names
{
    /// <summary>The type as generated code writes it.</summary>
    public static string Code(ITypeSymbol type) => type.ToDisplayString(SymbolDisplayFormat.FullyQualifiedFormat);

    /// <summary>The type as messages name it.</summary>
    public static string Short(ITypeSymbol type) => type.ToDisplayString(SymbolDisplayFormat.MinimallyQualifiedFormat);

    /// <summary>Namespace, enclosing types and name, with dots between them.</summary>
    public static string Dotted(INamedTypeSymbol type)
    {
        string name = type.ContainingType == null ? type.Name : Dotted(type.ContainingType) + "." + type.Name;
        return type.ContainingType != null || type.ContainingNamespace.IsGlobalNamespace
            ? name
            : type.ContainingNamespace.ToDisplayString() + "." + name;
    }

    /// <summary>The dotted name as one identifier; a generic type ends in its parameter count and its arguments.</summary>
    public static string Mangled(INamedTypeSymbol type)
    {
        string name = Dotted(type).Replace('.', '_');
        return type.IsGenericType ? $"{name}_{type.TypeArguments.Length}_{string.Join("_", type.TypeArguments.Select(Argument))}" : name;
    }

    private static string Argument(ITypeSymbol type) => type switch
    {
        INamedTypeSymbol { SpecialType: SpecialType.None } named => Mangled(named),
        IArrayTypeSymbol array => Argument(array.ElementType) + "Array",
        _ => Code(type),
    };

    public static string Identifier(string name) => SyntaxFacts.GetKeywordKind(name) == SyntaxKind.None ? name : "@" + name;

    public static string Text(string text) => SymbolDisplay.FormatLiteral(text, quote: true);
}
