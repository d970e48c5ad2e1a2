using System.Numerics;

namespace Corelay.Scene;

/// <summary>Imported everywhere in the client: paths, shapes and the map all work on the ground, without heights.</summary>
internal static class GroundPlane
{
    /// <summary>The world's x and z.</summary>
    public static Vector2 Planar(Vector3 point) => new(point.X, point.Z);
}
