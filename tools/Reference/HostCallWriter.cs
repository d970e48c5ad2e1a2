/*
 * Finds where host code calls Lua functions by name, and writes one stub per name with parameters
 * and an answer inferred from those calls. FindCalls looks up each entry of s_callers in _calls,
 * confirms the method through the semantic model and yields a HostCall for each constant name that
 * Texts can trace. Write then merges the calls that share a name. Texts uses _calls as well, to
 * follow a name back through a method's parameters, and ModelOf keeps the semantic models that all
 * these steps ask for.
 */
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Corelay.Reference;

/// <summary>The script functions that the host calls by name, found at the places where it calls them.</summary>
internal sealed class HostCallWriter(Compilation client, LuaTypes types)
{
    /// <summary>The ways to call a script: how many arguments make up the name, where the script's own begin, and the answer.</summary>
    private static readonly Dictionary<string, (int NameParts, int FirstArgument, string? Result)> s_callers = new()
    {
        ["ScriptCall.Run"] = (1, 1, null),
        ["ScriptCall.Ask"] = (1, 1, "any ..."),
        ["ScriptCall.AskList"] = (1, 1, "any ..."),
        ["ScriptCall.AskBool"] = (1, 2, "boolean"),
        ["ScriptCall.AskNumber"] = (1, 2, "number"),
        ["ScriptCall.AskNumbers"] = (1, 2, "number|number[] ..."),
        ["ScriptCall.AskText"] = (1, 2, "string"),
        ["Util.CallMethod"] = (2, 2, "any ..."),
        ["Util.PCallMethod"] = (2, 2, "any ..."),
        ["LuaManager.CallFunction"] = (1, 1, "any ..."),
        ["SarvilState.getFunction"] = (1, 1, "any ..."),
    };

    /// <summary>
    /// The key is the bare method name, so "ScriptCall.Run(...)" is filed under "Run" along with
    /// any other class's Run. Whoever reads this has to compare symbols as well.
    /// </summary>
    private readonly ILookup<string, InvocationExpressionSyntax> _calls =
        client.SyntaxTrees.SelectMany(file => file.GetRoot().DescendantNodes().OfType<InvocationExpressionSyntax>())
            .ToLookup(call => call.Expression.GetLastToken().ValueText);

    private readonly Dictionary<SyntaxTree, SemanticModel> _models = [];

    /// <summary>
    /// Result is null when the host takes no answer. Caller is the "Class.Member" that contains the
    /// call.
    /// </summary>
    private sealed record HostCall(string Name, Parameter[] Parameters, string? Result, string Caller);

    public string Write()
    {
        var text = new LuaText("""
            Functions that the scripts may define and the host calls. Not listed are those that the host can't know by name: a buff's
            -- function in its table, called with the buff's and the actor's id; "Awake", "Start" and "OnClick" of the module that is named
            -- like a LuaBehaviour's object; and the server's calls, which the scripts declare themselves.
            """);
        HashSet<string> modules = [];

        // Declaring one of Lua's own libraries here would hide its functions from the editor.
        IEnumerable<HostCall> calls = FindCalls().Where(call => !call.Name.StartsWith("debug.", StringComparison.Ordinal))
            .Append(new HostCall("main", [], null, "SarvilSvr.start"));
        foreach (IGrouping<string, HostCall> function in calls.GroupBy(call => call.Name).OrderBy(same => same.Key, StringComparer.Ordinal))
        {
            // Lua needs the module's table before a function can be put in it, and Add is true
            // only the first time, so the table is declared once. A name without a dot, such as
            // "main", needs none.
            if (function.Key.Split('.') is [string module, _] && modules.Add(module))
                text.Line($"\n{module} = {{}}");
            // The longest call supplies the parameter names, types and answer. What the shortest
            // call leaves out becomes optional: with calls of one and three arguments, the second
            // and third parameters are marked so.
            HostCall longest = function.MaxBy(call => call.Parameters.Length)!;
            int fewest = function.Min(call => call.Parameters.Length);
            text.Comment($"Called by {string.Join(", ", function.Select(call => $"`{call.Caller}`").Distinct())}.");
            text.Function(function.Key, [.. longest.Parameters.Select((parameter, i) => parameter with { IsOptional = i >= fewest })],
                longest.Result is { } result ? [result] : []);
        }
        return text.ToString();
    }

