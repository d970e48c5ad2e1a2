using System.Collections;
using System.Numerics;
using Engine;
using Sarvil;

/// <summary>
/// A column of items of different heights, such as a chat. The update function sets the item's height; it is kept in the element,
/// a script table, and elements that were never shown count with the template's height.
/// </summary>
/// <remarks>Here <c>m_PrevPos</c> is the top of the first live item, growing downwards from 0.</remarks>
[CustomLuaClass]
public class ListBoxVHeight : LuaListBox
{
    // Keys of an element: its height counts in the content; it was measured; and how high it is.
    private const string IsCounted = "bDefaultHeight";
    private const string IsMeasured = "bSetHeight";
    private const string RealHeight = "nRealHeight";
    private const float HeightWithoutTemplate = 106;
    private const float HeightWithoutView = 689;

    /// <summary>Whether new data runs the update function at once for the first items.</summary>
    public bool bUpdateOnSet = true;

    /// <summary>How many elements there were at the last data or jump.</summary>
    public int nLastCount;

    private float _nDefaultItemHeight;

    /// <summary>Elements were taken out of the list behind its back.</summary>
    private bool bDirty;

    public ListBoxVHeight() => m_Page = m_InitPage = new Vector2(2, 1);

    public override float MaxPrevPos => Math.Max(TopOf(DataCount) - nViewHeight, 0);

    private float nViewHeight => m_ScrollRect is null ? HeightWithoutView : ViewSize.Y;

    /// <summary>The scroll distance at which the content's end is in view.</summary>
    private float End => Math.Max(Transform.Rect.Height - nViewHeight, 0);

    private float nDefaultItemHeight =>
        _nDefaultItemHeight > 0 ? _nDefaultItemHeight
        : m_Cell is { IsDestroyed: false, Rect.Height: > 0 } ? _nDefaultItemHeight = m_Cell.Rect.Height
        : HeightWithoutTemplate;

    public override int GetPageScale() => 1;

    /// <summary>Lays the list out from its first element, within the call.</summary>
    public override void Data(object? data)
    {
        if (!bAwakeInit)
        {
            base.Data(data);
            return;
        }
        CreateBaseCell();
        m_Datas = data as IList;
        (nLastCount, m_CurrentIndex, m_PrevPos) = (DataCount, 0, 0);
        CreateItemsUpTo(m_BufferNo + Math.Min((int)MathF.Ceiling(nViewHeight / nDefaultItemHeight), DataCount));

        float y = 0;
        for (int i = 0; i < DataCount; i++)
            y += i < m_InstantiateItems.Count ? Show(i, m_InstantiateItems[i], y) : Count(i);
        for (int slot = DataCount; slot < m_InstantiateItems.Count; slot++)
        {
            m_InstantiateItems[slot].AnchoredPosition = new Vector2(0, -y - ((slot - DataCount) * nDefaultItemHeight));
            m_InstantiateItems[slot].SceneObject.SetActive(false);
        }
        SetHeight(Transform, y);
    }

    /// <summary>Scrolls that element to the top. The last one, and one near it, brings the list to its end.</summary>
    public override void SetShowIndex(int nIndex)
    {
        if (nIndex >= 0 && nIndex < DataCount)
        {
            bool toEnd = nIndex == DataCount - 1 || MaxPrevPos <= TopOf(nIndex);
            ScrollTo(toEnd ? MaxPrevPos : TopOf(nIndex));
            bool isShort = 2 * m_InstantiateItems.Count >= DataCount;
            bUpdateOnSet |= isShort;
            // A long list that has only grown goes on from where it is.
            if (!isShort && nLastCount >= m_InstantiateItems.Count && nLastCount < DataCount)
                CountAppended();
            else
                Data(m_Datas);
            UpdateShow(false);
            // Measuring moves the end, and the way there may bring more to measure.
            for (int pass = 0; toEnd && pass < m_InstantiateItems.Count && Position.Y != End; pass++)
            {
                ScrollTo(End);
                UpdateShow(false);
            }
        }
        nLastCount = DataCount;
    }

    protected override void OnInit()
    {
        m_BufferNo = 1;
        base.OnInit();
    }

    protected override void InitItemPos(Transform item, int index) => item.AnchoredPosition = Vector2.Zero;

    protected override Vector2 getPosByIndex(int index) => new(0, -TopOf(index));

    protected override void UpdateShow(bool bUpdateForce)
    {
        if (m_Datas is null || m_InstantiateItems.Count == 0)
            return;
        if (bDirty)
        {
            bDirty = false;
            SetShowIndex(DataCount - 1);
            return;
        }
        while (m_InstantiateItems[0].Rect.Height < Position.Y - m_PrevPos && TryStepForward(bUpdateForce))
        {
        }
        while (Position.Y < m_PrevPos && m_CurrentIndex > 0)
            StepBack();
        FillView();
    }

