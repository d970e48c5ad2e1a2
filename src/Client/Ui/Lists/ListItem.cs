using Engine;
using Sarvil;

/// <summary>An item of a <see cref="ListBox"/>. As the list scrolls it shows one element after another.</summary>
[CustomLuaClass]
public class ListItem : Component
{
    /// <summary>The element that it shows now, from 0.</summary>
    public int IndexInData;

    public virtual void OnCreateItem() { }

    /// <param name="bNoUpdate">The item is only being measured.</param>
    public virtual void OnUpdateItem(int index, object? data, bool bNoUpdate, bool bSelecte) { }

    public virtual void OnClickItem(int index, object? oldData, object? newData) { }

    public virtual void onSelectItem(bool bState) { }

    public virtual void onDestroyItem() { }
}
