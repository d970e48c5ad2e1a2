using System.Text.RegularExpressions;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Corelay.Reference;

/// <summary>
/// The functions of "GlobalExport", from the list by which they are registered. They read the Lua stack themselves, so all that is
/// known of their arguments is the comment above each, which begins with a call: "LoadCSV(name[, key column]): all rows".
/// </summary>
internal static partial class RawFunctionWriter
{
    public static string Write(Compilation client)
    {
        var text = new LuaText("The raw functions of the script API.");
        text.Line("\nGlobalExport = {}");
        INamedTypeSymbol api = client.GetTypeByMetadataName("Export2Lua")!;
        SyntaxNode list = api.GetMembers("s_rawFunctions").Single().DeclaringSyntaxReferences.Single().GetSyntax();
        foreach (TupleExpressionSyntax entry in list.DescendantNodes().OfType<TupleExpressionSyntax>())
        {
            string name = ((LiteralExpressionSyntax)entry.Arguments[0].Expression).Token.ValueText;
            string comment = api.GetMembers(entry.Arguments[1].ToString())
                .Select(method => Sources.Comment(method, takesPlainLines: true)).FirstOrDefault(found => found.Length > 0, "");
            text.Comment(comment);
            text.Function($"GlobalExport.{name}", Parameters(name, comment), ["any ..."]);
        }

        // A raw function that stands in the script API's own table says so in its comment.
        foreach (IMethodSymbol method in api.GetMembers().OfType<IMethodSymbol>()
            .Where(method => method.DeclaredAccessibility != Accessibility.Public))
        {
            string comment = Sources.Comment(method, takesPlainLines: true);
            if (!comment.StartsWith($"{api.Name}.{method.Name}(", StringComparison.Ordinal))
                continue;
            text.Comment(comment);
            text.Function($"{api.Name}.{method.Name}", Parameters(method.Name, comment), ["any ..."]);
        }
        return text.ToString();
    }

    private static Parameter[] Parameters(string name, string comment)
    {
        Match call = Regex.Match(comment, $@"\b{name}\(([\w ,\[\]]*)\)");
        if (!call.Success)
            return [new Parameter("...", "any")];
        string list = call.Groups[1].Value;
        return
        [
            .. Argument().Matches(list).Select(found =>
                new Parameter(found.Value.Trim().Replace(' ', '_'), "any", IsOptional: list[..found.Index].Contains('['))),
        ];
    }

    [GeneratedRegex(@"[A-Za-z][\w ]*")]
    private static partial Regex Argument();
}
