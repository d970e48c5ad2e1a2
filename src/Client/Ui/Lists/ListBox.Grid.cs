using System.Numerics;
using Engine;

// The sizes of cells, lines and page.
public partial class ListBox
{
    private protected Transform? m_Cell;

    /// <summary>The cells in view: x rows, y columns.</summary>
    private protected Vector2 m_Page;

    /// <summary>From so many items on, the content is as large as its data.</summary>
    private protected Vector2 m_InitPage;

    private protected Direction direction;
    private protected Vector2 m_Gap;
    private protected int m_BufferNo = 2;

    /// <summary>A short list is laid out as one line.</summary>
    private protected bool b_InCenter;

    /// <summary>A cell with its gap.</summary>
    public Vector2 CellRect => m_Cell.IsAlive() ? m_Cell.SizeDelta + m_Gap : new Vector2(100);

    /// <summary>The length of a line along the direction.</summary>
    public float CellScale => Along(CellRect);

    public float CellScaleWithGap => CellScale;

    public float DirectionPos => Along(Position);

    /// <summary>Times <see cref="DirectionPos"/> it gives the scroll distance, which falls from 0 as the list goes forward.</summary>
    public float scale => IsVertical ? -1 : 1;

    /// <summary>The page with its spare lines.</summary>
    public Vector2 InstantiateSize => IsVertical ? new(m_Page.X + m_BufferNo, ItemsPerLine) : new(ItemsPerLine, m_Page.Y + m_BufferNo);

    public int InstantiateCount => Cells(InstantiateSize);

    public int PageCount => Cells(m_Page);

    public int PageInitCount => Cells(m_InitPage);

    /// <summary>The farthest that the first live line goes.</summary>
    public virtual float MaxPrevPos => (LineCount - LinesInView) * CellScale;

    private protected bool IsVertical => direction == Direction.Vertical;

    private protected int LineCount => (DataCount + ItemsPerLine - 1) / ItemsPerLine;

    private protected float LinesInView => IsVertical ? m_Page.X : m_Page.Y;

    private protected Vector2 ViewSize => m_ScrollRect is null ? Vector2.Zero : SizeOf(m_ScrollRect.Transform);

    /// <summary>How much longer the content is than the window.</summary>
    private protected float ScrollRange =>
        Along(SizeOf(Transform) - (m_ScrollRect?.Viewport is { IsDestroyed: false } window ? SizeOf(window) : ViewSize));

    /// <summary>At least one, also where the view has no room for an item with its gap.</summary>
    private int ItemsPerLine => Math.Max(1, GetPageScale());

    /// <summary>The items in a line.</summary>
    public virtual int GetPageScale() => (int)(IsVertical ? m_Page.Y : m_Page.X);

    /// <summary>Takes the template of the items, and hides it.</summary>
    public void SetCellTransform(Transform? cell)
    {
        m_Cell = cell;
        cell?.SceneObject.SetActive(false);
    }

    /// <summary>From the content's top left corner to the item's.</summary>
    protected virtual Vector2 getPosByIndex(int index)
    {
        (int line, int place) = Math.DivRem(index, ItemsPerLine);
        return CellRect * (IsVertical ? new Vector2(place, -line) : new Vector2(line, -place));
    }

    protected virtual void InitItemPos(Transform item, int index) => item.AnchoredPosition = getPosByIndex(IndexAt(index));

    private static Vector2 SizeOf(Transform node) => new(node.Rect.Width, node.Rect.Height);

    private static int Cells(Vector2 page) => (int)page.X * (int)page.Y;

    private float Along(Vector2 size) => IsVertical ? size.Y : size.X;

    private void FitContent()
    {
        if (m_ScrollRect is null)
            return;
        Vector2 size;
        if (DataCount >= PageInitCount)
        {
            size = CellRect * (IsVertical ? new Vector2(ItemsPerLine, LineCount) : new Vector2(LineCount, ItemsPerLine));
        }
        else if (b_InCenter)
        {
            size = CellRect * new Vector2(DataCount, 1);
        }
        else
        {
            size = CellRect * new Vector2(m_Page.Y, m_Page.X);
            float view = Along(ViewSize);
            if (view > 0 && view < Along(size))
                size[IsVertical ? 1 : 0] = view + 0.1f;
        }
        Transform.SizeDelta = size - m_Gap;
    }
}
