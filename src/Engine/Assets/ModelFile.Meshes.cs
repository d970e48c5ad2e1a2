/*
 * Joins the primitives of a glTF mesh into one engine mesh: the vertex lists run on from primitive
 * to primitive, and each adds its own index array. The constructor calls ReadMesh once for each
 * pair of mesh and skin. On the way X is mirrored, the winding turned and V flipped. Indices
 * without vertices and bones outside the skin end in an InvalidDataException, while features that
 * are merely not drawn go into _leftOut.
 */
using System.Numerics;
using SharpGLTF.Schema2;
using GltfMesh = SharpGLTF.Schema2.Mesh;

namespace Engine;

/// <summary>Meshes: each primitive becomes a sub-mesh.</summary>
internal sealed partial class ModelFile
{
    /// <summary>
    /// Sub-mesh n must stay primitive n, because MakeTemplate lists the materials in that order.
    /// </summary>
    private Mesh ReadMesh(GltfMesh source, Skin? skin)
    {
        var positions = new List<Vector3>();
        var normals = new List<Vector3>();
        var coordinates = new List<Vector2>();
        var lightMapCoordinates = new List<Vector2>();
        var colors = new List<Color32>();
        var weights = new List<BoneWeight>();
        var subMeshes = new List<int[]>();
        foreach (MeshPrimitive part in source.Primitives)
        {
            int first = positions.Count, count = part.GetVertexAccessor("POSITION")?.Count ?? 0;
            // The constructor has counted each accessor once, but several primitives may share
            // one, and a mesh is read again for another skin. So each use counts too, before the
            // lists grow.
            Count(count + (part.IndexAccessor?.Count ?? 0));
            NoteWhatIsLeftOut(part);
            positions.AddRange(Attribute(part, "POSITION", count)?.AsVector3Array().Select(Mirror) ?? []);
            AddOrFill(normals, Attribute(part, "NORMAL", count)?.AsVector3Array().Select(Mirror), Vector3.UnitY);
            AddOrFill(coordinates, ReadTextureCoordinates(part, count), Vector2.Zero);
            AddOrFill(lightMapCoordinates, Attribute(part, "TEXCOORD_1", count)?.AsVector2Array().Select(FlipV), Vector2.Zero);
            AddOrFill(colors, Attribute(part, "COLOR_0", count)?.AsColorArray().Select(c => (Color32)ToSrgb(c)), Color.White);
            if (skin is not null)
                weights.AddRange(ReadWeights(part, skin.JointsCount, count));

            // Mirroring reverses the winding.
            int[] indices = [.. part.GetTriangleIndices().SelectMany(t => new[] { t.A + first, t.C + first, t.B + first })];
            // Positions end with this part's, so only its own vertices pass: with first 24 and
            // count 8, indices 24 to 31.
            if (indices.Any(index => index < first || index >= positions.Count))
                throw new InvalidDataException($"mesh {source.Name} has indices without vertices");
            subMeshes.Add(indices);

            // An attribute that only some primitives have is filled up for the others.
            void AddOrFill<T>(List<T> all, IEnumerable<T>? values, T otherwise)
            {
                // The list stays empty until a part has values. Take parts of 10, 5 and 4 vertices
                // with colours only in the second: the first adds nothing, the second 10 white and
                // its own 5, the third 4 white.
                if (values is null && all.Count == 0)
                    return;
                all.AddRange(Enumerable.Repeat(otherwise, first - all.Count));
                all.AddRange(values ?? Enumerable.Repeat(otherwise, count));
            }
        }

        // Bind pose i belongs to joint i of the skin, the numbering that the bone weights and
        // AddRenderer's Bones use.
        var mesh = new Mesh
        {
            Name = source.Name ?? "",
            Positions = [.. positions],
            Normals = [.. normals],
            TextureCoordinates = [.. coordinates],
            LightMapCoordinates = [.. lightMapCoordinates],
            Colors = [.. colors],
            BoneWeights = [.. weights],
            BindPoses = skin is null
                ? []
                : [.. Enumerable.Range(0, skin.JointsCount).Select(i => Mirror(skin.GetJoint(i).InverseBindMatrix))],
            SubMeshes = [.. subMeshes],
        };
        // If only some parts have normals, the others keep the upward ones filled in above.
        if (normals.Count == 0)
            mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }

    private void NoteWhatIsLeftOut(MeshPrimitive part)
    {
        if (part.MorphTargetsCount > 0)
            _leftOut.Add("morph targets");
        if (part.DrawPrimitiveType < PrimitiveType.TRIANGLES)
            _leftOut.Add("points and lines");
        if (part.GetVertexAccessor("JOINTS_1") is not null)
            _leftOut.Add("more than four bones for a vertex");
    }

    /// <summary>
    /// Null if the part lacks the attribute. Another length than count would shift the data of the
    /// parts that follow, so it throws.
    /// </summary>
    private static Accessor? Attribute(MeshPrimitive part, string name, int count)
    {
        Accessor? values = part.GetVertexAccessor(name);
        return values is null || values.Count == count
            ? values
            : throw new InvalidDataException($"mesh {part.LogicalParent.Name} has {values.Count} values of {name} for {count} vertices");
    }

    /// <summary>The set that the base colour uses, with its texture transform baked in.</summary>
    private static IEnumerable<Vector2>? ReadTextureCoordinates(MeshPrimitive part, int count)
    {
        (int set, Matrix3x2 transform) = PlaceOf(part.Material?.FindChannel(BaseColor));
        // The transform is meant for V from the top, so the flip comes last: at scale 2, V 0.25
        // becomes 0.5 and stays 0.5 when flipped; flipped first, it would end as 1.5.
        return Attribute(part, $"TEXCOORD_{set}", count)?.AsVector2Array().Select(uv => FlipV(Vector2.Transform(uv, transform)));
    }

    private static (int Set, Matrix3x2 Transform) PlaceOf(MaterialChannel? map) =>
        (map?.TextureTransform?.TextureCoordinateOverride ?? map?.TextureCoordinate ?? 0,
            map?.TextureTransform?.Matrix ?? Matrix3x2.Identity);

    private static Vector2 FlipV(Vector2 uv) => new(uv.X, 1 - uv.Y);

    private static IEnumerable<BoneWeight> ReadWeights(MeshPrimitive part, int bones, int count)
    {
        IList<Vector4>? joints = part.GetVertexAccessor("JOINTS_0")?.AsVector4Array();
        IList<Vector4>? shares = part.GetVertexAccessor("WEIGHTS_0")?.AsVector4Array();
        for (int i = 0; i < count; i++)
        {
            Vector4 joint = joints?[i] ?? Vector4.Zero, share = shares?[i] ?? Vector4.UnitX;
            (int Bone, float Share)[] pulls =
                [((int)joint.X, share.X), ((int)joint.Y, share.Y), ((int)joint.Z, share.Z), ((int)joint.W, share.W)];
            // Largest first. Shares 0.2, 0.6, 0, 0 on bones 3, 7, 99, 0 end as 0.75, 0.25, 0, 0 on
            // bones 7, 3, 0, 0: a slot without a share may name any bone, so its number isn't
            // checked but set to 0.
            Array.Sort(pulls, (a, b) => b.Share.CompareTo(a.Share));
            if (pulls.Any(p => p.Share > 0 && (p.Bone < 0 || p.Bone >= bones)))
                throw new InvalidDataException("a vertex has a bone that isn't there");
            float sum = pulls.Sum(p => p.Share);
            // Shares that are all zero stay so, without a division by zero.
            float scale = sum > 0 ? 1 / sum : 1;
            int Bone(int n) => pulls[n].Share > 0 ? pulls[n].Bone : 0;
            var sorted = new Vector4(pulls[0].Share, pulls[1].Share, pulls[2].Share, pulls[3].Share);
            yield return new BoneWeight(Bone(0), Bone(1), Bone(2), Bone(3), sorted * scale);
        }
    }
}
