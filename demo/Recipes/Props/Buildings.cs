/*
 * Adds built things to a Shape that the caller owns. House stacks its storeys: Floor gives the
 * size and height of each, Walls and Roof build on these numbers, and Lantern is hung at the
 * places from LanternsOf. LanternsOf and LanternOf draw nothing, so a caller can put lights
 * exactly where lanterns hang. The drawing methods change the shape's transform, colour or edge
 * limit and leave them changed, so the next user must set what it needs. Bridge and Pier take the
 * water to be at world height 0.
 */
using System.Numerics;

namespace Corelay.Demo.Recipes;

/// <summary>What people built: houses whose roofs curve upwards, the bridge, the pier, lanterns.</summary>
internal static class Buildings
{
    /// <summary>How deep things stand in the water. What is deeper would be seen in the mirror, which looks from below.</summary>
    public const float Draught = 0.1f;

    /// <summary>
    /// Shared by LanternPost and LanternOf, so that the arm and the lantern below it move together.
    /// </summary>
    private const float PostHeight = 2.1f;

    private static readonly Vector3 s_roof = Palette.Mix(Palette.Night, Palette.River, 0.42f) * 1.15f;
    private static readonly Vector3 s_window = new(1, 0.78f, 0.42f);

    /// <summary>Size is that of the ground floor; upper floors are smaller. The front looks towards -z.</summary>
    public static void House(Shape shape, Vector3 foot, float turn, Vector3 size, int floors, Vector3? tiles = null)
    {
        // Walls and Roof never set a place themselves; they rely on this transform for the whole
        // loop.
        shape.At(foot, turn);
        // Only the plinth uses this limit, because Walls sets its own for each floor.
        shape.MaxEdge = shape.Detail < 0.6f ? 4 : 1.6f;
        shape.Color = Palette.Stone(0.5f);
        // Centred at 0.12 and 0.5 high, the plinth ends at 0.37, the height at which Floor starts
        // the ground floor.
        shape.Box(new Vector3(0, 0.12f, 0), new Vector3(size.X + 0.7f, 0.5f, size.Z + 0.7f));
        for (int floor = 0; floor < floors; floor++)
        {
            (Vector3 floorSize, float height) = Floor(size, floor);
            Walls(shape, height, floorSize, floor);
            Roof(shape, height + floorSize.Y, floorSize, isTop: floor == floors - 1, tiles ?? s_roof);
        }
        // Lanterns come last because each one replaces the house's transform. Their places already
        // contain foot and turn, so At gets no turn here.
        foreach (Vector3 place in LanternsOf(foot, turn, size, floors))
        {
            shape.At(place);
            Lantern(shape, 0.8f);
        }
    }

    /// <summary>
    /// Two places per floor at the front corners, for the ground floor and the first upper floor
    /// only; zero floors give none. With foot and turn at zero and size (6, 2.6, 4.4), the ground
    /// floor has x = ±3.35, y = 0.37 + 2.6 - 0.42 = 2.55 and z = -2.6.
    /// </summary>
    public static IEnumerable<Vector3> LanternsOf(Vector3 foot, float turn, Vector3 size, int floors)
    {
        // Rotation stands first because row vectors are multiplied from the left: the house turns
        // about its own foot and is then moved.
        var place = Matrix4x4.CreateRotationY(turn * MathF.PI / 180) * Matrix4x4.CreateTranslation(foot);
        int topmost = Math.Min(floors - 1, 1);
        for (int floor = 0; floor <= topmost; floor++)
        {
            (Vector3 floorSize, float height) = Floor(size, floor);
            foreach (int side in (int[])[-1, 1])
                yield return Vector3.Transform(new Vector3(side * ((floorSize.X / 2) + 0.35f), height + floorSize.Y - 0.42f,
                    (-floorSize.Z / 2) - 0.4f), place);
        }
    }

