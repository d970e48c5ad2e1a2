/*
 * Collects the text of one annotation file and holds the spelling rules that the writers share. A
 * writer creates a LuaText, which starts with the header, appends through Line, Comment and
 * Function in the order the lines must appear, and takes the result from ToString. Comment opens a
 * declaration, and Function ends it with an empty stub.
 */
using System.Net;
using System.Text;
using System.Text.RegularExpressions;

namespace Corelay.Reference;

/// <summary>
/// IsOptional puts "?" after the name in annotations, but not in the stub's parameter list, where
/// it would be invalid Lua.
/// </summary>
internal sealed record Parameter(string Name, string Type, bool IsOptional = false);

/// <summary>One file of annotations.</summary>
internal sealed partial class LuaText(string title)
{
    private static readonly HashSet<string> s_keywords =
        [.. "and break do else elseif end false for function if in local nil not or repeat return self then true until while".Split(' ')];

    /// <summary>
    /// Only the title's first line gets "-- " here, so a longer title has to bring it for its other
    /// lines.
    /// </summary>
    private readonly StringBuilder _text = new($"---@meta\n-- {title}\n-- Written by ./reference; changes made here are lost.\n");

    public void Line(string line = "") => _text.Append(line).Append('\n');

    /// <summary>Begins a declaration.</summary>
    public void Comment(string comment)
    {
        // The blank line is written even without a comment, as it separates this declaration from
        // the annotations before it.
        Line();
        if (comment.Length > 0)
            Line($"---{comment}");
    }

    public void Function(string name, IReadOnlyList<Parameter> parameters, IEnumerable<string> results)
    {
        foreach (Parameter parameter in parameters)
            Line($"---@param {Declared(parameter)} {parameter.Type}");
        foreach (string result in results)
            Line($"---@return {result}");
        Line($"function {name}({string.Join(", ", parameters.Select(Identifier))}) end");
    }

    public override string ToString() => _text.ToString();

    public static string FunctionType(IEnumerable<Parameter> parameters, string? result) =>
        $"fun({string.Join(", ", parameters.Select(parameter => $"{Declared(parameter)}: {parameter.Type}"))})"
        + (result == null ? "" : $": {result}");

    /// <summary>A documentation comment as plain text, with the names that it refers to in backticks.</summary>
    public static string WithoutXml(string comment)
    {
        // The first two replacements must precede OtherTag, which would remove "param" tags along
        // with their names. Entities are decoded last, so that an escaped "&lt;c&gt;" stays as
        // text and isn't removed as a tag.
        comment = Reference().Replace(comment, "`$1`");
        comment = ParameterTag().Replace(comment, "`$1`: ");
        return WebUtility.HtmlDecode(OtherTag().Replace(comment, "")).Trim();
    }

    /// <summary>
    /// C# allows a parameter called "end" but Lua doesn't, so it becomes "end_" in both annotation
    /// and stub.
    /// </summary>
    private static string Identifier(Parameter parameter) => s_keywords.Contains(parameter.Name) ? $"{parameter.Name}_" : parameter.Name;

    private static string Declared(Parameter parameter) => Identifier(parameter) + (parameter.IsOptional ? "?" : "");

    [GeneratedRegex("""<(?:see|paramref|typeparamref) \w+="([^"]*)"\s*/>""")]
    private static partial Regex Reference();

    [GeneratedRegex("""<param name="([^"]*)">""")]
    private static partial Regex ParameterTag();

    [GeneratedRegex("</?(?:summary|remarks|returns|param|para|c|code|exception|inheritdoc)\\b[^>]*>")]
    private static partial Regex OtherTag();
}
