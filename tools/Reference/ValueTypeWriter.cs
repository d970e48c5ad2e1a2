/*
 * Derives the annotations of the value types from the text of the Lua library that defines them.
 * It uses regular expressions and no parser, so the result depends on that script's layout. Write
 * cuts the library into sections, has WriteClass describe each type, then adds the functions found
 * in the same section. A few functions that come from elsewhere are appended at the end.
 */
using System.Text.RegularExpressions;

namespace Corelay.Reference;

/// <summary>Vectors, rotations and colours, read from the script that defines them. It declares no types, so most are "any" here.</summary>
internal static partial class ValueTypeWriter
{
    public static string Write(string library)
    {
        var text = new LuaText("Vectors, rotations and colours: plain tables, with which scripts calculate without calling the host.");
        foreach (Match section in Section().Matches(library))
        {
            string name = section.Groups["name"].Value;
            string type = $"Engine.{name}";
            WriteClass(text, type, section);
            foreach (Match function in Function().Matches(section.Value))
            {
                // A section may contain functions of other tables. Case is ignored, so both
                // "vector3.Dot" and "Vector3.Dot" belong to Vector3.
                if (!function.Groups["owner"].Value.Equals(name, StringComparison.OrdinalIgnoreCase))
                    continue;
                text.Comment(string.Join(' ', function.Groups["comment"].Captures.Select(line => line.Value)));
                Parameter[] parameters =
                    [.. function.Groups["parameter"].Captures.Select(found => new Parameter(found.Value, "any", IsOptional: true))];
                // The member includes its separator: ".Dot" gives "Engine.Vector3.Dot", and a
                // colon is kept likewise.
                text.Function(type + function.Groups["member"].Value, parameters, ["any"]);
            }
        }

        // The script manager adds these from Util.
        foreach (string type in (string[])["Engine.Vector2", "Engine.Vector3", "Engine.Vector4"])
        {
            text.Comment("Whether the components differ by next to nothing.");
            text.Function($"{type}:AlmostEquals", [new Parameter("other", type)], ["boolean"]);
        }
        text.Comment("Whether all components are next to nothing.");
        text.Function("Engine.Vector3:IsZero", [], ["boolean"]);
        return text.ToString();
    }

    private static void WriteClass(LuaText text, string type, Match section)
    {
        string[] components = [.. section.Groups["component"].Captures.Select(found => found.Value)];
        text.Line();
        text.Line($"---@class {type}");
        foreach (string component in components)
            text.Line($"---@field {component} number");
        foreach (string getter in Getter().Matches(section.Value).Select(found => found.Groups["name"].Value))
        {
            // A getter that isn't named here is taken to return its own type, so one with another
            // result needs a case.
            string result = getter switch
            {
                "magnitude" or "sqrMagnitude" or "grayscale" => "number",
                "eulerAngles" => "Engine.Vector3",
                _ => type,
            };
            text.Line($"---@field {getter} {result}");
        }
        foreach (Match found in Operator().Matches(section.Value))
            text.Line($"---@operator {found.Groups[1].Value}: {type}");
        // For components x and y this gives "fun(x?: number, y?: number): Engine.Vector2".
        text.Line($"---@overload {LuaText.FunctionType(components.Select(component => new Parameter(component, "number", true)), type)}");
        // Assigning the table to itself gives the annotations a declaration to attach to without
        // replacing the table.
        text.Line($"{type} = {type}");
    }

    /// <summary>
    /// A section runs from "= define(" to the first following line that starts with "publish(".
    /// Component names are single characters.
    /// </summary>
    [GeneratedRegex("""= define\("(?<name>\w+)"(?:, "(?<component>\w)")+\).*?\npublish\(""", RegexOptions.Singleline)]
    private static partial Regex Section();

    /// <summary>
    /// The member must begin with a capital, which leaves out metamethods such as "__add". Only "--
    /// " lines directly above the function count as its comment.
    /// </summary>
    [GeneratedRegex(@"^(?:-- (?<comment>.*)\n)*function (?<owner>\w+)(?<member>[.:][A-Z]\w*)\((?:(?<parameter>\w+)(?:, )?)*\)",
        RegexOptions.Multiline)]
    private static partial Regex Function();

    /// <summary>A getter function, or a row of the table of named colours.</summary>
    [GeneratedRegex(@"function get\.(?<name>\w+)|(?<name>\w+) = \{ \d")]
    private static partial Regex Getter();

    [GeneratedRegex(@"function \w+\.__(add|sub|mul|div|unm)\(")]
    private static partial Regex Operator();
}
