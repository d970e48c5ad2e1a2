/*
 * Gives property names small whole numbers and keeps values under them in short lists.
 * ShaderProperty.Id numbers a name once for the whole run, and ShaderValues searches its array for
 * that number from front to back. Setters go through Slot, which finds or appends the entry, and
 * getters through Find. Version moves with each change, so a holder of values can compare one
 * number instead of the contents.
 */
using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>A number for each property name, so that frames compare numbers instead of texts.</summary>
internal static class ShaderProperty
{
    private static readonly ConcurrentDictionary<string, int> s_ids = new();
    private static int s_count;

    /// <summary>
    /// Numbers start at 0. When two threads add the same name at once, the factory may run twice
    /// and one number is lost, so numbers are unique but can have gaps.
    /// </summary>
    public static int Id(string name) =>
        s_ids.TryGetValue(name, out int id) ? id : s_ids.GetOrAdd(name, static _ => Interlocked.Increment(ref s_count) - 1);
}

/// <summary>One value: numbers, or a texture, or matrices and vector lists.</summary>
internal struct ShaderValue
{
    public int Property;
    public Vector4 Vector;

    /// <summary>A <see cref="Texture"/>, a list of vectors, or null.</summary>
    public object? Reference;
}

/// <summary>Values by property, as a material, a renderer or the whole program holds them.</summary>
internal sealed class ShaderValues
{
    private ShaderValue[] _values = new ShaderValue[4];

    public int Count { get; private set; }

    /// <summary>Grows with every change.</summary>
    public int Version { get; private set; }

    public ReadOnlySpan<ShaderValue> All => _values.AsSpan(0, Count);

    public ShaderValues() { }

    public ShaderValues(ShaderValues source) => (_values, Count) = ((ShaderValue[])source._values.Clone(), source.Count);

    /// <summary>
    /// Gives a null reference when the property is missing, so callers must ask Unsafe.IsNullRef
    /// before they read a field.
    /// </summary>
    public ref readonly ShaderValue Find(int property)
    {
        ShaderValue[] all = _values;
        for (int i = 0; i < Count; i++)
        {
            if (all[i].Property == property)
                return ref all[i];
        }

        return ref Unsafe.NullRef<ShaderValue>();
    }

    public Vector4 GetVector(int property, Vector4 otherwise)
    {
        ref readonly ShaderValue value = ref Find(property);
        return Unsafe.IsNullRef(in value) ? otherwise : value.Vector;
    }

    public Texture? GetTexture(int property)
    {
        ref readonly ShaderValue value = ref Find(property);
        return Unsafe.IsNullRef(in value) ? null : value.Reference as Texture;
    }

    /// <summary>
    /// Also drops a texture or list held under the property. A new property with a value other than
    /// zero raises Version twice, once in Slot and once here.
    /// </summary>
    public void SetVector(int property, Vector4 value)
    {
        ref ShaderValue slot = ref Slot(property);
        if (slot.Vector == value && slot.Reference is null)
            return;
        (slot.Vector, slot.Reference) = (value, null);
        Version++;
    }

    public void SetTexture(int property, Texture? value)
    {
        ref ShaderValue slot = ref Slot(property);
        if (ReferenceEquals(slot.Reference, value))
            return;
        slot.Reference = value;
        Version++;
    }

    /// <summary>
    /// A list of the same length is copied into the kept array, so only Version shows the change,
    /// not the reference.
    /// </summary>
    public void SetVectors(int property, ReadOnlySpan<Vector4> list)
    {
        ref ShaderValue slot = ref Slot(property);
        if (slot.Reference is not Vector4[] kept || kept.Length != list.Length)
            slot.Reference = kept = new Vector4[list.Length];
        else if (list.SequenceEqual(kept))
            return;
        list.CopyTo(kept);
        Version++;
    }

    public void SetMatrix(int property, in Matrix4x4 value) =>
        SetVectors(property, System.Runtime.InteropServices.MemoryMarshal.CreateReadOnlySpan(
            ref Unsafe.As<Matrix4x4, Vector4>(ref Unsafe.AsRef(in value)), 4));

    public Matrix4x4? GetMatrix(int property)
    {
        ref readonly ShaderValue value = ref Find(property);
        return Unsafe.IsNullRef(in value) || value.Reference is not Vector4[] { Length: 4 } rows
            ? null
            : Unsafe.As<Vector4, Matrix4x4>(ref rows[0]);
    }

    /// <summary>
    /// The reference points into _values and is outdated once a later call enlarges the array, so
    /// use it before the next Slot.
    /// </summary>
    private ref ShaderValue Slot(int property)
    {
        ref readonly ShaderValue found = ref Find(property);
        if (!Unsafe.IsNullRef(in found))
            return ref Unsafe.AsRef(in found);
        if (Count == _values.Length)
            Array.Resize(ref _values, Count * 2);
        _values[Count] = new ShaderValue { Property = property };
        Version++;
        return ref _values[Count++];
    }
}
