/*
 * Reads a script embedded in the assembly as a resource named "Sarvil.Lua." plus the file name
 * into a new array; an unknown name throws.
 */
namespace Sarvil;

/// <summary>The scripts that are part of this library.</summary>
internal static class ScriptText
{
    internal static byte[] Bytes(string file)
    {
        using Stream stream = typeof(ScriptText).Assembly.GetManifestResourceStream($"Sarvil.Lua.{file}")
            ?? throw new FileNotFoundException($"The library's script {file} is missing.");
        byte[] bytes = new byte[stream.Length];
        stream.ReadExactly(bytes);
        return bytes;
    }
}
