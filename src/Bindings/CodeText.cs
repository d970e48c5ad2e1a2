/*
 * Builds source text line by line; Open and Close must be paired, since both move the shared
 * depth.
 */
using System.Text;

namespace Corelay.Bindings;

/// <summary>Generated code with its indentation.</summary>
internal sealed class CodeText
{
    private readonly StringBuilder text = new();
    private int depth;

    public void Line(string line = "")
    {
        // Empty lines get no indentation.
        if (line.Length > 0)
            text.Append(' ', depth * 4).Append(line);
        text.Append('\n');
    }

    public void Open(string line)
    {
        Line(line);
        Line("{");
        depth++;
    }

    public void Close(string ending = "")
    {
        // Falls first, so the brace lines up with its opening one.
        depth--;
        Line("}" + ending);
    }

    public override string ToString() => text.ToString();
}
