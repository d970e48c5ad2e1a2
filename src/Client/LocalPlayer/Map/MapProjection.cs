using System.Numerics;

namespace Corelay.LocalPlay;

/// <summary>Between the ground of a scene (x, z) and the pixels of its map, counted from the middle of the picture.</summary>
/// <param name="Centre">The point of the scene in the middle of the picture.</param>
/// <param name="Degrees">By how much the picture is turned against the scene.</param>
public readonly record struct MapProjection(Vector2 Centre, float Degrees, float PixelsPerUnit)
{
    public Vector2 ToMap(Vector2 scene) => Turn(scene - Centre, Degrees) * PixelsPerUnit;

    public Vector2 ToScene(Vector2 map) => Turn(map / PixelsPerUnit, -Degrees) + Centre;

    private static Vector2 Turn(Vector2 point, float degrees) =>
        Vector2.Transform(point, Matrix3x2.CreateRotation(float.DegreesToRadians(degrees)));
}
