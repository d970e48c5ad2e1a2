using System.Runtime.CompilerServices;

namespace Engine;

// What the game keeps for as long as a run lasts: one slot for each type. A fixed static name only forwards to its slot,
// so that a second run in the same process starts clean.
public sealed partial class Runtime
{
    private static int s_slotCount;
    private readonly Lock _stateLock = new();
    private readonly List<object> _stateByAge = [];
    private object?[] _state = new object?[128];

    /// <summary>The run's one object of this type, made on first use and disposed with the run. From any thread.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public T Get<T>()
        where T : class, new() => Find<T>() ?? Make<T>();

    /// <summary>For a type that takes more to make than an empty constructor.</summary>
    public T Get<T>(Func<T> make)
        where T : class
    {
        if (Find<T>() is { } found)
            return found;
        lock (_stateLock)
        {
            if (Find<T>() is not { } made)
                Set(made = make());
            return made;
        }
    }

    /// <summary>Makes none.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public T? Find<T>()
        where T : class
    {
        object?[] state = _state;
        return Slot<T>.Index < state.Length ? (T?)state[Slot<T>.Index] : null;
    }

    /// <summary>Puts an object into its type's slot, or empties it. Whoever replaces one ends the old one himself.</summary>
    public void Set<T>(T? value)
        where T : class
    {
        lock (_stateLock)
        {
            if (Slot<T>.Index >= _state.Length)
                Array.Resize(ref _state, Slot<T>.Index * 2);
            if (_state[Slot<T>.Index] is { } old)
                _stateByAge.Remove(old);
            _state[Slot<T>.Index] = value;
            if (value is not null)
                _stateByAge.Add(value);
        }
    }

    private T Make<T>()
        where T : class, new() => Get(static () => new T());

    /// <summary>The youngest ends first, since it may stand on older ones.</summary>
    private void EndState()
    {
        while (TakeYoungest() is { } youngest)
        {
            if (youngest is IDisposable ending)
                Guard(ending.Dispose, $"the end of {youngest.GetType().Name}");
        }

        Array.Clear(_state);
    }

    /// <summary>Threads that haven't been stopped yet may still add to the list.</summary>
    private object? TakeYoungest()
    {
        lock (_stateLock)
        {
            if (_stateByAge is not [.., var youngest])
                return null;
            _stateByAge.RemoveAt(_stateByAge.Count - 1);
            return youngest;
        }
    }

    private static class Slot<T>
    {
        public static readonly int Index = Interlocked.Increment(ref s_slotCount) - 1;
    }
}
