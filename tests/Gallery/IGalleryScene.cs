using Engine;

namespace Corelay.Gallery;

/// <summary>One topic of what the engine draws.</summary>
internal interface IGalleryScene
{
    /// <summary>Fills the empty level; the camera stands at its defaults.</summary>
    void Build(Camera camera);

    /// <summary>Before each frame, with the seconds since the scene began.</summary>
    void Step(float time) { }
}
