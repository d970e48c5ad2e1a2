using System.Collections;
using System.Numerics;
using Engine;
using Sarvil;

/// <summary>
/// A grid of any length inside a scroll view; it sits on the view's content. Only a page of items and two spare lines exist, and
/// whole lines move from one end to the other as it scrolls. What an item shows is left to the five hooks.
/// </summary>
[CustomLuaClass]
public partial class ListBox : Component, IPointerClickHandler
{
    /// <summary>Milliseconds of each frame in which a list may make items. Follows the quality level.</summary>
    public static float nListBoxStaticBreakTime = 5;

    /// <summary>When off, a list stays hidden until its first items are made.</summary>
    public static bool bShowListOnCreate = true;

    /// <summary>Only scripts read it.</summary>
    public uint nStepCreateCount = 4;

    /// <summary>In the order of display: the first shows the beginning of line <see cref="m_CurrentIndex"/>.</summary>
    private protected readonly List<Transform> m_InstantiateItems = [];
    private protected IList? m_Datas;
    private protected int m_CurrentIndex;

    /// <summary>The scroll distance at which the first live line begins.</summary>
    private protected float m_PrevPos;

    private protected int nOldSelectIndex;
    private protected ScrollView? m_ScrollRect;
    private protected bool bAwakeInit;

    private ListBoxUpdate? listUpdate;

    public enum Direction
    {
        Horizontal = 0,
        Vertical = 1,
    }

    private protected int DataCount => m_Datas?.Count ?? 0;

    private protected Vector2 Position { get => Transform.AnchoredPosition; set => Transform.AnchoredPosition = value; }

    /// <summary>The list shows these elements from the next frames on. What isn't a list counts as none.</summary>
    public virtual void Data(object? data)
    {
        m_Datas = data as IList;
        if (!bAwakeInit || m_Datas is null)
            return;
        BeginFilling();
        FitContent();
    }

    /// <summary>The list's frame: it makes items while some are missing, else it follows the scrolling.</summary>
    public void UpdateList()
    {
        if (!bAwakeInit)
            OnInit();
        if (bStartItem)
            FillSome();
        else
            UpdateShow(true);
    }

    /// <summary>Hands their data to the items that haven't had it since the last <see cref="Data"/>.</summary>
    public void FreshData() => Refresh(nStartSetDataIndex);

    /// <summary>Hands their data to all items again.</summary>
    public void FreshFixCountData() => Refresh(0);

    public void SetToBegin() => m_ScrollRect?.NormalizedPosition = Vector2.One;

    public void SetToBeginScroll()
    {
        if (IsVertical)
            m_ScrollRect?.VerticalPosition = 1;
        else
            m_ScrollRect?.HorizontalPosition = 1;
    }

    /// <summary>Scrolls that line to the front.</summary>
    public void setFirstRowIndex(int index) => ScrollTo(CellScale * index);

    /// <summary>Scrolls that element's line to the front, or as far as the list goes.</summary>
    public void setFirstItemIndex(int index) => ScrollTo(Math.Min(CellScale * (index / ItemsPerLine), Math.Max(0, ScrollRange - 1)));

    /// <summary>The item under the pointer hears of the click, and the one that was selected hears that it no longer is.</summary>
    public virtual void OnPointerClick(PointerEventData? data)
    {
        if (data is null || UiRoots.Instance.UiCamera is not { } camera
            || !Transform.ScreenToLocal(data.Position, camera, out Vector2 local))
            return;
        // Items hang on the top left corner, wherever the content has its pivot.
        Vector2 point = local - new Vector2(Transform.Rect.X, Transform.Rect.Top);
        int before = nOldSelectIndex;
        Transform? clicked = m_InstantiateItems.Find(item => IsShown(item) && PlaceOf(item).Contains(point));
        if (m_InstantiateItems.Find(item => item != clicked && IsShown(item) && IndexOf(item) == before) is { } selected)
            onSetSelectItem(selected.SceneObject, false);
        // The hook may have changed the list.
        if (clicked is null || !m_InstantiateItems.Contains(clicked) || IndexOf(clicked) is var index && index >= DataCount)
            return;
        object? oldData = m_Datas![(uint)before < DataCount ? before : 0];
        onClickItem(index, clicked.SceneObject, oldData, m_Datas[index]);
        nOldSelectIndex = index;

        static bool IsShown(Transform item) => item.SceneObject.IsActive;

        static Rect PlaceOf(Transform item) =>
            new(item.AnchoredPosition.X, item.AnchoredPosition.Y - item.Rect.Height, item.Rect.Width, item.Rect.Height);
    }

    /// <summary>Frees the idle items.</summary>
    public void OnDestroy()
    {
        while (pool.TryPop(out Transform? idle))
            Destroy(idle.SceneObject);
    }

