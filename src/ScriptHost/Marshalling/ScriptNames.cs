using System.Numerics;

namespace Sarvil;

/// <summary>Host types that scripts know by another full name than C# does.</summary>
internal static class ScriptNames
{
    private static readonly Dictionary<string, Type> s_types = new()
    {
        ["Engine.Vector2"] = typeof(Vector2),
        ["Engine.Vector3"] = typeof(Vector3),
        ["Engine.Vector4"] = typeof(Vector4),
        ["Engine.Quaternion"] = typeof(Quaternion),
    };

    private static readonly Dictionary<Type, string> s_names = s_types.ToDictionary(entry => entry.Value, entry => entry.Key);

    internal static Type? Find(string name) => s_types.GetValueOrDefault(name);

    internal static string FullNameOf(Type type) => s_names.GetValueOrDefault(type) ?? type.FullName ?? type.Name;
}
