namespace Engine;

/// <summary>Everything the engine hands out: scene objects, components and assets.</summary>
/// <remarks>
/// A destroyed object stays a valid reference: reading gives the last values, writing does nothing, nothing throws.
/// Ask <see cref="EngineObjectExtensions.IsAlive"/> before relying on one that was kept.
/// </remarks>
public abstract class EngineObject
{
    private static int s_lastId;

    public virtual string Name { get; set; } = "";

    /// <summary>A whole number that is never used twice in a run.</summary>
    public int Id { get; } = Interlocked.Increment(ref s_lastId);

    /// <summary>True from the destroy call on.</summary>
    public bool IsDestroyed { get; internal set; }

    /// <summary>Its copy, while a tree is being copied.</summary>
    internal EngineObject? Twin { get; set; }

    /// <summary>Ends an object, component or asset: at the end of the frame, or after a delay in game time.</summary>
    public static void Destroy(EngineObject? target, float delaySeconds = 0) => Runtime.Current.Scenes.Destroy(target, delaySeconds);

    /// <summary>Ends it inside the call. Assets are only destroyed when <paramref name="assetsToo"/> is set.</summary>
    public static void DestroyNow(EngineObject? target, bool assetsToo = false) => Runtime.Current.Scenes.DestroyNow(target, assetsToo);

    public override string ToString() => $"{Name} ({GetType().Name})";

    /// <summary>Assets give back graphics and sound memory here.</summary>
    internal virtual void ReleaseAsset() { }
}

public static class EngineObjectExtensions
{
    /// <summary>False for null and for everything that was destroyed.</summary>
    public static bool IsAlive([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this EngineObject? o) => o is { IsDestroyed: false };
}