    /// <summary>
    /// The middle of a lantern of size 1, not its cord. The cord reaches 0.42 higher, to 2.12 above
    /// the foot, where it meets the arm.
    /// </summary>
    public static Vector3 LanternOf(Vector3 postFoot, int side) => postFoot + new Vector3(side * 0.56f, PostHeight - 0.4f, 0);

    /// <summary>
    /// Side is -1 or 1 and says to which side along x the arm reaches; a thin brace supports it
    /// from below.
    /// </summary>
    public static void LanternPost(Shape shape, Vector3 foot, int side)
    {
        shape.At(foot);
        shape.MaxEdge = 0.5f;
        shape.Color = Palette.DarkWood;
        shape.Rod(Vector3.Zero, new Vector3(0, PostHeight, 0), 0.07f, 0.05f);
        shape.Rod(new Vector3(-side * 0.16f, PostHeight - 0.12f, 0), new Vector3(side * 0.62f, PostHeight + 0.04f, 0), 0.035f, 0.025f, 5);
        shape.Rod(new Vector3(0, PostHeight - 0.45f, 0), new Vector3(side * 0.3f, PostHeight - 0.05f, 0), 0.022f, 0.022f, 4);
        shape.At(LanternOf(foot, side));
        Lantern(shape, 1);
    }

    /// <summary>Red paper around a flame, hanging from a cord.</summary>
    public static void Lantern(Shape shape, float size)
    {
        // Scaling comes before the present transform, so the lantern shrinks about its own middle.
        // Without a new At between two calls the scales would multiply: 0.8 twice gives 0.64.
        shape.Transform = Matrix4x4.CreateScale(size) * shape.Transform;
        shape.MaxEdge = 100;
        shape.Emissive = true;
        // The angle stops at ±1.2 radians instead of a quarter turn, so the paper globe stays open
        // above and below with a radius of about 0.07. The caps further down cover these holes.
        shape.Surface(12, 6, (u, v) =>
        {
            (float sin, float cos) = MathF.SinCos(u * MathF.Tau);
            (float up, float wide) = MathF.SinCos((v - 0.5f) * 2.4f);
            return new Vector3(cos * wide * 0.2f, up * 0.19f, sin * wide * 0.2f);
        }, (u, v) => Palette.Mix(new Vector3(1, 0.83f, 0.5f), new Vector3(0.93f, 0.4f, 0.2f), MathF.Pow(Math.Abs((v * 2) - 1), 1.5f)));
        // Must be off again before the caps and the cord, which do not glow.
        shape.Emissive = false;
        shape.Color = Palette.DarkWood;
        // The coarse form ends here with one small lid, without bottom cap, cord or tassel.
        if (shape.Detail < 0.6f)
        {
            shape.Emissive = true;
            shape.In(Palette.Red * 0.8f).Lathe(new Vector3(0, 0.165f, 0), 5, (0.105f, 0), (0, 0.08f));
            shape.Emissive = false;
            return;
        }
        shape.Lathe(new Vector3(0, 0.15f, 0), 8, (0.11f, 0), (0.11f, 0.05f), (0, 0.06f));
        shape.Lathe(new Vector3(0, -0.21f, 0), 8, (0, 0), (0.1f, 0.01f), (0.1f, 0.05f));
        shape.Rod(new Vector3(0, 0.2f, 0), new Vector3(0, 0.42f, 0), 0.008f, 0.008f, 3, closed: false);
        shape.Color = Palette.Red;
        shape.Rod(new Vector3(0, -0.21f, 0), new Vector3(0, -0.42f, 0), 0.012f, 0.022f, 4, closed: false);
    }