    private IEnumerable<HostCall> FindCalls()
    {
        foreach ((string caller, (int nameParts, int firstArgument, string? result)) in s_callers)
        {
            foreach (InvocationExpressionSyntax call in _calls[caller.Split('.')[1]])
            {
                SemanticModel model = ModelOf(call);
                string place = Place(call);
                // A forwarding method only passes on a name that it was given, so its own call is
                // skipped. The calls to a method in s_callers are found through that method's own
                // entry.
                bool onlyForwards = s_callers.ContainsKey(place) || place.StartsWith("ScriptCall.", StringComparison.Ordinal);
                // A call that can't be resolved has no symbol and is skipped. The comparison also
                // drops methods of other classes that merely share the name.
                if (onlyForwards || model.GetSymbolInfo(call).Symbol is not { } called
                    || $"{called.ContainingType.Name}.{called.Name}" != caller)
                    continue;
                ExpressionSyntax[] arguments = [.. call.ArgumentList.Arguments.Select(argument => argument.Expression)];
                // Arguments before firstArgument belong to the calling method and not to the
                // script: ScriptCall.AskBool("f", a, b) lists only b.
                Parameter[] parameters = Parameters(model, arguments[firstArgument..]);
                // The answer counts as ignored when the call is a whole statement or the body of a
                // void method written with "=>".
                bool ignoresAnswer = call.Parent is ExpressionStatementSyntax
                    || (call.Parent is ArrowExpressionClauseSyntax
                        && model.GetEnclosingSymbol(call.SpanStart) is IMethodSymbol { ReturnsVoid: true });
                // With a single name part the module is empty, so "Open" first becomes ".Open" and
                // TrimStart removes the dot. With two parts, "Shop" and "Open" give "Shop.Open".
                // If no text is found for a part, the call yields nothing.
                foreach (string module in nameParts == 2 ? Texts(arguments[0]) : [""])
                {
                    foreach (string name in Texts(arguments[nameParts - 1]))
                        yield return new HostCall($"{module}.{name}".TrimStart('.'), parameters, ignoresAnswer ? null : result, place);
                }
            }
        }
    }

    /// <summary>The constant texts that an expression can stand for. A parameter stands for what its method is called with.</summary>
    private IEnumerable<string> Texts(ExpressionSyntax expression)
    {
        // The recursion can lead into another syntax tree, and a model answers only for its own,
        // so it is fetched anew for each expression.
        SemanticModel model = ModelOf(expression);
        if (model.GetConstantValue(expression).Value is string text)
            return [text];
        if (expression is ConditionalExpressionSyntax choice)
            return [.. Texts(choice.WhenTrue), .. Texts(choice.WhenFalse)];
        if (model.GetSymbolInfo(expression).Symbol is not IParameterSymbol parameter)
            return [];
        // Given "void Show(string f) => ScriptCall.Run(f)", a call Show("OpenShop") elsewhere
        // yields "OpenShop". Calls that omit the argument are skipped, as are those from the same
        // member, since a method that passes its parameter to itself would otherwise be followed
        // without end.
        return _calls[parameter.ContainingSymbol.Name]
            .Where(call => parameter.ContainingSymbol.Equals(ModelOf(call).GetSymbolInfo(call).Symbol, SymbolEqualityComparer.Default))
            .Where(call => call.ArgumentList.Arguments.Count > parameter.Ordinal && Place(call) != Place(expression))
            .SelectMany(call => Texts(call.ArgumentList.Arguments[parameter.Ordinal].Expression));
    }

    /// <summary>Each is named after the last name in its expression.</summary>
    private Parameter[] Parameters(SemanticModel model, ExpressionSyntax[] arguments)
    {
        HashSet<string> taken = [];
        return [.. arguments.Select(Describe)];

        Parameter Describe(ExpressionSyntax argument, int index)
        {
            ITypeSymbol? type = model.GetTypeInfo(argument).Type;
            // A lone object array holds an unknown number of values, so it is shown as variadic.
            if (arguments.Length == 1 && type is IArrayTypeSymbol { ElementType.SpecialType: SpecialType.System_Object })
                return new Parameter("...", "any");
            // "actor.Name.ToString()" is named "name" and "_count" is named "count". A literal has
            // no identifier and ends up as "value", while "this" takes the name of its type.
            string last = argument is ThisExpressionSyntax ? type!.Name : argument.DescendantTokens()
                .LastOrDefault(token => token.IsKind(SyntaxKind.IdentifierToken) && token.ValueText != "ToString").ValueText.TrimStart('_');
            string name = last.Length > 0 ? char.ToLowerInvariant(last[0]) + last[1..] : "value";
            // A repeated name gets its position, counted from one: "a.Id, b.Id" gives "id" and
            // "id2". An expression without a type of its own, such as null, is "any".
            return new Parameter(taken.Add(name) ? name : $"{name}{index + 1}", type is null ? "any" : types.Result(type));
        }
    }

    /// <summary>"Class.Member" around a piece of code.</summary>
    private string Place(SyntaxNode code)
    {
        ISymbol member = ModelOf(code).GetEnclosingSymbol(code.SpanStart)!;
        // Code in a lambda or local function is enclosed by that first, so this climbs until the
        // symbol's container is a type.
        while (member.ContainingSymbol is not (null or INamedTypeSymbol))
            member = member.ContainingSymbol;
        // An accessor is replaced by its property or event, which gives "Shop.Title" and not
        // "Shop.get_Title".
        return $"{member.ContainingType?.Name}.{((member as IMethodSymbol)?.AssociatedSymbol ?? member).Name}";
    }

    /// <summary>
    /// Creates a tree's model on first use and keeps it, because a new model would have to bind the
    /// same code again.
    /// </summary>
    private SemanticModel ModelOf(SyntaxNode code) =>
        _models.TryGetValue(code.SyntaxTree, out SemanticModel? model) ? model : _models[code.SyntaxTree] =
            client.GetSemanticModel(code.SyntaxTree);
}
