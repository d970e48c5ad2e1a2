/*
 * Builds a boat from curved surfaces whose points come from two formulas, Hull for the planks and
 * Arch for the roof. Boat fills a new shape through Build and exports it with a light at the
 * lantern's place, which Build returns. Build draws into a shape of its caller; brightness scales
 * hull and mats, but not lantern and pole.
 */
using System.Numerics;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

internal static class Boats
{
    /// <summary>A narrow boat with a roof of mats and a lantern; the bow points to +x.</summary>
    [Recipe("boat")]
    public static byte[] Boat(JsonObject parameters)
    {
        var shape = new Shape();
        Vector3 lantern = Build(shape, 1);
        return shape.ToGlb("boat", new EveningLight([(lantern, 0.5f)]));
    }

    /// <summary>Gives the place of the lantern.</summary>
    public static Vector3 Build(Shape shape, float brightness)
    {
        var lantern = new Vector3(-0.85f, 0.95f, 0);
        Vector3 wood = Palette.Wood * brightness;
        foreach (int side in (int[])[-1, 1])
        {
            // Mirroring z by side would also turn the winding over, so u runs the other way on one
            // side. The slightly smaller inner skin runs against the outer one to face inwards.
            shape.Surface(14, 3, (u, v) => Hull((u - 0.5f) * 2 * -side, v, side), (_, v) => wood * (0.6f + (0.5f * v)));
            shape.Surface(14, 3, (u, v) => Hull((u - 0.5f) * 2 * side, v, side) * new Vector3(0.97f, 1, 0.93f), (_, v) =>
                wood * (0.45f + (0.3f * v)));
            shape.Color = wood * 1.35f;
            shape.Surface(14, 1, (u, v) => Hull((u - 0.5f) * 2 * -side, 1, side) * new Vector3(1, 1, 1 - (v * 0.09f))
                + new Vector3(0, 0.02f, 0));
        }
        shape.Color = wood * 0.8f;
        shape.Surface(14, 1, (u, v) => Vector3.Lerp(Hull((u - 0.5f) * 2, 0.5f, -1), Hull((u - 0.5f) * 2, 0.5f, 1), v) * 0.96f);

        // The roof of mats: an arch along the boat, with ribs.
        Vector3 mat = Palette.Mix(Palette.Earth, Palette.Lantern, 0.35f) * brightness;
        // The factor is a little above 12 so that a u of k/12 that rounds low still truncates to k
        // and the ribs alternate.
        shape.Surface(12, 10, (u, v) => Arch((u * 1.7f) - 0.6f, v, 1), (u, v) =>
            mat * (0.72f + (0.25f * ((int)(u * 12.01f) % 2)) + (0.1f * MathF.Sin(v * 3))));
        shape.Color = mat * 0.5f;
        shape.Surface(4, 10, (u, v) => Arch(1.1f - (u * 1.7f), v, 0.97f));
        // Lantern scales the transform it finds and does not restore it, so the place is set
        // before the call and again after it.
        shape.At(lantern);
        Buildings.Lantern(shape, 0.7f);
        shape.At(Vector3.Zero);
        shape.Color = Palette.Earth * 0.7f;
        shape.Rod(new(-0.85f, 0.1f, 0.05f), new(-0.85f, 1.3f, 0.05f), 0.03f, 0.025f, 5);
        return lantern;

        static Vector3 Hull(float along, float up, int side)
        {
            // Along runs from -1 to 1. Taper is 1 amidships and 0 at both ends, which closes the
            // hull; at the rim (up 1) the half width is 0.6 amidships, and the tip lies at x 2.65,
            // y 0.9.
            float taper = MathF.Pow(1 - MathF.Pow(MathF.Abs(along), 2.6f), 0.8f), rise = MathF.Pow(MathF.Abs(along), 3) * 0.55f;
            return new Vector3(along * (2.3f + (up * 0.35f * MathF.Abs(along))), -0.15f + (up * 0.5f) + (rise * up),
                side * taper * (0.35f + (0.25f * MathF.Sqrt(up))));
        }

        static Vector3 Arch(float x, float share, float size)
        {
            (float sin, float cos) = MathF.SinCos(share * MathF.PI);
            return new Vector3(x, 0.3f + (sin * 0.72f * size), -cos * 0.56f * size);
        }
    }
}
