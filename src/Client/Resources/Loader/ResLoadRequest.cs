using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>A file that somebody uses or waits for, with the number of its users.</summary>
internal sealed class ResLoadRequest(string name, ResourceType type)
{
    public string Name { get; } = name;

    /// <summary>As the first user asked for it.</summary>
    public ResourceType Type { get; } = type;

    public int ReferencedCount { get; set; } = 1;

    /// <summary>Null while loading and after a failure.</summary>
    public BaseLoadedResource? Resource { get; set; }

    /// <summary>Why the last attempt failed. The next load of the file tries again.</summary>
    public string? Error { get; set; }

    /// <summary>A damaged copy was thrown away and the file is being fetched anew. That happens once.</summary>
    public bool IsFetchedAnew { get; set; }
}

/// <summary>A loaded file. As it stands here: a start-up file that lies ready in the cache.</summary>
public class BaseLoadedResource
{
    /// <summary>Gives the memory back; <paramref name="isThorough"/> also ends the objects that came out of it.</summary>
    public virtual void OnUnload(bool isThorough) { }
}

public sealed class LoadedAssetBundle(Archive archive) : BaseLoadedResource
{
    public Archive Archive { get; } = archive;

    public override void OnUnload(bool isThorough) => Archive.Close(isThorough);
}

/// <summary>A sound clip, texture, text or the plain bytes of a file.</summary>
public sealed class LoadedCustomResource(object content) : BaseLoadedResource
{
    public object Content { get; } = content;

    public override void OnUnload(bool isThorough) => EngineObject.DestroyNow(Content as EngineObject, assetsToo: true);
}
