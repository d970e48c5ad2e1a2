using System.Numerics;
using Engine;
using Sarvil;

/// <summary>
/// The list that scripts use. They give it a gap, an item size, a function that builds an item, and a ListData. On an object that
/// is still hidden, these wait until the object is shown.
/// </summary>
[CustomLuaClass]
public class LuaListBox : ListBox
{
    private ScriptSlot luaCreateHandle;
    private Vector2 begDragPos;

    // The rows and columns in view as the scripts named them; 0 leaves it to the page.
    private int itemRowX;
    private int itemClowY;

    // What was asked for before the list was set up.
    private bool bHorizontalDire;
    private Vector2? _earlyItemSize;
    private bool bSetData;

    public override float MaxPrevPos =>
        (LineCount - ((IsVertical ? itemRowX : itemClowY) is not 0 and var named ? named : LinesInView)) * CellScale;

    public override void Data(object? data)
    {
        base.Data(data);
        bSetData = !bAwakeInit;
    }

    /// <summary>function(item): builds the item's children and sets its handles.</summary>
    public void SetItemCreateHandle(LuaFunction? handle) => luaCreateHandle.Set(handle);

    public void SetHorizontalDire()
    {
        (bHorizontalDire, direction) = (true, Direction.Horizontal);
        ApplyDirection();
    }

    public void SetGap(float x, float y) => m_Gap = new Vector2(x, y);

    /// <summary>Sets the size of an item, and from it the rows and columns that fit into the view.</summary>
    public virtual void SetItemSize(float width, float height)
    {
        if (!bAwakeInit)
        {
            _earlyItemSize = new Vector2(width, height);
            return;
        }
        if (!(width + m_Gap.X >= 1 && height + m_Gap.Y >= 1))
            throw new ArgumentException($"An item of {width} by {height} is too small for a list.");
        if (m_ScrollRect is null)
            return;
        MakeTemplate().SizeDelta = new Vector2(width, height);
        Vector2 fit = Vector2.Abs(ViewSize - m_Gap) / CellRect;
        m_Page = m_InitPage = IsVertical
            ? new Vector2(MathF.Ceiling(fit.Y), Math.Max(MathF.Floor(fit.X), 1))
            : new Vector2(MathF.Floor(fit.Y), MathF.Floor(fit.X));
    }

    /// <summary>Stretches the items so that a line fills the view.</summary>
    public void SetLayOutSize()
    {
        if (!m_Cell.IsAlive() || m_ScrollRect is null)
            return;
        int across = IsVertical ? 0 : 1, count = Math.Max(1, GetPageScale());
        Vector2 size = m_Cell.SizeDelta;
        size[across] = (ViewSize[across] - (m_Gap[across] * (count - 1))) / count;
        m_Cell.SizeDelta = size;
    }

    /// <summary>Names the rows and columns of a page; 0 keeps one as it is.</summary>
    public void SetPage(int x, int y)
    {
        (itemRowX, itemClowY) = (x, y);
        if (m_Page is { X: > 0, Y: > 0 })
            m_InitPage = Replace(m_InitPage, x, y);
        else if (x != 0 || y != 0)
            m_Page = IsVertical ? Replace(m_Page, Math.Max(x, m_Page.X), y) : Replace(m_Page, x, Math.Max(y, m_Page.Y));

        static Vector2 Replace(Vector2 page, float rows, float columns) => new(rows == 0 ? page.X : rows, columns == 0 ? page.Y : columns);
    }

    public void SetInitSelectItemIndex(int index) => nOldSelectIndex = index;

    public void ResetSelectIndex() => nOldSelectIndex = 0;

    /// <summary>The first line that has items.</summary>
    public int GetCurrentIndex() => m_CurrentIndex;

    /// <summary>Lays a short list out as one line in the middle of the view.</summary>
    public void SetInCenter(bool inCenter)
    {
        b_InCenter = inCenter;
        Transform.MakeRect();
        Transform.AnchorMin = Transform.AnchorMax = Transform.Pivot = new Vector2(inCenter ? 0.5f : 0, 0.5f);
        if (!inCenter)
            Transform.LocalScale = Vector3.One;
        Position = Vector2.Zero;
    }

