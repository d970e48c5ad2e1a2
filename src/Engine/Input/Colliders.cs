using System.Numerics;

namespace Engine;

public record struct RayHit(SceneObject Object, Vector3 Point, float Distance, Vector2 TextureCoordinate);

public abstract class Collider : Component
{
    /// <summary>Stored; triggers are hit like others.</summary>
    public bool IsTrigger { get; set; }
}

public sealed class BoxCollider : Collider
{
    public Vector3 Center { get; set; }

    public Vector3 Size { get; set; } = Vector3.One;
}

public sealed class MeshCollider : Collider
{
    public Mesh? Mesh { get; set; }
}

/// <summary>Rays against colliders; there are no other physics.</summary>
public static class Rays
{
    public static bool Cast(Ray ray, out RayHit hit, float maxDistance = float.PositiveInfinity, uint layerMask = uint.MaxValue) =>
        throw new NotImplementedException();

    /// <summary>All hits by distance, into a list that is used again.</summary>
    public static void CastAll(Ray ray, List<RayHit> hits, float maxDistance = float.PositiveInfinity, uint layerMask = uint.MaxValue) =>
        throw new NotImplementedException();
}

/// <summary>For components that want clicks on their object's collider.</summary>
public interface IColliderClick
{
    void OnColliderClick();
}