    /// <summary>A round arch that makes a full circle with its reflection in the water.</summary>
    public static void Bridge(Shape shape, Vector3 middle, float width)
    {
        const float Depth = 2.6f, Rise = 2.3f, Overlap = 1.9f;
        // The walls run 1.9 past the span at each end, while the opening stays 0.35 inside it:
        // width 8 gives half 5.9 and arch 3.65.
        float half = (width / 2) + Overlap, arch = (width / 2) - 0.35f;
        shape.At(middle);
        // Height of the roadway above middle, 2.3 at the centre and 0 at both ends. In floats the
        // cosine of a quarter turn is slightly negative, and Pow would make NaN of it without the
        // Max.
        float Top(float x) => Rise * MathF.Pow(Math.Max(0, MathF.Cos(x / half * MathF.PI / 2)), 1.3f);
        // Lower edge of the wall, in heights relative to middle. Inside the opening it is a half
        // circle about the water line, flattened to 0.94; outside, it goes down to Draught below
        // the water. The test also keeps the root from a negative number.
        float Under(float x) => MathF.Abs(x) >= arch ? -middle.Y - Draught : MathF.Sqrt((arch * arch) - (x * x)) * 0.94f - middle.Y;

        foreach (int side in (int[])[-1, 1])
        {
            float z = side * Depth / 2;
            // Stone by stone, so that the arch shows its ring.
            shape.Surface(36, 3, (u, v) =>
            {
                float x = (u - 0.5f) * 2 * half * -side;
                // The Min keeps at least 0.3 of stone between the opening and the roadway where
                // the two curves come close or cross.
                return new Vector3(x, float.Lerp(Math.Min(Under(x), Top(x) - 0.3f), Top(x), v), z);
            }, (u, v) => Palette.Stone(v < 0.2f ? 0.9f : 0.62f + (0.1f * Noise.Hash((int)(u * 36), (int)(v * 3)))));
            shape.Color = Palette.Stone(1);
            // Top gets x without the change of sign by side; the curve is symmetrical, so the
            // height is the same.
            shape.Surface(20, 1, (u, v) => new Vector3((u - 0.5f) * 2 * half * -side, Top((u - 0.5f) * 2 * half) + (v * 0.1f),
                z + (side * 0.06f)));
            shape.Surface(20, 1, (u, v) => new Vector3((u - 0.5f) * 2 * half * -side, Top((u - 0.5f) * 2 * half) + 0.1f,
                z + (side * (0.06f - (v * 0.2f)))));
            for (int i = 0; i <= 10; i++)
            {
                // Eleven posts spread over 94 % of the length. Rails go from each post to the
                // next, so the last post starts none.
                float x = (i / 10f - 0.5f) * 2 * half * 0.94f, next = ((i + 1) / 10f - 0.5f) * 2 * half * 0.94f;
                shape.Color = Palette.Red * 0.85f;
                shape.MaxEdge = 100;
                shape.Box(new Vector3(x, Top(x) + 0.45f, z), new Vector3(0.13f, 0.9f, 0.13f));
                if (i < 10)
                {
                    shape.Rod(new Vector3(x, Top(x) + 0.74f, z), new Vector3(next, Top(next) + 0.74f, z), 0.045f, 0.045f, 4, closed: false);
                    shape.Rod(new Vector3(x, Top(x) + 0.42f, z), new Vector3(next, Top(next) + 0.42f, z), 0.03f, 0.03f, 3, closed: false);
                }
            }
        }
        shape.Color = Palette.Stone(0.7f);
        shape.Surface(20, 1, (u, v) => new Vector3((u - 0.5f) * 2 * half, Top((u - 0.5f) * 2 * half) + 0.05f, (v - 0.5f) * Depth));
        shape.Color = Palette.Stone(0.4f);
        // U runs backwards so that the vault faces down. The 0.999 keeps x inside the opening, as
        // Under drops to the foot of the wall at its very edge.
        shape.Surface(24, 2, (u, v) => new Vector3((0.5f - u) * 2 * arch * 0.999f, Under((0.5f - u) * 2 * arch * 0.999f),
            (v - 0.5f) * Depth));
    }

