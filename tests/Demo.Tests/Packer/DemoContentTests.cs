/*
 * Packs the demo's real content into a temporary folder and loads the result in a running engine.
 * The single test opens the archives, loads their assets and decodes the pictures, then looks for
 * complaints in the log. After that it holds the scene tiles and, through CheckEffects, the
 * particle effects to their budgets. The order counts: the log is read before the archives are
 * used as if none were null.
 */
using Corelay.Demo.Packer;
using Corelay.Formats;
using Engine;

namespace Demo.Tests.Packer;

/// <summary>Loads everything that the demo ships, so that a mistake in its content shows here and not in the game.</summary>
[Collection("Runtime")]
public sealed class DemoContentTests : IDisposable
{
    private readonly string _output = Directory.CreateTempSubdirectory("content").FullName;
    private readonly TestRun _run = new(secondsPerFrame: 0.02f);

    /// <summary>
    /// The run goes first, since it has opened archives that lie in the folder.
    /// </summary>
    public void Dispose()
    {
        _run.Dispose();
        Directory.Delete(_output, recursive: true);
    }

    [Fact]
    public void Every_archive_opens_and_all_its_assets_load()
    {
        string content = Repository.DemoContent;
        new ContentPacker(content, _output, "Linux").Pack();

        // Templates link to other archives, so all of them are open before the first one is looked into.
        string[] paths = [.. new ContentFolder(content).Read().Select(item => item.Path)];
        // An archive is known by its first two bytes, the mark of a zip file, and not by its name,
        // which is hashed in the output.
        Archive?[] archives = [.. paths.Select(Served).Where(file => File.ReadAllBytes(file) is [(byte)'P', (byte)'K', ..])
            .Select(_run.Runtime.Assets.Open)];
        foreach (Archive? archive in archives)
            archive?.LoadAll(typeof(EngineObject));
        foreach (string path in paths.Where(path => Path.GetExtension(path) is ".png" or ".jpg"))
            Assert.NotNull(Texture.FromBytes(File.ReadAllBytes(Served(path)), path));
        // One frame, so that what is reported only while the engine runs is in the log too.
        _run.Frames(1);

        Assert.Empty(_run.Entries.Where(entry => entry.Kind != LogKind.Information).Select(entry => entry.Text));
        SceneObject[] tiles = [.. archives.SelectMany(archive => archive!.LoadAll(typeof(SceneObject))).OfType<SceneObject>()
            .Where(template => template.Name.StartsWith("Group_", StringComparison.Ordinal))];
        Assert.NotEmpty(tiles);
        // Three indices make a triangle, so 18,000 in the first submeshes of a tile's renderers
        // are the most allowed.
        Assert.All(tiles, tile => Assert.InRange(
            tile.GetComponentsInChildren<MeshRenderer>(true).Sum(renderer => renderer.Mesh!.SubMeshes[0].Length / 3), 1, 6000));
        Assert.All(tiles, tile => Assert.InRange(tile.GetComponentsInChildren<MeshRenderer>(true).Length, 1, 4));
        CheckEffects(archives.SelectMany(archive => archive!.LoadAll(typeof(SceneObject))).OfType<SceneObject>()
            .Where(template => template.Name.EndsWith("_m", StringComparison.Ordinal)));
    }

    /// <summary>Each shows something within its budget, and is over in time unless it loops.</summary>
    private void CheckEffects(IEnumerable<SceneObject> templates)
    {
        // Copies are played, not the templates, each with its highest particle count so far.
        Dictionary<SceneObject, int> peaks = templates.ToDictionary(template => SceneObject.Copy(template, null), _ => 0);
        // 150 frames of 0.02 seconds are 3 seconds, the time that an effect without a loop has to
        // end.
        for (int frame = 0; frame < 150; frame++)
        {
            _run.Frames(1);
            // Overwriting the value of a key that is there doesn't break the enumeration; adding a
            // key would. The systems of an effect are summed within one frame, so 25 and 20 at
            // once are 45 and too many.
            foreach ((SceneObject effect, int peak) in peaks)
                peaks[effect] = Math.Max(peak, effect.GetComponentsInChildren<ParticleSystem>().Sum(system => system.Count));
        }
        Assert.NotEmpty(peaks);
        Assert.Empty(peaks.Where(effect => effect.Value is < 1 or > 40).Select(effect => $"{effect.Key.Name}: {effect.Value} particles"));
        Assert.DoesNotContain(peaks.Keys, effect => effect.GetComponent<ParticleSystem>() is { Loop: false, IsAlive: true });
    }

    /// <summary>
    /// Names are hashed from paths with forward slashes, so those of Windows are turned first.
    /// </summary>
    private string Served(string path) => Path.Combine(_output, "server", "_Linux", ResourceName.Of(path.Replace('\\', '/')));
}
