using Corelay.Formats;

namespace Corelay.Demo.Packer;

/// <summary>
/// The drawing of a scene's ground, such as "configs/block/QingXi/1.ground": the folder has the name of the grid, the file the
/// number of the scene. The client gets three files for it.
/// </summary>
internal static class Ground
{
    public const string Extension = ".ground";

    public static IEnumerable<ContentItem> ItemsOf(string file, string logicalPath)
    {
        string folder = Path.GetDirectoryName(logicalPath)!.Replace('\\', '/'), grid = Path.GetFileName(folder);
        return
        [
            Item($"{folder}/{grid}.block", drawing => drawing.ToWalkGrid().Write()),
            Item($"{folder}/{grid}.pav", drawing => drawing.ToWalkMesh().Write()),
            Item($"{folder}/{Path.GetFileNameWithoutExtension(file)}.area_alone", drawing => drawing.ToAreaMasks().Write()),
        ];

        ContentItem Item(string path, Func<GroundDrawing, byte[]> write) => new(path, [file], [], () =>
        {
            try
            {
                return write(GroundDrawing.Parse(File.ReadAllText(file)));
            }
            catch (FormatException mistake)
            {
                throw new ContentException($"{file}: {mistake.Message}");
            }
        });
    }
}
