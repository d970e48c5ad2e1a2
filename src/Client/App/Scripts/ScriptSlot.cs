using Sarvil;

namespace Corelay.App;

/// <summary>Holds one function that the scripts handed over, and lets go of the one before. Its owner clears it at its end.</summary>
public struct ScriptSlot
{
    private LuaFunction? _function;

    public void Set(LuaFunction? function)
    {
        if (!ReferenceEquals(_function, function))
            _function?.Dispose();
        _function = function;
    }

    public void Clear() => Set(null);

    /// <summary>Nothing happens while it is empty. The bridge reports an error in the function.</summary>
    public readonly void Call(params object?[] args) => _function?.call(args);
}
