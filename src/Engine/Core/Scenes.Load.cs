namespace Engine;

public sealed partial class Scenes
{
    /// <summary>Loads a level out of an open archive or a built-in one, replacing all others or added to them.</summary>
    public LevelOperation Load(string name, bool added = false)
    {
        var operation = new LevelOperation { Succeeded = LoadNow(name, added) };
        operation.Progress = 1;
        operation.IsDone = true;
        return operation;
    }

    /// <summary>For built-in levels such as "EmptyScene".</summary>
    public bool LoadNow(string name, bool added = false)
    {
        if (name != "EmptyScene")
            return false;
        Open(new Level(name), added);
        return true;
    }

    /// <summary>Takes an added level away. The last one stays.</summary>
    public Operation Unload(string name)
    {
        var operation = new Operation();
        Level? level = levels.FindLast(l => l.Name == name);
        if (level is null || levels.Count == 1)
        {
            Log.Warning($"Level {name} can't be unloaded: " + (level is null ? "it is not loaded." : "it is the only one."));
        }
        else
        {
            levels.Remove(level);
            if (ActiveLevel == level)
                ActiveLevel = levels[^1];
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
            Level[] old = [.. levels];
            levels.Clear();
            levels.Add(level);
            ActiveLevel = level;
            foreach (Level closed in old)
                End(closed);
            Runtime.Current.Clock.LevelLoaded();
        }
        else
        {
            levels.Add(level);
        }
    }

    private void End(Level level)
    {
        while (level.Objects.First is { } root)
        {
            if (root.IsDestroyed)
                ending.Remove(root.SceneObject);
            else
                root.SceneObject.MarkDestroyed();
            End(root.SceneObject);
        }
    }
}
