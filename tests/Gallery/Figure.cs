/*
 * Builds a skinned, textured villager from numbers alone, for drawing many copies. BuildMesh hands
 * the Bones table to a SkinBuilder, which collects vertices, weights and triangles from tubes and
 * balls and turns them into one mesh in Build. Place then creates a tree of transforms per figure
 * around a shared mesh and material, and Walk gives the angle of each bone at a moment of the
 * step. All of them refer to bones by their index in the table, so its order ties mesh, transforms
 * and animation together.
 */
using System.Numerics;
using Engine;

namespace Corelay.Gallery;

/// <summary>A villager made of code: 30 bones, about 1,000 triangles and one texture. The benchmark draws crowds of it.</summary>
internal static class Figure
{
    /// <summary>
    /// Places are measured from the figure's origin, not from the parent. A parent has to stand
    /// before its children, because Place looks up its finished transform. BuildMesh and Walk hold
    /// indexes as plain numbers, such as 7 and 13 for the arms and 26 to 29 for the cape, so
    /// inserting a bone means renumbering them.
    /// </summary>
    public static readonly (string Name, int Parent, Vector3 Place)[] Bones =
    [
        ("hips", -1, new(0, 0.95f, 0)), ("spine", 0, new(0, 1.08f, 0)), ("chest", 1, new(0, 1.25f, 0)), ("neck", 2, new(0, 1.47f, 0)),
        ("head", 3, new(0, 1.55f, 0)), ("hair", 4, new(0, 1.72f, -0.05f)),
        ("shoulderL", 2, new(-0.08f, 1.42f, 0)), ("armL", 6, new(-0.165f, 1.4f, 0)), ("elbowL", 7, new(-0.22f, 1.16f, 0)),
        ("handL", 8, new(-0.24f, 0.93f, 0.02f)), ("fingersL", 9, new(-0.245f, 0.86f, 0.03f)), ("thumbL", 9, new(-0.22f, 0.89f, 0.05f)),
        ("shoulderR", 2, new(0.08f, 1.42f, 0)), ("armR", 12, new(0.165f, 1.4f, 0)), ("elbowR", 13, new(0.22f, 1.16f, 0)),
        ("handR", 14, new(0.24f, 0.93f, 0.02f)), ("fingersR", 15, new(0.245f, 0.86f, 0.03f)), ("thumbR", 15, new(0.22f, 0.89f, 0.05f)),
        ("legL", 0, new(-0.085f, 0.98f, 0)), ("kneeL", 18, new(-0.1f, 0.5f, 0.01f)), ("footL", 19, new(-0.1f, 0.09f, 0)),
            ("toesL", 20, new(-0.1f, 0.04f, 0.13f)),
        ("legR", 0, new(0.085f, 0.98f, 0)), ("kneeR", 22, new(0.1f, 0.5f, 0.01f)), ("footR", 23, new(0.1f, 0.09f, 0)),
            ("toesR", 24, new(0.1f, 0.04f, 0.13f)),
        ("cape1", 2, new(0, 1.4f, -0.1f)), ("cape2", 26, new(0, 1.1f, -0.14f)), ("cape3", 27, new(0, 0.85f, -0.16f)),
            ("cape4", 28, new(0, 0.62f, -0.18f)),
    ];

    /// <summary>Skin, shirt, trousers, boots, hair and cape lie side by side in the texture.</summary>
    private const int Strips = 8;

    public static Texture Clothes(Color shirt, Color trousers, Color cape)
    {
        Color[] colors =
            [Color.FromRgb(0xE0AC86), shirt, trousers, Color.FromRgb(0x4A3428), Color.FromRgb(0x3A2A22), cape, Painter.Gold, Painter.Paper];
        return Painter.Paint("clothes", 128, (u, v) =>
        {
            // The minimum keeps u = 1 in the last strip, where 1 × 8 would index past the end.
            Color cloth = colors[Math.Min((int)(u * Strips), Strips - 1)];
            float weave = 0.9f + (0.12f * Painter.Noise(u * 64, v * 64, 64, 64)) + (0.08f * v);
            // Between v 0.02 and 0.1 the cloth gets a darker band, except on strip 0, the skin,
            // which ends at u = 1/8.
            return Painter.Shade(cloth, v is > 0.02f and < 0.1f && u > 1f / Strips ? weave * 0.7f : weave);
        });
    }

