namespace Corelay.Formats;

/// <summary>One argument, or one field of a table's elements.</summary>
/// <param name="Kind">The signature character; '?' for one that nobody knows or a table that is written wrong.</param>
/// <param name="Position">Where errors point to: the character, or a table's closing brace.</param>
/// <param name="Fields">What each element of a table holds.</param>
public sealed record CallField(char Kind, int Position, CallField[] Fields);

/// <summary>A call's arguments, read from its signature: "IS", "t{Ib}" and the like.</summary>
public sealed class CallSignature
{
    private const string TableFields = "CcHhIidbsS";
    private const string Arguments = TableFields + "Pp";

    public CallSignature(string text)
    {
        Text = text;
        var fields = new List<CallField>();
        for (int i = 0; i < text.Length; i++)
        {
            if (text[i] != '}')
                fields.Add(ReadField(text, ref i, Arguments));
        }

        Fields = [.. fields];
    }

    public string Text { get; }

    public CallField[] Fields { get; }

    // Leaves the position on the field's last character.
    private static CallField ReadField(string text, ref int at, string allowed)
    {
        char kind = text[at];
        if (allowed.Contains(kind, StringComparison.Ordinal))
            return new CallField(kind, at, []);
        if (kind is not ('t' or 'T'))
            return new CallField('?', at, []);

        int end = ClosingBrace(text, at + 1);
        if (end < 0)
            return new CallField('?', at, []);

        var fields = new List<CallField>();
        for (int i = at + 2; i < end; i++)
            fields.Add(ReadField(text, ref i, TableFields));
        at = end;
        bool valid = fields.Count > 0 && fields.TrueForAll(f => f.Kind != '?');
        return new CallField(valid ? kind : '?', end, [.. fields]);
    }

    private static int ClosingBrace(string text, int opening)
    {
        if (opening >= text.Length || text[opening] != '{')
            return -1;
        int depth = 0;
        for (int i = opening; i < text.Length; i++)
        {
            if (text[i] == '{')
                depth++;
            else if (text[i] == '}' && --depth == 0)
                return i;
        }

        return -1;
    }
}
