using System.Numerics;
using System.Reflection;
using System.Text.Json.Nodes;

namespace Engine;

/// <summary>
/// Makes a tree of scene objects from readable JSON. A node may have name, active, layer, tag, position, rotation (degrees), scale,
/// rect, copy (another template or model that it begins as), components and children. A component names its class as "type"; its other
/// members set properties. A layer holds for all that was copied too. Assets are named "name" or "archive:name". Nodes are named in
/// "links", by path from the component's node, or from the root with a leading "/".
/// What a copy brought along is changed with "again": true. On a component that means the existing one of its type; on a child, the
/// existing node at the path "name" or, for a plain name, the first of that name anywhere below.
/// A level lists such trees as "objects".
/// </summary>
internal sealed class TemplateReader(AssetCollection assets, string name)
{
    internal const int MaxDepth = 250;
    private const int MaxNodes = 100_000;

    private readonly List<(Component Component, JsonObject Links)> _links = [];
    private SceneObject _root = null!;
    private int _nodes;

    /// <summary>A tree that lives in no level.</summary>
    public SceneObject Read(JsonObject json)
    {
        _root = ReadNode(json, null, 1);
        ConnectLinks();
        return _root;
    }

    /// <summary>The roots of a level, in order.</summary>
    public List<SceneObject> ReadLevel(JsonObject json)
    {
        var roots = new List<SceneObject>();
        foreach (JsonNode? node in json["objects"]?.AsArray() ?? [])
            roots.Add(Read(node!.AsObject()));
        return roots;
    }

    private SceneObject ReadNode(JsonObject json, Transform? parent, int depth)
    {
        SceneObject node = MakeNode(json, parent);
        Count(node.Transform, depth);
        Fill(node, json, depth);
        return node;
    }

    private void ChangeNode(JsonObject json, SceneObject above, int depth)
    {
        string path = (string?)json["name"] ?? "";
        if ((above.FindChild(path) ?? above.FindInTree(path)) is { } node)
            Fill(node, json, depth);
        else
            Complain(above, $"there is no node \"{path}\" to change");
    }

    private void Fill(SceneObject node, JsonObject json, int depth)
    {
        if ((int?)json["layer"] is { } layer)
            node.SetLayerOfTree(layer);
        node.Tag = (string?)json["tag"] ?? node.Tag;
        if ((bool?)json["active"] is { } active)
            node.SetActive(active);
        Place(node.Transform, json);

        foreach (JsonNode? component in json["components"]?.AsArray() ?? [])
            ReadComponent(node, component!.AsObject());
        foreach (JsonNode? child in json["children"]?.AsArray() ?? [])
        {
            if (child!["again"] is null)
                ReadNode(child.AsObject(), node.Transform, depth + 1);
            else
                ChangeNode(child.AsObject(), node, depth + 1);
        }
    }

    /// <summary>A few short templates that copy each other again and again could ask for more than any machine can hold.</summary>
    private void Count(Transform tree, int depth)
    {
        if (++_nodes > MaxNodes || depth > MaxDepth)
            throw new InvalidDataException($"it has more than {MaxNodes} nodes, or more than {MaxDepth} inside each other");
        for (Transform? child = tree.FirstChild; child is not null; child = child.NextSibling)
            Count(child, depth + 1);
    }

    private SceneObject MakeNode(JsonObject json, Transform? parent)
    {
        string? copied = (string?)json["copy"];
        if (copied is not null && assets.Resolve(copied, typeof(SceneObject)) is SceneObject template)
        {
            SceneObject copy = SceneObject.CopyIntoTemplate(template, parent);
            copy.Name = (string?)json["name"] ?? template.Name;
            return copy;
        }

        var node = new SceneObject(Runtime.Current.Scenes.Names.Of((string?)json["name"] ?? name));
        if (parent is not null)
            node.Transform.JoinNew(parent);
        if (copied is not null)
            node.AddComponent<MeshRenderer>().Mesh = StandIns.Current.Box;
        return node;
    }

    private static void Place(Transform transform, JsonObject json)
    {
        if (json["rect"] is JsonObject rect)
        {
            transform.MakeRect();
            transform.AnchoredPosition = Vector2.Zero;
            foreach ((string property, JsonNode? value) in rect)
                RectProperty(property).SetValue(transform, ValueReader.Read(value, typeof(Vector2)));
        }

        if (json["position"] is { } position)
            transform.LocalPosition = (Vector3)ValueReader.Read(position, typeof(Vector3))!;
        if (json["rotation"] is { } rotation)
            transform.LocalRotation = (Quaternion)ValueReader.Read(rotation, typeof(Quaternion))!;
        if (json["scale"] is { } scale)
            transform.LocalScale = (Vector3)ValueReader.Read(scale, typeof(Vector3))!;
    }