    /// <summary>Planks on posts; the middle of its top, and width and length.</summary>
    public static void Pier(Shape shape, Vector3 middle, Vector2 size)
    {
        shape.At(middle);
        shape.MaxEdge = 0.5f;
        // Rounded down, after which the planks share the whole length: a length of 3 gives 12
        // planks, 0.25 apart with a gap of 0.018. A pier shorter than 0.24 gets none.
        int planks = (int)(size.Y / 0.24f);
        for (int i = 0; i < planks; i++)
        {
            float z = ((i + 0.5f) / planks - 0.5f) * size.Y, shift = (Noise.Hash(i, 1) - 0.5f) * 0.1f;
            shape.Color = Palette.Mix(Palette.Earth, Palette.Mist, 0.16f + (0.16f * Noise.Hash(i, 2)))
                * (0.62f + (0.18f * Noise.Hash(i, 3)));
            var half = new Vector3(size.X, 0, (size.Y / planks) - 0.018f) / 2;
            var middleOfPlank = new Vector3(shift, 0, z);
            // This order of corners turns the plank's face upwards.
            shape.Quad(middleOfPlank - half, middleOfPlank + (half with { X = -half.X }), middleOfPlank + half,
                middleOfPlank + (half with { Z = -half.Z }));
        }
        shape.Color = Palette.DarkWood;
        shape.MaxEdge = 1;
        // Its top lies 0.02 below the planks, so dark wood shows through the gaps.
        shape.Box(new Vector3(0, -0.05f, 0), new Vector3(size.X - 0.12f, 0.06f, size.Y - 0.02f));
        foreach (int side in (int[])[-1, 1])
        {
            shape.Box(new Vector3(side * ((size.X / 2) - 0.25f), -0.16f, 0), new Vector3(0.14f, 0.18f, size.Y - 0.1f));
            for (int i = 0; i < 4; i++)
            {
                // The fourth post on each side, at the +z end, stands 0.42 above the planks; the
                // others stop just below them.
                var head = new Vector3(side * ((size.X / 2) - 0.12f), i == 3 ? 0.42f : -0.02f, ((i / 3f) - 0.5f) * (size.Y - 0.3f));
                shape.Rod(head with { Y = -middle.Y - Draught }, head, 0.1f, 0.09f, 8);
            }
        }
    }

    /// <summary>
    /// Gives a storey's wall size and the height of its foot, counted from 0 for the ground floor.
    /// The 0.55 between storeys leaves room for the lower roof. Size (6, 2.6, 4.4) on floor 1 gives
    /// height 0.37 + 2.6 + 0.55 = 3.52 and size (4.68, 2.34, 3.432).
    /// </summary>
    private static (Vector3 Size, float Height) Floor(Vector3 size, int floor)
    {
        float height = 0.37f;
        for (int i = 0; i < floor; i++)
        {
            height += size.Y + 0.55f;
            size = new Vector3(size.X * 0.78f, size.Y * 0.9f, size.Z * 0.78f);
        }
        return (size, height);
    }