    public static Mesh BuildMesh()
    {
        var skin = new SkinBuilder(Bones);
        skin.Tube([(0, 0.145f, 0.11f), (1, 0.13f, 0.1f), (2, 0.165f, 0.115f), (3, 0.085f, 0.075f)], 12, 2, strip: 1, capped: true);
        // The neck needs no caps: its lower end meets the torso's cap at 1.47, and its upper end
        // at 1.55 lies inside the head, which reaches down to 1.63 - 0.115 = 1.515.
        skin.Tube([(3, 0.055f, 0.055f), (4, 0.05f, 0.05f)], 8, 1, strip: 0, capped: false);
        skin.Ball(4, new Vector3(0, 1.63f, 0.01f), new Vector3(0.092f, 0.115f, 0.105f), 10, 6, strip: 0);
        skin.Ball(5, new Vector3(0, 1.66f, -0.012f), new Vector3(0.1f, 0.1f, 0.115f), 10, 4, strip: 4, from: 0.42f, tilt: -0.45f);
        for (int side = 0; side < 2; side++)
        {
            // The right arm starts 6 bones after the left one and the right leg 4 after the left,
            // giving 7 and 13, 18 and 22. Both sides must therefore list their bones in the same
            // order.
            int arm = 7 + (side * 6), leg = 18 + (side * 4);
            skin.Tube([(arm, 0.062f, 0.062f), (arm + 1, 0.047f, 0.047f), (arm + 2, 0.036f, 0.036f)], 8, 2, strip: 1, capped: true);
            skin.Tube([(arm + 2, 0.034f, 0.03f), (arm + 3, 0.026f, 0.018f)], 6, 2, strip: 0, capped: true);
            skin.Tube([(leg, 0.088f, 0.095f), (leg + 1, 0.062f, 0.065f), (leg + 2, 0.05f, 0.052f)], 8, 3, strip: 2, capped: true);
            skin.Tube([(leg + 2, 0.055f, 0.06f), (leg + 3, 0.045f, 0.035f)], 8, 1, strip: 3, capped: true);
        }

        skin.Tube([(26, 0.13f, 0.03f), (27, 0.17f, 0.035f), (28, 0.2f, 0.04f), (29, 0.22f, 0.04f)], 10, 1, strip: 5, capped: true);
        return skin.Build("villager");
    }

    /// <summary>A figure with its bones below it.</summary>
    public static (SceneObject Root, Transform[] Bones) Place(Mesh mesh, Material material, Vector3 position, float yaw)
    {
        var root = new SceneObject("villager");
        var bones = new Transform[Bones.Length];
        for (int i = 0; i < bones.Length; i++)
        {
            (string name, int parent, Vector3 place) = Bones[i];
            bones[i] = new SceneObject(name).Transform;
            bones[i].SetParent(parent < 0 ? root.Transform : bones[parent], false);
            // Turns the place into an offset from the parent: the spine gets 1.08 - 0.95 = 0.13
            // above the hips. This works because no bone is rotated at rest.
            bones[i].LocalPosition = parent < 0 ? place : place - Bones[parent].Place;
        }

        // The bones go in with the table's order, which the weights and bind poses of the mesh
        // count on.
        var renderer = root.AddComponent<SkinnedRenderer>();
        (renderer.Mesh, renderer.SharedMaterial, renderer.Bones, renderer.RootBone) = (mesh, material, bones, bones[0]);
        (root.Transform.Position, root.Transform.EulerAngles) = (position, new Vector3(0, yaw, 0));
        return (root, bones);
    }

    /// <summary>The rotation of a bone, in degrees around the X axis, while walking. One step cycle is 1.</summary>
    public static float Walk(int bone, float phase)
    {
        // The arm and the leg of one side swing against each other: at phase 0.25 swing is 1, the
        // left arm is at 28 and the left leg at -26. lift bends the left knee while the cosine is
        // positive, up to 8 + 42 = 50 at phase 0, and lift2 bends the right one in the other half.
        // The cape moves twice per cycle, each lower piece one radian behind the one above.
        float swing = MathF.Sin(phase * MathF.Tau), lift = MathF.Max(0, MathF.Cos(phase * MathF.Tau));
        float lift2 = MathF.Max(0, -MathF.Cos(phase * MathF.Tau));
        return bone switch
        {
            1 => 3,
            7 => swing * 28,
            13 => -swing * 28,
            8 => -18 + (swing * 10),
            14 => -18 - (swing * 10),
            18 => -swing * 26,
            22 => swing * 26,
            19 => 8 + (lift * 42),
            23 => 8 + (lift2 * 42),
            26 => 4 + (swing * swing * 3),
            27 or 28 or 29 => 3 + (3 * MathF.Sin((phase * MathF.Tau * 2) - bone)),
            _ => 0,
        };
    }
}

