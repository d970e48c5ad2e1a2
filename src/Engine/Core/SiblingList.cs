/*
 * Keeps siblings as a doubly linked list threaded through the transforms' own links, so a
 * transform can be in one list at a time. Add, Insert and Remove keep the links, First, Last and
 * Count in step, while the indexer and IndexOf shorten their walks with a remembered cursor. The
 * struct changes itself, so it must be used in place or by ref: a copy would drift from the shared
 * links.
 */
namespace Engine;

/// <summary>The ordered children of one parent, or the roots of a level. The transforms themselves are the links.</summary>
internal struct SiblingList
{
    /// <summary>The child that was last asked for by number: a loop over all numbers takes one step each.</summary>
    private Transform? _cursor;
    private int _cursorIndex;

    public Transform? First { get; private set; }

    public Transform? Last { get; private set; }

    public int Count { get; private set; }

    public Transform this[int index]
    {
        get
        {
            ArgumentOutOfRangeException.ThrowIfNegative(index);
            ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual(index, Count);
            // The walk starts from about the nearest of First, cursor and Last. With Count 100 and
            // the cursor at 40, index 10 starts from First, 60 from the cursor and 80 from Last.
            if (_cursor is null || index < _cursorIndex / 2)
                (_cursor, _cursorIndex) = (First, 0);
            if (index > (_cursorIndex + Count) / 2)
                (_cursor, _cursorIndex) = (Last, Count - 1);
            for (; _cursorIndex < index; _cursorIndex++)
                _cursor = _cursor!.NextSibling;
            for (; _cursorIndex > index; _cursorIndex--)
                _cursor = _cursor!.PreviousSibling;
            return _cursor!;
        }
    }

    public readonly int IndexOf(Transform child)
    {
        if (child == _cursor)
            return _cursorIndex;
        if (child == Last)
            return Count - 1;
        int index = 0;
        for (Transform? before = child.PreviousSibling; before is not null; before = before.PreviousSibling)
        {
            // With the cursor at 4 and the child at 7, two steps are counted before the cursor is
            // met: 4 + 2 + 1 = 7.
            if (before == _cursor)
                return _cursorIndex + index + 1;
            index++;
        }

        return index;
    }

    public void Add(Transform child)
    {
        (child.PreviousSibling, child.NextSibling) = (Last, null);
        if (Last is null)
            First = child;
        else
            Last.NextSibling = child;
        Last = child;
        Count++;
    }

    public void Insert(int index, Transform child)
    {
        if (index >= Count)
        {
            Add(child);
            return;
        }

        Transform next = this[Math.Max(index, 0)];
        (child.PreviousSibling, child.NextSibling) = (next.PreviousSibling, next);
        if (next.PreviousSibling is null)
            First = child;
        else
            next.PreviousSibling.NextSibling = child;
        next.PreviousSibling = child;
        Count++;
        // The indexer above left _cursorIndex at the place the child now takes, so only the cursor
        // itself has to change.
        _cursor = child;
    }

    /// <summary>
    /// The child must be in this list: one with both links null would otherwise empty First and
    /// Last.
    /// </summary>
    public void Remove(Transform child)
    {
        if (child.PreviousSibling is null)
            First = child.NextSibling;
        else
            child.PreviousSibling.NextSibling = child.NextSibling;
        if (child.NextSibling is null)
            Last = child.PreviousSibling;
        else
            child.NextSibling.PreviousSibling = child.PreviousSibling;
        (child.PreviousSibling, child.NextSibling) = (null, null);
        Count--;
        _cursor = null;
    }
}
