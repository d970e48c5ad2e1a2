using System.Text;
using System.Text.RegularExpressions;

namespace Corelay.Demo.Server;

/// <summary>Reads the body of a multipart form, whose first line is its boundary.</summary>
public static partial class MultipartForm
{
    /// <summary>The parts by their names, in their order. What is malformed is left out.</summary>
    public static Dictionary<string, byte[]> Read(byte[] body)
    {
        // Latin-1 turns every byte into one character and back.
        string text = Encoding.Latin1.GetString(body);
        Dictionary<string, byte[]> parts = [];
        foreach (string part in text.Split("\r\n" + text.Split("\r\n", 2)[0]))
        {
            if (part.Split("\r\n\r\n", 2) is [string headers, string content] && Name().Match(headers) is { Success: true } name)
                parts[name.Groups[1].Value] = Encoding.Latin1.GetBytes(content);
        }
        return parts;
    }

    [GeneratedRegex("""; name="?([^";\r\n]+)""")]
    private static partial Regex Name();
}
