using Corelay.Formats;
using Corelay.Game.ResourceLoader;
using Engine;

namespace Corelay.Resources;

/// <summary>
/// Takes the place of catalogue, cache, package and server, for a world in memory. Its files keep their logical paths as names.
/// </summary>
internal abstract class ResourceSource
{
    /// <summary>Null in a game that loads as usual.</summary>
    public static ResourceSource? Current => Runtime.Current.Find<ResourceSource>();

    /// <summary>Null for a file that isn't there.</summary>
    public abstract ResourceInfo? Describe(string path);

    public abstract byte[]? Read(string path);

    /// <summary>Answers at most once, now or later; with null for a failure.</summary>
    public abstract void Fetch(string path, ResourceType type, Action<BaseLoadedResource?> answer);
}
