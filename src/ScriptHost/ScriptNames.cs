/*
 * Maps four numeric types to their script names and back; an unlisted name gives null, an unlisted
 * type its own name.
 */
using System.Numerics;

namespace Sarvil;

/// <summary>Host types that scripts know by another full name than C# does.</summary>
internal static class ScriptNames
{
    private static readonly Dictionary<string, Type> Types = new()
    {
        ["Engine.Vector2"] = typeof(Vector2),
        ["Engine.Vector3"] = typeof(Vector3),
        ["Engine.Vector4"] = typeof(Vector4),
        ["Engine.Quaternion"] = typeof(Quaternion),
    };

    /// <summary>
    /// Static fields initialise in textual order, so this must stay below Types; listing one type
    /// under two names would throw here.
    /// </summary>
    private static readonly Dictionary<Type, string> Names = Types.ToDictionary(entry => entry.Value, entry => entry.Key);

    internal static Type? Find(string name) => Types.GetValueOrDefault(name);

    internal static string FullNameOf(Type type) => Names.GetValueOrDefault(type) ?? type.FullName ?? type.Name;
}
