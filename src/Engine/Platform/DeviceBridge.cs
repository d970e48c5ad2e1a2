namespace Engine;

/// <summary>Calls of the phone's platform side by name. On a desktop a stand-in answers from a table and records every call.</summary>
public abstract class DeviceBridge
{
    /// <summary>The current activity; null when there is none.</summary>
    public abstract DeviceHandle? Activity { get; }

    public abstract DeviceHandle Class(string dottedName);

    public abstract DeviceHandle New(string className, params object?[] arguments);

    /// <summary>Nothing, bool, int, text or a handle. A failing call throws.</summary>
    public abstract object? Call(DeviceHandle target, string method, params object?[] arguments);

    public abstract object? CallStatic(DeviceHandle type, string method, params object?[] arguments);

    public abstract void Release(DeviceHandle handle);
}

public sealed class DeviceHandle(string name)
{
    public string Name { get; } = name;
}
