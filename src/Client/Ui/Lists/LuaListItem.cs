using Sarvil;

/// <summary>An item whose hooks are script functions. The list's create function sets them, anew for each use of the item.</summary>
[CustomLuaClass]
public class LuaListItem : ListItem
{
    private ScriptSlot luaUpdateHandle, luaClickHandle, luaDestroyHandle, luaSelectHandle;

    /// <summary>function(item, index, data, onlyMeasured, isSelected)</summary>
    public void SetUpdateHandle(LuaFunction? handle) => luaUpdateHandle.Set(handle);

    /// <summary>function(item, index, dataSelectedBefore, data)</summary>
    public void SetClickHandle(LuaFunction? handle) => luaClickHandle.Set(handle);

    /// <summary>function(item), when the list no longer needs it.</summary>
    public void SetDestroyHandle(LuaFunction? handle) => luaDestroyHandle.Set(handle);

    /// <summary>function(isSelected)</summary>
    public void SetSelectHandle(LuaFunction? handle) => luaSelectHandle.Set(handle);

    public override void OnUpdateItem(int index, object? data, bool bNoUpdate, bool bSelecte) =>
        luaUpdateHandle.Call(this, index, data, bNoUpdate, bSelecte);

    public override void OnClickItem(int index, object? oldData, object? newData) => luaClickHandle.Call(this, index, oldData, newData);

    public override void onSelectItem(bool bState) => luaSelectHandle.Call(bState);

    public override void onDestroyItem() => luaDestroyHandle.Call(this);

    protected override void ForgetListeners()
    {
        luaUpdateHandle.Clear();
        luaClickHandle.Clear();
        luaDestroyHandle.Clear();
        luaSelectHandle.Clear();
    }
}
