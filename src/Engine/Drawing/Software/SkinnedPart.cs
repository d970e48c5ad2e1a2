/*
 * Prepares one sub-mesh so that skinning blends bone matrices once for each run of vertices
 * instead of once for each vertex. The constructor sorts the vertices in use by their weights,
 * copies them, and joins equal neighbours into runs. Triangles then index the sorted copy, not the
 * mesh. Runs follow each other without gaps, each starting where the one before ends.
 */
using System.Numerics;

namespace Engine;

/// <summary>A sub-mesh for software skinning: its own vertices only, those with the same bones side by side.</summary>
internal sealed class SkinnedPart
{
    public SkinnedPart(Mesh mesh, int subMesh)
    {
        int[] triangles = mesh.SubMeshes[subMesh];
        // Equal weights have equal hashes and so end up side by side. Should different weights
        // share a hash, a run may split, which costs another blend but changes no result.
        int[] used = [.. triangles.Distinct().OrderBy(i => mesh.BoneWeights[i].Bone0).ThenBy(i => mesh.BoneWeights[i].GetHashCode())];
        var places = new Dictionary<int, int>(used.Length);
        var runs = new List<BoneRun>();
        Vertices = new BindPoseVertex[used.Length];
        for (int i = 0; i < used.Length; i++)
        {
            int from = used[i];
            places.Add(from, i);
            Vertices[i] = new BindPoseVertex
            {
                Position = mesh.Positions[from],
                Normal = from < mesh.Normals.Length ? mesh.Normals[from] : Vector3.UnitY,
                TextureCoordinate = from < mesh.TextureCoordinates.Length ? mesh.TextureCoordinates[from] : Vector2.Zero,
                Color = from < mesh.Colors.Length ? mesh.Colors[from] : new Color32(255, 255, 255, 255),
            };
            if (i > 0 && mesh.BoneWeights[from] == mesh.BoneWeights[used[i - 1]])
                runs[^1] = runs[^1] with { End = i + 1 };
            else
                runs.Add(new BoneRun(i + 1, Checked(mesh.BoneWeights[from], Math.Max(1, mesh.BindPoses.Length))));
        }

        Runs = [.. runs];
        // Drops one or two indices at the end that make no whole triangle.
        Triangles = [.. triangles.Take(triangles.Length / 3 * 3).Select(index => places[index])];
    }

    public BindPoseVertex[] Vertices { get; }

    public BoneRun[] Runs { get; }

    public int[] Triangles { get; }

    /// <summary>Weights that add up to 1, on bones that exist.</summary>
    private static BoneWeight Checked(BoneWeight w, int bones)
    {
        // Weights of 2, 1, 1 and 0 become 0.5, 0.25, 0.25 and 0. Where the sum is nearly zero or
        // not a number, the first bone takes everything.
        float sum = Vector4.Dot(w.Weights, Vector4.One);
        return new BoneWeight(Bone(w.Bone0), Bone(w.Bone1), Bone(w.Bone2), Bone(w.Bone3), sum > 1e-6f ? w.Weights / sum : Vector4.UnitX);

        // The cast turns negative numbers into huge ones, so one comparison catches both ends.
        // Bone 0 is the fallback, as the count passed in is at least 1.
        int Bone(int number) => (uint)number < (uint)bones ? number : 0;
    }
}

internal struct BindPoseVertex
{
    public Vector3 Position;
    public Vector3 Normal;
    public Vector2 TextureCoordinate;
    public Color32 Color;
}

/// <summary>The vertices up to <paramref name="End"/> that the same bones move by the same shares.</summary>
internal readonly record struct BoneRun(int End, BoneWeight Weight);
