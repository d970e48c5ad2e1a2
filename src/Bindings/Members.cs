/*
 * Sorts what a type offers to scripts into functions, accessors, raw functions and a constructor.
 * The constructor of this class does it all: first the type's own members pass through Add, then
 * the extension classes assigned to it. Methods, operators and indexers become Callables, grouped
 * by name into Functions, while properties, fields and events become Accessors. What scripts can't
 * use goes to Refuse, which reports it only for own types.
 */
using Microsoft.CodeAnalysis;

namespace Corelay.Bindings;

/// <summary>What scripts see of one type: its own public members and the extension members that were assigned to it.</summary>
internal sealed class Members
{
    /// <summary>
    /// An operator that isn't listed, such as op_BitwiseAnd, is passed over without a report. Minus
    /// stands twice, and the number of operands decides how it is written.
    /// </summary>
    private static readonly Dictionary<string, string> Operators = new()
    {
        ["op_Addition"] = "+",
        ["op_Subtraction"] = "-",
        ["op_Multiply"] = "*",
        ["op_Division"] = "/",
        ["op_Modulus"] = "%",
        ["op_UnaryNegation"] = "-",
        ["op_Equality"] = "==",
        ["op_Inequality"] = "!=",
        ["op_LessThan"] = "<",
        ["op_GreaterThan"] = ">",
        ["op_LessThanOrEqual"] = "<=",
        ["op_GreaterThanOrEqual"] = ">=",
    };

    private readonly ExposedType type;
    private readonly Action<ISymbol, string> refuse;
    /// <summary>
    /// Keyed by Function.Name, not by LuaName, so static and instance methods with the same script
    /// name stay apart.
    /// </summary>
    private readonly Dictionary<string, Function> functions = [];

    public Members(ExposedType type, Action<ISymbol, string> refuse)
    {
        (this.type, this.refuse) = (type, refuse);
        // Roslyn lists only what the type itself declares here; inherited members belong to the
        // base type's own entry.
        foreach (ISymbol member in MembersOf(type.Symbol))
            if (!type.ExtensionsOnly && IsForScripts(member))
                Add(member);
        foreach (INamedTypeSymbol extension in type.Extensions)
            AddExtension(extension);
    }

    public IEnumerable<Function> Functions => functions.Values.Where(function => function.Overloads.Count > 0);

    public List<Accessor> Accessors { get; } = [];

    /// <summary>Raw script functions that are marked for the type table.</summary>
    public List<IMethodSymbol> RawFunctions { get; } = [];

    /// <summary>
    /// Null when there is no public constructor or the type can't be made. When all constructors
    /// were refused it is set, but has no overloads.
    /// </summary>
    public Function? Constructor { get; private set; }

    private string TypeCode => Names.Code(type.Symbol);

    /// <summary>
    /// Indexers, constructors and operators can't be referenced by name, so they are let in
    /// explicitly. Property accessors stay out, since they are handled with their property. Except
    /// is compared with the C# name, not with the name that scripts use.
    /// </summary>
    private bool IsForScripts(ISymbol member) => member.DeclaredAccessibility == Accessibility.Public
        && (member.CanBeReferencedByName || member is IPropertySymbol { IsIndexer: true }
            or IMethodSymbol { MethodKind: MethodKind.Constructor or MethodKind.UserDefinedOperator })
        && !type.Except.Contains(member.Name)
        && !member.GetAttributes().Any(mark => Exposure.IsMark(mark, "NotForScriptsAttribute") || ForbidsUse(mark));

    /// <summary>
    /// Only a mark that makes use an error counts, as in Obsolete("text", true); one that merely
    /// warns leaves the member visible.
    /// </summary>
    private static bool ForbidsUse(AttributeData mark) => mark.AttributeClass?.Name == "ObsoleteAttribute"
        && mark.ConstructorArguments.Length == 2 && mark.ConstructorArguments[1].Value is true;

    private static string LuaName(ISymbol member)
    {
        AttributeData? mark = member.GetAttributes().FirstOrDefault(mark => Exposure.IsMark(mark, "LuaOverrideAttribute"));
        return mark?.ConstructorArguments[0].Value as string ?? member.Name;
    }

    private void Add(ISymbol member)
    {
        // In the generated code static members are reached through the type, others through a
        // variable named self.
        string owner = member.IsStatic ? TypeCode : "self";
        string expression = $"{owner}.{Names.Identifier(member.Name)}";
        switch (member)
        {
            case IMethodSymbol method:
                AddMethod(method, expression);
                break;
            case IPropertySymbol { IsIndexer: true } indexer:
                AddIndexer(indexer);
                break;
            case IPropertySymbol property:
                AddProperty(property, expression);
                break;
            case IFieldSymbol field:
                // A delegate field can't be read as a value, only assigned or combined. If it is
                // readonly too, it can be neither read nor written, and AddAccessor leaves it out.
                bool isDelegate = Values.IsDelegate(field.Type);
                AddAccessor(new Accessor(field, LuaName(field), field.Type)
                {
                    Expression = expression,
                    CanRead = !isDelegate,
                    CanWrite = !field.IsReadOnly && !field.IsConst,
                    CanCombine = isDelegate,
                });
                break;
            // CanWrite must be set although an event is never assigned as a whole here, because
            // AddAccessor drops what can be neither read nor written.
            case IEventSymbol { Type: var handler }:
                AddAccessor(new Accessor(member, LuaName(member), handler)
                {
                    Expression = expression,
                    CanWrite = true,
                    CanCombine = true,
                    IsEvent = true,
                });
                break;
        }
    }