/// <summary>Wraps tubes and balls around bones and ties each vertex to the bones beside it.</summary>
internal sealed class SkinBuilder((string Name, int Parent, Vector3 Place)[] bones)
{
    /// <summary>
    /// Positions, coordinates and weights run in parallel, one entry per vertex, and grow together
    /// in Add alone. The indices point into them.
    /// </summary>
    private readonly List<Vector3> _positions = [];
    private readonly List<Vector2> _coordinates = [];
    private readonly List<BoneWeight> _weights = [];
    private readonly List<int> _indices = [];

    /// <summary>
    /// Sweeps an ellipse along the joints, with rings steps between each pair. At least two joints
    /// are needed, and the first and last must lie apart, or the direction can't be normalized.
    /// </summary>
    public void Tube((int Bone, float Width, float Depth)[] joints, int sides, int rings, int strip, bool capped)
    {
        // Neighbouring pieces share the ring at their joint: 4 joints with 2 steps make 3 × 2 + 1
        // = 7 rings.
        int first = _positions.Count, total = ((joints.Length - 1) * rings) + 1;
        Vector3 way = Vector3.Normalize(bones[joints[^1].Bone].Place - bones[joints[0].Bone].Place);
        // The cross product needs an axis that isn't nearly parallel to the tube. Boots run mostly
        // along Z and so take Y instead.
        Vector3 x = Vector3.Normalize(Vector3.Cross(MathF.Abs(way.Z) > 0.7f ? Vector3.UnitY : Vector3.UnitZ, way));
        if (x.X < 0)
            x = -x;
        // Made from x after its flip, so that x, way and z keep the same handedness in tubes going
        // up or down. The triangles of Join and Cap then face outward in both.
        Vector3 z = Vector3.Cross(x, way);
        for (int ring = 0; ring < total; ring++)
        {
            // The last ring would start a piece that doesn't exist, so it counts as the end of the
            // last one: ring 6 of 7 with 2 steps gives joint 2 and share 1.
            int joint = Math.Min(ring / rings, joints.Length - 2);
            float share = (ring - (joint * rings)) / (float)rings;
            (int a, float widthA, float depthA) = joints[joint];
            (int b, float widthB, float depthB) = joints[joint + 1];
            Vector3 center = Vector3.Lerp(bones[a].Place, bones[b].Place, share);
            float width = float.Lerp(widthA, widthB, share), depth = float.Lerp(depthA, depthB, share);

            // Near a joint both bones pull; in the middle of a limb only its own does.
            float next = Math.Clamp((share - 0.65f) / 0.7f, 0, 0.5f), before = joint > 0 ? Math.Clamp((0.35f - share) / 0.7f, 0, 0.5f) : 0;
            // At an inner joint share is 0 and the two bones get half each. The first ring belongs
            // wholly to its bone, and the last is split between the last two. before ends at 0.35
            // and next starts at 0.65, so no vertex needs a third bone.
            var weight = before > 0 ? new BoneWeight(a, joints[joint - 1].Bone, 0, 0, new Vector4(1 - before, before, 0, 0))
                : next > 0 ? new BoneWeight(a, b, 0, 0, new Vector4(1 - next, next, 0, 0))
                : new BoneWeight(a, 0, 0, 0, Vector4.UnitX);
            // One vertex more than there are sides closes the ring, so a row is sides + 1 vertices
            // long. Join and Cap rely on this.
            for (int side = 0; side <= sides; side++)
            {
                (float sin, float cos) = MathF.SinCos(side * MathF.Tau / sides);
                Add(center + (x * cos * width) + (z * sin * depth), strip, side / (float)sides, ring / (total - 1f), weight);
            }
        }

        Join(first, sides, total);
        if (!capped)
            return;
        Cap(first, sides, false, strip);
        Cap(first + ((total - 1) * (sides + 1)), sides, true, strip);
    }