    private static void Walls(Shape shape, float foot, Vector3 size, int floor)
    {
        shape.MaxEdge = shape.Detail < 0.6f ? 2.8f : 1.5f;
        // For each wall, up crossed with right gives outward. Panel's order of corners depends on
        // that; another right would turn the wall's face inwards.
        foreach ((Vector3 outward, Vector3 right, float width, float depth) in new[]
        {
            (-Vector3.UnitZ, Vector3.UnitX, size.X, size.Z), (Vector3.UnitX, Vector3.UnitZ, size.Z, size.X),
            (-Vector3.UnitX, -Vector3.UnitZ, size.Z, size.X), (Vector3.UnitZ, -Vector3.UnitX, size.X, size.Z),
        })
        {
            Vector3 middle = (outward * depth / 2) + new Vector3(0, foot, 0);
            shape.Color = Palette.Paper * 0.92f;
            Panel(middle, -width / 2, width / 2, 0, size.Y);
            shape.Color = Palette.Wood;
            // Layers stand out by different amounts so that they do not flicker through each
            // other: beams and windows 0.04, posts 0.056, window bars 0.06.
            Vector3 proud = outward * 0.04f;
            // A wall of 6 gets 4 bays and one of 4.4 gets 3; narrow walls still get 2.
            int bays = Math.Max(2, (int)(width / 1.45f));
            for (int i = 0; i <= bays; i++)
            {
                // Taking off one post's width puts the outer posts flush with the corners of the
                // wall.
                float x = ((float)i / bays - 0.5f) * (width - 0.16f);
                Panel(middle + (proud * 1.4f), x - 0.08f, x + 0.08f, 0, size.Y);
            }
            Panel(middle + proud, -width / 2, width / 2, 0, 0.14f);
            Panel(middle + proud, -width / 2, width / 2, size.Y - 0.34f, size.Y - 0.2f);
            for (int i = 0; i < bays; i++)
            {
                float x = ((i + 0.5f) / bays - 0.5f) * (width - 0.16f), half = (width / bays / 2) - 0.2f;
                // The door takes the middle bay of the front on the ground floor. With an even
                // number of bays that is the one right of the middle: bay 2 of 4.
                bool isDoor = floor == 0 && i == bays / 2 && outward == -Vector3.UnitZ;
                // Hashed from bay, size, floor and side, so a house keeps the same dark windows in
                // each build. Front and back both have outward.X 0 and so share their pattern.
                bool isDark = Noise.Hash(i + (int)(size.X * 10), floor + (int)(outward.X * 3)) < 0.12f && !isDoor;
                Window(middle + proud, x, half, isDoor ? 0.14f : 0.75f, size.Y - 0.42f, isDark);
            }

            void Window(Vector3 on, float x, float half, float low, float high, bool isDark)
            {
                shape.Emissive = !isDark;
                shape.Color = isDark ? Palette.Night : s_window * (0.86f + (0.14f * Noise.Hash((int)(x * 9), floor)));
                shape.Pattern = Pattern.Lattice;
                Panel(on, x - half, x + half, low, high);
                // Switched off before the bars are drawn, or the wood would glow like the pane.
                shape.Emissive = false;
                shape.In(Palette.Wood * 0.8f);
                if (shape.Detail < 0.6f)
                {
                    Panel(on + (outward * 0.02f), x - 0.03f, x + 0.03f, low, high);
                    return;
                }
                for (int bar = 0; bar <= 3; bar++)
                {
                    float at = x - half + (bar * half * 2 / 3);
                    Panel(on + (outward * 0.02f), at - 0.025f, at + 0.025f, low, high);
                }
                for (int bar = 0; bar <= 2; bar++)
                {
                    float at = low + (bar * (high - low) / 2);
                    Panel(on + (outward * 0.02f), x - half, x + half, at - 0.025f, at + 0.025f);
                }
            }

            void Panel(Vector3 on, float left, float end, float low, float high)
            {
                Vector3 up = Vector3.UnitY;
                shape.Quad(on + (right * left) + (up * low), on + (right * left) + (up * high), on + (right * end) + (up * high),
                    on + (right * end) + (up * low));
            }
        }
    }

