namespace Engine;

/// <summary>A text file or bytes that an archive or the program brings along.</summary>
public sealed class TextAsset : EngineObject
{
    public byte[] Bytes { get; init; } = [];

    public string Text => System.Text.Encoding.UTF8.GetString(Bytes);
}

/// <summary>An open archive: a ZIP file with archive.json as its list of contents.</summary>
public sealed class Archive : EngineObject
{
    internal Archive() { }

    public bool HasLevel(string name) => throw new NotImplementedException(name);

    /// <summary>Null when there is no such name of that kind. Each asset is decoded once and shared.</summary>
    public EngineObject? Load(string name, Type type) => throw new NotImplementedException(name);

    public T? Load<T>(string name) where T : EngineObject => (T?)Load(name, typeof(T));

    public EngineObject[] LoadAll(Type type) => throw new NotImplementedException();

    /// <summary>An asset with its parts: a picture and its sprites.</summary>
    public EngineObject[] LoadWithParts(string name, Type type) => throw new NotImplementedException(name);

    public AssetOperation LoadAsync(string name, Type type) => throw new NotImplementedException(name);

    public AssetOperation LoadAllAsync(Type type) => throw new NotImplementedException();

    public AssetOperation LoadWithPartsAsync(string name, Type type) => throw new NotImplementedException(name);

    /// <summary>Loaded objects live on, unless <paramref name="thorough"/> destroys them too.</summary>
    public void Close(bool thorough) => throw new NotImplementedException();
}

public sealed class AssetOperation : Operation
{
    public EngineObject? Asset => Assets.Length > 0 ? Assets[0] : null;

    public EngineObject[] Assets { get; internal set; } = [];
}

public sealed class ArchiveOperation : Operation
{
    public Archive? Archive { get; internal set; }
}

/// <summary>Opens archives and knows what is built into the program.</summary>
/// <remarks>
/// Templates are scene objects that live in no level; copy them with <see cref="SceneObject.Copy"/>.
/// Built-in objects are embedded resources below a folder named Resources: "UI/MsgBox" is Resources/UI/MsgBox.json.
/// </remarks>
public sealed class AssetStore
{
    /// <summary>At once. Null and one log line when the file is missing or damaged.</summary>
    public Archive? Open(string path) => throw new NotImplementedException(path);

    public ArchiveOperation OpenAsync(string path) => throw new NotImplementedException(path);

    /// <summary>Adds an assembly whose embedded resources count as built in.</summary>
    public void AddBuiltIn(System.Reflection.Assembly assembly) => throw new NotImplementedException();

    public T? BuiltIn<T>(string path) where T : EngineObject => (T?)BuiltIn(path, typeof(T));

    public EngineObject? BuiltIn(string path, Type type) => throw new NotImplementedException(path);

    public bool HasBuiltIn(string path) => throw new NotImplementedException(path);

    /// <summary>Reads a template from JSON text, for tests and tools.</summary>
    public SceneObject? ReadTemplate(string json, string name) => throw new NotImplementedException(name);

    /// <summary>Gives back the memory of everything that nothing refers to.</summary>
    public Operation UnloadUnused() => throw new NotImplementedException();
}
