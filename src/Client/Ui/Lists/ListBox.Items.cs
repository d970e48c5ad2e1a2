using System.Numerics;
using Engine;

// Items are made a few in each frame, so that a long list opens without a stall.
public partial class ListBox
{
    private readonly Stack<Transform> pool = [];
    private float nDelayBreakTime = 5;
    private bool bFirstInit = true;

    /// <summary>The list is hidden until its first items are made.</summary>
    private bool bCreateIng;

    /// <summary>New data is being applied.</summary>
    private bool bStartItem;

    /// <summary>The first item that hasn't had the new data.</summary>
    private int nStartSetDataIndex;

    /// <summary>Puts a rectangle's anchors and pivot into the top left corner.</summary>
    private protected static void PinTopLeft(Transform node)
    {
        node.MakeRect();
        node.LocalScale = Vector3.One;
        node.AnchorMin = node.AnchorMax = node.Pivot = Vector2.UnitY;
    }

    private protected static void DestroyChildren(Transform parent)
    {
        while (parent.ChildCount > 0)
        {
            Transform child = parent.GetChild(parent.ChildCount - 1);
            child.SetParent(null, keepWorldPlacement: false);
            Destroy(child.SceneObject);
        }
    }

    private protected void CreateItemsUpTo(int count)
    {
        while (m_InstantiateItems.Count < count && m_Cell.IsAlive())
            createItem(m_InstantiateItems.Count);
    }

    private protected void RemoveItemsDownTo(int count)
    {
        while (m_InstantiateItems.Count > count)
            removeItem(m_InstantiateItems.Count - 1);
    }

    /// <summary>For a list whose items were all destroyed.</summary>
    private protected void ForgetItems()
    {
        m_InstantiateItems.Clear();
        pool.Clear();
        clearCache();
    }

    private void BeginFilling()
    {
        (nStartSetDataIndex, bStartItem) = (0, true);
        if (!bFirstInit)
            return;
        (bFirstInit, bCreateIng) = (false, !bShowListOnCreate);
        if (bCreateIng)
            SceneObject.SetActive(false);
    }

    /// <summary>Makes at least one item that is missing. The frame that finds none missing ends the work.</summary>
    private void FillSome()
    {
        int wanted = Math.Min(InstantiateCount, DataCount);
        RemoveItemsDownTo(wanted);
        int before = m_InstantiateItems.Count;
        var budget = new FrameBudget(nDelayBreakTime);
        while (m_InstantiateItems.Count < wanted && m_Cell.IsAlive())
        {
            createItem(m_InstantiateItems.Count);
            if (budget.IsSpent)
                break;
        }

        int made = m_InstantiateItems.Count - before;
        if (made <= 0)
            EndFilling();
        for (; made > 0 && nStartSetDataIndex < m_InstantiateItems.Count; made--)
        {
            int slot = nStartSetDataIndex++;
            updateItem(IndexAt(slot), m_InstantiateItems[slot], false);
        }
    }

    private void EndFilling()
    {
        bStartItem = false;
        Refresh(nStartSetDataIndex);
        if (DataCount < PageCount)
            SetToBeginScroll();
        if (bCreateIng)
            SceneObject.SetActive(true);
        bCreateIng = false;
    }

    /// <summary>An item comes empty, also out of the pool: its hook builds it.</summary>
    private void createItem(int index)
    {
        Transform item = pool.TryPop(out Transform? idle) ? idle : SceneObject.Copy(m_Cell!.SceneObject).Transform;
        DestroyChildren(item);
        item.SetParent(Transform, keepWorldPlacement: false);
        PinTopLeft(item);
        item.Name = $"item{index}";
        InitItemPos(item, index);
        m_InstantiateItems.Add(item);
        item.SceneObject.SetActive(true);
        onCreateItem(item.SceneObject);
    }

    private void removeItem(int slot)
    {
        Transform item = m_InstantiateItems[slot];
        m_InstantiateItems.RemoveAt(slot);
        onDestroyItem(item.SceneObject);
        pool.Push(item);
        item.SceneObject.SetActive(false);
    }
}