    /// <param name="bMove">Here: whether the update function runs.</param>
    protected override void updateItem(int index, Transform item, bool bMove)
    {
        item.SceneObject.SetActive(index < DataCount);
        if (index < DataCount && bMove)
            onUpdateItem(index, item.SceneObject, m_Datas![index], false);
    }

    private static void SetHeight(Transform node, float height) => node.SetSize(new Vector2(node.Rect.Width, height));

    private static float BottomOf(Transform item) => item.Rect.Height - item.AnchoredPosition.Y;

    private LuaTable Element(int index) =>
        m_Datas![index] as LuaTable ?? throw new ArgumentException($"Element {index} of {SceneObject.Path} is no script table.");

    private float HeightOf(int index) => Element(index)[RealHeight] is double height ? (float)height : nDefaultItemHeight;

    private float TopOf(int index)
    {
        float y = 0;
        for (int i = 0; i < index; i++)
            y += HeightOf(i);
        return y;
    }

    private void CountAppended()
    {
        for (int i = nLastCount; i < DataCount; i++)
            Count(i);
        SetHeight(Transform, TopOf(DataCount));
    }

    /// <summary>Takes an element into the content's height, and gives that height.</summary>
    private float Count(int index)
    {
        LuaTable element = Element(index);
        element[IsCounted] = true;
        element[IsMeasured] = element[RealHeight] is double;
        return HeightOf(index);
    }

    private float Show(int index, Transform item, float top)
    {
        float height = Count(index);
        updateItem(index, item, bUpdateOnSet);
        if (bUpdateOnSet)
            UpdateScrollSize(index, item, false);
        else
            SetHeight(item, height);
        item.AnchoredPosition = new Vector2(0, -top);
        return item.Rect.Height;
    }

    /// <summary>Keeps the item's height in its element, and answers how much more that is than the content has counted for it.</summary>
    private float UpdateScrollSize(int index, Transform item, bool bChangeSize)
    {
        if (index >= DataCount)
            return 0;
        LuaTable element = Element(index);
        float surplus = item.Rect.Height - (element[IsCounted] is true ? HeightOf(index) : 0);
        (element[IsMeasured], element[RealHeight], element[IsCounted]) = (true, item.Rect.Height, true);
        if (bChangeSize)
            SetHeight(Transform, Transform.Rect.Height + surplus);
        return surplus;
    }

    /// <summary>The first item goes below the last. On a jump, elements that pass above the view get no update.</summary>
    private bool TryStepForward(bool updatesAll)
    {
        int live = m_InstantiateItems.Count, index = live + m_CurrentIndex;
        if (index >= DataCount)
        {
            bDirty = updatesAll && DataCount < nLastCount;
            return false;
        }
        float top = BottomOf(m_InstantiateItems[^1]);
        Transform item = Rotate(forward: true);
        m_PrevPos += item.Rect.Height;
        m_CurrentIndex++;
        Place(index, item, top, updates: updatesAll || top + HeightOf(index) >= Position.Y || index >= DataCount - live);
        return true;
    }

    private void Place(int index, Transform item, float top, bool updates)
    {
        updateItem(index, item, updates);
        if (updates)
            UpdateScrollSize(index, item, true);
        else
            SetHeight(item, HeightOf(index));
        item.AnchoredPosition = new Vector2(0, -top);
    }

    private void StepBack()
    {
        Transform item = Rotate(forward: false);
        int index = --m_CurrentIndex;
        updateItem(index, item, true);
        float surplus = UpdateScrollSize(index, item, true);
        m_PrevPos -= item.Rect.Height;
        item.AnchoredPosition = new Vector2(0, -m_PrevPos);
        if (surplus != 0)
            MakeRoomAbove(surplus);
    }

    /// <summary>An element above the view turned out higher than it was counted: all items move down by that, and the view too.</summary>
    private void MakeRoomAbove(float surplus)
    {
        foreach (Transform live in m_InstantiateItems)
            live.AnchoredPosition -= new Vector2(0, surplus);
        m_PrevPos += surplus;
        m_ScrollRect?.ShiftContent(new Vector2(0, surplus));
    }

    /// <summary>Items lower than the template don't reach the view's bottom with the usual number.</summary>
    private void FillView()
    {
        while (m_InstantiateItems.Count + m_CurrentIndex is var index && index < DataCount && m_Cell.IsAlive()
            && BottomOf(m_InstantiateItems[^1]) is var top && top < Position.Y + nViewHeight && m_InstantiateItems[^1].Rect.Height >= 1)
        {
            CreateItemsUpTo(m_InstantiateItems.Count + 1);
            Place(index, m_InstantiateItems[^1], top, updates: true);
        }
    }
}
