namespace Engine;

public sealed partial class Scenes
{
    private const string EmptyLevel = "EmptyScene";

    /// <summary>Loads a level out of an open archive or a built-in one, replacing all others or added to them.</summary>
    public LevelOperation Load(string name, bool added = false)
    {
        var operation = new LevelOperation();
        AssetStore assets = Runtime.Current.Assets;
        if (assets.FindLevel(name) is not var (owner, entry))
        {
            operation.Finish(LoadNow(name, added));
            return operation;
        }

        assets.InBackground(() => owner.Prepare([entry], operation), () => operation.Finish(LoadNow(name, added)));
        return operation;
    }

    /// <summary>The same within this call.</summary>
    public bool LoadNow(string name, bool added = false)
    {
        List<SceneObject>? objects = name == EmptyLevel ? [] : null;
        if (Runtime.Current.Assets.FindLevel(name) is var (owner, entry))
            objects = owner.MakeLevel(entry);
        if (objects is null)
            return false;

        var level = new Level(name);
        Open(level, added);
        foreach (SceneObject root in objects)
            level.Take(root);
        SceneObject.Wake(objects);
        return true;
    }

    /// <summary>Takes an added level away. The last one stays.</summary>
    public Operation Unload(string name)
    {
        var operation = new Operation();
        Level? level = _levels.FindLast(l => l.Name == name);
        if (level is null || _levels.Count == 1)
        {
            Log.Warning($"Level {name} can't be unloaded: " + (level is null ? "it is not loaded." : "it is the only one."));
        }
        else
        {
            _levels.Remove(level);
            if (ActiveLevel == level)
                ActiveLevel = _levels[^1];
            End(level);
        }

        operation.Progress = 1;
        operation.IsDone = true;
        return operation;
    }

    /// <summary>At quit every object ends, with its hooks.</summary>
    internal void EndAll()
    {
        EndDestroyed();
        foreach (Level level in AllLevels.ToArray())
            End(level);
        EndDestroyed();
    }

    /// <summary>A replaced level's objects end, hooks included, before the new level's objects wake.</summary>
    private void Open(Level level, bool added)
    {
        if (!added)
        {
            Level[] old = [.. _levels];
            _levels.Clear();
            _levels.Add(level);
            ActiveLevel = level;
            foreach (Level closed in old)
                End(closed);
            Runtime.Current.Clock.LevelLoaded();
            Runtime.Current.Canvases.Fonts.ForEach(static font => font.LevelLoaded());
        }
        else
        {
            _levels.Add(level);
        }
    }

    /// <summary>
    /// What last hooks make in here meanwhile gets no end of its own: at quit, two objects could bring each other back for ever.
    /// </summary>
    private static void End(Level level)
    {
        foreach (SceneObject root in level.Roots.ToArray())
        {
            if (root.Level != level)
                continue;
            root.MarkDestroyed();
            End(root);
        }
    }
}
