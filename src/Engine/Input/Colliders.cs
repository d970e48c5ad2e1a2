using System.Numerics;

namespace Engine;

/// <summary>A shape that rays and clicks find. Switched off or inactive, it is never hit.</summary>
public abstract class Collider : Component
{
    /// <summary>Stored; triggers are hit like others.</summary>
    public bool IsTrigger { get; set; }

    /// <summary>
    /// The nearest hit of a ray that is given in the collider's own space. Distances are in lengths of the direction, which makes
    /// them the same as in the world.
    /// </summary>
    internal abstract bool Hit(Vector3 origin, Vector3 direction, float maxDistance, out float distance, out Vector2 textureCoordinate);

    /// <summary>Where a ray enters a box. One that begins inside does not enter.</summary>
    private protected static bool Enters(
        Vector3 center, Vector3 size, Vector3 origin, Vector3 direction, float maxDistance, out float near, out float far)
    {
        Vector3 half = Vector3.Abs(size) / 2;
        Vector3 toLow = (center - half - origin) / direction;
        Vector3 toHigh = (center + half - origin) / direction;
        Vector3 first = Vector3.MinNumber(toLow, toHigh);
        Vector3 last = Vector3.MaxNumber(toLow, toHigh);
        near = Math.Max(first.X, Math.Max(first.Y, first.Z));
        far = Math.Min(last.X, Math.Min(last.Y, last.Z));
        return near <= far && near <= maxDistance;
    }
}

public sealed class BoxCollider : Collider
{
    public Vector3 Center { get; set; }

    public Vector3 Size { get; set; } = Vector3.One;

    internal override bool Hit(Vector3 origin, Vector3 direction, float maxDistance, out float distance, out Vector2 textureCoordinate)
    {
        textureCoordinate = default;
        return Enters(Center, Size, origin, direction, maxDistance, out distance, out _) && distance >= 0;
    }
}

public sealed class MeshCollider : Collider
{
    /// <summary>Null: the mesh of the object's own renderer.</summary>
    public Mesh? Mesh { get; set; }

    internal override bool Hit(Vector3 origin, Vector3 direction, float maxDistance, out float distance, out Vector2 textureCoordinate)
    {
        (distance, textureCoordinate) = (maxDistance, default);

        Mesh? mesh = Mesh ?? GetComponent<MeshRenderer>()?.Mesh;
        if (!mesh.IsAlive())
            return false;

        // A flat mesh has a flat box: a little more room keeps it from being missed.
        if (!Enters(mesh.Bounds.Center, mesh.Bounds.Size + new Vector3(0.001f), origin, direction, maxDistance, out _, out float far)
            || far < 0)
            return false;

        Vector3[] positions = mesh.Positions;
        Vector2[] coordinates = mesh.TextureCoordinates;
        bool found = false;
        foreach (int[] indices in mesh.SubMeshes)
        {
            for (int i = 0; i + 2 < indices.Length; i += 3)
            {
                (int a, int b, int c) = (indices[i], indices[i + 1], indices[i + 2]);
                if (!HitTriangle(
                    positions[a], positions[b], positions[c], origin, direction, distance, out float t, out float shareB, out float shareC))
                    continue;
                (found, distance) = (true, t);
                if (coordinates.Length == positions.Length)
                    textureCoordinate = (coordinates[a] * (1 - shareB - shareC)) + (coordinates[b] * shareB) + (coordinates[c] * shareC);
            }
        }

        return found;
    }

    /// <summary>From both sides. The shares are the barycentric weights of the second and third vertex.</summary>
    private static bool HitTriangle(Vector3 a, Vector3 b, Vector3 c, Vector3 origin, Vector3 direction, float before, out float distance,
        out float shareB, out float shareC)
    {
        (distance, shareB, shareC) = (0, 0, 0);
        Vector3 toB = b - a;
        Vector3 toC = c - a;
        Vector3 across = Vector3.Cross(direction, toC);
        float volume = Vector3.Dot(toB, across);
        if (volume == 0)
            return false;
        Vector3 toOrigin = origin - a;
        shareB = Vector3.Dot(toOrigin, across) / volume;
        if (shareB is < 0 or > 1)
            return false;
        Vector3 around = Vector3.Cross(toOrigin, toB);
        shareC = Vector3.Dot(direction, around) / volume;
        if (shareC < 0 || shareB + shareC > 1)
            return false;
        distance = Vector3.Dot(toC, around) / volume;
        return distance >= 0 && distance < before;
    }
}
