namespace Engine;

/// <summary>Calls of the phone's platform side by name. On a desktop <see cref="DeviceStandIn"/> answers.</summary>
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

    /// <summary>What the platform side reports, from any thread: it reaches the object's components in the next frame.</summary>
    public void Send(string objectName, string method, string text = "") =>
        Runtime.Current.Post(() =>
        {
            if (SceneObject.Find(objectName) is not { } target)
                Log.Warning($"The platform sent {method} to {objectName}, which does not exist.");
            else if (!target.SendMessage(method, text))
                Log.Warning($"The platform sent {method} to {objectName}, whose components have no such method.");
        });
}

public sealed class DeviceHandle(string name)
{
    public string Name { get; } = name;
}
