using Corelay.Bindings;
using Microsoft.CodeAnalysis;

namespace Corelay.Reference;

/// <summary>
/// The reference for script authors, in the annotations that Lua's language server reads. It is made from the client's sources by the
/// rules of the binding generator. It is a program of its own because a build sees no comments of other projects, and shouldn't wait.
/// </summary>
public static class ScriptReference
{
    /// <summary>The files by name, in an order in which Lua could run them.</summary>
    public static List<(string Name, string Text)> Write(string sourceFolder)
    {
        Compilation formats = Sources.Read(sourceFolder, "Formats");
        Compilation engine = Sources.Read(sourceFolder, "Engine");
        Compilation scriptHost = Sources.Read(sourceFolder, "ScriptHost", engine);
        Compilation client = Sources.Read(sourceFolder, "Client", formats, engine, scriptHost);

        // As in the game, a later registration of a name replaces the earlier one.
        ExposedType[] exposed = [.. new Exposure(scriptHost).Types, .. new Exposure(client).Types];
        exposed =
            [.. exposed.GroupBy(type => type.LuaName).Select(same => same.Last()).OrderBy(type => type.LuaName, StringComparer.Ordinal)];
        var types = new LuaTypes(exposed);
        ILookup<bool, ExposedType> isEngine = exposed.ToLookup(type => type.LuaName.StartsWith("Engine.", StringComparison.Ordinal));
        string valueTypes = File.ReadAllText(Path.Combine(sourceFolder, "ScriptHost", "Lua", "ValueTypes.lua"));
        return
        [
            ("Bridge.lua", Bridge()),
            ("Engine.lua", new ClassWriter(types).Write("The engine's classes.", isEngine[true])),
            ("ValueTypes.lua", ValueTypeWriter.Write(valueTypes)),
            ("Game.lua", new ClassWriter(types).Write("The game's classes. Export2Lua is the script API.", isEngine[false])),
            ("GlobalExport.lua", RawFunctionWriter.Write(client)),
            ("CalledByTheHost.lua", new HostCallWriter(client, types).Write()),
        ];
    }

    private static string Bridge()
    {
        using var reader = new StreamReader(typeof(ScriptReference).Assembly.GetManifestResourceStream("Bridge.lua")!);
        return reader.ReadToEnd();
    }
}
