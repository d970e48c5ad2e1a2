/*
 * Keeps an object's components in a singly linked list, in the order they were attached, and
 * answers queries by type over one object, its tree or its ancestors. The Transform is not in that
 * list, so lookups test it separately. New components go through Attach, which links them without
 * a Refresh; AddComponent then refreshes at once on an active object, while copying waits until
 * the whole tree is ready. Destroyed components may still be linked, so the lookups skip them by
 * their flag.
 */
namespace Engine;

public sealed partial class SceneObject
{
    public T AddComponent<T>() where T : Component, new() => (T)AddComponent(typeof(T));

    /// <summary>The "created" hook runs inside this call when the object is active.</summary>
    public Component AddComponent(Type type)
    {
        // The constructor has already made the object's Transform, so asking for one hands that
        // back instead of attaching a second.
        if (type == typeof(Transform))
            return Transform;
        Component component = Attach(Runtime.Current.Scenes.KindOf(type));
        // On a destroyed object the newcomer is flagged too, so that lookups pass over it. On an
        // inactive one the Refresh waits until RefreshActivity switches the object on.
        if (IsDestroyed)
            component.IsDestroyed = true;
        else if (IsActiveInHierarchy)
            component.Refresh();
        return component;
    }

    public T? GetComponent<T>() where T : class
    {
        for (Component? component = _firstComponent; component is not null; component = component.Next)
        {
            if (component is T found && !component.IsDestroyed)
                return found;
        }

        // Tested last, so a broad T such as Component yields a listed component first; Collect
        // puts the Transform first instead.
        return Transform as T;
    }

    public Component? GetComponent(Type type)
    {
        for (Component? component = _firstComponent; component is not null; component = component.Next)
        {
            if (type.IsInstanceOfType(component) && !component.IsDestroyed)
                return component;
        }

        return type.IsInstanceOfType(Transform) ? Transform : null;
    }

    public T[] GetComponents<T>() where T : class
    {
        var found = new List<T>();
        Collect(found, typeof(T));
        return [.. found];
    }

    public Component[] GetComponents(Type type)
    {
        var found = new List<Component>();
        Collect(found, type);
        return [.. found];
    }

    /// <summary>Depth first, this object's own ones before those of its children.</summary>
    public T? GetComponentInChildren<T>(bool inactiveToo = false) where T : class
    {
        // What lies below an inactive object is inactive as well, so the whole branch can be
        // skipped.
        if (!inactiveToo && !IsActiveInHierarchy)
            return null;
        if (GetComponent<T>() is { } own)
            return own;
        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
        {
            if (!child.IsDestroyed && child.SceneObject.GetComponentInChildren<T>(inactiveToo) is { } found)
                return found;
        }

        return null;
    }

    public T[] GetComponentsInChildren<T>(bool inactiveToo = false) where T : class
    {
        var found = new List<T>();
        CollectInTree(found, typeof(T), inactiveToo);
        return [.. found];
    }

    public Component[] GetComponentsInChildren(Type type, bool inactiveToo = false)
    {
        var found = new List<Component>();
        CollectInTree(found, type, inactiveToo);
        return [.. found];
    }

    /// <summary>Like <see cref="GetComponentsInChildren{T}"/> with the inactive ones, into a list that is used again.</summary>
    internal void FillComponentsInChildren<T>(List<T> found) where T : class => CollectInTree(found, typeof(T), inactiveToo: true);

    /// <summary>The nearest one on this object or upwards.</summary>
    public T? GetComponentInParent<T>() where T : class
    {
        // Activity isn't tested on the way up, so components of inactive ancestors count too.
        for (Transform? node = Transform; node is not null; node = node.Parent)
        {
            if (node.SceneObject.GetComponent<T>() is { } found)
                return found;
        }

        return null;
    }

    /// <summary>A new component that has run no hook yet.</summary>
    internal Component Attach(ComponentKind kind)
    {
        Component component = kind.Make();
        (component.SceneObject, component.Transform) = (this, Transform);
        if (_lastComponent is null)
            _firstComponent = component;
        else
            _lastComponent.Next = component;
        _lastComponent = component;
        // Runs after the owner, the Transform and the list links are set, so an override can use
        // them.
        component.OnAttached();
        return component;
    }

    /// <summary>Takes an ended component out. Its own link stays, so that a loop that stands on it goes on.</summary>
    internal void Detach(Component component)
    {
        // The component must be in this list. With A, B, C, taking out B links A to C while B
        // still points to C; taking out C leaves B as the last one.
        Component? before = null;
        for (Component? c = _firstComponent; c is not null && c != component; c = c.Next)
            before = c;
        if (before is null)
            _firstComponent = component.Next;
        else
            before.Next = component.Next;
        if (_lastComponent == component)
            _lastComponent = before;
    }

    /// <summary>
    /// Instances of the type must fit T, or the casts throw: callers pass either typeof(T) or a
    /// run-time type with Component as T.
    /// </summary>
    private void Collect<T>(List<T> found, Type type) where T : class
    {
        if (type.IsInstanceOfType(Transform))
            found.Add((T)(object)Transform);
        for (Component? component = _firstComponent; component is not null; component = component.Next)
        {
            if (type.IsInstanceOfType(component) && !component.IsDestroyed)
                found.Add((T)(object)component);
        }
    }

    /// <summary>
    /// Appends only: whatever the list held before stays in it.
    /// </summary>
    private void CollectInTree<T>(List<T> found, Type type, bool inactiveToo) where T : class
    {
        // Tested at each node, the starting one included, so a destroyed or unwanted inactive node
        // cuts off its whole branch.
        if (IsDestroyed || (!inactiveToo && !IsActiveInHierarchy))
            return;
        Collect(found, type);
        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
            child.SceneObject.CollectInTree(found, type, inactiveToo);
    }
}
