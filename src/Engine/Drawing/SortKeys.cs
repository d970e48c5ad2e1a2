namespace Engine;

/// <summary>The drawing order as numbers: first all that is opaque, then all that blends.</summary>
internal static class SortKeys
{
    private const int MaxQueue = 8191;

    /// <summary>
    /// Scenery, then silhouettes, then characters, so that only scenery calls a silhouette up; last the floor. Within each: by queue,
    /// shader, material and mesh, which puts side by side what one call can draw.
    /// </summary>
    public static ulong Opaque(in DrawCall call)
    {
        Material material = call.Material;
        ulong stage = call.IsSilhouette ? 1u
            : call.Skinned || material.Shader.Program == ShaderProgram.Character ? 2u
            : material.Queue >= Material.FloorQueue ? 3u : 0u;
        ulong key = Append(stage, 12, (ulong)material.Queue);
        key = Append(key, 7, (ulong)material.Shader.TableIndex);
        key = Append(key, 17, material.BatchKey + (ulong)(call.LightMap?.Id ?? 0));
        key = Append(key, 16, (ulong)(call.Mesh?.Id ?? 0));
        key = Append(key, 8, (ulong)call.SubMesh);
        return Append(key, 1, call.Mirrored ? 1u : 0u);
    }

    /// <summary>Sorting order, queue, then far before near; equal ones stay in the order in which they were added.</summary>
    public static ulong Transparent(int sortingOrder, int queue, float distance, int added)
    {
        // The bits of a positive float sort like the float itself.
        uint nearness = int.MaxValue - BitConverter.SingleToUInt32Bits(distance > 0 ? distance : 0);
        return Append(Append(Blended(sortingOrder, queue, unordered: false), 21, nearness >> 10), 12, (ulong)added);
    }

    /// <summary>Added light and decals look the same in any order, so they come last in their queue, by material and mesh.</summary>
    public static ulong Unordered(int sortingOrder, in DrawCall call) => Append(
        Append(Blended(sortingOrder, call.Material.Queue, unordered: true), 19, call.Material.BatchKey), 14, (ulong)(call.Mesh?.Id ?? 0));

    /// <summary>A canvas lies behind everything else of its own sorting order: effects show above their own panel.</summary>
    public static ulong Canvas(int sortingOrder, int added) => Transparent(sortingOrder, 0, 0, added);

    private static ulong Blended(int sortingOrder, int queue, bool unordered)
    {
        ulong key = Append(1, 16, (ulong)(Math.Clamp(sortingOrder, short.MinValue, short.MaxValue) - short.MinValue));
        return Append(Append(key, 13, (ulong)Math.Min(queue, MaxQueue)), 1, unordered ? 1u : 0u);
    }

    private static ulong Append(ulong key, int bits, ulong value) => (key << bits) | (value & ((1UL << bits) - 1));
}