    private void AddMethod(IMethodSymbol method, string expression)
    {
        switch (method.MethodKind)
        {
            // Must come before the next case, which would otherwise bind a raw function as a
            // normal overload. An unmarked one ends here and is not bound at all.
            case MethodKind.Ordinary when IsRawScriptFunction(method):
                if (method.GetAttributes().Any(mark => Exposure.IsMark(mark, "StaticExportAttribute")))
                    RawFunctions.Add(method);
                break;
            case MethodKind.Ordinary when !IsLeftToTheBase(method):
                AddOverload(method, LuaName(method), method.IsStatic,
                    Callable.Of(method, arguments => $"{expression}({string.Join(", ", arguments)})"));
                break;
            // One operand gives "-a", two give "a - b".
            case MethodKind.UserDefinedOperator when Operators.TryGetValue(method.Name, out string sign):
                AddOverload(method, method.Name, isStatic: true,
                    Callable.Of(method, operands => operands.Length == 1 ? sign + operands[0] : $"{operands[0]} {sign} {operands[1]}"));
                break;
            case MethodKind.Constructor when CanBeMade():
                Constructor ??= new Function(type.LuaName, "constructor", isStatic: true);
                Callable constructor = Callable.Of(method, arguments => $"new {TypeCode}({string.Join(", ", arguments)})");
                // Roslyn treats a constructor as returning void, so Callable.Of leaves the result
                // null. It is built again with the type as its result; the call is bound to the
                // first Callable before the variable changes.
                constructor = new Callable(constructor.Arguments, type.Symbol, constructor.Call) { Member = method };
                // Constructors don't pass through AddOverload, so their refusal is checked here.
                if (constructor.Refusal is { } reason)
                    Refuse(method, reason);
                else
                    Constructor.Overloads.Add(constructor);
                break;
        }
    }

    private void AddIndexer(IPropertySymbol indexer)
    {
        Argument[] index = [.. indexer.Parameters.Select(parameter => new Argument(parameter.Type, parameter))];
        // Getter and setter are judged separately, so an indexer with a private setter still gives
        // getItem.
        if (indexer.GetMethod is { DeclaredAccessibility: Accessibility.Public })
            AddOverload(indexer, "getItem", isStatic: false,
                new Callable(index, indexer.Type, variables => $"self[{string.Join(", ", variables)}]"));
        // The value comes after the indices: with one index, the variables a and b give "self[a] =
        // b". The value has no parameter symbol, so it is never variadic or optional.
        if (indexer.SetMethod is { DeclaredAccessibility: Accessibility.Public, IsInitOnly: false })
            AddOverload(indexer, "setItem", isStatic: false, new Callable([.. index, new Argument(indexer.Type)], null,
                variables => $"self[{string.Join(", ", variables.Take(index.Length))}] = {variables[index.Length]}"));
    }

    /// <summary>
    /// An init-only property counts as not writable, because it can't be set after construction.
    /// Combining delegates needs the present value, hence the public getter.
    /// </summary>
    private void AddProperty(IPropertySymbol property, string expression) =>
        AddAccessor(new Accessor(property, LuaName(property), property.Type)
        {
            Expression = expression,
            CanRead = property.GetMethod is { DeclaredAccessibility: Accessibility.Public },
            CanWrite = property.SetMethod is { DeclaredAccessibility: Accessibility.Public, IsInitOnly: false },
            CanCombine = Values.IsDelegate(property.Type) && property.GetMethod is { DeclaredAccessibility: Accessibility.Public },
        });

