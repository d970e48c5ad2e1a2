using Microsoft.CodeAnalysis;

namespace Corelay.Bindings;

internal sealed class Argument(ITypeSymbol type, IParameterSymbol? parameter = null)
{
    public ITypeSymbol Type { get; } = type;

    public string Name { get; } = parameter?.Name ?? "value";

    public bool RefusesNull { get; } = parameter != null && Values.RefusesNull(parameter, parameter.OriginalDefinition.Type);

    public RefKind RefKind { get; } = parameter?.RefKind ?? RefKind.None;

    public bool IsOut => RefKind == RefKind.Out;

    /// <summary>Scripts get its final value after the result.</summary>
    public bool IsReturned => RefKind is RefKind.Out or RefKind.Ref;

    /// <summary>
    /// The reader that serves it. An array to be filled must be a host array, because a script table would not see the result.
    /// </summary>
    public string Reader => RefKind == RefKind.Ref && Type is IArrayTypeSymbol ? "checkType" : Values.Reader(Type);

    public bool IsVariadic { get; } =
        parameter is { IsParams: true } && (parameter.Type is IArrayTypeSymbol || Values.SpanElement(parameter.Type) != null);

    public string? Default { get; } = parameter is { IsOptional: true, IsParams: false } ? Values.Default(parameter) : null;

    public string Passed(string variable) => RefKind switch
    {
        RefKind.Out => "out " + variable,
        RefKind.Ref => "ref " + variable,
        RefKind.In or RefKind.RefReadOnlyParameter => "in " + variable,
        _ => variable,
    };
}

/// <summary>One overload of a member: what it takes, what it gives, and the expression that calls it.</summary>
internal sealed class Callable(IReadOnlyList<Argument> arguments, ITypeSymbol? result, Func<string[], string> call)
{
    public IReadOnlyList<Argument> Arguments { get; } = arguments;

    public ITypeSymbol? Result { get; } = result;

    /// <summary>The method or indexer that it calls.</summary>
    public ISymbol? Member { get; set; }

    public string Call(string[] variables) => call(variables);

    public int MinCount { get; } = arguments.Count(argument => argument.Default == null && !argument.IsVariadic);

    public int MaxCount { get; } = arguments.Any(argument => argument.IsVariadic) ? int.MaxValue : arguments.Count;

    public bool SharesACountWith(Callable other) => MinCount <= other.MaxCount && other.MinCount <= MaxCount;

    /// <summary>Whether the other one differs only in taking fractions where this one takes whole numbers.</summary>
    public bool IsIntegerFormOf(Callable other) => Arguments.Count == other.Arguments.Count
        && Arguments.Zip(other.Arguments, (mine, its) => SymbolEqualityComparer.Default.Equals(mine.Type, its.Type)
            || (Values.IsWholeNumber(mine.Type) && Values.IsFloatingPoint(its.Type))).All(fits => fits);

    /// <summary>Why scripts can't call it; null when they can.</summary>
    public string? Refusal => Arguments.Select(argument => Values.Refusal(argument.Type, asArgument: !argument.IsReturned))
        .Append(Result == null ? null : Values.Refusal(Result, asArgument: false))
        .FirstOrDefault(reason => reason != null);

    public static Callable Of(IMethodSymbol method, Func<string[], string> call, int skipped = 0)
    {
        Argument[] arguments = [.. method.Parameters.Skip(skipped).Select(parameter => new Argument(parameter.Type, parameter))];
        return new Callable(arguments, method.ReturnsVoid ? null : method.ReturnType,
            variables => call([.. variables.Select((variable, i) => arguments[i].Passed(variable))]));
    }
}

/// <summary>All overloads that scripts call by one name.</summary>
internal sealed class Function(string luaName, string name, bool isStatic)
{
    public string LuaName { get; } = luaName;

    /// <summary>The name of the generated method.</summary>
    public string Name { get; } = name;

    /// <summary>Whether it lacks a self argument.</summary>
    public bool IsStatic { get; } = isStatic;

    /// <summary>Operators lack a self argument but are found on the objects.</summary>
    public bool IsOnInstances { get; set; } = !isStatic;

    public List<Callable> Overloads { get; } = [];
}

/// <summary>A property, field or event.</summary>
internal sealed class Accessor(ISymbol member, string luaName, ITypeSymbol type)
{
    public ISymbol Member { get; } = member;

    public string LuaName { get; } = luaName;

    public ITypeSymbol Type { get; } = type;

    public bool IsStatic => Member.IsStatic;

    public bool RefusesNull => Values.RefusesNull(Member, (Member.OriginalDefinition as IPropertySymbol)?.Type ?? Type);

    /// <summary>The member as an expression.</summary>
    public string Expression { get; set; } = "";

    public bool CanRead { get; set; }

    public bool CanWrite { get; set; }

    public bool IsEvent { get; set; }

    /// <summary>Holds delegates, which scripts may add and remove one by one.</summary>
    public bool CanCombine { get; set; }
}
