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
    private readonly int hooks;
    private readonly Dictionary<string, MethodInfo?> messages = [];
    private Roster[] rosters = [];

    public ComponentKind(Type type)
    {
        Type = type;
        foreach (Hook hook in Enum.GetValues<Hook>())
        {
            MethodInfo method = type.GetMethod($"On{hook}", BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public,
                hook == Hook.Pause ? [typeof(bool)] : [])!;
            if (method.DeclaringType != typeof(Component))
                hooks |= 1 << (int)hook;
        }
    }

    public Type Type { get; }

    public bool Has(Hook hook) => (hooks & (1 << (int)hook)) != 0;

    public Component Make()
    {
        var component = (Component)Activator.CreateInstance(Type, nonPublic: true)!;
        component.ComponentKind = this;
        return component;
    }

    public void List(Roster roster) => rosters = [.. rosters, roster];

    public void EnterRosters(Component component)
    {
        foreach (Roster roster in rosters)
            roster.Add(component);
    }

    public void LeaveRosters(Component component)
    {
        foreach (Roster roster in rosters)
            roster.Remove(component);
    }

    /// <summary>A method with one text, or else the one of that name without parameters.</summary>
    public MethodInfo? FindMessage(string name)
    {
        if (!messages.TryGetValue(name, out MethodInfo? found))
            messages[name] = found = FindMethod(name, typeof(string)) ?? FindMethod(name);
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
    private T[] items = new T[16];
    private T[] pass = [];
    private int count;

    /// <summary>Only while nothing is switched, added or destroyed; else take <see cref="BeginPass"/>.</summary>
    public ReadOnlySpan<T> Items => items.AsSpan(0, count);

    public int Count => count;

    /// <summary>The list as it is now: what joins during the pass waits for the next. Skip those no longer active.</summary>
    public ReadOnlySpan<T> BeginPass()
    {
        if (pass.Length < count)
            pass = new T[items.Length];
        else
            Array.Clear(pass, count, pass.Length - count);
        items.AsSpan(0, count).CopyTo(pass);
        return pass.AsSpan(0, count);
    }

    public override void Add(Component component)
    {
        if (count == items.Length)
            Array.Resize(ref items, count * 2);
        int at = count > 0 && items[count - 1].CreationOrder > component.CreationOrder ? Place(component.CreationOrder) : count;
        Array.Copy(items, at, items, at + 1, count - at);
        items[at] = (T)component;
        count++;
    }

    public override void Remove(Component component)
    {
        int at = Place(component.CreationOrder);
        if (at == count || items[at] != component)
            return;
        count--;
        Array.Copy(items, at + 1, items, at, count - at);
        items[count] = null!;
    }

    /// <summary>The first place whose component was not created before <paramref name="order"/>.</summary>
    private int Place(int order)
    {
        int low = 0;
        int high = count;
        while (low < high)
        {
            int middle = (low + high) / 2;
            if (items[middle].CreationOrder < order)
                low = middle + 1;
            else
                high = middle;
        }

        return low;
    }
}