    /// <summary>Extension methods, and the properties and methods of extension blocks.</summary>
    private void AddExtension(INamedTypeSymbol source)
    {
        // MembersOf withholds the static methods behind extension blocks; otherwise their members
        // would be added here and again in the loop below.
        foreach (IMethodSymbol method in MembersOf(source).OfType<IMethodSymbol>())
        {
            // The first parameter must have exactly this type; an extension method for a base type
            // or an interface doesn't match.
            bool isForThisType = method.IsExtensionMethod && SymbolEqualityComparer.Default.Equals(method.Parameters[0].Type, type.Symbol);
            if (!isForThisType || !IsForScripts(method))
                continue;
            // Keeps the modifier of the first parameter, so a method with "this ref T" is called
            // with "ref self".
            string self = new Argument(type.Symbol, method.Parameters[0]).Passed("self");
            // Skipping the first parameter keeps self out of the argument counts and the checks;
            // the call puts it back in front.
            AddOverload(method, LuaName(method), isStatic: false, Callable.Of(method,
                arguments =>
                    $"{Names.Code(source)}.{Names.Identifier(method.Name)}({string.Join(", ", arguments.Prepend(self))})", skipped: 1));
        }
        // Block members are called as if the type had declared them, so Add can write them with
        // self or the type's name.
        foreach (INamedTypeSymbol block in ExtensionBlocks(source))
            if (SymbolEqualityComparer.Default.Equals(block.ExtensionParameter?.Type, type.Symbol))
                foreach (ISymbol member in block.GetMembers().Where(IsForScripts))
                    Add(member);
    }

    /// <summary>Without the static methods that the compiler generates for the members of an extension block.</summary>
    private static IEnumerable<ISymbol> MembersOf(INamedTypeSymbol source)
    {
        // Members without such an implementation put a null into the set, which does no harm
        // because no listed member is null.
        var generated = new HashSet<ISymbol?>(ExtensionBlocks(source).SelectMany(block => block.GetMembers().OfType<IMethodSymbol>())
            .Select(method => method.AssociatedExtensionImplementation), SymbolEqualityComparer.Default);
        return source.GetMembers().Where(member => !generated.Contains(member));
    }

    private static IEnumerable<INamedTypeSymbol> ExtensionBlocks(INamedTypeSymbol source) =>
        source.GetTypeMembers().Where(block => block.IsExtension);

    private void AddOverload(ISymbol member, string luaName, bool isStatic, Callable callable)
    {
        if (member is IMethodSymbol { IsGenericMethod: true })
        {
            Refuse(member, "a type parameter");
            return;
        }
        // Looked at before the callable's own refusal, because Callable keeps only the result's
        // type and not that it is returned by reference.
        bool givesReference = member is IMethodSymbol { ReturnsByRef: true } or IMethodSymbol { ReturnsByRefReadonly: true };
        if ((givesReference ? "a reference as its result" : callable.Refusal) is { } reason)
        {
            Refuse(member, reason);
            return;
        }
        bool isOperator = member is IMethodSymbol { MethodKind: MethodKind.UserDefinedOperator };
        // A static method Clear is kept as "Clear_s" and an instance method Clear as "Clear", so
        // no Function mixes calls with and without self. Operators keep their plain name.
        string name = isStatic && !isOperator ? luaName + "_s" : luaName;
        if (!functions.TryGetValue(name, out Function function))
            functions.Add(name, function = new Function(luaName, name, isStatic) { IsOnInstances = !isStatic || isOperator });
        callable.Member = member;
        function.Overloads.Add(callable);
    }

    private void AddAccessor(Accessor accessor)
    {
        // The type is judged first, so an unfit one is reported for own types even if the member
        // could be neither read nor written. A member that fails only the second test is left out
        // silently.
        if (Values.Refusal(accessor.Type, asArgument: false) is { } reason)
            Refuse(accessor.Member, reason);
        else if (accessor.CanRead || accessor.CanWrite)
            Accessors.Add(accessor);
    }

    private void Refuse(ISymbol member, string reason)
    {
        if (type.IsOwn)
            refuse(member, reason);
    }

    /// <summary>Every object answers the members of System.Object already; a record's parts are read as properties.</summary>
    private static bool IsLeftToTheBase(IMethodSymbol method)
    {
        // Climbs to the first declaration, so an override of ToString several classes down still
        // counts as object's. A method merely named ToString, with other parameters, overrides
        // nothing and stays.
        while (method.OverriddenMethod is { } overridden)
            method = overridden;
        return method.ContainingType.SpecialType == SpecialType.System_Object || method.Name == "Deconstruct";
    }

    /// <summary>A function that works on the Lua stack itself. Unless it is marked, whoever wrote it registers it.</summary>
    private static bool IsRawScriptFunction(IMethodSymbol method) => method is { IsStatic: true, Parameters.Length: 1 }
        && method.ReturnType.SpecialType == SpecialType.System_Int32 && method.Parameters[0].Type.SpecialType == SpecialType.System_IntPtr;

    private static bool IsRequired(ISymbol member) => member is IPropertySymbol { IsRequired: true } or IFieldSymbol { IsRequired: true };

    /// <summary>Only scene objects make components, and a script can't set required members.</summary>
    private bool CanBeMade()
    {
        // Starts at the type itself and goes up, because a required member declared by a base
        // class must be set as well when the object is made.
        for (INamedTypeSymbol? ancestor = type.Symbol; ancestor != null; ancestor = ancestor.BaseType)
            if (ancestor.ToDisplayString() == "Engine.Component" || ancestor.GetMembers().Any(IsRequired))
                return false;
        return !type.Symbol.IsAbstract && !type.Symbol.IsStatic;
    }
}
