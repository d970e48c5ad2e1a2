/*
 * Builds one part of a room as a GLB model: the method chosen by name fills a Shape, then the
 * light is worked into the vertex colours. The lantern positions serve both the light and the
 * furniture, and Panels and Hinge place both the painting and its frame. Parts made by separate
 * calls therefore fit together, as long as these shared values change for all of them at once.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using static Corelay.Demo.Recipes.Palette;

namespace Corelay.Demo.Recipes;

/// <summary>The room in which a player tries things on. He stands at the origin, and is seen from -z.</summary>
internal static class Wardrobe
{
    /// <summary>
    /// Six panels need seven hinges, numbered 0 to 6, from x = -2.55 to 2.55.
    /// </summary>
    private const int Panels = 6;

    private static readonly Vector3[] s_lanterns = [new(-2.3f, 2.25f, 0.6f), new(2.3f, 2.25f, 0.6f)];

    /// <summary>"part": "floor", "furniture", or "painting", which takes a texture.</summary>
    [Recipe("wardrobe")]
    public static byte[] Part(JsonObject parameters)
    {
        var shape = new Shape();
        string part = (string?)parameters["part"] ?? "";
        (part switch
        {
            "floor" => (Action<Shape>)Floor,
            "furniture" => Furniture,
            "painting" => Painting,
            _ => throw new ArgumentException($"the wardrobe has no part \"{part}\""),
        })(shape);
        // The third light has no lantern in the furniture; it hangs on the viewer's side of the
        // origin.
        var light = new EveningLight([.. s_lanterns.Select(at => (at, 0.9f)), (new Vector3(0, 2.2f, -0.8f), 0.9f)])
        {
            Reach = 2, Ambient = new(0.7f)
        };
        // Emissive patches keep their own colour. The painting also keeps its plain UVs, since its
        // texture spans the whole screen rather than a pattern.
        return new ModelWriter().AddMesh(part, Shape.Merge(shape.Patches, (patch, vertex) => vertex with
        {
            Color = patch.Emissive ? vertex.Color : light.On(vertex),
            Uv = part == "painting" ? vertex.Uv : SceneryTextures.PatternUv(patch.Pattern, vertex.Uv),
        })).ToGlb();
    }

    private static void Floor(Shape shape)
    {
        foreach ((int column, int row) in new Region(new Vector2(-10, -6), new Vector2(10, 6)).Cells(new Vector2(2.5f, 1.2f)))
        {
            // Odd rows are shifted by half a board so that the joints alternate: in row 1, column
            // 0 runs from x = 1.25 to 3.75.
            shape.In(Mix(Wood, Straw, 0.3f) * (0.95f + (0.1f * Noise.Hash(column, row))), Pattern.Boards)
                .Surface(3, 2, (u, v) => new Vector3((column + u + (row % 2 / 2f)) * 2.5f, 0, (row + v) * 1.2f));
        }
    }

    private static void Painting(Shape shape)
    {
        shape.Emissive = true;
        // One step for each panel puts the vertices on the hinges. Rounding guards against a
        // product just below a whole number, which the cast alone would take to the hinge before.
        shape.Surface(Panels, 1, (u, v) => Hinge((int)MathF.Round(u * Panels)) with { Y = 0.25f + (v * 2.6f) } + new Vector3(u / 100, 0, 0),
            (u, _) => new Vector3((int)MathF.Round(u * Panels) % 2 == 0 ? 1 : 0.82f));
    }

    private static void Furniture(Shape shape)
    {
        for (int i = 0; i <= Panels; i++)
        {
            shape.In(Red * 0.9f).Rod(Hinge(i), Hinge(i) with { Y = 2.95f }, 0.04f, 0.04f);
            // The rails follow the painting's edges, at 0.25 and 0.25 + 2.6 = 2.85. The last post
            // has no next hinge, so it gets none.
            foreach (float height in i < Panels ? (float[])[0.25f, 2.85f] : [])
                shape.Rod(Hinge(i) with { Y = height }, Hinge(i + 1) with { Y = height }, 0.04f, 0.04f, closed: false);
        }
        shape.MaxEdge = 1;
        for (int bay = -5; bay < 5; bay++)
        {
            shape.In(Paper * 0.7f, Pattern.Lattice).Surface(2, 3, (u, v) => new Vector3((bay + u) * 2, v * 5, 4));
            shape.In(Wood).Box(new(bay * 2, 2.5f, 3.95f), new(0.22f, 5, 0.2f));
        }
        foreach (Vector3 lantern in s_lanterns)
        {
            float side = MathF.Sign(lantern.X);
            // The cord is given in room coordinates, so the origin must be reset: the round before
            // left it at a jar.
            shape.At(default);
            shape.In(DarkWood).Rod(lantern + new Vector3(0, 0.5f, 0), lantern with { Y = 6 }, 0.01f, 0.01f, 3);
            shape.At(lantern);
            Buildings.Lantern(shape, 1.4f);
            shape.At(new Vector3(side * 2.9f, 0, 1.3f), 0, 1.5f);
            shape.Detail = 2;
            Things.Jar(shape, side < 0 ? Mix(River, Mist, 0.3f) : Lantern);
            // Back to the usual detail, or the next lantern would be built with the jar's.
            shape.Detail = 1;
        }
    }

    /// <summary>The screen folds to and fro.</summary>
    private static Vector3 Hinge(int number) => new((number - (Panels / 2f)) * 0.85f, 0, number % 2 == 0 ? 2 : 2.35f);
}
