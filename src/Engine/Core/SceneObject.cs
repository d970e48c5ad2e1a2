namespace Engine;

/// <summary>A node of a level: a name, a place, components and ordered children.</summary>
public sealed partial class SceneObject : EngineObject
{
    private NameList _names;
    private Component? _firstComponent;
    private Component? _lastComponent;

    /// <summary>A new, active object in the active level.</summary>
    public SceneObject(string name = "New object") : this(Runtime.Current.Scenes.Names.Of(name))
    {
        Runtime.Current.Scenes.ActiveLevel.Take(this);
        IsActiveInHierarchy = true;
    }

    /// <summary>A node that lives in no level yet: a template, or a part of a tree in the making.</summary>
    internal SceneObject(NameList names)
    {
        _names = names;
        Transform = new Transform { SceneObject = this };
        Transform.Transform = Transform;
    }

    public override string Name
    {
        get => _names.Text;
        set
        {
            if (IsDestroyed || _names.Text == value)
                return;
            if (Level is not null)
                _names.Remove(this);
            _names = Runtime.Current.Scenes.Names.Of(value ?? "");
            if (Level is not null)
                _names.Add(this);
        }
    }

    public Transform Transform { get; }

    /// <summary>The object's own flag; see <see cref="IsActiveInHierarchy"/> for what counts.</summary>
    public bool IsActive { get; private set; } = true;

    /// <summary>Never true for a template.</summary>
    public bool IsActiveInHierarchy { get; private set; }

    /// <summary>0 to 31.</summary>
    public int Layer { get; set; }

    public string Tag { get; set; } = "";

    /// <summary>The level that holds the object; null for a template.</summary>
    public Level? Level { get; private set; }

    /// <summary>The names from the root down to this object, for logs.</summary>
    public string Path => Transform.Parent is { } parent ? $"{parent.SceneObject.Path}/{Name}" : Name;

    internal SceneObject? OlderNamesake { get; set; }

    internal SceneObject? YoungerNamesake { get; set; }

    public void SetActive(bool active)
    {
        if (IsActive == active || IsDestroyed)
            return;
        IsActive = active;
        RefreshActivity();
    }

    public void SetLayerOfTree(int layer)
    {
        Layer = layer;
        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
            child.SceneObject.SetLayerOfTree(layer);
    }

    /// <summary>Keeps this object and its tree when a level replaces all others.</summary>
    public void KeepAcrossLevels()
    {
        if (IsDestroyed || Level is null)
            return;
        Transform.SetParent(null);
        Runtime.Current.Scenes.Kept.Take(this);
    }

    /// <summary>Calls a method by name on every component that has it; a method without parameter ignores the text.</summary>
    /// <returns>Whether any component has such a method.</returns>
    public bool SendMessage(string method, string? text = null)
    {
        bool found = false;
        for (Component? component = _firstComponent; component is not null; component = component.Next)
        {
            if (component.IsDestroyed || component.ComponentKind.FindMessage(method) is not { } handler)
                continue;
            found = true;
            try
            {
                handler.Invoke(component, handler.GetParameters().Length == 0 ? null : [text]);
            }
            catch (System.Reflection.TargetInvocationException e)
            {
                Runtime.Current.Log.WriteRepeated(e.InnerException ?? e, $"{component}, message {method}");
            }
        }

        return found;
    }

    public override string ToString() => $"{Path} (SceneObject)";

    /// <summary>Puts the whole tree into a level, or takes it out of any.</summary>
    internal void SetLevel(Level? level)
    {
        if (Level == level)
            return;
        if (Level is null)
            _names.Add(this);
        else if (level is null)
            _names.Remove(this);
        Level = level;
        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
            child.SceneObject.SetLevel(level);
    }

    /// <summary>Follows a change of the own flag, the parent or the level, and runs the hooks that are due.</summary>
    internal void RefreshActivity()
    {
        if (IsActivityRight)
            return;
        Scenes scenes = Runtime.Current.Scenes;
        List<Component> switched = scenes.TakeList();
        SpreadActivity(!IsActiveInHierarchy, switched);
        foreach (Component component in switched)
            component.Refresh();
        scenes.GiveBack(switched);
    }

    /// <summary>Wakes the objects of a new level together: each finds all others in its first hook.</summary>
    internal static void Wake(List<SceneObject> roots)
    {
        Scenes scenes = Runtime.Current.Scenes;
        List<Component> switched = scenes.TakeList();
        foreach (SceneObject root in roots)
        {
            if (!root.IsActivityRight)
                root.SpreadActivity(true, switched);
        }

        foreach (Component component in switched)
            component.Refresh();
        scenes.GiveBack(switched);
    }

    /// <summary>Nothing in the tree runs, draws or is found from now on; the last hooks follow in <see cref="End"/>.</summary>
    internal void MarkDestroyed()
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        Transform.IsDestroyed = true;
        if (Level is not null)
            _names.Remove(this);
        for (Component? component = _firstComponent; component is not null; component = component.Next)
            component.MarkDestroyed();
        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
            child.SceneObject.MarkDestroyed();
    }

    /// <summary>Runs "disabled" and "destroyed", the object before its children.</summary>
    internal void End()
    {
        for (Component? component = _firstComponent; component is not null; component = component.Next)
            component.End();
        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
            child.SceneObject.End();
    }

    private bool IsActivityRight =>
        IsDestroyed
            || IsActiveInHierarchy == (IsActive && Level is not null && (Transform.Parent?.SceneObject.IsActiveInHierarchy ?? true));

    private void SpreadActivity(bool active, List<Component> switched)
    {
        IsActiveInHierarchy = active;
        for (Component? component = _firstComponent; component is not null; component = component.Next)
            switched.Add(component);
        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
        {
            SceneObject o = child.SceneObject;
            if ((active && o.IsActive) != o.IsActiveInHierarchy && !o.IsDestroyed)
                o.SpreadActivity(active, switched);
        }
    }
}