    /// <summary>Hangs over the walls, sinks like cloth, and lifts its corners.</summary>
    public static void Roof(Shape shape, float height, Vector3 size, bool isTop, Vector3 tiles)
    {
        const float Over = 0.8f, Lift = 0.55f;
        // Half the extent of the eaves. A top roof grows with the depth of the house (4.4 gives a
        // rise of 2.29), while a lower one rises 0.75, which is 0.2 past the foot of the next
        // walls and hides the joint.
        float halfX = (size.X / 2) + Over, halfZ = (size.Z / 2) + Over, rise = isTop ? size.Z * 0.52f : 0.75f;
        // The top roof ends in a ridge, the others at the walls of the next floor.
        float ridgeX = isTop ? Math.Max(0.3f, halfX - (halfZ * 0.95f)) : size.X * 0.38f, ridgeZ = isTop ? 0.02f : size.Z * 0.38f;
        foreach (int side in (int[])[0, 1, 2, 3])
        {
            shape.Pattern = Pattern.RoofTiles;
            shape.Surface(10, 5, (u, v) => At(side, u, v, 0), (u, v) => tiles * (0.82f + (0.22f * v) + (v < 0.1f ? 0.25f : 0)));
            shape.In(Palette.DarkWood * 0.8f);
            // The underside, from the eaves to the wall; u runs backwards so that it faces down.
            shape.Surface(10, 1, (u, v) => Vector3.Lerp(At(side, 1 - u, 0, -0.12f), Wall(side, 1 - u), v));
            shape.Color = tiles * 1.35f;
            // Closes the 0.12 between the underside and the edge of the tiles.
            shape.Surface(10, 1, (u, v) => At(side, u, 0, (v - 1) * 0.12f));
        }
        shape.Color = tiles * 1.3f;
        shape.MaxEdge = 100;
        int parts = shape.Detail > 0.6f ? 4 : 2;
        for (int corner = 0; corner < 4; corner++)
        {
            // Each side starts at its own corner at u = 0, so four passes cover the four hips
            // once. The counter is a float so that i / parts keeps its fraction.
            for (float i = 0; i < parts; i++)
                shape.Rod(At(corner, 0, i / parts, 0.03f), At(corner, 0, (i + 1) / parts, 0.03f), 0.07f, 0.07f, 4, closed: false);
        }
        if (!isTop)
            return;
        float top = height + rise;
        parts *= 2;
        for (float i = 0; i < parts; i++)
            shape.Rod(Ridge(i / parts), Ridge((i + 1) / parts), 0.11f, 0.11f, 4, closed: false);

        // Share 0 to 1 runs along the ridge; the fourth power keeps the middle almost level and
        // lifts only the ends, by 0.28.
        Vector3 Ridge(float share)
        {
            float x = (share - 0.5f) * 2;
            return new Vector3(x * (ridgeX + 0.18f), top + 0.05f + (0.28f * MathF.Pow(MathF.Abs(x), 4)), 0);
        }

        Vector3 Wall(int side, float u)
        {
            float along = (u * 2) - 1, y = height - 0.3f;
            return side switch
            {
                0 => new Vector3(along * size.X / 2, y, -size.Z / 2),
                1 => new Vector3(size.X / 2, y, along * size.Z / 2),
                2 => new Vector3(-along * size.X / 2, y, size.Z / 2),
                _ => new Vector3(-size.X / 2, y, -along * size.Z / 2),
            };
        }

        // A point on one slope: u runs along the eaves, v from the eaves (0) to the ridge (1),
        // above is added to the height. The corner term is 1 at the tips and only 0.03 halfway to
        // them, so the lift of 0.55 stays near the ends. The exponent 1.45 makes the slope sag.
        // One side's u = 1 meets the next side's u = 0 exactly, which keeps the hips closed.
        Vector3 At(int side, float u, float v, float above)
        {
            (float lowX, float highX, float lowZ, float highZ) = (halfX, ridgeX, halfZ, ridgeZ);
            float along = (u * 2) - 1;
            float corner = MathF.Pow(MathF.Abs(along), 5) * (1 - v) * (1 - v);
            float push = 1 + (0.06f * corner);
            float x = float.Lerp(lowX * push, highX, v), z = float.Lerp(lowZ * push, highZ, v);
            float y = height - 0.22f + ((rise + 0.22f) * MathF.Pow(v, 1.45f)) + (Lift * corner) + above;
            return side switch
            {
                0 => new Vector3(along * x, y, -z),
                1 => new Vector3(x, y, along * z),
                2 => new Vector3(-along * x, y, z),
                _ => new Vector3(-x, y, -along * z),
            };
        }
    }
}
