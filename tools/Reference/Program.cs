/*
 * Writes the script reference for a source folder into a target folder, or returns 2 when the
 * arguments don't fit.
 */
using Corelay.Reference;

if (args is not [string sourceFolder, string targetFolder])
{
    Console.Error.WriteLine("Usage: Corelay.Reference SOURCE_FOLDER TARGET_FOLDER");
    return 2;
}

Directory.CreateDirectory(targetFolder);
foreach ((string name, string text) in ScriptReference.Write(sourceFolder))
    File.WriteAllText(Path.Combine(targetFolder, name), text);
return 0;
