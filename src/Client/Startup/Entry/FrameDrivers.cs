using Engine;
using Sarvil;

/// <summary>Calls the host and the scripts in every frame.</summary>
[CustomLuaClass]
public class UpdateComponent : Component
{
    public delegate void UpdateHandle();

    public UpdateHandle? OnUpdateHandle;
    public LuaFunction? OnLuaUpdateHandle;

    protected override void OnFrame()
    {
        OnUpdateHandle?.Invoke();
        OnLuaUpdateHandle?.call();
    }

    protected override void ForgetListeners() => (OnUpdateHandle, OnLuaUpdateHandle) = (null, null);
}

/// <summary>Calls the host and the scripts in every frame, after all other components.</summary>
[CustomLuaClass]
public class LateUpdateComponent : Component
{
    public delegate void LateUpdateHandle();

    public LateUpdateHandle? OnUpdateHandle;
    public LuaFunction? OnLuaUpdateHandle;

    protected override void OnLateFrame()
    {
        OnUpdateHandle?.Invoke();
        OnLuaUpdateHandle?.call();
    }

    protected override void ForgetListeners() => (OnUpdateHandle, OnLuaUpdateHandle) = (null, null);
}
