/*
 * Collects from a compilation's attributes the types that scripts see, with their names,
 * exclusions and extension classes. The constructor does all the work in three passes: marks on
 * the assembly's own types, marks on the assembly itself, and last the linking of extension
 * classes to their targets. Types then gives the result in a stable order, sorted by inheritance
 * depth and wrapper name.
 */
using Microsoft.CodeAnalysis;

namespace Corelay.Bindings;

/// <summary>One type that scripts get to see.</summary>
internal sealed class ExposedType(INamedTypeSymbol symbol, string? luaName, bool isOwn)
{
    public INamedTypeSymbol Symbol { get; } = symbol;

    /// <summary>
    /// A name given in the mark wins; without one the name comes from the symbol.
    /// </summary>
    public string LuaName { get; } = luaName ?? Names.Dotted(symbol);

    /// <summary>In own code a member that can't be bound is a build error. Another library's members are left out silently.</summary>
    public bool IsOwn { get; } = isOwn;

    public HashSet<string> Except { get; } = [];

    /// <summary>Whether the type's own members are left out.</summary>
    public bool ExtensionsOnly { get; set; }

    /// <summary>Static classes whose extension members scripts find on this type.</summary>
    public List<INamedTypeSymbol> Extensions { get; } = [];

    public string WrapperName { get; } = "Sarvil_" + Names.Mangled(symbol);

    /// <summary>
    /// Counts the base classes up to the root: 0 for object, 1 for a class directly below it, 2 for
    /// a struct, which has ValueType and object above it.
    /// </summary>
    public int InheritanceDepth
    {
        get
        {
            int depth = 0;
            for (INamedTypeSymbol? type = Symbol.BaseType; type != null; type = type.BaseType)
                depth++;
            return depth;
        }
    }
}

/// <summary>Reads the marks of one assembly: which types scripts see, and how its registration list is called.</summary>
internal sealed class Exposure
{
    private readonly Dictionary<ISymbol, ExposedType> types = new(SymbolEqualityComparer.Default);
    /// <summary>
    /// Pairs of target type and extension class, kept until all marks are read, because a target
    /// may be exposed by a later mark.
    /// </summary>
    private readonly List<KeyValuePair<ITypeSymbol, INamedTypeSymbol>> extensions = [];

    public Exposure(Compilation compilation)
    {
        foreach (INamedTypeSymbol type in TypesIn(compilation.Assembly.GlobalNamespace))
            ReadOwnType(type);
        foreach (AttributeData mark in compilation.Assembly.GetAttributes())
            ReadAssemblyMark(mark);
        // An extension whose target isn't exposed is dropped without a report.
        foreach (KeyValuePair<ITypeSymbol, INamedTypeSymbol> extension in extensions)
            if (types.TryGetValue(extension.Key, out ExposedType? target))
                target.Extensions.Add(extension.Value);
    }

    /// <summary>
    /// This default stands unless the assembly carries a LuaBindList mark.
    /// </summary>
    public string ListName { get; private set; } = "BindCustom";

    public int ListOrder { get; private set; } = 3;

    /// <summary>Every base type comes before the types that derive from it.</summary>
    public IEnumerable<ExposedType> Types =>
        types.Values.OrderBy(type => type.InheritanceDepth).ThenBy(type => type.WrapperName, StringComparer.Ordinal);

    private void ReadOwnType(INamedTypeSymbol type)
    {
        foreach (AttributeData mark in type.GetAttributes())
        {
            // Assembly marks are read later, so an ExposeToLua mark for the same type replaces
            // this entry.
            if (IsMark(mark, "CustomLuaClassAttribute"))
                types[type] = new ExposedType(type, mark.ConstructorArguments[0].Value as string, isOwn: true);
            else if (IsMark(mark, "OverloadLuaClassAttribute"))
                AddExtension(mark, type);
        }
    }

    private void ReadAssemblyMark(AttributeData mark)
    {
        if (IsMark(mark, "ExposeToLuaAttribute") && mark.ConstructorArguments[0].Value is INamedTypeSymbol type)
        {
            var exposed = new ExposedType(type, mark.ConstructorArguments[1].Value as string, isOwn: false)
            {
                ExtensionsOnly = mark.NamedArguments.Any(argument => argument.Key == "ExtensionsOnly" && argument.Value.Value is true),
            };
            // Here Except holds member names as strings; in the namespace mark below it holds
            // types.
            exposed.Except.UnionWith(Excepted(mark).Select(name => (string)name.Value!));
            types[type] = exposed;
        }
        else if (IsMark(mark, "ExposeNamespaceToLuaAttribute") && mark.ConstructorArguments[0].Value is INamedTypeSymbol member)
        {
            var except = new HashSet<ISymbol?>(Excepted(mark).Select(name => (ISymbol?)name.Value), SymbolEqualityComparer.Default);
            // The type in the mark only points to its namespace. Nested types aren't found this
            // way, and a type already entered keeps its entry. As ExposeToLua overwrites, the more
            // specific mark wins in whichever order the two are read.
            foreach (INamedTypeSymbol found in member.ContainingNamespace.GetTypeMembers())
                if (IsForScripts(found) && SymbolEqualityComparer.Default.Equals(found.ContainingAssembly, member.ContainingAssembly)
                    && !except.Contains(found) && !types.ContainsKey(found))
                    types[found] = new ExposedType(found, null, isOwn: false);
        }
        else if (IsMark(mark, "OverloadLuaClassAttribute") && mark.ConstructorArguments[1].Value is INamedTypeSymbol source)
        {
            // On the assembly the extension class is the second argument; on a class, the marked
            // class itself is the source.
            AddExtension(mark, source);
        }
        else if (IsMark(mark, "LuaBindListAttribute"))
        {
            ListName = (string)mark.ConstructorArguments[0].Value!;
            ListOrder = (int)mark.ConstructorArguments[1].Value!;
        }
    }

    private void AddExtension(AttributeData mark, INamedTypeSymbol source) =>
        extensions.Add(new KeyValuePair<ITypeSymbol, INamedTypeSymbol>((ITypeSymbol)mark.ConstructorArguments[0].Value!, source));

    /// <summary>
    /// A mark without Except gives an empty sequence.
    /// </summary>
    private static IEnumerable<TypedConstant> Excepted(AttributeData mark) =>
        mark.NamedArguments.Where(argument => argument.Key == "Except").SelectMany(argument => argument.Value.Values);

    private static bool IsForScripts(INamedTypeSymbol type) => type.DeclaredAccessibility == Accessibility.Public
        && !type.IsGenericType && !type.IsRefLikeType && type.BaseType?.Name != "Attribute"
        && type.TypeKind is TypeKind.Class or TypeKind.Struct or TypeKind.Enum;

    /// <summary>
    /// Compares only the simple class name and the innermost namespace name, so it doesn't matter
    /// which assembly declares the attribute.
    /// </summary>
    public static bool IsMark(AttributeData mark, string name) =>
        mark.AttributeClass?.Name == name && mark.AttributeClass.ContainingNamespace.Name == "Sarvil";

    /// <summary>
    /// Goes down through namespaces and types alike, giving each type before the types nested in
    /// it.
    /// </summary>
    private static IEnumerable<INamedTypeSymbol> TypesIn(INamespaceOrTypeSymbol scope)
    {
        foreach (ISymbol member in scope.GetMembers())
        {
            if (member is not INamespaceOrTypeSymbol inner)
                continue;
            if (inner is INamedTypeSymbol type)
                yield return type;
            foreach (INamedTypeSymbol nested in TypesIn(inner))
                yield return nested;
        }
    }
}
