/*
 * Lists what is made from one scene plan: walk grid, walk mesh, area masks, map picture and an
 * archive for each tile. The plan is read at once, since its name, ids and tiles decide the
 * logical paths, while the contents are made later in delegates. Both steps run through Checked.
 */
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Packer;

/// <summary>The files of the game that follow from a scene's plan.</summary>
internal static class PlannedScene
{
    public static IEnumerable<ContentItem> ItemsOf(string file)
    {
        ScenePlan plan = Checked(file, () => ScenePlan.Read(file));
        string grid = $"configs/block/{plan.Name}", tiles = $"Scene_Processed/{plan.Name}";
        return
        [
            Item($"{grid}/{plan.Name}.block", () => plan.Ground().ToWalkGrid().Write()),
            Item($"{grid}/{plan.Name}.pav", () => plan.Ground().ToWalkMesh().Write()),
            .. plan.SceneIds.Select(id => Item($"{grid}/{id}.area_alone", () => plan.Ground().ToAreaMasks().Write())),
            Item($"icons/map/{plan.Name}.jpg", () => MapPicture.Paint(plan)),
            .. SceneTiles.Of(plan).Select(tile => Archive($"{tiles}/{tile.Name}.prefab", tile.Files)),
        ];

        // Each item gets the same Version from both classes, whichever of them it uses.
        ContentItem Item(string path, Func<byte[]> make) =>
            new(path, [file], [], () => Checked(file, make))
            {
                Version = RecipeVersions.Of(typeof(SceneTiles)) + RecipeVersions.Of(typeof(MapPicture))
            };

        // The kit goes into the archive's description and into the item's Needs; change both
        // together.
        ContentItem Archive(string path, Func<IEnumerable<(string, byte[])>> files) =>
            Item(path, () => ArchiveFolder.Pack(path, new() { ["needs"] = new JsonArray(SceneTiles.Kit) }, files())) with
            {
                Needs = [SceneTiles.Kit]
            };
    }

    /// <summary>
    /// Turns mistakes in the plan into a ContentException that names the file. Other exceptions,
    /// such as IOException, pass through.
    /// </summary>
    private static T Checked<T>(string file, Func<T> work)
    {
        try
        {
            return work();
        }
        catch (JsonException e)
        {
            throw new ContentException($"{file}:{Syntax.Describe(e)}");
        }
        catch (Exception e) when (e is FormatException or InvalidOperationException)
        {
            throw new ContentException($"{file}: {e.Message}");
        }
    }
}
