namespace Corelay.Actors;

/// <summary>
/// Actors by id, in the order in which they came. A walk may run scripts that add and remove: it skips who has left and doesn't reach who
/// came after it began. Walking makes no garbage.
/// </summary>
public sealed class ActorList<T> where T : CustomActor
{
    private readonly Dictionary<uint, T> _byId = [];

    /// <summary>Who leaves during a walk leaves a gap, which is closed when the last walk has ended.</summary>
    private readonly List<T?> _inOrder = [];

    private int _walks;

    public int Count => _byId.Count;

    public T? Find(uint id) => _byId.GetValueOrDefault(id);

    public Enumerator GetEnumerator() => new(this);

    internal void Add(uint id, T actor)
    {
        _byId.Add(id, actor);
        _inOrder.Add(actor);
    }

    internal void Remove(uint id)
    {
        if (!_byId.Remove(id, out T? actor))
            return;
        _inOrder[_inOrder.IndexOf(actor)] = null;
        CloseGaps();
    }

    private void CloseGaps()
    {
        if (_walks == 0 && _inOrder.Count > _byId.Count)
            _inOrder.RemoveAll(static actor => actor is null);
    }

    public struct Enumerator : IDisposable
    {
        private readonly ActorList<T> _list;
        private readonly int _end;
        private int _next;

        internal Enumerator(ActorList<T> list)
        {
            (_list, _end) = (list, list._inOrder.Count);
            list._walks++;
        }

        public T Current { get; private set; } = null!;

        /// <summary>Who is due so many turns after the present one, if anybody.</summary>
        public readonly T? Peek(int turns) => _next - 1 + turns < _end ? _list._inOrder[_next - 1 + turns] : null;

        public bool MoveNext()
        {
            while (_next < _end)
            {
                if (_list._inOrder[_next++] is { } actor)
                {
                    Current = actor;
                    return true;
                }
            }
            return false;
        }

        public readonly void Dispose()
        {
            _list._walks--;
            _list.CloseGaps();
        }
    }
}
