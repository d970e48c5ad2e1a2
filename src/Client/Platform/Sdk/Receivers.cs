using Engine;

namespace Corelay.Platform;

/// <summary>The platform side answers with messages: it names a scene object and a method of a component on it, and adds a text.</summary>
internal static class Receivers
{
    /// <summary>The run's receiver of this type, on an object of that name which outlives every scene. Makes what is missing.</summary>
    public static T Ensure<T>(string objectName)
        where T : Component, new()
    {
        if (Runtime.Current.Find<T>() is { IsDestroyed: false } known)
            return known;
        SceneObject holder = SceneObject.Find(objectName) ?? new SceneObject(objectName);
        holder.KeepAcrossLevels();
        T receiver = holder.GetComponent<T>() ?? holder.AddComponent<T>();
        Runtime.Current.Set(receiver);
        return receiver;
    }

    /// <summary>Logs the message's arrival and gives the adapter whose handlers are to hear of it.</summary>
    public static UlvoSDKInterface Heard(string logLine)
    {
        Log.Info(logLine);
        return UlvoSDKInterface.Instance;
    }
}