    private static PropertyInfo RectProperty(string property) =>
        typeof(Transform).GetProperty(property) is { CanWrite: true } found && found.PropertyType == typeof(Vector2)
            ? found
            : throw new FormatException($"a rectangle has no \"{property}\"");

    private void ReadComponent(SceneObject node, JsonObject json)
    {
        string typeName = (string?)json["type"] ?? "";
        if (ComponentTypes.Find(typeName) is not { } type)
        {
            Complain(node, $"nobody knows a component \"{typeName}\"");
            return;
        }

        // A copy brings components along; naming one of them again changes it.
        Component component = (json["again"] is null ? null : node.GetComponent(type)) ?? node.AddComponent(type);
        foreach ((string member, JsonNode? value) in json)
        {
            if (member is "links" && value is JsonObject paths)
                _links.Add((component, paths));
            else if (member is not ("type" or "again"))
                SetValue(node, component, member, value);
        }
    }

    private void SetValue(SceneObject node, Component component, string member, JsonNode? value)
    {
        if (member == nameof(Component.Enabled))
        {
            component.Enabled = (bool)value!;
            return;
        }

        if (StoredValues.Of(component.GetType()).Find(member) is not { } stored)
        {
            Complain(node, $"{component.GetType().Name} has no \"{member}\"");
            return;
        }

        try
        {
            stored.Set(component, ReadValue(value, stored.Type));
        }
        catch (Exception e)
        {
            Complain(node, $"{component.GetType().Name}.{member}: {(e.InnerException ?? e).Message}");
        }
    }

    private object? ReadValue(JsonNode? value, Type type)
    {
        if (type.IsAssignableTo(typeof(EngineObject)))
            return value is null ? null : assets.Resolve((string)value!, type) ?? StandIns.Current.For(type);
        if (!type.IsArray || !type.GetElementType()!.IsAssignableTo(typeof(EngineObject)))
            return ValueReader.Read(value, type);

        JsonArray items = value!.AsArray();
        var array = Array.CreateInstance(type.GetElementType()!, items.Count);
        for (int i = 0; i < array.Length; i++)
            array.SetValue(ReadValue(items[i], type.GetElementType()!), i);
        return array;
    }

    private void ConnectLinks()
    {
        foreach ((Component component, JsonObject paths) in _links)
        {
            foreach ((string member, JsonNode? path) in paths)
                Connect(component, member, (string)path!);
        }

        _links.Clear();
    }

    private void Connect(Component component, string member, string path)
    {
        SceneObject owner = component.SceneObject;
        SceneObject? target = path switch
        {
            "." => owner,
            "/" => _root,
            ['/', ..] => _root.FindChild(path[1..]),
            _ => owner.FindChild(path),
        };
        if (target is null || StoredValues.Of(component.GetType()).Find(member) is not { } stored)
        {
            Complain(
                owner, target is null ? $"there is no node \"{path}\" for {member}" : $"{component.GetType().Name} has no \"{member}\"");
            return;
        }

        object? value = stored.Type == typeof(SceneObject) ? target
            : stored.Type == typeof(Transform) ? target.Transform
            : target.GetComponent(stored.Type);
        if (value is null)
            Complain(owner, $"\"{path}\" has no {stored.Type.Name} for {member}");
        else
            stored.Set(component, value);
    }

    private void Complain(SceneObject node, string what) => Log.Error($"{assets.Name}, template \"{name}\", {node.Path}: {what}");
}

/// <summary>Component classes by the names that templates use: the engine's own, and those of the program.</summary>
internal static class ComponentTypes
{
    private static readonly Dictionary<string, Type?> s_known = [];
    private static IReadOnlyList<Assembly>? s_knownFrom;

    public static Type? Find(string name)
    {
        IReadOnlyList<Assembly> assemblies = Runtime.Current.Options.ComponentAssemblies;
        lock (s_known)
        {
            if (s_knownFrom != assemblies)
                s_known.Clear();
            s_knownFrom = assemblies;
            if (!s_known.TryGetValue(name, out Type? type))
                s_known.Add(name,
                    type = assemblies.Append(typeof(Component).Assembly).Select(a => Search(a, name)).FirstOrDefault(t => t is not null));
            return type;
        }
    }

    private static Type? Search(Assembly assembly, string name)
    {
        Type? type = assembly.GetType(name) ?? assembly.GetType($"{nameof(Engine)}.{name}")
            ?? assembly.GetTypes().FirstOrDefault(t => t.Name == name && IsComponent(t));
        return type is not null && IsComponent(type) ? type : null;
    }

    private static bool IsComponent(Type type) => type.IsAssignableTo(typeof(Component)) && !type.IsAbstract && type != typeof(Transform);
}
