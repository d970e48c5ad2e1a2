/*
 * Finds by reflection which public members of a component class hold its state, and reads and
 * writes them for copies and templates. StoredValues.Of builds one table per class and keeps it;
 * Find gives a single value by name for Set, and Copy carries the copyable ones from one component
 * to another. Each entry is a StoredProperty, which works through typed delegates, or a
 * StoredField, which works through reflection. Both pass references through Follow, so that a copy
 * gets its own arrays and lists.
 */
using System.Collections;
using System.Reflection;

namespace Engine;

/// <summary>Keeps a public property or field out of copies and templates: it follows from others or belongs to the run.</summary>
[AttributeUsage(AttributeTargets.Property | AttributeTargets.Field)]
public sealed class NotStoredAttribute : Attribute;

/// <summary>Templates may set it, but copies take it over in another way.</summary>
[AttributeUsage(AttributeTargets.Property | AttributeTargets.Field)]
public sealed class NotCopiedAttribute : Attribute;

/// <summary>
/// What makes up a component's state for copies and templates: its public fields and public properties that can be
/// read and set, as far as they hold numbers, text, structures, engine objects, or arrays and lists of these.
/// </summary>
internal sealed class StoredValues
{
    private static readonly Dictionary<Type, StoredValues> s_known = [];
    private readonly Dictionary<string, StoredValue> _byName = [];
    private readonly StoredValue[] _copied;

    private StoredValues(Type type)
    {
        const BindingFlags Own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly;
        // The walk goes from the most derived class upwards and TryAdd keeps the first member of a
        // name, so an overriding or hiding member wins over the base one. Component's own members
        // stay out.
        for (Type? level = type; level is not null && level != typeof(Component); level = level.BaseType)
        {
            foreach (PropertyInfo property in level.GetProperties(Own))
            {
                if (property.SetMethod is { IsPublic: true } && property.GetIndexParameters().Length == 0 && IsWanted(property))
                    _byName.TryAdd(property.Name, StoredValue.Of(property));
            }

            foreach (FieldInfo field in level.GetFields(Own))
            {
                if (!field.IsInitOnly && IsWanted(field))
                    _byName.TryAdd(field.Name, new StoredField(field));
            }
        }

        _copied = [.. _byName.Values.Where(v => v.IsCopied)];
    }

    public static StoredValues Of(Type type)
    {
        // The lock covers the building too, so threads that ask for the same type get one shared
        // table.
        lock (s_known)
        {
            if (!s_known.TryGetValue(type, out StoredValues? values))
                s_known.Add(type, values = new StoredValues(type));
            return values;
        }
    }

    public StoredValue? Find(string name) => _byName.GetValueOrDefault(name);

    public void Copy(Component from, Component to)
    {
        foreach (StoredValue value in _copied)
        {
            // Each value has its own try: a getter or setter that throws costs only that value,
            // and the others are still copied.
            try
            {
                value.Copy(from, to);
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e.InnerException ?? e, $"{from}, copying {value.Name}");
            }
        }
    }

    private static bool IsWanted(MemberInfo member) => !member.IsDefined(typeof(NotStoredAttribute));
}

internal abstract class StoredValue(MemberInfo member, Type type, bool canRead)
{
    public string Name { get; } = member.Name;

    public Type Type { get; } = type;

    /// <summary>Other classes of objects stay what the component's constructor made of them.</summary>
    public bool IsCopied { get; } = canRead && IsPlain(type) && !member.IsDefined(typeof(NotCopiedAttribute));

    /// <summary>
    /// Closes the generic class over the declaring class and the property's type, so reflection is
    /// needed once to bind the delegates and not for each copy.
    /// </summary>
    public static StoredValue Of(PropertyInfo property) =>
        (StoredValue)Activator.CreateInstance(
            typeof(StoredProperty<,>).MakeGenericType(property.DeclaringType!, property.PropertyType), property)!;

    public abstract void Set(Component target, object? value);

    public abstract void Copy(Component from, Component to);

    /// <summary>Links into the copied tree point to the copies; arrays and lists are not shared.</summary>
    protected static object? Follow(object? value)
    {
        switch (value)
        {
            case EngineObject o:
                return o.Twin ?? o;
            case Array array:
                var copy = (Array)array.Clone();
                // Clone copies only references, so elements that are not value types are followed
                // one by one: with A inside the copied tree and B outside, an array of A and B
                // becomes one of A's Twin and B.
                if (!array.GetType().GetElementType()!.IsValueType)
                {
                    for (int i = 0; i < copy.Length; i++)
                        copy.SetValue(Follow(copy.GetValue(i)), i);
                }

                return copy;
            case IList list:
                var copied = (IList)Activator.CreateInstance(list.GetType())!;
                foreach (object? item in list)
                    copied.Add(Follow(item));
                return copied;
            default:
                return value;
        }
    }

    /// <summary>
    /// Arrays and lists are judged by their elements, at any depth: a list of float arrays passes,
    /// a two-dimensional array or a dictionary does not.
    /// </summary>
    private static bool IsPlain(Type type)
    {
        if (type.IsArray)
            return type.GetArrayRank() == 1 && IsPlain(type.GetElementType()!);
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>))
            return IsPlain(type.GetGenericArguments()[0]);
        return type.IsValueType || type == typeof(string) || type.IsAssignableTo(typeof(EngineObject));
    }
}

internal sealed class StoredProperty<TOwner, TValue>(PropertyInfo property)
    : StoredValue(property, property.PropertyType, property.GetMethod is { IsPublic: true })
    where TOwner : class
{
    private readonly Func<TOwner, TValue>? _get = property.GetMethod?.CreateDelegate<Func<TOwner, TValue>>();
    private readonly Action<TOwner, TValue> _set = property.SetMethod!.CreateDelegate<Action<TOwner, TValue>>();

    // The cast unboxes without converting, so a boxed int for a float property throws
    // InvalidCastException.
    public override void Set(Component target, object? value) => _set((TOwner)(object)target, (TValue)value!);

    public override void Copy(Component from, Component to)
    {
        // The getter can't be null here: StoredValues.Copy goes only through values with IsCopied
        // set, and that requires a public getter.
        TValue value = _get!((TOwner)(object)from);
        // Value types and strings go over directly, which spares value types the boxing that
        // Follow would need.
        if (!typeof(TValue).IsValueType && typeof(TValue) != typeof(string))
            value = (TValue)Follow(value)!;
        _set((TOwner)(object)to, value);
    }
}

internal sealed class StoredField(FieldInfo field) : StoredValue(field, field.FieldType, canRead: true)
{
    public override void Set(Component target, object? value) => field.SetValue(target, value);

    /// <summary>
    /// Reflection hands over a plain object, so the declared type is not checked first; Follow
    /// returns null, numbers and text unchanged.
    /// </summary>
    public override void Copy(Component from, Component to) => field.SetValue(to, Follow(field.GetValue(from)));
}
