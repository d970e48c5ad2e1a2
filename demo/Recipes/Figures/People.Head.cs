/*
 * Draws the head: the face on part of a skull, then hair, beard and headwear. HeadOf binds the
 * shape to the head bone first, and the pieces after it rely on that. Hair, face and veil get
 * their points from OnSkull, so they fit each other as long as their thickness keeps the order
 * skin, hair, veil. Texels is a setting of the shape that lasts, which is why it is raised for the
 * detailed surfaces and put back to 32 afterwards.
 */
using System.Numerics;

namespace Corelay.Demo.Recipes;

internal static partial class People
{
    private static readonly Vector3 s_skull = new(0, 1.41f, 0.005f), s_skullSize = new(0.25f, 0.235f, 0.235f);

    private static void HeadOf(Shape shape, Look look)
    {
        Func<Vector2, Vector3> face = Faces.Paint(look.Complexion, look.Hair);
        // The face has the finest painting, so the texels must go up before its surface is drawn.
        shape.On(Head).Texels = 128;
        // Hair hides the back of the head, so the face gets all the columns and texels.
        shape.Surface(9, 7, (u, v) => OnSkull(Front(u), Chin(v), 1), (u, v) =>
        {
            // Taking away the centre and dividing by the size turns the point back into one on a
            // unit ball, the range in which the face is painted. Points behind the middle get
            // plain skin.
            Vector3 at = (OnSkull(Front(u), Chin(v), 1) - s_skull) / s_skullSize;
            return at.Z > 0 ? face(new Vector2(-at.X, at.Y)) : look.Complexion;
        });
        shape.Texels = 32;
        // The veil lies over the whole head, where hair would only be hidden.
        if (look.Headwear != Headwear.Veil)
            Hair(shape, look);
        if (look.HasBeard)
            shape.In(look.Hair).Tube(6, [(new(0, 0.95f, 0.2f), 0), (new(0, 1.12f, 0.19f), 0.075f), (new(0, 1.25f, 0.13f), 0.115f)]);
        HeadwearOf(shape, look);

        // Covers u from 0.14 to 0.86, with the middle of the face at 0.5.
        static float Front(float u) => 0.14f + (0.72f * u);

        // Goes from the lowest point of the skull up to 0.8 radians, past the hairline at 0.66, so
        // no gap shows on the forehead.
        static float Chin(float v) => float.Lerp(-MathF.PI / 2, 0.8f, v);
    }

    /// <summary>
    /// The lower edge, as a latitude, depends on the distance from the front: 0.66 in the middle,
    /// 0.66 - 0.4 = 0.26 at a distance of 0.3, and -1.04 from 0.62 on. The thickness grows from
    /// 1.02 to 1.11 within the first fifth of v, which rounds that edge. The exponential term
    /// paints a band of shine around v = 0.62.
    /// </summary>
    private static void Hair(Shape shape, Look look) => shape.Surface(14, 5, (u, v) =>
    {
        // The parting is high above the face; at the back the hair reaches the neck.
        float fromFront = MathF.Abs(u - 0.5f) * 2;
        float line = 0.66f - (0.4f * Noise.Smooth(fromFront / 0.3f)) - (1.3f * Noise.Smooth((fromFront - 0.36f) / 0.26f));
        return OnSkull(u, float.Lerp(line, MathF.PI / 2, v), 1.02f + (0.09f * MathF.Sqrt(Math.Min(1, v * 5))));
    }, (u, v) => look.Hair * (0.9f + (0.07f * Noise.Wave(u * 7))) + new Vector3(0.07f, 0.075f, 0.1f)
        * MathF.Exp(-50 * (v - 0.62f) * (v - 0.62f)));

