/*
 * Keeps released objects on a stack and hands out the latest first, making a new one only when the
 * stack is empty. UIListPool builds on it with one pool per element type, held by Runtime.Current;
 * whoever calls Get owes a Release.
 */
using Engine;

namespace Corelay.Ui;

/// <summary>A stack of spare objects for the mesh effects.</summary>
public class UIObjectPool<T>(Action<T>? onGet = null, Action<T>? onRelease = null) where T : class, new()
{
    private readonly Stack<T> _free = [];

    /// <summary>How many objects the pool has ever made.</summary>
    public int countAll { get; private set; }

    /// <summary>
    /// Objects made but not on the stack, which holds only if nothing made elsewhere is released
    /// here.
    /// </summary>
    public int countActive => countAll - countInactive;

    public int countInactive => _free.Count;

    public T Get()
    {
        if (!_free.TryPop(out T? element))
        {
            element = new T();
            countAll++;
        }

        onGet?.Invoke(element);
        return element;
    }

    public void Release(T element)
    {
        // Compares with the top alone, so callers must themselves release each object just once.
        if (_free.TryPeek(out T? top) && ReferenceEquals(top, element))
        {
            Log.Error("Internal error. Trying to destroy object that is already released to pool.");
            return;
        }

        onRelease?.Invoke(element);
        _free.Push(element);
    }
}

/// <summary>Spare lists, handed out empty.</summary>
public static class UIListPool<T>
{
    public static List<T> Get() => Runtime.Current.Get<Lists>().Get();

    public static void Release(List<T> list) => Runtime.Current.Get<Lists>().Release(list);

    /// <summary>
    /// Clearing on release drops the references to the elements but keeps the list's capacity for
    /// its next user.
    /// </summary>
    private sealed class Lists() : UIObjectPool<List<T>>(onRelease: list => list.Clear());
}
