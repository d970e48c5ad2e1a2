using System.Collections;
using System.Numerics;
using Engine;
using Sarvil;

/// <summary>
/// A column of items of different heights that are all measured when the data is set: the update function sizes the item and its
/// first child. A height is kept for its index as long as the list lives, whatever data comes later.
/// </summary>
[CustomLuaClass]
public class ListBoxUnequalHeight : LuaListBox
{
    private const int SpareItems = 5;

    private readonly Dictionary<int, int> dicHeight = [];

    /// <summary>The heights of the items that have left at the top.</summary>
    private readonly Stack<float> dicFreeHeight = [];

    /// <summary>How many items fit into the view.</summary>
    private int displayCount;

    /// <summary>All measured heights together.</summary>
    private float nMaxHeightTemp;

    public override int GetPageScale() => 1;

    /// <summary>Items are as large as they are measured.</summary>
    public override void SetItemSize(float width, float height) { }

    public override void Data(object? data)
    {
        if (!bAwakeInit)
        {
            base.Data(data);
            return;
        }
        m_Datas = data as IList;
        if (DataCount == 0)
            RemoveItemsDownTo(0);
        else
            RandomHeightData();
        // Heights of elements that are gone stay known, but take no room.
        Transform.SizeDelta = Transform.SizeDelta with { Y = -getPosByIndex(DataCount).Y };
    }

    /// <summary>Measures every element, and shows those that have an item.</summary>
    public void RandomHeightData()
    {
        CreateBaseCell();
        if (!m_Cell.IsAlive())
            return;
        for (int i = 0; i < DataCount; i++)
            calcItemHeight(i);
        RemoveItemsDownTo(Math.Min(SpareItems + displayCount, DataCount));
        for (int slot = Math.Max(0, DataCount - m_CurrentIndex); slot < m_InstantiateItems.Count; slot++)
            m_InstantiateItems[slot].SceneObject.SetActive(false);
    }

    public override void SetShowIndex(int nIndex) => SetIndex(nIndex);

    /// <summary>Scrolls that element to the top, or as far as the list goes.</summary>
    public void SetIndex(int nIndex)
    {
        if (nIndex < 0 || nIndex >= DataCount)
            return;
        ScrollTo(-getPosByIndex(Math.Min(nIndex, DataCount - displayCount)).Y);
        UpdateShow(true);
    }

    protected override void clearCache()
    {
        base.clearCache();
        dicFreeHeight.Clear();
    }

    protected override void InitItemPos(Transform item, int index) => item.AnchoredPosition = Vector2.Zero;

    protected override Vector2 getPosByIndex(int index)
    {
        float y = 0;
        for (int i = 0; i < index; i++)
            y += dicHeight.GetValueOrDefault(i);
        return new Vector2(0, -y);
    }

    /// <summary>One item always stays above the view.</summary>
    protected override void UpdateShow(bool bUpdateForce)
    {
        if (m_Datas is null || m_InstantiateItems.Count == 0)
            return;
        while (Position.Y + m_PrevPos > HeightAt(0) + HeightAt(1) && -m_PrevPos < nMaxHeightTemp - ViewSize.Y && m_CurrentIndex < DataCount)
        {
            dicFreeHeight.Push(HeightAt(0));
            m_PrevPos -= dicFreeHeight.Peek();
            updateItem(m_InstantiateItems.Count + m_CurrentIndex++, Rotate(forward: true), true);
        }
        while (m_CurrentIndex > 0 && Position.Y + m_PrevPos < HeightAt(0))
        {
            m_PrevPos += dicFreeHeight.Pop();
            updateItem(--m_CurrentIndex, Rotate(forward: false), true);
        }
    }

    private float HeightAt(int slot) => dicHeight.GetValueOrDefault(m_CurrentIndex + slot);

    /// <summary>An element without an item is measured on the template.</summary>
    private void calcItemHeight(int index)
    {
        CreateItemsUpTo(SpareItems + displayCount);
        int slot = index - m_CurrentIndex;
        bool isLive = slot >= 0 && slot < m_InstantiateItems.Count;
        Transform item = isLive ? m_InstantiateItems[slot] : m_Cell!;
        item.SceneObject.SetActive(isLive);
        onUpdateItem(index, item.SceneObject, m_Datas![index], bNoUpdate: !isLive);
        if (isLive)
            item.AnchoredPosition = getPosByIndex(index);
        if (dicHeight.ContainsKey(index))
            return;
        if (item.ChildCount == 0)
        {
            Log.Error("calcItemHeight itemTempChildCount == 0");
            return;
        }

        Rect measured = item.GetChild(0).Rect;
        nMaxHeightTemp += dicHeight[index] = (int)measured.Height;
        Transform.SizeDelta = new Vector2(measured.Width, nMaxHeightTemp);
        if (nMaxHeightTemp <= ViewSize.Y)
            displayCount++;
    }
}