    /// <summary>Destroys all items and their template.</summary>
    public void ClearList()
    {
        Destroy(m_Cell?.SceneObject);
        m_Cell = null;
        DestroyChildren(Transform);
        ForgetItems();
    }

    /// <summary>Scrolls that element's line to the front.</summary>
    public virtual void SetShowIndex(int nIndex) => ScrollTo(IsVertical ? -getPosByIndex(nIndex).Y : getPosByIndex(nIndex).X);

    /// <summary>From now on a drag ends on a whole cell.</summary>
    public void SetScrollPage()
    {
        if (m_ScrollRect is null)
            return;
        m_ScrollRect.Inertia = false;
        EventTriggerListener.Get(m_ScrollRect.SceneObject, UiEventKind.EndDrag)!.AddEventListener(OnEndDrag);
        EventTriggerListener.Get(m_ScrollRect.SceneObject, UiEventKind.BeginDrag)!.AddEventListener(OnBeginDrag);
    }

    /// <summary>Snaps to the whole cell before or after.</summary>
    public void MoveToPageIndex(bool isBack)
    {
        (float x, float y) = (Position.X, Position.Y);
        float line = IsVertical ? (isBack ? MathF.Floor(y / CellScale) : MathF.Ceiling(y / CellScale))
            : isBack ? (x >= 0 ? 0 : -MathF.Ceiling((x + 1) / CellScale))
            : -MathF.Floor((x <= -MaxPrevPos ? -MaxPrevPos : x - 1) / CellScale);
        ScrollTo(CellScale * line);
    }

    public bool IsEnd() => -DirectionPos * scale >= ScrollRange - 1;

    protected override void OnInit()
    {
        direction = bHorizontalDire ? Direction.Horizontal : Direction.Vertical;
        base.OnInit();
        if (_earlyItemSize is { } size)
            SetItemSize(size.X, size.Y);
        if (bSetData)
            Data(m_Datas);
    }

    protected override void ForgetListeners()
    {
        base.ForgetListeners();
        luaCreateHandle.Clear();
    }

    protected override void onCreateItem(SceneObject item) => luaCreateHandle.Call(ItemOf(item));

    protected override void onUpdateItem(int index, SceneObject item, object? data, bool bNoUpdate)
    {
        LuaListItem hooks = ItemOf(item);
        hooks.OnUpdateItem(index, data, bNoUpdate, index == nOldSelectIndex);
        hooks.IndexInData = index;
    }

    protected override void onClickItem(int index, SceneObject item, object? oldData, object? newData) =>
        ItemOf(item).OnClickItem(index, oldData, newData);

    protected override void onSetSelectItem(SceneObject item, bool bState) => ItemOf(item).onSelectItem(bState);

    protected override void onDestroyItem(SceneObject item) => ItemOf(item).onDestroyItem();

    /// <summary>For lists that measure their items: a template that the create function has built.</summary>
    private protected void CreateBaseCell()
    {
        if (!m_Cell.IsAlive() && m_ScrollRect is not null)
            onCreateItem(MakeTemplate().SceneObject);
    }

    private static LuaListItem ItemOf(SceneObject item) => item.GetComponent<LuaListItem>() ?? item.AddComponent<LuaListItem>();

    private Transform MakeTemplate()
    {
        Transform cell = new SceneObject("Cell").AddComponent<LuaListItem>().Transform;
        cell.SetParent(m_ScrollRect!.Transform, keepWorldPlacement: false);
        PinTopLeft(cell);
        SetCellTransform(cell);
        return cell;
    }

    private void OnBeginDrag(BaseEventData data) => begDragPos = Position;

    private void OnEndDrag(BaseEventData data) => MoveToPageIndex(begDragPos.X < Position.X || begDragPos.Y > Position.Y);
}
