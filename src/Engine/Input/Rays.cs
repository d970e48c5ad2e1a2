using System.Numerics;

namespace Engine;

/// <summary>The texture coordinate is that of a mesh; boxes have none.</summary>
public record struct RayHit(SceneObject Object, Vector3 Point, float Distance, Vector2 TextureCoordinate);

/// <summary>Rays against colliders; there are no other physics.</summary>
public static class Rays
{
    /// <summary>The nearest hit; of equally near ones the collider that was created first.</summary>
    public static bool Cast(Ray ray, out RayHit hit, float maxDistance = float.PositiveInfinity, uint layerMask = uint.MaxValue)
    {
        hit = default;
        foreach (Collider collider in Runtime.Current.Scenes.Running<Collider>().Items)
        {
            if (Hit(collider, ray, maxDistance, layerMask, out RayHit found) && (hit.Object is null || found.Distance < hit.Distance))
                (hit, maxDistance) = (found, found.Distance);
        }

        return hit.Object is not null;
    }

    /// <summary>All hits by distance, equal ones in order of creation, into a list that is used again.</summary>
    public static void CastAll(Ray ray, List<RayHit> hits, float maxDistance = float.PositiveInfinity, uint layerMask = uint.MaxValue)
    {
        hits.Clear();
        foreach (Collider collider in Runtime.Current.Scenes.Running<Collider>().Items)
        {
            if (!Hit(collider, ray, maxDistance, layerMask, out RayHit found))
                continue;
            int at = hits.Count;
            while (at > 0 && hits[at - 1].Distance > found.Distance)
                at--;
            hits.Insert(at, found);
        }
    }

    private static bool Hit(Collider collider, Ray ray, float maxDistance, uint layerMask, out RayHit hit)
    {
        hit = default;
        if ((layerMask & (1u << collider.SceneObject.Layer)) == 0 || !Matrix4x4.Invert(collider.Transform.World, out Matrix4x4 toLocal))
            return false;
        Vector3 direction = ray.Direction.normalized;
        if (!collider.Hit(Vector3.Transform(ray.Origin, toLocal), Vector3.TransformNormal(direction, toLocal), maxDistance,
            out float distance, out Vector2 textureCoordinate))
            return false;
        hit = new RayHit(collider.SceneObject, ray.Origin + (direction * distance), distance, textureCoordinate);
        return true;
    }
}
