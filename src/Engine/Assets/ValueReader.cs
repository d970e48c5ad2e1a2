/*
 * Turns a JSON node into a boxed value of the type the caller asks for. Read picks the conversion
 * by type and is the general way in; ReadColor can also be called directly. Arrays, lists and
 * structures call Read again for each item or field, so they nest to any depth. No state is kept
 * between calls, and input that fits no case ends in an exception rather than a default.
 */
using System.Collections;
using System.Globalization;
using System.Numerics;
using System.Text.Json.Nodes;

namespace Engine;

/// <summary>JSON values as the engine's types: vectors as arrays, colours as "#RRGGBB" or "#RRGGBBAA", enumerations by name.</summary>
internal static class ValueReader
{
    public static object? Read(JsonNode? json, Type type)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        // Nullable was unwrapped above, so a JSON null for an int? gives 0, not null.
        if (json is null)
            return type.IsValueType ? Activator.CreateInstance(type) : null;
        if (type == typeof(string))
            return (string?)json;
        if (type == typeof(bool))
            return (bool)json;
        if (type.IsEnum)
            return json.GetValueKind() == System.Text.Json.JsonValueKind.Number
                ? Enum.ToObject(type, (int)json)
                : Enum.Parse(type, (string)json!, ignoreCase: true);
        // Must come after the bool test, as bool is primitive too and can't be read as a double.
        // Whole numbers are rounded, halves to even: 2.5 becomes 2 for an int. A value out of
        // range throws.
        if (type.IsPrimitive)
            return Convert.ChangeType((double)json, type, CultureInfo.InvariantCulture);
        if (type == typeof(Color))
            return ReadColor(json);
        if (type == typeof(Color32))
            return (Color32)ReadColor(json);
        if (type.IsArray)
            return ReadArray(json.AsArray(), type.GetElementType()!);
        // ReadArray's result is typed Array, so it goes to the list's constructor as one argument;
        // an object[] would be spread over several.
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>))
            return Activator.CreateInstance(type, ReadArray(json.AsArray(), type.GetGenericArguments()[0]));
        return json is JsonObject members && type.IsValueType ? ReadStructure(members, type) : ReadNumbers(json, type);
    }

    public static Color ReadColor(JsonNode json)
    {
        if (json is JsonArray parts)
            return new Color((float)parts[0]!, (float)parts[1]!, (float)parts[2]!, parts.Count > 3 ? (float)parts[3]! : 1);
        string text = (string)json!;
        if (text is not ['#', ..] || text.Length is not (7 or 9)
            || !uint.TryParse(text.AsSpan(1), NumberStyles.HexNumber, CultureInfo.InvariantCulture, out uint bits))
            throw new FormatException($"\"{text}\" is no colour");
        // Six digits get full alpha: "#FF8000" becomes FF8000FF, so both lengths split into the
        // same four bytes.
        if (text.Length == 7)
            bits = (bits << 8) | 0xFF;
        return new Color32((byte)(bits >> 24), (byte)(bits >> 16), (byte)(bits >> 8), (byte)bits);
    }

    private static Array ReadArray(JsonArray items, Type element)
    {
        var array = Array.CreateInstance(element, items.Count);
        for (int i = 0; i < array.Length; i++)
            array.SetValue(Read(items[i], element), i);
        return array;
    }

    private static object ReadStructure(JsonObject members, Type type)
    {
        // Kept boxed, so that SetValue changes this very instance and not a copy. Fields the JSON
        // leaves out keep their defaults.
        object structure = Activator.CreateInstance(type)!;
        foreach ((string name, JsonNode? value) in members)
        {
            System.Reflection.FieldInfo field = type.GetField(name) ?? throw new FormatException($"{type.Name} has no \"{name}\"");
            field.SetValue(structure, Read(value, field.FieldType));
        }
        return structure;
    }

    private static object ReadNumbers(JsonNode json, Type type)
    {
        // Too short an array throws; surplus numbers are ignored.
        float At(int i) => (float)json.AsArray()[i]!;
        Vector4 Row(int first) => new(At(first), At(first + 1), At(first + 2), At(first + 3));
        if (type == typeof(Vector2))
            return new Vector2(At(0), At(1));
        // A single number fills all three: 2 gives (2, 2, 2).
        if (type == typeof(Vector3))
            return json is JsonArray ? new Vector3(At(0), At(1), At(2)) : new Vector3((float)json);
        if (type == typeof(Vector4))
            return Row(0);
        if (type == typeof(Quaternion))
            return Quaternion.Euler(At(0), At(1), At(2));
        // Sixteen numbers in one flat array; Row(4) takes those at 4 to 7.
        if (type == typeof(Matrix4x4))
            return Matrix4x4.Create(Row(0), Row(4), Row(8), Row(12));
        if (type == typeof(Rect))
            return new Rect(At(0), At(1), At(2), At(3));
        throw new FormatException($"a template can't hold a {type.Name}");
    }
}
