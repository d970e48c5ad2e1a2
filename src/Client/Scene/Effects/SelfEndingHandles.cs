using Sarvil;

namespace Corelay.Scene;

/// <summary>What a script holds of an effect or a sound. It ends by itself when that is over, and tells the script.</summary>
internal interface ISelfEndingHandle
{
    bool IsOver { get; }

    void End();
}

/// <summary>The live handles of one manager.</summary>
internal sealed class SelfEndingHandles
{
    private readonly List<ISelfEndingHandle> _live = [];

    public void Add(ISelfEndingHandle handle) => _live.Add(handle);

    public void End(ISelfEndingHandle handle)
    {
        _live.Remove(handle);
        handle.End();
    }

    public void EndWhatIsOver()
    {
        // A script's callback may end other handles or start new ones.
        for (int i = _live.Count - 1; i >= 0; i--)
        {
            if (i < _live.Count && _live[i].IsOver)
                End(_live[i]);
        }
    }

    /// <summary>
    /// Runs a handle's two callbacks. Each is dropped first, so that one which destroys the handle again doesn't run twice.
    /// </summary>
    public static void Notify<T>(ref Action<T>? hostCallback, T argument, ref LuaFunction? scriptCallback)
    {
        (Action<T>? host, LuaFunction? script) = (hostCallback, scriptCallback);
        (hostCallback, scriptCallback) = (null, null);
        host?.Invoke(argument);
        script?.call();
        script?.Dispose();
    }
}