    /// <param name="from">Leaves out the part below, 0 to 1.</param>
    /// <param name="tilt">Around the X axis, in radians.</param>
    public void Ball(int bone, Vector3 center, Vector3 radius, int sides, int rings, int strip, float from = 0, float tilt = 0)
    {
        // The angle runs from the lower pole to the upper one, and a from of 0.42 starts it at
        // (0.42 - 0.5) × 180 = -14.4 degrees. The tilt is applied before the radii, so it leans
        // the rings and the open edge but leaves the ellipsoid's own axes upright.
        int first = _positions.Count;
        for (int ring = 0; ring <= rings; ring++)
        {
            (float up, float down) = MathF.SinCos(((from + ((1 - from) * ring / rings)) * MathF.PI) - (MathF.PI / 2));
            for (int side = 0; side <= sides; side++)
            {
                (float sin, float cos) = MathF.SinCos(side * MathF.Tau / sides);
                Vector3 way = Vector3.Transform(new Vector3(cos * down, up, sin * down), Matrix4x4.CreateRotationX(tilt));
                Add(center + (way * radius), strip, side / (float)sides, ring / (float)rings, new BoneWeight(bone, 0, 0, 0, Vector4.UnitX));
            }
        }

        // Join counts rows of vertices, one more than the steps between them.
        Join(first, sides, rings + 1);
    }

    /// <summary>
    /// Call it after the last tube or ball, as the mesh gets copies of the lists. The bind poses
    /// only move each bone's place to the origin, which matches the unrotated skeleton that
    /// Figure.Place builds.
    /// </summary>
    public Mesh Build(string name)
    {
        var mesh = new Mesh
        {
            Name = name,
            Positions = [.. _positions],
            TextureCoordinates = [.. _coordinates],
            BoneWeights = [.. _weights],
            SubMeshes = [[.. _indices]],
            BindPoses = [.. bones.Select(b => Matrix4x4.CreateTranslation(-b.Place))],
        };
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }

    private void Add(Vector3 position, int strip, float u, float v, BoneWeight weight)
    {
        _positions.Add(position);
        // Folds u, so that both ends of a ring get the same coordinate and no seam shows. The
        // colour stays within 0.15 to 0.85 of its strip, away from its neighbours: strip 2 runs
        // from 2.15 / 8 to 2.85 / 8. The 8 must equal Figure.Strips.
        _coordinates.Add(new Vector2((strip + 0.15f + (0.7f * Math.Abs((u * 2) - 1))) / 8, v));
        _weights.Add(weight);
    }

    private void Join(int first, int sides, int rings)
    {
        for (int ring = 0; ring + 1 < rings; ring++)
        {
            for (int side = 0; side < sides; side++)
            {
                int a = first + (ring * (sides + 1)) + side, b = a + sides + 1;
                Triangle(a, b, b + 1);
                Triangle(a, b + 1, a + 1);
            }
        }
    }

    private void Cap(int ring, int sides, bool upper, int strip)
    {
        Vector3 center = Vector3.Zero;
        // Leaves out the closing vertex, which repeats the first and would pull the middle toward
        // it.
        for (int i = 0; i < sides; i++)
            center += _positions[ring + i] / sides;
        int middle = _positions.Count;
        // Any vertex of the ring can lend its weight, since a tube gives the whole ring the same
        // one.
        Add(center, strip, 0.5f, upper ? 1 : 0, _weights[ring]);
        for (int i = 0; i < sides; i++)
        {
            // The ends look in opposite directions, so the order of the corners is reversed for
            // one of them.
            if (upper)
                Triangle(middle, ring + i + 1, ring + i);
            else
                Triangle(middle, ring + i, ring + i + 1);
        }
    }

    /// <summary>Leaves out those without area, at the poles of balls.</summary>
    private void Triangle(int a, int b, int c)
    {
        // Compares places and not indexes, because different vertices can share a place.
        if (_positions[a] != _positions[b] && _positions[b] != _positions[c] && _positions[a] != _positions[c])
            _indices.AddRange([a, b, c]);
    }
}
