/*
 * Checks what the recipes and the scene plans make, without the packer. Model runs a recipe from
 * RecipeBook on a JSON order and parses the bytes as a GLB file, whose clips, nodes and triangles
 * the first two tests look into. The third edits source texts to see which of them change a
 * recipe's version. The last reads a small farm plan and compares single cells of its walk grid,
 * heights and areas.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using Corelay.Demo.Recipes;
using Corelay.Formats;
using SharpGLTF.Schema2;

namespace Demo.Tests.Recipes;

public sealed class RecipeTests
{
    [Theory]
    [InlineData("person", """{"look": "hero", "player": true, "detail": 1.4}""", 2200,
        "Idle FightRun Attack1 Jump3 RideRun CollectLoop Die")]
    [InlineData("person", """{"look": "blue", "player": true}""", 1100, "Idle Run")]
    [InlineData("person", """{"look": "elder"}""", 1100, "Idle Run")]
    [InlineData("toad", "{}", 1100, "Idle Run Hurt Die Born1 Attack1")]
    [InlineData("toad", """{"boss": true}""", 4000, "Attack2 Attack3 Attack4")]
    [InlineData("buffalo", "{}", 1100, "RideIdle RideRun")]
    public void A_figure_has_its_clips_and_nodes_faces_outwards_and_keeps_to_its_budget(string recipe, string order, int budget,
        string clips)
    {
        ModelRoot file = Model(recipe, order);

        // Only what is missing counts; a figure may have more clips than the row names.
        Assert.Empty(clips.Split(' ').Except(file.LogicalAnimations.Select(clip => clip.Name)));
        Assert.Empty(((string[])["body", "shadow", "effect1", "followPos"]).Except(file.LogicalNodes.Select(node => node.Name)));
        Assert.InRange(file.LogicalMeshes.Sum(mesh => mesh.Primitives[0].GetTriangleIndices().Count()), 300, budget);
        MeshPrimitive body = file.LogicalMeshes.Single(mesh => mesh.Name == "body").Primitives[0];
        IReadOnlyList<Vector3> at = body.GetVertexAccessor("POSITION").AsVector3Array();
        // Each term is six times the signed volume between a triangle and the origin. In a closed
        // body they add up to more than zero if the triangles run anticlockwise seen from outside,
        // so the sign alone tells whether it is inside out.
        float volume = body.GetTriangleIndices().Sum(t => Vector3.Dot(at[t.A], Vector3.Cross(at[t.B], at[t.C])));
        Assert.True(volume > 0, "the body is inside out");
    }

    [Fact]
    public void A_file_has_mirrored_axes_and_every_clip_sets_all_that_another_moves()
    {
        ModelRoot file = Model("person", """{"look": "hero", "player": true}""");

        Node hand = file.LogicalNodes.Single(node => node.Name == "hand_r");
        // His right hand lies at negative X in the file.
        Assert.True(hand.WorldMatrix.Translation.X < 0);
        // The first slash goes from his right to his left.
        Animation slash = file.LogicalAnimations.Single(clip => clip.Name == "Attack1");
        Assert.True(hand.GetWorldMatrix(slash, 0.12f).Translation.X < 0 && hand.GetWorldMatrix(slash, 0.3f).Translation.X > 0);
        // A clip without a channel would leave that joint as the clip before had it. The numbers
        // of channels are compared, not their targets.
        Assert.Single(file.LogicalAnimations.Select(clip => clip.Channels.Count).Distinct());
    }

    [Theory]
    [InlineData("Toad.cs", true)]
    [InlineData("Shape.cs", true)]
    [InlineData("Shape.More.cs", true)]
    [InlineData("Noise.cs", true)]
    [InlineData("Duck.cs", false)]
    public void A_recipe_changes_with_the_code_that_it_uses_and_no_other(string edited, bool changes)
    {
        // Toad uses Shape, and one part of Shape uses Noise, so all three count, with both parts
        // of Shape. Duck appears in Toad's file only in a comment, and that Duck uses Shape
        // doesn't matter in this direction.
        Dictionary<string, string> sources = new()
        {
            ["Toad.cs"] = "// No Duck.\ninternal class Toad { Shape _shape; }",
            ["Duck.cs"] = "internal class Duck { Shape _shape; }",
            ["Shape.cs"] = "internal partial class Shape { }",
            ["Shape.More.cs"] = "internal partial class Shape { float _x = Noise.Hash(); }",
            ["Noise.cs"] = "internal static class Noise { }",
        };
        string before = RecipeVersions.Of("Toad", sources);

        sources[edited] += " ";

        Assert.Equal(changes, RecipeVersions.Of("Toad", sources) != before);
    }

    [Theory]
    [InlineData(5, 5, true)] // grass
    [InlineData(8, 10, false)] // the well
    [InlineData(5, 16, false)] // the fence
    [InlineData(5, 18, false)] // grass behind the fence
    [InlineData(16, 5, true)] // the bridge
    [InlineData(16, 9, false)] // water beside it
    [InlineData(24, 5, true)] // the far bank
    public void What_looks_free_in_a_plan_is_free(int x, int z, bool isFree)
    {
        // The plan is one walk from the entry at 5, 5. The fence spans the grass from x 2 to 12,
        // so what lies behind it is cut off. The bridge, 8 long and turned by 90 degrees, reaches
        // from x 12 to 20 and so joins the two meadows.
        string file = Path.Combine(Directory.CreateTempSubdirectory("plan").FullName, "Farm.plan.json");
        File.WriteAllText(file, """
            {
              "tiles": [1, 1], "entries": [[5, 5]], "areas": [{"box": [0, 0, 16, 30]}, {"box": [16, 0, 30, 30]}],
              "ground": [{"kind": "grass", "box": [2, 2, 12, 20]}, {"kind": "grass", "box": [20, 2, 28, 20]}],
              "props": [
                {"prop": "well", "at": [8.5, 10.5]}, {"prop": "fence", "along": [[2, 16.5], [12, 16.5]], "every": 2},
                {"prop": "bridge", "at": [16, 5], "y": 0.6, "turn": 90, "width": 4, "length": 8, "rise": 1}
              ]
            }
            """);
        GroundDrawing ground = ScenePlan.Read(file).Ground();
        // Deleted before the checks, so that a failing one leaves no folder behind.
        Directory.Delete(Path.GetDirectoryName(file)!, recursive: true);

        WalkGrid grid = ground.ToWalkGrid();
        // Cells lie in rows of 30 along x, so 5, 18 is cell 545.
        Assert.Equal(isFree, grid.Walk[x + (z * 30)] != WalkGrid.Blocked);
        // The bridge stands at 0.6 and rises by 1; this cell is close to its crown, a little below
        // 1.6.
        Assert.Equal((x, z) == (16, 5) ? 1.56f : 0.6f, grid.Heights[x + (z * 30)], 0.02f);
        // One bit for each area in the order of the plan: the first gives 1, the second 2. The
        // border at x 16 belongs to the second.
        Assert.Equal(x < 16 ? 1u : 2u, ground.ToAreaMasks().Masks[x + (z * 30)]);
    }

    /// <summary>The reader refuses files that don't hold together.</summary>
    private static ModelRoot Model(string recipe, string order) =>
        ModelRoot.ParseGLB(RecipeBook.All[recipe](JsonNode.Parse(order)!.AsObject()));
}
