using System.Reflection;

namespace Engine;

internal enum Hook
{
    Created,
    Enabled,
    Disabled,
    FirstFrame,
    Frame,
    LateFrame,
    Destroyed,
    Quit,
    Pause,
}

/// <summary>What the engine knows about a class of components: the hooks it overrides and the rosters that list it.</summary>
internal sealed class ComponentKind
{
    private readonly int _hooks;
    private readonly Dictionary<string, MethodInfo?> _messages = [];
    private Roster[] _rosters = [];

    public ComponentKind(Type type)
    {
        Type = type;
        foreach (Hook hook in Enum.GetValues<Hook>())
        {
            MethodInfo method = type.GetMethod($"On{hook}", BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public,
                hook == Hook.Pause ? [typeof(bool)] : [])!;
            if (method.DeclaringType != typeof(Component))
                _hooks |= 1 << (int)hook;
        }
    }

    public Type Type { get; }

    public bool Has(Hook hook) => (_hooks & (1 << (int)hook)) != 0;

    public Component Make()
    {
        var component = (Component)Activator.CreateInstance(Type, nonPublic: true)!;
        component.ComponentKind = this;
        return component;
    }

    public void List(Roster roster) => _rosters = [.. _rosters, roster];

    public void EnterRosters(Component component)
    {
        foreach (Roster roster in _rosters)
            roster.Add(component);
    }

    public void LeaveRosters(Component component)
    {
        foreach (Roster roster in _rosters)
            roster.Remove(component);
    }

    /// <summary>A method with one text, or else the one of that name without parameters.</summary>
    public MethodInfo? FindMessage(string name)
    {
        if (!_messages.TryGetValue(name, out MethodInfo? found))
            _messages[name] = found = FindMethod(name, typeof(string)) ?? FindMethod(name);
        return found;
    }

    public MethodInfo? FindMethod(string name, params Type[] parameters)
    {
        const BindingFlags Own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        MethodInfo? found = null;
        for (Type? type = Type; type is not null && type != typeof(Component) && found is null; type = type.BaseType)
            found = type.GetMethod(name, Own, parameters);
        return found;
    }
}

/// <summary>The running components of one class or with one hook, in order of creation.</summary>
internal abstract class Roster
{
    public abstract void Add(Component component);

    public abstract void Remove(Component component);
}

/// <inheritdoc/>
internal sealed class Roster<T> : Roster where T : Component
{
    private T[] _items = new T[16];

    /// <summary>Their creation orders, so that a search reads no component.</summary>
    private int[] _orders = new int[16];
    private T[] _pass = [];
    private int _count;

    /// <summary>Only while nothing is switched, added or destroyed; else take <see cref="BeginPass"/>.</summary>
    public ReadOnlySpan<T> Items => _items.AsSpan(0, _count);

    public int Count => _count;

    /// <summary>The list as it is now: what joins during the pass waits for the next. Skip those no longer active.</summary>
    public ReadOnlySpan<T> BeginPass()
    {
        if (_pass.Length < _count)
            _pass = new T[_items.Length];
        else
            Array.Clear(_pass, _count, _pass.Length - _count);
        _items.AsSpan(0, _count).CopyTo(_pass);
        return _pass.AsSpan(0, _count);
    }

    public override void Add(Component component)
    {
        int at = Place(component);
        if (at >= 0)
            return;
        at = ~at;
        if (_count == _items.Length)
        {
            Array.Resize(ref _items, _count * 2);
            Array.Resize(ref _orders, _count * 2);
        }

        Move(at, at + 1, _count++ - at);
        (_items[at], _orders[at]) = ((T)component, component.CreationOrder);
    }

    public override void Remove(Component component)
    {
        int at = Place(component);
        if (at < 0)
            return;
        Move(at + 1, at, --_count - at);
        _items[_count] = null!;
    }

    /// <summary>Its place, or the complement of the one that it would get.</summary>
    private int Place(Component component) => _orders.AsSpan(0, _count).BinarySearch(component.CreationOrder);

    private void Move(int from, int to, int count)
    {
        Array.Copy(_items, from, _items, to, count);
        Array.Copy(_orders, from, _orders, to, count);
    }
}