    protected override void OnCreated()
    {
        if (!bAwakeInit)
            OnInit();
        // On the parent, because the list itself may be hidden while it fills.
        listUpdate = (Transform.Parent?.SceneObject ?? SceneObject).AddComponent<ListBoxUpdate>();
        listUpdate.listBox = this;
    }

    protected override void OnDestroyed()
    {
        OnDestroy();
        m_ScrollRect?.Changed.RemoveListener(OnScrolled);
        Destroy(listUpdate);
    }

    protected override void ForgetListeners() => m_Datas = null;

    protected virtual void OnInit()
    {
        bAwakeInit = true;
        Transform.MakeRect();
        m_ScrollRect = SceneObject.GetComponentInParent<ScrollView>();
        m_ScrollRect?.Changed.AddListener(OnScrolled);
        ApplyDirection();
        nDelayBreakTime = Math.Max(nListBoxStaticBreakTime, 2);
    }

    protected virtual void clearCache() => (m_PrevPos, m_CurrentIndex, Position) = (0, 0, Vector2.Zero);

    /// <summary>Moves the lines that have left the view to its other end. However far it went, each item gets new data once.</summary>
    protected virtual void UpdateShow(bool bUpdateForce)
    {
        if (m_Datas is null || !(CellScale > 0))
            return;
        float distance = -DirectionPos * scale;
        int lastFirstLine = (int)MathF.Ceiling((MaxPrevPos / CellScale) - 0.001f);
        int line = m_CurrentIndex;
        if (distance > (line + 1) * CellScale)
            line = Math.Max(line, Math.Min((int)MathF.Ceiling(distance / CellScale) - 1, lastFirstLine));
        else if (distance < line * CellScale)
            line = Math.Max(0, (int)MathF.Floor(distance / CellScale));

        int shift = (line - m_CurrentIndex) * ItemsPerLine, live = m_InstantiateItems.Count, moved = Math.Min(Math.Abs(shift), live);
        (m_CurrentIndex, m_PrevPos) = (line, -line * CellScale);
        for (int i = 0; i < moved; i++)
            Rotate(forward: shift > 0);
        int first = shift > 0 ? live - moved : 0;
        // A script may change the list from inside its update.
        for (int slot = first; slot < Math.Min(first + moved, m_InstantiateItems.Count); slot++)
            updateItem(IndexAt(slot), m_InstantiateItems[slot], true);
    }

    /// <summary>Items beyond the data's end are hidden.</summary>
    protected virtual void updateItem(int index, Transform item, bool bMove)
    {
        if (bMove)
            item.AnchoredPosition = getPosByIndex(index);
        item.SceneObject.SetActive(index < DataCount);
        if (index < DataCount)
            onUpdateItem(index, item.SceneObject, m_Datas![index], false);
    }

    protected virtual void onCreateItem(SceneObject item) { }

    protected virtual void onDestroyItem(SceneObject item) { }

    protected virtual void onUpdateItem(int index, SceneObject item, object? data, bool bNoUpdate) { }

    protected virtual void onClickItem(int index, SceneObject item, object? oldData, object? newData) { }

    protected virtual void onSetSelectItem(SceneObject item, bool bState) { }

    /// <summary>Takes the first item to the end, or the last to the front.</summary>
    private protected Transform Rotate(bool forward)
    {
        int from = forward ? 0 : m_InstantiateItems.Count - 1;
        Transform item = m_InstantiateItems[from];
        m_InstantiateItems.RemoveAt(from);
        m_InstantiateItems.Insert(forward ? m_InstantiateItems.Count : 0, item);
        return item;
    }

    private protected void ApplyDirection()
    {
        if (m_ScrollRect is not null)
            (m_ScrollRect.Horizontal, m_ScrollRect.Vertical) = (!IsVertical, IsVertical);
    }

    /// <param name="distance">From the list's beginning; not negative.</param>
    private protected void ScrollTo(float distance) =>
        Position = IsVertical ? Position with { Y = distance } : Position with { X = -distance };

    private int IndexAt(int slot) => slot + (ItemsPerLine * m_CurrentIndex);

    private int IndexOf(Transform item) => IndexAt(m_InstantiateItems.IndexOf(item));

    private void Refresh(int firstSlot)
    {
        for (int slot = firstSlot; slot < m_InstantiateItems.Count; slot++)
            updateItem(IndexAt(slot), m_InstantiateItems[slot], false);
    }

    /// <summary>The view glides late in the frame. Without this, the line that comes into view would be missing for one frame.</summary>
    private void OnScrolled(Vector2 position)
    {
        if (!bStartItem)
            UpdateShow(true);
    }
}
