using Engine;

namespace Corelay.App;

/// <summary>Meshes and materials that were made for this one object, and end with it.</summary>
internal sealed class OwnedAssets : Component
{
    private readonly List<EngineObject> _assets = [];

    public void Add(EngineObject asset) => _assets.Add(asset);

    protected override void OnDestroyed() => _assets.ForEach(static asset => Destroy(asset));
}