    private static void HeadwearOf(Shape shape, Look look)
    {
        // The top of the skull, since 0.235 is its half height, and a little to the back.
        Vector3 crown = s_skull + new Vector3(0, 0.235f, -0.04f);
        switch (look.Headwear)
        {
            case Headwear.Topknot:
                shape.In(look.Hair).Ball(crown + new Vector3(0, 0.08f, 0), new Vector3(0.085f), 7, 4);
                shape.In(Palette.Gold).Rod(crown + new Vector3(-0.17f, 0.06f, 0), crown + new Vector3(0.17f, 0.09f, 0), 0.012f, 0.02f, 4);
                break;
            case Headwear.Ponytail:
                shape.In(look.Scarf ?? look.Sash).Rod(crown + new Vector3(0, -0.02f, -0.05f), crown + new Vector3(0, 0.07f, -0.11f),
                    0.07f, 0.06f, 6, false);
                // v starts at the loose end: up to 0.6 the hair follows the tail bone, and from
                // 0.9 on the head, so it doesn't tear off at the band.
                shape.Skinning = (_, v) => new Skin(Tail, Head, Noise.Smooth((v - 0.6f) / 0.3f));
                shape.In(look.Hair).Tube(5,
                [
                    (new(0, 1.2f, -0.36f), 0), (new(0, 1.46f, -0.38f), 0.075f), (new(0, 1.7f, -0.3f), 0.085f),
                    (new(0, 1.76f, -0.18f), 0.06f),
                    (new(0, 1.68f, -0.12f), 0.04f),
                ]);
                break;
            case Headwear.Buns:
                foreach (int side in (int[])[-1, 1])
                {
                    Vector3 bun = s_skull + new Vector3(side * 0.2f, 0.22f, -0.03f);
                    shape.Ball(bun, new Vector3(0.105f), 7, 4, (_, v) => v is > 0.3f and < 0.48f ? look.Sash : look.Hair);
                }
                break;
            case Headwear.StrawHat:
                Painter straw = (u, v) => Palette.Straw * (0.92f + (0.12f * v) + (0.07f * Noise.Wave(v * 4)));
                shape.Lathe(crown, 12, straw, (0.47f, -0.1f), (0.22f, 0.04f), (0, 0.19f));
                // The underside runs from the centre to the rim, against the order of the top, and
                // is darker.
                shape.In(Palette.Straw * 0.5f).Lathe(crown, 12, (0, 0.05f), (0.47f, -0.1f));
                break;
            case Headwear.Cap:
                shape.Lathe(crown with { Z = 0 }, 10, (_, v) => v < 0.25f ? look.Trim : look.Sash, (0.26f, -0.11f), (0.22f, 0.02f),
                    (0, 0.09f));
                shape.In(Palette.Red).Ball(crown + new Vector3(0, 0.11f, 0.04f), new Vector3(0.045f), 5, 3);
                break;
            case Headwear.Veil:
                // It is lifted in front, so that she sees where she throws the ball.
                shape.Texels = 64;
                // Up to about v = 0.25 the latitude stays at the lower edge, so the row at v = 0
                // can hang from it: 15% further out, and lower by 0.03 in front but by 0.37 at the
                // sides and back.
                shape.Sheet(14, 4, (u, v) =>
                {
                    float fall = Noise.Smooth(((MathF.Abs(u - 0.5f) * 2) - 0.16f) / 0.26f);
                    Vector3 on = OnSkull(u, float.Lerp(0.38f - (0.4f * fall), MathF.PI / 2, Math.Max(0, (v * 1.33f) - 0.33f)), 1.14f);
                    return v > 0.1f ? on : (on * new Vector3(1.15f, 1, 1.15f)) - new Vector3(0, 0.03f + (0.34f * fall), 0);
                }, (_, v) => v is < 0.05f or > 0.86f ? look.Trim : look.Robe);
                shape.Texels = 32;
                shape.In(look.Trim).Lathe(crown with { Z = 0 }, 6, (0.06f, 0), (0.12f, 0.13f), (0, 0.08f));
                break;
            case Headwear.Helmet:
                Painter metal = (_, v) => v < 0.2f ? look.Trim : look.Robe;
                shape.Lathe(crown with { Z = -0.01f }, 9, metal, (0.31f, -0.14f), (0.24f, -0.02f), (0.08f, 0.09f), (0, 0.22f));
                shape.In(Palette.Red * 1.1f)
                    .Tube(4, [(new(0, 1.7f, -0.36f), 0), (new(0, 1.93f, -0.2f), 0.075f), (new(0, 1.84f, 0), 0.03f)]);
                break;
        }
    }

    /// <summary>
    /// A point on the skull: u goes around as in Around, latitude from -π/2 below to π/2 on top,
    /// and a thickness above 1 lies outside the skin.
    /// </summary>
    private static Vector3 OnSkull(float u, float latitude, float thickness)
    {
        (float up, float wide) = MathF.SinCos(latitude);
        // Widens the face by up to 5% where up is -0.3, a little below the middle.
        float cheeks = 1 + (0.05f * MathF.Exp(-8 * (up + 0.3f) * (up + 0.3f)));
        return s_skull + ((Around(u) * new Vector3(wide * cheeks, 0, wide)) with { Y = up } * s_skullSize * thickness);
    }
}
