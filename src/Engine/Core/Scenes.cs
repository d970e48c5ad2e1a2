using System.Collections;

namespace Engine;

/// <summary>A loaded level with its root objects.</summary>
public sealed class Level
{
    /// <summary>A field, because the list changes itself.</summary>
    internal SiblingList Objects;

    internal Level(string name)
    {
        Name = name;
        Roots = new RootList(this);
    }

    public string Name { get; }

    /// <summary>In order, inactive ones too.</summary>
    public IReadOnlyList<SceneObject> Roots { get; }

    /// <summary>Adds an object without a parent, together with its tree.</summary>
    internal void Take(SceneObject root)
    {
        root.Transform.Leave();
        root.SetLevel(this);
        Objects.Add(root.Transform);
    }

    private sealed class RootList(Level level) : IReadOnlyList<SceneObject>
    {
        public int Count => level.Objects.Count;

        public SceneObject this[int index] => level.Objects[index].SceneObject;

        public IEnumerator<SceneObject> GetEnumerator()
        {
            for (Transform? root = level.Objects.First; root is not null; root = root.NextSibling)
                yield return root.SceneObject;
        }

        IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    }
}

public sealed class LevelOperation : Operation
{
    /// <summary>False when the level was in no open archive.</summary>
    public bool Succeeded { get; private set; }

    internal void Finish(bool succeeded)
    {
        Succeeded = succeeded;
        Progress = 1;
        IsDone = true;
    }
}

/// <summary>The loaded levels and everything that lives in them.</summary>
public sealed partial class Scenes
{
    private readonly Dictionary<Type, ComponentKind> _kinds = [];
    private readonly Dictionary<Type, Roster> _rosters = [];
    private readonly Stack<List<Component>> _spareLists = [];
    private readonly List<Level> _levels = [new Level("Start")];
    private readonly Roster<Component> _frameSteps = new();
    private readonly Roster<Component> _lateSteps = new();
    private int _lastOrder;

    public Level ActiveLevel { get; private set; }

    public IReadOnlyList<Level> Levels => _levels;

    /// <summary>At hand, because every plate asks for the main camera.</summary>
    internal Roster<Camera> Cameras => field ??= Running<Camera>();

    internal NameTable Names { get; } = new();

    /// <summary>Objects that outlive a change of level.</summary>
    internal Level Kept { get; } = new("");

    internal IEnumerable<Level> AllLevels => _levels.Prepend(Kept);

    /// <summary>Components whose "first frame" hook has not run yet.</summary>
    internal List<Component> FirstFrameDue { get; } = [];

    public Scenes() => ActiveLevel = _levels[0];

    /// <summary>New objects go to the active level. False when no such level is loaded.</summary>
    public bool SetActive(string name)
    {
        if (_levels.Find(level => level.Name == name) is not { } found)
            return false;
        ActiveLevel = found;
        return true;
    }

    /// <summary>All running components of a class, its derived ones included, in order of creation.</summary>
    internal Roster<T> Running<T>() where T : Component
    {
        if (_rosters.TryGetValue(typeof(T), out Roster? known))
            return (Roster<T>)known;
        var roster = new Roster<T>();
        _rosters.Add(typeof(T), roster);
        foreach (ComponentKind kind in _kinds.Values)
        {
            if (kind.Type.IsAssignableTo(typeof(T)))
                kind.List(roster);
        }

        foreach (T component in SceneObject.FindComponents<T>())
        {
            if (component.IsRunning)
                roster.Add(component);
        }

        return roster;
    }

    internal ComponentKind KindOf(Type type)
    {
        if (_kinds.TryGetValue(type, out ComponentKind? known))
            return known;
        var kind = new ComponentKind(type);
        foreach ((Type listed, Roster roster) in _rosters)
        {
            if (type.IsAssignableTo(listed))
                kind.List(roster);
        }

        if (kind.Has(Hook.Frame))
            kind.List(_frameSteps);
        if (kind.Has(Hook.LateFrame))
            kind.List(_lateSteps);
        _kinds.Add(type, kind);
        return kind;
    }

    internal int NextOrder() => ++_lastOrder;

    /// <summary>A list that is used again; several may be in use, because hooks switch and copy objects.</summary>
    internal List<Component> TakeList() => _spareLists.TryPop(out List<Component>? list) ? list : [];

    internal void GiveBack(List<Component> list)
    {
        list.Clear();
        _spareLists.Push(list);
    }

    internal void RunFrameSteps()
    {
        RunFirstFrames();
        foreach (Component component in _frameSteps.BeginPass())
        {
            if (component.IsActiveAndEnabled)
                component.Run(Hook.Frame);
        }
    }

    internal void RunLateSteps()
    {
        RunFirstFrames();
        foreach (Component component in _lateSteps.BeginPass())
        {
            if (component.IsActiveAndEnabled)
                component.Run(Hook.LateFrame);
        }
    }

    /// <summary>Also those of components that such a hook brings to life.</summary>
    internal void RunFirstFrames()
    {
        for (int i = 0; i < FirstFrameDue.Count; i++)
            FirstFrameDue[i].RunFirstFrame();
        FirstFrameDue.Clear();
    }

    /// <summary>A hook of every running component.</summary>
    internal void RunOnAll(Hook hook, bool paused = false)
    {
        foreach (Component component in SceneObject.FindComponents<Component>())
        {
            if (component.IsRunning)
                component.Run(hook, paused);
        }
    }
}
