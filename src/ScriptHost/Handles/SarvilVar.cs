namespace Sarvil;

/// <summary>
/// Keeps one script value for the host. Dispose it when done; the reference goes back on the main thread, at the state's next step,
/// so any thread may let go of a handle.
/// </summary>
public class SarvilVar : IDisposable
{
    protected SarvilState? state;
    protected int valueref;

    public SarvilVar() { }

    public SarvilVar(SarvilState l, int r) => (state, valueref) = (l, r);

    public SarvilVar(nint l, int r) : this(SarvilState.Of(l), r) { }

    ~SarvilVar() => Dispose(false);

    /// <summary>The native state; refuses other threads and a closed state.</summary>
    public nint L => State.L;

    /// <summary>The registry reference; 0 once released.</summary>
    public int Ref => valueref;

    protected internal SarvilState State => state ?? throw new InvalidOperationException("This script handle belongs to no state.");

    /// <summary>Pushes the value; nil once released.</summary>
    public void push(nint l)
    {
        if (valueref != 0) LuaDLL.lua_getref(l, valueref);
        else LuaDLL.lua_pushnil(l);
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Releasing and finalising do the same: they queue the reference.</summary>
    public virtual void Dispose(bool disposeManagedResources)
    {
        int reference = Interlocked.Exchange(ref valueref, 0);
        if (reference != 0) state?.gcRef(ReleaseAction, reference);
    }

    protected virtual SarvilState.UnRefAction ReleaseAction => unref;

    public static void unref(nint l, int r) => LuaDLL.lua_unref(l, r);

    /// <summary>1 when scripts would call the two values equal, else 0.</summary>
    public static int Equals(SarvilVar x, SarvilVar y)
    {
        nint l = x.L;
        x.push(l);
        y.push(l);
        try { return LuaDLL.lua_equal(l, -1, -2) ? 1 : 0; }
        finally { LuaDLL.lua_pop(l, 2); }
    }

    public override bool Equals(object? obj) => obj is SarvilVar other && Equals(this, other) == 1;

    /// <summary>That of the handle, not of the value: two handles on one table are equal and hash differently.</summary>
    public override int GetHashCode() => System.Runtime.CompilerServices.RuntimeHelpers.GetHashCode(this);

    public static bool operator ==(SarvilVar? x, SarvilVar? y) => x is null || y is null ? x is null && y is null : Equals(x, y) == 1;

    public static bool operator !=(SarvilVar? x, SarvilVar? y) => !(x == y);
}

/// <summary>A coroutine.</summary>
public class LuaThread(nint l, int r) : SarvilVar(l, r);
