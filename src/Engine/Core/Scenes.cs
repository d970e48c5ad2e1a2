namespace Engine;

/// <summary>A loaded level with its root objects.</summary>
public sealed class Level
{
    internal Level(string name) => Name = name;

    public string Name { get; }

    /// <summary>In order, inactive ones too.</summary>
    public IReadOnlyList<SceneObject> Roots { get; } = [];
}

/// <summary>The loaded levels and everything that lives in them.</summary>
public sealed class Scenes
{
    public Level ActiveLevel => throw new NotImplementedException();

    public IReadOnlyList<Level> Levels => throw new NotImplementedException();

    /// <summary>Loads a level out of an open archive or a built-in one, replacing all others or added to them.</summary>
    public LevelOperation Load(string name, bool added = false) => throw new NotImplementedException(name);

    /// <summary>For built-in levels such as "EmptyScene".</summary>
    public bool LoadNow(string name, bool added = false) => throw new NotImplementedException(name);

    public Operation Unload(string name) => throw new NotImplementedException(name);

    /// <summary>New objects go to the active level. False when no such level is loaded.</summary>
    public bool SetActive(string name) => throw new NotImplementedException(name);

    internal void Destroy(EngineObject? target, float delaySeconds) => throw new NotImplementedException();

    internal void DestroyNow(EngineObject? target, bool assetsToo) => throw new NotImplementedException();
}

public sealed class LevelOperation : Operation
{
    /// <summary>False when the level was in no open archive.</summary>
    public bool Succeeded { get; internal set; }
}
