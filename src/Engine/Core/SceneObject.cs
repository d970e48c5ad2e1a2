namespace Engine;

/// <summary>A node of a level: a name, a place, components and ordered children.</summary>
public sealed class SceneObject : EngineObject
{
    /// <summary>A new, active object in the active level.</summary>
    public SceneObject(string name = "New object") => throw new NotImplementedException(name);

    public Transform Transform => throw new NotImplementedException();

    /// <summary>The object's own flag; see <see cref="IsActiveInHierarchy"/> for what counts.</summary>
    public bool IsActive => throw new NotImplementedException();

    public bool IsActiveInHierarchy => throw new NotImplementedException();

    public void SetActive(bool active) => throw new NotImplementedException();

    /// <summary>0 to 31.</summary>
    public int Layer { get; set; }

    public string Tag { get; set; } = "";

    /// <summary>The level that holds the object; null for a template.</summary>
    public Level? Level => throw new NotImplementedException();

    public void SetLayerOfTree(int layer) => throw new NotImplementedException();

    public T AddComponent<T>() where T : Component, new() => (T)AddComponent(typeof(T));

    /// <summary>The "created" hook runs inside this call when the object is active.</summary>
    public Component AddComponent(Type type) => throw new NotImplementedException();

    public T? GetComponent<T>() where T : class => throw new NotImplementedException();

    public Component? GetComponent(Type type) => throw new NotImplementedException();

    public T[] GetComponents<T>() where T : class => throw new NotImplementedException();

    public Component[] GetComponents(Type type) => throw new NotImplementedException();

    public T? GetComponentInChildren<T>(bool inactiveToo = false) where T : class => throw new NotImplementedException();

    public T[] GetComponentsInChildren<T>(bool inactiveToo = false) where T : class => throw new NotImplementedException();

    public Component[] GetComponentsInChildren(Type type, bool inactiveToo = false) => throw new NotImplementedException();

    /// <summary>The nearest one on this object or upwards.</summary>
    public T? GetComponentInParent<T>() where T : class => throw new NotImplementedException();

    /// <summary>A direct child by name, or a descendant by slash path; inactive ones too.</summary>
    public SceneObject? FindChild(string path) => throw new NotImplementedException();

    /// <summary>Depth first, a child before its own subtree.</summary>
    public SceneObject? FindInTree(string name) => throw new NotImplementedException();

    /// <summary>The oldest active object of that name, or the one at a slash path from any root.</summary>
    public static SceneObject? Find(string nameOrPath) => throw new NotImplementedException();

    public static T[] FindComponents<T>(bool inactiveToo = false) where T : class => throw new NotImplementedException();

    /// <summary>Copies an object or template with its tree. The copy keeps the name; links inside the tree point into the copy.</summary>
    public static SceneObject Copy(SceneObject template, Transform? parent = null, bool keepWorldPlacement = false) =>
        throw new NotImplementedException();

    /// <summary>Keeps this object and its tree when a level replaces all others.</summary>
    public void KeepAcrossLevels() => throw new NotImplementedException();

    /// <summary>Calls a method by name on every component that has it; a method without parameter ignores the text.</summary>
    public void SendMessage(string method, string? text = null) => throw new NotImplementedException();
}
